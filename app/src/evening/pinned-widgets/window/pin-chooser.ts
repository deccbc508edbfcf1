/*
 * A dialog in which a creator ticks widgets and saves them as shortcuts. Opening it copies the
 * shown pins into a draft, ticking changes only that draft, and Save writes it to storage in one
 * go. The draft belongs to the creator who was connected at opening, and is dropped if that has
 * changed by the time of saving. Searching redraws the list from the draft, so ticks survive it.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { createButton, createField, createStatusLine, element, setText } from '../../../base/page-tools/window/index.ts'
import type { LibraryItem } from '../../../guide/feature-library/library-item.ts'
import {
  isPinnable,
  liveWidgetPins,
  liveWidgetPinsSaved,
  MOST_PINS,
  saveWidgetPins,
  shownWidgetPins,
  streamControlWidgetIds,
} from '../widget-pins.ts'

export interface PinChooserOptions {
  items: readonly LibraryItem[]
  storage: PageStorage
  creator(): string
  saved(): void
}

/** Lets a creator choose up to six shortcuts. */
export class PinChooser {
  readonly #options: PinChooserOptions
  readonly #search = element('input', { type: 'search', autocomplete: 'off', spellcheck: false })
  readonly #list = element('div', { class: 'pinChoices' })
  readonly #line = createStatusLine()
  readonly #dialog: HTMLDialogElement
  /**
   * The creator the draft belongs to, fixed by `open`; compared with the current one on saving.
   */
  #owner = ''
  /**
   * The draft, in the order of ticking, which becomes the order of the row.
   */
  #chosen: string[] = []

  constructor(options: PinChooserOptions) {
    this.#options = options
    const title = element('h2', { id: 'pinChooserTitle', text: 'Shortcuts on your Live screen' })
    this.#search.addEventListener('input', () => this.#draw())
    this.#dialog = element(
      'dialog',
      { id: 'pinChooser', 'aria-labelledby': title.id },
      title,
      createField('Find a widget', this.#search),
      this.#list,
      this.#line.root,
      element(
        'div',
        { class: 'dialogActions' },
        createButton('Close', 'secondary', () => this.#dialog.close()),
        createButton('Save', 'primary', () => this.#save()),
      ),
    )
    // Added once and kept: `showModal` throws on a dialog that isn't in the document.
    document.body.append(this.#dialog)
  }

  open(): void {
    const { items, storage, creator } = this.#options
    this.#owner = creator()
    // While nothing is saved this is empty, so the count starts at '0 of 6 pinned.'
    this.#chosen = shownWidgetPins(storage, this.#owner, items)
    this.#search.value = ''
    this.#tellCount()
    this.#draw()
    this.#dialog.showModal()
  }

  #draw(): void {
    const { items, storage } = this.#options
    // Read from storage, not from the draft. With ['subathon', 'chat'] saved, 'subathon' is listed
    // and stays listed when unticked, while 'shared-poll' is not offered.
    const saved = liveWidgetPinsSaved(storage, this.#owner) ? liveWidgetPins(storage, this.#owner, items) : []
    // An empty search matches every name, since each string includes ''.
    const words = this.#search.value.trim().toLowerCase()
    const listed = items.filter(
      (item) =>
        isPinnable(item) &&
        (!streamControlWidgetIds.includes(item.id) || saved.includes(item.id)) &&
        item.name.toLowerCase().includes(words),
    )
    this.#list.replaceChildren(...listed.map((item) => this.#createChoice(item)))
    if (listed.length === 0) setText(this.#list, 'No matching widgets. Try another search.')
  }

  #createChoice({ id, name }: LibraryItem): HTMLElement {
    const input = element('input', { type: 'checkbox', checked: this.#chosen.includes(id) })
    input.addEventListener('change', () => this.#choose(id, input))
    return element('label', { class: 'pinChoice' }, input, name)
  }

  #choose(id: string, input: HTMLInputElement): void {
    // The change event comes after the box has flipped, so `checked` is already the new state.
    // With six chosen, a seventh tick is taken back and the draft stays as it is; unticking is
    // always possible.
    if (input.checked && this.#chosen.length >= MOST_PINS) {
      input.checked = false
      this.#line.say('Six widgets are already pinned. Unpin one before adding another.', 'waiting')
      return
    }
    this.#chosen = input.checked ? [...this.#chosen, id] : this.#chosen.filter((pin) => pin !== id)
    this.#tellCount()
  }

  #tellCount(): void {
    this.#line.say(`${this.#chosen.length} of ${MOST_PINS} pinned.`)
  }

  #save(): void {
    const { storage, creator, saved } = this.#options
    // Somebody else is connected by now, and these are not their pins.
    const stale = this.#owner === '' || this.#owner !== creator()
    // A refused write keeps the dialog open with the draft intact, so Save can be pressed again.
    if (!stale && !saveWidgetPins(storage, this.#owner, this.#chosen)) {
      this.#line.say('Pins could not be saved. Existing shortcuts are preserved.', 'bad')
      return
    }
    this.#dialog.close()
    // After a change of creator the dialog just closes: nothing was written, so the row isn't told
    // of a save.
    if (!stale) saved()
  }
}
