/**
 * Does what takes a button's row out of its list, and leads the keyboard to the row that stands there then. It stands
 * before that row's own buttons, so that a second press does nothing.
 */
export function leaveRow(button: HTMLElement, work: () => void): void {
  const row = button.closest('li')
  const next = row?.nextElementSibling ?? row?.previousElementSibling
  const held = button === document.activeElement
  work()
  if (!held || row?.isConnected || !(next instanceof HTMLElement)) return
  next.tabIndex = -1
  next.focus({ preventScroll: true })
}
