/** Ends what nobody watches any more: it was scrolled away, left with its page, or its window is hidden. */
export function whenUnseen(root: HTMLElement, stop: () => void): void {
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) stop()
  })
  new IntersectionObserver(([entry]) => {
    if (!entry?.isIntersecting) stop()
  }).observe(root)
}
