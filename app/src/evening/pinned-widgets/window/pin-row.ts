/*
 * Shows the connected creator's pins as buttons, with a button that opens the chooser and a line
 * for notices. `refresh` redraws only when the creator has changed, while a save in the chooser
 * redraws directly. A press hands the library item to `open`, which the owner of the row supplies.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import {
  createButton,
  element,
  replaceKeyedChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { LibraryItem } from '../../../guide/feature-library/library-item.ts'
import { pinHint, shownWidgetPins } from '../widget-pins.ts'
import { PinChooser } from './pin-chooser.ts'

export interface PinRowOptions {
  /** In the order of the library. */
  items: readonly LibraryItem[]
  storage: PageStorage
  creator(): string
  open(item: LibraryItem): void
}

/**
 * `none` stands in the row itself; the others go to the notice line.
 */
const texts = {
  nobody:
    'Connect a creator profile to customize pins or use live widget controls. All widgets is available for previews.',
  pressedByNobody: 'Connect a creator profile before using live widget controls.',
  saved: 'Live Now widget pins saved on this computer.',
  none: 'No shortcuts pinned. Choose Customize to add one.',
}

/** The creator's own shortcuts to widgets, at the foot of the Live screen. */
export class PinRow {
  readonly root: HTMLElement
  readonly #options: PinRowOptions
  readonly #row = element('div', { class: 'livePins' })
  readonly #notice = element('p', { class: 'caption', role: 'status' })
  readonly #customize: HTMLButtonElement
  /**
   * Undefined before the first `refresh`, so that even '' counts as a change and the row is drawn
   * once at the start.
   */
  #owner: string | undefined

  constructor(options: PinRowOptions) {
    this.#options = options
    const chooser = new PinChooser({
      ...options,
      saved: () => {
        // Not `refresh`, which would return early because the creator is still the same.
        this.#draw()
        this.#say(texts.saved)
      },
    })
    this.#customize = createButton('Customize', 'quiet', () => chooser.open(), { id: 'customizeLivePins' })
    this.root = element(
      'section',
      { id: 'livePinnedWidgets', 'aria-label': 'Your widget shortcuts' },
      this.#row,
      this.#customize,
      this.#notice,
    )
    this.refresh()
  }

  /** Another creator may be connected. */
  refresh(): void {
    const creator = this.#options.creator()
    // This also keeps a notice standing, such as the one after a save, when the status is drawn
    // again for the same creator.
    if (creator === this.#owner) return
    this.#owner = creator
    this.#say(creator ? '' : texts.nobody)
    this.#draw()
  }

  #draw(): void {
    const { items, storage, creator } = this.#options
    // Goes by the order of the pins, not of the library; an id without an item becomes an empty
    // list and vanishes.
    const pinned = shownWidgetPins(storage, creator(), items).flatMap(
      (id) => items.find((item) => item.id === id) ?? [],
    )
    // With no pins the row holds the sentence as its one entry, and a string serves as its own key
    // beside the item ids.
    replaceKeyedChildren<LibraryItem | string>(
      this.#row,
      pinned.length > 0 ? pinned : [texts.none],
      (pin) => (typeof pin === 'string' ? pin : pin.id),
      (pin) => (typeof pin === 'string' ? element('p', { class: 'caption', text: pin }) : this.#createPin(pin)),
    )
    setFlag(this.#customize, 'disabled', creator() === '')
  }

  #createPin(item: LibraryItem): HTMLElement {
    const press = () => {
      // The creator is asked for at the press, not when the button was made, so a connection that
      // has ended since is noticed.
      if (this.#options.creator()) this.#options.open(item)
      else this.#say(texts.pressedByNobody)
    }
    const { id, name } = item
    return createButton(name, 'secondary', press, { 'data-widget': id, title: `${name}: ${pinHint(id)}` })
  }

  #say(sentence: string): void {
    setText(this.#notice, sentence)
    // An empty sentence hides the line altogether.
    show(this.#notice, sentence !== '')
  }
}
