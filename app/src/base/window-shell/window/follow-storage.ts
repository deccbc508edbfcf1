/** Milliseconds in which several changes are told as one. */
const TOGETHER = 1000

/** Tells of what any part of the page keeps on this computer, or takes back: all of it goes through these. */
export function followStorage(changed: () => void): void {
  let waits = false
  const tell = () => {
    waits = false
    changed()
  }
  for (const name of ['setItem', 'removeItem', 'clear'] as const) {
    const change = Storage.prototype[name] as (...words: string[]) => void
    Storage.prototype[name] = function (...words: string[]) {
      change.apply(this, words)
      if (waits || this !== localStorage) return
      waits = true
      setTimeout(tell, TOGETHER)
    }
  }
}
