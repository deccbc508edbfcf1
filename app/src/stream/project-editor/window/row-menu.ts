/*
 * Provides one floating menu that the rows of a list share. `toggle` opens it for a button, and
 * `opener` remembers that button for as long as the menu is open. The listeners on the window
 * exist only during that time: `open` adds them and `close` takes them away. Keys move the focus,
 * leave the menu or close it.
 */
import { element, setAttribute } from '../../../base/page-tools/window/index.ts'

export interface RowChoice {
  label: string
  disabled?: boolean
  choose(): void
}

export interface RowMenu {
  readonly root: HTMLElement
  /** Opens beside the button, or closes when it is open there. */
  toggle(button: HTMLElement, label: string, choices: readonly RowChoice[]): void
  close(): void
}

/** The one menu of a list. It floats over the whole page. */
export function createRowMenu(): RowMenu {
  // A manual popover is not closed by the browser on a press outside or on Escape, so the code
  // below does both.
  const root = element('div', { class: 'rowMenu', role: 'menu', popover: 'manual' })
  let opener: HTMLElement | undefined
  /** Where the opener was then. */
  let at = { left: 0, top: 0 }

  function close(): void {
    // Closing twice does no harm. The listeners must be removed with the same functions and
    // capture flags they were added with.
    if (!opener) return
    setAttribute(opener, 'aria-expanded', 'false')
    opener = undefined
    root.hidePopover()
    removeEventListener('pointerdown', closeOutside, true)
    removeEventListener('scroll', closeIfLeft, true)
    removeEventListener('resize', closeIfLeft)
  }

  /** What scrolls may be anywhere on the page. The menu is in the wrong place only once its own button has moved. */
  function closeIfLeft(): void {
    const now = opener?.getBoundingClientRect()
    if (now && Math.hypot(now.left - at.left, now.top - at.top) > 1) close()
  }

  // A press on the opener is left to `toggle`. Closing here would make the click that follows open
  // the menu again.
  function closeOutside({ target }: Event): void {
    const node = target as Node
    if (!root.contains(node) && !opener?.contains(node)) close()
  }

  // The menu must be showing already, or it has no size to measure. With a button from 680 to 700,
  // a menu 200 high and a window of 800, below would end at 904, so it goes above, at 476. The
  // outer `Math.max` keeps 8 pixels free at the top and left even if the menu does not fit.
  function place(button: HTMLElement): void {
    const { left, top, bottom } = button.getBoundingClientRect()
    const { width, height } = root.getBoundingClientRect()
    const below = bottom + 4 + height <= innerHeight
    root.style.left = `${Math.max(8, Math.min(left, innerWidth - width - 8))}px`
    root.style.top = `${Math.max(8, below ? bottom + 4 : top - height - 4)}px`
    at = { left, top }
  }

  function open(button: HTMLElement, label: string, choices: readonly RowChoice[]): void {
    const items = choices.map(({ label: text, disabled = false, choose }) => {
      const run = () => {
        // Closes first, so that the choice runs with the menu gone and may open it again or move
        // the focus.
        close()
        choose()
      }
      return element('button', { type: 'button', role: 'menuitem', tabIndex: -1, text, disabled, onclick: run })
    })
    root.replaceChildren(...items)
    setAttribute(root, 'aria-label', label)
    setAttribute(button, 'aria-expanded', 'true')
    opener = button
    root.showPopover()
    place(button)
    // Focusing must not scroll the page, as that could move the button and close the menu.
    items.find(({ disabled }) => !disabled)?.focus({ preventScroll: true })
    addEventListener('pointerdown', closeOutside, true)
    // Scroll events of inner elements do not bubble, so they are caught on the way down.
    addEventListener('scroll', closeIfLeft, true)
    addEventListener('resize', closeIfLeft)
  }

  root.addEventListener('keydown', (event) => {
    const { key } = event
    // The default is not prevented, so Tab still moves the focus on.
    if (key === 'Tab') return close()
    if (key !== 'Escape' && key !== 'ArrowDown' && key !== 'ArrowUp') return
    event.preventDefault()
    event.stopPropagation()
    if (key === 'Escape') {
      // `close` forgets the opener, so it is kept here to get the focus back.
      const button = opener
      close()
      button?.focus()
      return
    }
    const items = [...root.querySelectorAll<HTMLButtonElement>('button:enabled')]
    const at = items.indexOf(document.activeElement as HTMLButtonElement)
    // Wraps at both ends. With three items, down from the last gives 3 % 3 = 0, and up from the
    // first gives -1, which `at` counts from the end. With no item focused, down takes the first
    // and up the last.
    const next = key === 'ArrowDown' ? at + 1 : Math.max(at, 0) - 1
    items.at(next % items.length)?.focus()
  })

  return {
    root,
    close,
    toggle(button, label, choices) {
      // Has to be read before `close`, which clears `opener`. Another button closes the menu and
      // opens it anew there.
      const again = opener === button
      close()
      if (!again) open(button, label, choices)
    },
  }
}
