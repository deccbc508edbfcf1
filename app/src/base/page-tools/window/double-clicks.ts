import { onEveryPage } from './small-windows.ts'

/** The button that was pressed last, and what it did then. */
let pressed: Element | undefined
let meant = ''

const states = ['aria-label', 'aria-pressed', 'aria-expanded', 'aria-checked']
const meaningOf = (button: Element) =>
  [button.textContent, ...states.map((name) => button.getAttribute(name))].join('|')

/**
 * A press may bring another button under the pointer, such as "Party is done" in the place of "Call next party", or turn
 * this one around, as "Pause" becomes "Resume". The second click of a double click isn't meant for that.
 */
function guard(event: MouseEvent): void {
  // In a small window it is made by another page, and no `Element` of this one.
  const button = (event.target as Partial<Element> | null)?.closest?.('button') ?? undefined
  const meaning = button ? meaningOf(button) : ''
  if (event.detail > 1 && pressed && button && (button !== pressed || meaning !== meant)) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  pressed = button
  meant = meaning
}

/**
 * Where the first click has opened another page, or keeps the button waiting, the second one would select the words that
 * are there now, often those of the whole page.
 */
function keepUnselected(event: MouseEvent): void {
  if (event.detail > 1 && pressed) event.preventDefault()
}

/** For a button that stays as it is, and whose work a double click must not do twice, or undo. */
export function onFirstClick(work: () => unknown): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail < 2) work()
  }
}

onEveryPage((page) => {
  page.addEventListener('click', guard, { capture: true })
  page.addEventListener('mousedown', keepUnselected)
})
