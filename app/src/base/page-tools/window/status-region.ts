const statusRegion = [
  ['role', 'status'],
  ['aria-live', 'polite'],
  ['aria-atomic', 'true'],
] as const

/**
 * Lets screen readers read an element's new text as one unit, without interrupting. It runs for the same elements many
 * times a second while chat is busy, so it writes nothing that already holds its value.
 */
export function markStatusRegion(element: Pick<Element, 'getAttribute' | 'setAttribute'>): void {
  for (const [name, value] of statusRegion) {
    if (element.getAttribute(name) !== value) element.setAttribute(name, value)
  }
}
