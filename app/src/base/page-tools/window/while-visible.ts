/** Does something again and again as long as the element can be seen, in whatever window. Answers how to begin. */
export function whileVisible(root: HTMLElement, everyMs: number, work: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function next(): void {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (!root.checkVisibility()) return
      work()
      next()
    }, everyMs)
  }
  return next
}
