/*
 * Lists what stands in the way of a stream, one row of message and buttons for each item, and
 * stays hidden while there is none. Every drawing gets the whole list, rebuilds the rows only if
 * their content changed, and then allows or blocks the buttons. A press hands the item and its
 * action to the callback from the constructor.
 */
import { allowUnless, createButton, element, show } from '../../../base/page-tools/window/index.ts'
import type { BroadcastReadyAction, BroadcastReadyItem } from '../../readiness/ready-item.ts'

const WAITS = 'Something is still being opened or saved. Try again in a moment.'

/** What keeps the creator from going live, each with the button that mends it. */
export class ReadyPanel {
  readonly root: HTMLElement
  readonly #list = element('ul', { class: 'rows' })
  readonly #fix: (item: BroadcastReadyItem, action: BroadcastReadyAction) => void
  /**
   * The last drawn items as JSON. An empty list gives "[]", so the first drawing always counts as
   * a change.
   */
  #drawn = ''

  constructor(fix: (item: BroadcastReadyItem, action: BroadcastReadyAction) => void) {
    this.#fix = fix
    this.root = element(
      'section',
      { id: 'broadcastReadyCheck', hidden: true, 'aria-label': 'Ready to go live' },
      element('h3', { text: 'Ready to go live?' }),
      this.#list,
    )
  }

  /** While something is opened or saved, nothing can be mended. */
  draw(items: readonly BroadcastReadyItem[], waits: boolean): void {
    show(this.root, items.length > 0)
    this.#drawItems(items)
    // Needed even when the rows were kept, since the wait can begin or end while the items stay
    // the same.
    for (const button of this.#list.querySelectorAll('button')) allowUnless(button, waits ? WAITS : '')
  }

  #drawItems(items: readonly BroadcastReadyItem[]): void {
    const text = JSON.stringify(items)
    if (text === this.#drawn) return
    this.#drawn = text
    // Read before the rows are replaced, because a button that leaves the page loses the focus.
    const focused = document.activeElement
    const inside = this.#list.contains(focused)
    const fix = inside && (focused as HTMLElement).dataset.fix
    this.#list.replaceChildren(...items.map((item) => this.#row(item)))
    // The button for the same fix gets the focus back. If that fix is gone, the first button takes
    // it.
    const same = fix && this.#list.querySelector<HTMLElement>(`[data-fix="${fix}"]`)
    if (inside) (same || this.#list.querySelector('button'))?.focus({ preventScroll: true })
  }

  focusFirst(): void {
    this.#list.querySelector('button')?.focus()
  }

  #row(item: BroadcastReadyItem): HTMLElement {
    const buttons = item.actions.map((action) =>
      createButton(action.label, 'secondary', () => this.#fix(item, action), { 'data-fix': action.fix }),
    )
    return element(
      'li',
      { class: 'row', 'data-reason': item.reason },
      element('p', { text: item.message }),
      element('div', { class: 'rowActions' }, ...buttons),
    )
  }
}
