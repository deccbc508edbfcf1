const BETWEEN_LOOKS = 80

function isDrawn(element: Element): boolean {
  return element.getClientRects().length > 0
}

/** Focuses a control of the page that has just opened, looking again while the page finishes drawing. */
export function focusFoundControl(selector: string, pattern?: RegExp, tries = 12): void {
  const found = [...document.querySelectorAll<HTMLElement>(selector)].find(
    (control) => isDrawn(control) && (!pattern || pattern.test(control.textContent)),
  )
  if (found) {
    found.scrollIntoView({ block: 'center' })
    found.focus({ preventScroll: true })
    return
  }
  if (tries > 0) setTimeout(() => focusFoundControl(selector, pattern, tries - 1), BETWEEN_LOOKS)
}
