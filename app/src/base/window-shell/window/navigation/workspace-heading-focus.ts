/** Moves the focus to the heading of the page that a navigation has just shown, so that it is read first. */
export function focusWorkspaceHeading(root: HTMLElement): boolean {
  const heading = [...root.querySelectorAll('h2')].find(
    (candidate) =>
      candidate.getClientRects().length > 0 &&
      getComputedStyle(candidate).visibility === 'visible' &&
      !candidate.closest('[hidden], [data-task-excluded="true"], [inert]'),
  )
  if (!heading) return false
  if (!heading.hasAttribute('tabindex')) heading.tabIndex = -1
  heading.focus({ preventScroll: true })
  return heading.ownerDocument.activeElement === heading
}
