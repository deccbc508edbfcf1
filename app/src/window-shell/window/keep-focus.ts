import { focusWorkspaceHeading } from './navigation/workspace-heading-focus.ts'

function nameOf(control: Element): string {
  return control.getAttribute('aria-label') ?? control.textContent
}

/** The row that now stands where one was taken out of its list: the same one drawn anew, or its neighbour. */
function rowInPlace({ target, previousSibling }: MutationRecord): HTMLElement | undefined {
  const list = target as Element
  if (!list.matches('ul, ol')) return undefined
  const before = previousSibling?.isConnected ? (previousSibling as Element) : undefined
  const row = before ? (before.nextElementSibling ?? before) : list.firstElementChild
  return (row as HTMLElement | null) ?? undefined
}

/**
 * Where to go on when a control is gone. In a neighbour's row that is the row itself and none of its buttons: a key that
 * is held down must not act on one after the other.
 */
function placeNear(gone: Element, changes: readonly MutationRecord[]): HTMLElement | null | undefined {
  const removal = changes.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(gone)))
  const row = removal && rowInPlace(removal)
  const same = row && [...row.querySelectorAll('button')].find((button) => nameOf(button) === nameOf(gone))
  const left = removal ? (removal.target as Element) : gone.closest('[hidden]')?.parentElement
  return same ?? row ?? left?.closest<HTMLElement>('[tabindex="0"]') ?? left?.closest('.card')?.querySelector('h2, h3')
}

function goOnNear(gone: Element, changes: readonly MutationRecord[]): void {
  const place = placeNear(gone, changes)
  if (!place) return void focusWorkspaceHeading(document.body)
  if (place.tabIndex < 0) place.tabIndex = -1
  place.focus()
}

/**
 * A control that is disabled while its work is under way loses the focus, and so does one that its work takes away.
 * Whoever uses the keyboard would have to find their way back from the page's start. The first gets the focus back with
 * its work's end, unless they went elsewhere; in place of the other they go on where it stood.
 */
export function keepFocus(): void {
  let focused: Element | null = null
  let byKeyboard = false
  let waiting: Element | null = null

  const forget = () => {
    focused = null
    waiting = null
  }
  const isLost = () => document.activeElement === document.body || document.activeElement === focused
  const isGone = (control: Element) => !control.isConnected || control.closest('[hidden]') !== null

  document.addEventListener('focusin', ({ target }) => {
    focused = target as Element
    byKeyboard = focused.matches(':focus-visible')
    waiting = null
  })
  document.addEventListener('pointerdown', forget)
  new MutationObserver((changes) => {
    if (focused && isLost() && isGone(focused)) {
      const gone = focused
      forget()
      // Whoever clicks needs no place to go on from, and the page must not scroll for it.
      if (byKeyboard) goOnNear(gone, changes)
      return
    }
    for (const { target } of changes) {
      const control = target as HTMLButtonElement
      if (control.disabled && control === focused) waiting = control
      if (control.disabled || control !== waiting) continue
      if (document.activeElement === document.body) control.focus({ preventScroll: true })
      waiting = null
    }
  }).observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled', 'hidden'] })
}
