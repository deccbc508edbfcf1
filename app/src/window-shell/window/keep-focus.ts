/**
 * A control that is disabled while its work is under way loses the focus, and whoever uses the keyboard would have to
 * find their way back from the page's start. It gets the focus back with its work's end, unless they went elsewhere.
 */
export function keepFocus(): void {
  let focused: EventTarget | null = null
  let waiting: EventTarget | null = null

  document.addEventListener('focusin', ({ target }) => {
    focused = target
    waiting = null
  })
  document.addEventListener('pointerdown', () => {
    focused = null
    waiting = null
  })
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      const control = target as HTMLButtonElement
      if (control.disabled && control === focused) waiting = control
      if (control.disabled || control !== waiting) continue
      if (document.activeElement === document.body) control.focus({ preventScroll: true })
      waiting = null
    }
  }).observe(document.body, { subtree: true, attributeFilter: ['disabled'] })
}
