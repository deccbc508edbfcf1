import { button, element } from './element.ts'

export interface TourCardActions {
  next(): void
  back(): void
  skip(): void
  retry(): void
  read(): void
  ask(): void
  pause(): void
  exit(): void
  /** Pixels at the window's upper edge that the card leaves free, such as those of a header with buttons. */
  headroom(): number
}

/** Pixels between the card and the window's edge. */
const EDGE = 16
/** Pixels between a control and the ring around it. */
const RING = 4
const LEAST = 2

function isRendered(target: Element): boolean {
  return target.isConnected && target.getClientRects().length > 0 && !target.closest('[hidden]')
}

/** The control that a selector means, once the creator can see it. */
export function findShown(selector: string): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(selector)].find(isRendered)
}

/** What moves an element when it is scrolled. */
function scrollerOf(target: Element): Element | undefined {
  for (let box = target.parentElement; box; box = box.parentElement) {
    if (box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)) return box
  }
  return undefined
}

/** The last dialog that is open over the page; what belongs beside its controls has to stand in it. */
function dialogInFront(): Element {
  return [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.body
}

/** The tour's card and the ring around the control that it speaks of. It keeps clear of that control. */
export class TourCard {
  readonly title = element('h2', { id: 'qivTourTitle', tabIndex: -1 })
  readonly text = element('p', { class: 'qivTourText' })
  readonly progress = element('p', { class: 'qivTourProgress' })
  readonly status = element('p', { class: 'qivTourStatus', role: 'status' })
  readonly next: HTMLButtonElement
  readonly back: HTMLButtonElement
  readonly skip: HTMLButtonElement
  readonly retry: HTMLButtonElement
  readonly ring = element('div', { class: 'qivTourRing', hidden: true })
  readonly root: HTMLElement
  target: HTMLElement | undefined

  readonly #headroom: () => number

  constructor(actions: TourCardActions) {
    this.#headroom = actions.headroom
    this.next = button('Next', 'primary', actions.next)
    this.back = button('Back', 'secondary', actions.back)
    this.skip = button('Skip', 'secondary', actions.skip)
    this.retry = button('Retry', 'secondary', actions.retry)
    this.root = element(
      'section',
      { class: 'qivTour', 'aria-labelledby': this.title.id, hidden: true },
      this.progress,
      this.title,
      this.text,
      this.status,
      element('div', { class: 'qivTourActions' }, this.back, this.skip, this.retry, this.next),
      element(
        'div',
        { class: 'qivTourActions' },
        button('Read aloud', 'quiet', actions.read),
        button('Ask Tavrin', 'quiet', actions.ask),
        button('Pause', 'quiet', actions.pause),
        button('End guide', 'quiet', actions.exit),
      ),
    )
    this.root.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape') return
      // A dialog in which the card stands stays open.
      event.preventDefault()
      event.stopPropagation()
      actions.pause()
    })
  }

  open(): void {
    this.root.hidden = false
    this.#putAt('bottom')
  }

  close(): void {
    this.root.hidden = true
    this.forgetTarget()
    document.body.append(this.ring, this.root)
  }

  forgetTarget(): void {
    this.target = undefined
    this.ring.hidden = true
  }

  moveToFront(): void {
    const place = dialogInFront()
    if (this.root.parentElement !== place) place.append(this.ring, this.root)
  }

  /** The dialog in which the card stands has been closed. */
  get isBuried(): boolean {
    const dialog = this.root.closest('dialog')
    return !this.root.hidden && dialog !== null && !dialog.open
  }

  /** To the middle of its page; to the end, where something that stays in place covers the middle. */
  bringIntoView(target: HTMLElement): void {
    target.scrollIntoView({ block: 'center', behavior: 'instant' })
    const { left, top, width, height } = target.getBoundingClientRect()
    const inFront = document.elementFromPoint(left + width / 2, top + height / 2)
    const isFree = !inFront || [target, this.root].some((part) => part.contains(inFront)) || inFront.contains(target)
    if (!isFree) target.scrollIntoView({ block: 'end', behavior: 'instant' })
    this.#makeRoom(target)
  }

  /** Where the card would cover it on both sides, the page moves. Of what is larger, the beginning shows: its fields. */
  #makeRoom(target: HTMLElement): void {
    if (this.#sideBeside(target)) return
    const scroller = scrollerOf(target)
    const move = (top: number) => scroller?.scrollBy({ top, behavior: 'instant' })
    const { from, to } = this.#freeAbove()
    const { top, bottom, height } = target.getBoundingClientRect()
    move(Math.min(bottom - to + RING, top - from))
    if (this.#sideBeside(target) || height > to - from) return
    // The page ends there, so it moves the other way.
    move(target.getBoundingClientRect().top - from - this.root.offsetHeight - RING)
  }

  /** Follows the control, which may have moved or gone. */
  place(): void {
    const { target, ring } = this
    if (this.root.hidden || !target || !isRendered(target)) {
      ring.hidden = true
      return
    }
    const { left, top, width, height } = target.getBoundingClientRect()
    ring.hidden = false
    Object.assign(ring.style, {
      left: `${Math.max(LEAST, left - RING)}px`,
      top: `${Math.max(LEAST, top - RING)}px`,
      width: `${Math.min(innerWidth - RING, width + 2 * RING)}px`,
      height: `${Math.min(innerHeight - RING, height + 2 * RING)}px`,
    })
    this.#putAt(this.#sideBeside(target) ?? 'bottom')
  }

  /** What a card at the bottom leaves free. */
  #freeAbove(): { from: number; to: number } {
    return { from: this.#headroom() + EDGE, to: innerHeight - 2 * EDGE - this.root.offsetHeight }
  }

  /** Where the card covers nothing of the control. */
  #sideBeside(target: HTMLElement): 'top' | 'bottom' | undefined {
    const { left, top, right, bottom } = target.getBoundingClientRect()
    const card = this.root.getBoundingClientRect()
    const { from, to } = this.#freeAbove()
    if (right <= card.left || left >= card.right || bottom <= to) return 'bottom'
    return top >= from + card.height ? 'top' : undefined
  }

  #putAt(side: 'top' | 'bottom'): void {
    const distance = EDGE + (side === 'top' ? this.#headroom() : 0)
    Object.assign(this.root.style, { top: 'auto', bottom: 'auto', [side]: `${distance}px` })
  }
}
