/**
 * A control that is disabled while its work is under way loses the focus. It gets the focus back with its work's end,
 * unless somebody went elsewhere. Where a control is hidden or taken away, the browser itself keeps the place: the next
 * Tab leads to what comes after it.
 */
export function keepFocus(): void {
  let waiting: Element | undefined

  document.addEventListener('pointerdown', () => {
    waiting = undefined
  })
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      const control = target as HTMLButtonElement
      // The browser takes the focus away only afterwards.
      if (control.disabled && control === document.activeElement) waiting = control
      if (control.disabled || control !== waiting) continue
      if (document.activeElement === document.body) control.focus({ preventScroll: true })
      waiting = undefined
    }
  }).observe(document.body, { subtree: true, attributeFilter: ['disabled'] })
}
