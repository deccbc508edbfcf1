/** Some controls are folded away behind a button of the page. */
function unfold(control: Element): void {
  const panel = control.closest<HTMLElement>('.optionsPanel[hidden]')
  if (!panel) return
  panel.hidden = false
  document.querySelector(`[aria-controls="${CSS.escape(panel.id)}"]`)?.setAttribute('aria-expanded', 'true')
}

/** After a click the browser doesn't show its own focus mark, so the control gets this one. */
function markUntilLeft(control: HTMLElement): void {
  control.style.outline = '3px solid #b98cff'
  control.style.outlineOffset = '3px'
  control.addEventListener('blur', () => control.style.removeProperty('outline'), { once: true })
}

/** Brings the first of these that the connection page has into view, and lets it ask anew how its platform stands. */
export function focusConnectionControl(selectors: readonly string[], loader: string): void {
  const load: unknown = Reflect.get(window, loader)
  if (typeof load === 'function') load()
  const control = selectors.map((selector) => document.querySelector<HTMLElement>(selector)).find(Boolean)
  if (!control) return
  unfold(control)
  control.scrollIntoView({ block: 'center' })
  control.focus()
  markUntilLeft(control)
}
