import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { widgetLimits } from '../overlay-projects/widget-limits.ts'
import { homePlacement } from '../overlay-projects/widget-places.ts'
import { areaOf } from '../widget-places/boxes.ts'
import { fitBox } from './fit-box.ts'
import {
  type Area,
  type AreaCentre,
  areas,
  type ItemChange,
  moved,
  resized,
  type Size,
  scaled,
  withColour,
  withLook,
} from './item-changes.ts'
import { type Clause, UnclearWish } from './wish-clauses.ts'
import type { Direction, Relation, Style, Word } from './wish-words.ts'

const STEP = 10
const steps: Readonly<Record<Direction, readonly [x: number, y: number]>> = {
  left: [-STEP, 0],
  right: [STEP, 0],
  up: [0, -STEP],
  down: [0, STEP],
}
/** Where "a bit to the left" leads. */
const directions: Readonly<Record<string, Direction>> = { left: 'left', right: 'right', top: 'up', bottom: 'down' }
/** Between two items, in percent. */
const GAP = 2

function demandRange(amount: number, name: keyof typeof widgetLimits): void {
  const { least, most } = widgetLimits[name]
  const unit = name === 'border' ? ' pixels' : '%'
  if (amount >= least && amount <= most) return
  throw new UnclearWish(
    `The ${name} can be ${least} to ${most}${unit}, so ${amount}${unit} isn’t possible. Nothing changed.`,
  )
}

function nudged(to: Direction, amount: number): ItemChange {
  const [x, y] = steps[to]
  return (item, format) =>
    fitBox({ ...item, xPercent: item.xPercent + x * amount, yPercent: item.yPercent + y * amount }, format)
}

/** To a side of the picture, or right into a corner. What stands even further on that side stays there. */
function towards(area: Area): ItemChange {
  const { xPercent, yPercent }: AreaCentre = areas[area]
  if (xPercent !== undefined && yPercent !== undefined) return moved(area)
  const isThere = (own: number, wanted = own) => (wanted < 50 ? own <= wanted : own >= wanted)
  return (item, format) =>
    isThere(item.xPercent, xPercent) && isThere(item.yPercent, yPercent) ? item : moved(area)(item, format)
}

/** Right beside another item, on that side of it. */
export function beside(other: OverlayDesignPlacement, to: Relation): ItemChange {
  return (item, format) => {
    const [own, its] = [areaOf(item, format), areaOf(other, format)]
    const [width, height] = [(own.right - own.left) / 2, (own.bottom - own.top) / 2]
    const side = other.xPercent > 50 ? 'left' : 'right'
    const places: Record<Exclude<Relation, 'beside'>, Partial<OverlayDesignPlacement>> = {
      above: { xPercent: other.xPercent, yPercent: its.top - GAP - height },
      below: { xPercent: other.xPercent, yPercent: its.bottom + GAP + height },
      left: { xPercent: its.left - GAP - width, yPercent: other.yPercent },
      right: { xPercent: its.right + GAP + width, yPercent: other.yPercent },
    }
    return fitBox({ ...item, ...places[to === 'beside' ? side : to] }, format)
  }
}

const atItsUsualPlace: ItemChange = (item, format) => {
  const { xPercent, yPercent, widthPercent } = homePlacement(item.id, format)
  return { ...item, xPercent, yPercent, widthPercent }
}

const overAll: ItemChange = (item) => ({ ...item, xPercent: 50, yPercent: 50, widthPercent: 100 })

const faded =
  (by: number): ItemChange =>
  (item) => ({ ...item, opacity: Math.min(1, Math.max(widgetLimits.opacity.least / 100, (item.opacity ?? 1) + by)) })

/** A line that nobody sees yet shows with its first colour or width. */
const withBorder: ItemChange = (item, format) =>
  (item.border?.style ?? 'off') === 'off' ? withLook('solid')(item, format) : item

function withThickness(width: number): ItemChange {
  demandRange(width, 'border')
  return (item, format) => {
    const lined = withBorder(item, format)
    return { ...lined, border: { ...lined.border!, width } }
  }
}

function styled({ look, colour }: Style): ItemChange {
  return (item, format) => {
    const dressed = look ? withLook(look)(item, format) : withBorder(item, format)
    return colour ? withColour(colour === 'accent' ? undefined : colour)(dressed, format) : dressed
  }
}

function set({ what, percent }: Extract<Word, { is: 'set' }>): ItemChange {
  demandRange(percent, what === 'x' || what === 'y' ? 'position' : what)
  const fields = {
    width: { widthPercent: percent },
    opacity: { opacity: percent / 100 },
    x: { xPercent: percent },
    y: { yPercent: percent },
  }
  return (item) => {
    const next = { ...item, ...fields[what] }
    const half = next.widthPercent / 2
    // What grows beside an edge moves away from it.
    return what === 'width' ? { ...next, xPercent: Math.min(100 - half, Math.max(half, next.xPercent)) } : next
  }
}

