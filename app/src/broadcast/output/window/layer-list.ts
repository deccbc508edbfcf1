/*
 * Draws the rows of layers as toggle buttons and reports the id of the one that is clicked. It
 * holds no selection itself: the caller passes rows, selection and enabled state with each draw.
 */
import {
  element,
  placeChildren,
  setAttribute,
  setClass,
  setFlag,
  setText,
} from '../../../base/page-tools/window/index.ts'

export interface LayerRow {
  id: string
  label: string
  /** Viewers don't see it. */
  faint: boolean
}

/** The layers of a scene, the topmost first, to choose one from. */
export class LayerList {
  readonly root = element('ul', { class: 'layerList' })
  readonly #choose: (id: string) => void
  readonly #buttons = new Map<string, HTMLButtonElement>()

  constructor(choose: (id: string) => void) {
    this.#choose = choose
  }

  draw(rows: readonly LayerRow[], selected: string | undefined, enabled: boolean): void {
    const items = rows.map(({ id, label, faint }) => {
      // A button lives as long as its id is listed, so its click handler is bound once and later
      // draws only update it.
      const button = this.#buttons.get(id) ?? element('button', { class: 'layerRow', onclick: () => this.#choose(id) })
      this.#buttons.set(id, button)
      setText(button, label)
      setAttribute(button, 'aria-pressed', String(id === selected))
      setFlag(button, 'disabled', !enabled)
      setClass(button, 'faint', faint)
      return button.parentElement ?? element('li', {}, button)
    })
    // Without this, the buttons of removed layers would stay in the map.
    for (const id of this.#buttons.keys()) if (!rows.some((row) => row.id === id)) this.#buttons.delete(id)
    placeChildren(this.root, items)
  }
}
