import { element } from '../../../base/page-tools/window/index.ts'
import type { TryOn } from '../try-on.ts'
import { createLibraryCard, type DrawnCard, type LibraryCard } from './library-card.ts'
import { type ShownPreviews, showPreviews } from './shown-previews.ts'

interface DrawnEntry extends DrawnCard {
  card: LibraryCard
}

export interface CardGroup {
  /** Stands over the cards where there are several groups. */
  heading?: string
  cards: readonly LibraryCard[]
}

export interface ShownCardsOptions {
  /** What the cards scroll in. */
  scroller: HTMLElement
  tryOn: TryOn
  add(card: LibraryCard, button: HTMLButtonElement): void
}

/** The cards on screen. The canvas may wear one of them. */
export class ShownCards {
  readonly root: HTMLElement = element('div', { class: 'libraryGrid' })
  readonly #options: ShownCardsOptions
  readonly #previews: ShownPreviews
  #drawn: DrawnEntry[] = []
  #tried: DrawnEntry | undefined

  constructor(options: ShownCardsOptions) {
    this.#options = options
    this.#previews = showPreviews(options.scroller)
    options.tryOn.onChange(() => {
      if (!options.tryOn.trial) this.#markTried(undefined)
    })
  }

  /** Shows these in place of the others; `none` where there are none. */
  draw(groups: readonly CardGroup[], none: HTMLElement): void {
    this.clear()
    const lists = groups.flatMap(({ heading, cards }) => {
      if (cards.length === 0) return []
      return [...(heading ? [element('h4', { text: heading })] : []), this.#createList(cards)]
    })
    this.root.replaceChildren(...(lists.length > 0 ? lists : [none]))
    for (const { place, card } of this.#drawn) this.#previews.add(place, card.preview)
  }

  clear(): void {
    this.#options.tryOn.end()
    this.#previews.clear()
    this.#drawn = []
    this.root.replaceChildren()
  }

  find(id: string): DrawnCard | undefined {
    return this.#drawn.find(({ card }) => card.id === id)
  }

  /** A theme in other colours, also on the canvas if it is tried there. */
  recolour(card: LibraryCard): void {
    const entry = this.#entryOf(card)
    if (!entry) return
    this.#previews.add(entry.place, card.preview)
    const trial = entry === this.#tried ? card.trial?.() : undefined
    if (trial) this.#options.tryOn.start(trial)
  }

  /** Answers how to give the focus back once the cards are drawn anew, if one of them has it. */
  heldFocus(otherwise: HTMLElement): (() => void) | undefined {
    const focused = document.activeElement
    const held = this.#drawn.find((entry) => entry.root.contains(focused))
    if (!focused || !held) return undefined
    const label = focused.getAttribute('aria-label')
    return () => {
      const entry = this.#drawn.find(({ card }) => card.id === held.card.id && card.view === held.card.view)
      const controls = [...(entry?.root.querySelectorAll<HTMLElement>('button:enabled, input:enabled') ?? [])]
      const same = controls.find((control) => label && control.getAttribute('aria-label') === label)
      // What a card's badges mean is no step further.
      const next = controls.find((control) => !control.closest('.libraryBadges'))
      ;(same ?? next ?? otherwise).focus({ preventScroll: true })
    }
  }

  #entryOf(card: LibraryCard): DrawnEntry | undefined {
    return this.#drawn.find((entry) => entry.card === card)
  }

  #createList(cards: readonly LibraryCard[]): HTMLElement {
    const { tryOn, add } = this.#options
    const entries = cards.map((card) => {
      const host = {
        tryOn: (trial: Parameters<TryOn['start']>[0]) => {
          tryOn.start(trial)
          this.#markTried(this.#entryOf(card))
        },
        tryOff: () => tryOn.end(),
        add,
      }
      return { ...createLibraryCard(card, host), card }
    })
    this.#drawn.push(...entries)
    return element('ul', { class: 'libraryCards' }, ...entries.map(({ root }) => root))
  }

  #markTried(next: DrawnEntry | undefined): void {
    this.#tried?.markTried(false)
    next?.markTried(true)
    this.#tried = next
  }
}
