import { createButton, element, show } from '../../../base/page-tools/window/index.ts'

/** The arcade's games, as their feature brings them. */
export interface ArcadeGroup {
  /** Further words by which it is found. */
  findBy: string
  /** `leave` closes the library before it leads anywhere. */
  create(leave: (action: () => void) => void): { root: HTMLElement; refresh(): unknown }
}

/** The window over the library in which the games stand, and what opens it. */
export class ArcadeWindow {
  readonly entry: HTMLElement
  readonly dialog: HTMLDialogElement
  readonly #findBy: string

  constructor({ findBy, create }: ArcadeGroup, leave: (action: () => void) => void) {
    this.#findBy = findBy
    const group = create(leave)
    this.dialog = element(
      'dialog',
      { id: 'featureLibraryArcadeDialog', 'aria-label': 'QIV Arcade' },
      group.root,
      element(
        'div',
        { class: 'dialogActions' },
        createButton('Close', 'quiet', () => this.close()),
      ),
    )
    const open = createButton('Open the Arcade', 'secondary', () => {
      this.dialog.showModal()
      void group.refresh()
    })
    this.entry = element(
      'section',
      { class: 'libraryArcade card', 'aria-label': 'QIV Arcade' },
      element('h3', { text: 'QIV Arcade' }),
      element('p', { class: 'help', text: 'Games that your viewers play from chat, each with its switch.' }),
      open,
    )
  }

  /** Shows its entry if these words mean it. Answers whether they do. */
  find(words: string): boolean {
    const found = `${this.#findBy} ${this.entry.textContent}`.toLowerCase().includes(words.trim().toLowerCase())
    show(this.entry, found)
    return found
  }

  close(): void {
    this.dialog.close()
  }
}