/** "Top center" is at the top. */
function centerFirst<Each extends Word>(words: readonly Each[]): Each[] {
  const isCenter = (word: Word) => word.is === 'area' && word.area === 'center'
  return [...words.filter(isCenter), ...words.filter((word) => !isCenter(word))]
}

export function isStep(area: Area, clause: Clause): boolean {
  const direction = directions[area]
  const goesOn = clause.has('nudge') && (direction === 'left' || direction === 'right')
  return (
    direction !== undefined && (goesOn || clause.has('everything') || (clause.has('amount') && !clause.has('size')))
  )
}

/** "A bigger border", or "the border on my camera bigger". */
function isOfBorder(size: Word, { words }: Clause): boolean {
  const at = words.indexOf(size)
  return [words[0], words[at - 1], words[at + 1]].some((word) => word?.is === 'border')
}
const thickness: Readonly<Record<Size, number>> = { smaller: 2, small: 2, medium: 4, larger: 8, large: 8 }

function sized(size: Size, amount: number): ItemChange {
  if (size === 'larger') return scaled(1.25 ** amount)
  if (size === 'smaller') return scaled(0.8 ** amount)
  return (item, format) => {
    const next = resized(size)(item, format)
    // What is even larger, or smaller, stays so.
    const stays = size === 'large' ? item.widthPercent > next.widthPercent : item.widthPercent < next.widthPercent
    return stays && size !== 'medium' ? item : next
  }
}

/** What a word says of an item; nothing when it says something else. */
function changeOf(word: Word, clause: Clause): ItemChange | undefined {
  const amount = clause.all('amount')[0]?.share ?? 1
  switch (word.is) {
    case 'area':
      return isStep(word.area, clause) ? nudged(directions[word.area]!, amount) : towards(word.area)
    case 'step':
      return nudged(word.to, word.percent / STEP)
    case 'nudge':
      return nudged(word.to, clause.has('size') ? 1 : amount)
    case 'size':
      return isOfBorder(word, clause) ? withThickness(thickness[word.size]) : sized(word.size, amount)
    case 'across':
      return (item, format) => moved(item.xPercent > 50 ? 'left' : 'right')(item, format)
    case 'times':
      return scaled(word.share)
    case 'style':
      return styled(word.style)
    case 'thickness':
    case 'pixels':
      return withThickness(word.pixels)
    case 'border':
      return withBorder
    case 'fade':
      return faded(word.by * amount)
    case 'set':
      return set(word)
    case 'back':
      return atItsUsualPlace
    case 'full':
      return overAll
    default:
      return undefined
  }
}

const names: readonly Word['is'][] = ['item', 'it', 'everything', 'except', 'project']
const places: readonly Word['is'][] = ['area', 'step', 'nudge', 'across', 'back', 'full']
const looks: readonly Word['is'][] = ['border', 'style', 'thickness']

/** What is heard of a clause, by what it is about. */
function heardWords(clause: Clause): readonly Word['is'][] {
  if (clause.has('swap')) return ['swap', 'item']
  if (clause.has('relation')) return ['relation', 'item', 'it', 'show']
  if (clause.hidesItems) return [...names, 'hide']
  if (clause.has('hide')) return [...names, 'hide', 'border', 'style']
  const takesAmount = clause.has('size', 'fade', 'nudge') || clause.all('area').some(({ area }) => isStep(area, clause))
  return [
    ...([...names, ...looks, 'show', 'size', 'times', 'fade', 'set'] as const),
    ...(takesAmount ? (['amount'] as const) : []),
    // A line has no place of its own.
    ...(clause.has('border') ? (['pixels'] as const) : places),
  ]
}

/** Whether every word of a clause does something. What would be lost without a word may be what the creator meant. */
export function isHeard(clause: Clause): boolean {
  const heard = heardWords(clause)
  return clause.words.every(({ is }) => heard.includes(is))
}

/** Said of everything, and the other way round of one item, they come to nothing. */
export const relative: readonly Word['is'][] = ['size', 'nudge', 'step']

/** What a word settles, so that another one can't settle it differently without undoing it. */
export function settled(word: Word, clause: Clause): Readonly<Record<string, unknown>> {
  switch (word.is) {
    case 'show':
      return { shown: true }
    case 'hide':
      return clause.hidesItems ? { shown: false } : { look: 'off' }
    case 'style':
      // "Remove the red border" only says which one.
      return clause.has('hide') ? {} : { look: word.style.look, colour: word.style.colour }
    case 'area':
      return word.area === 'center' ? {} : areas[word.area]
    case 'full':
      return areas.center
    case 'set':
      return { [word.what]: word.percent }
    case 'nudge':
    case 'step':
      return steps[word.to][0] === 0 ? { upwards: word.to } : { sideways: word.to }
    case 'size':
      return { size: word.size.startsWith('small') }
    default:
      return {}
  }
}

/** All that a clause makes of its items, beside showing and hiding them. */
export function itemChanges(clause: Clause): ItemChange[] {
  if (clause.has('hide') && !clause.hidesItems) return [withLook('off')]
  return centerFirst(clause.words).flatMap((word) => changeOf(word, clause) ?? [])
}
