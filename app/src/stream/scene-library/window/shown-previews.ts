import { lessMotion } from '@qiv/events/less-motion'
import type { Preview } from './previews.ts'

const PULSE_MS = 5000

export interface ShownPreviews {
  /**
   * Draws the preview whenever its place comes into view, and ends it when that is scrolled away. Again for the same
   * place, it is drawn anew.
   */
  add(place: HTMLElement, preview: Preview): void
  /** Ends all of them. */
  clear(): void
}

/** Previews run what runs on stream, so only those do that somebody sees. */
export function showPreviews(scroller: HTMLElement): ShownPreviews {
  const known = new Map<Element, Preview>()
  const running = new Map<Element, ReturnType<Preview>>()
  const calm = lessMotion()
  let timer: ReturnType<typeof setInterval> | undefined

  function pulse(): void {
    if (document.hidden || calm.matches) return
    for (const preview of running.values()) preview.pulse?.('subscription')
  }

  function end(place: Element): void {
    running.get(place)?.end()
    running.delete(place)
    place.replaceChildren()
  }

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        const preview = known.get(target)
        if (!preview || isIntersecting === running.has(target)) continue
        if (isIntersecting) running.set(target, preview(target as HTMLElement))
        else end(target)
      }
    },
    { root: scroller, rootMargin: '80px 0px' },
  )

  return {
    add(place, preview) {
      known.set(place, preview)
      if (running.has(place)) {
        end(place)
        running.set(place, preview(place))
      }
      observer.observe(place)
      timer ??= setInterval(pulse, PULSE_MS)
    },
    clear() {
      clearInterval(timer)
      timer = undefined
      observer.disconnect()
      for (const place of [...running.keys()]) end(place)
      known.clear()
    },
  }
}
