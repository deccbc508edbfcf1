/** Some controls are folded away behind a button of the page. */
function unfold(control: Element): void {
  const panel = control.closest<HTMLElement>('.optionsPanel[hidden]')
  if (!panel) return
  panel.hidden = false
  document.querySelector(`[aria-controls="${CSS.escape(panel.id)}"]`)?.setAttribute('aria-expanded', 'true')
}

/** Brings one control of the connection page into view. Answers whether the page has it. */
export function focusConnectionControl(selector: string): boolean {
  const control = document.querySelector<HTMLElement>(selector)
  if (!control) return false
  unfold(control)
  control.scrollIntoView({ block: 'center' })
  control.focus()
  return true
}
