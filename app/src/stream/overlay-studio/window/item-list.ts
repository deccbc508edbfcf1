/*
 * Draws a list in which one item can be chosen and each has a button to show or hide it. The
 * caller owns the state: presses go out through `choose` and `place`, and the result comes back
 * with the next `show`. Rows are kept by key between calls, and a row is redrawn when its item,
 * its place or its mark has changed.
 */
import {
  createButton,
  element,
  placeChildren,
  setAttribute,
  setClass,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { keepSame } from '../../overlay-projects/keep-same.ts'
import type { ItemKey } from '../../overlay-projects/layout-items.ts'

export interface ListedItem {
  key: ItemKey
  name: string
  /** What it is, or how it stands. */
  note: string
  /** The address of a picture of it, which a video doesn't have. */
  picture?: string | undefined
  /** The open layout shows it. */
  shown: boolean
}

export interface ItemList {
  readonly root: HTMLElement
  show(items: readonly ListedItem[], chosen: ItemKey | undefined): void
}

export interface ItemListOptions {
  label: string
  choose(key: ItemKey): void
  /** Puts the item on the canvas, or takes it off. */
  place(key: ItemKey, shown: boolean): void
}

interface Row {
  root: HTMLElement
  draw(item: ListedItem, chosen: boolean): void
}

/** What can stand on the canvas: one is chosen, each can be shown or not. */
export function createItemList({ label, choose, place }: ItemListOptions): ItemList {
  // Rows stay here after their item has left the list, so an item that comes back gets its old row
  // again.
  const rows = new Map<ItemKey, Row>()
  let items: readonly ListedItem[] = []
  // The key that was chosen at the last `show`, needed to take the mark off its row.
  let marked: ItemKey | undefined
  const root = element('ul', { class: 'rows containedHistory itemList', 'aria-label': label })

  function createRow({ key }: ListedItem): Row {
    const picture = element('img', { class: 'itemPicture', alt: '', loading: 'lazy', decoding: 'async' })
    const film = element('span', { class: 'itemPicture itemFilm', 'aria-hidden': 'true', text: '▶' })
    const name = element('strong')
    const note = element('span', { class: 'caption' })
    const words = element('span', { class: 'itemWords' }, name, note)
    const button = element(
      'button',
      { type: 'button', class: 'itemButton', onclick: () => choose(key) },
      picture,
      film,
      words,
    )
    // The state last drawn. The button's handler is made once, so it reads this at the press to
    // ask for the opposite.
    let shown = false
    const toggle = createButton('', 'secondary', () => place(key, !shown))
    return {
      root: element('li', { class: 'row' }, button, toggle),
      draw(item, chosen) {
        shown = item.shown
        setText(name, item.name)
        setAttribute(name, 'title', item.name)
        setText(note, item.note)
        // An item without a picture gets the film sign in its stead.
        show(picture, item.picture !== undefined)
        show(film, item.picture === undefined)
        setAttribute(picture, 'src', item.picture)
        setAttribute(button, 'aria-current', chosen ? 'true' : undefined)
        setClass(button, 'offCanvas', !shown)
        setText(toggle, shown ? 'Hide' : 'Show')
        setAttribute(toggle, 'aria-label', `${shown ? 'Hide' : 'Show'} ${item.name}`)
      },
    }
  }

  return {
    root,
    show(next, chosen) {
      const before = items
      // The check below compares by identity, so it relies on `keepSame` handing back the earlier
      // object for an item that is unchanged.
      items = keepSame(before, next)
      // Missing rows are made before the children are placed, since the lookup there expects a row
      // for every key.
      for (const item of items) if (!rows.has(item.key)) rows.set(item.key, createRow(item))
      placeChildren(
        root,
        items.map(({ key }) => rows.get(key)!.root),
      )
      for (const [place, item] of items.entries()) {
        // When the choice goes from A to B, `marked` is still A, so both rows are drawn and the
        // others are left alone. An item that has shifted differs from the one formerly at its
        // place and is drawn as well.
        const moved = item !== before[place] || (chosen !== marked && [chosen, marked].includes(item.key))
        if (moved) rows.get(item.key)?.draw(item, item.key === chosen)
      }
      marked = chosen
    },
  }
}
