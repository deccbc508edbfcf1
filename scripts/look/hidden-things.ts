import { showsWidget, standingIn } from '../../app/src/stream/overlay-projects/present-widgets.ts'
import { canvasSizes, type OverlayStudioCanvasFormat } from '../../app/src/stream/overlay-projects/widget-placement.ts'
import { designReach } from '../../app/src/stream/stream-design/apply-stream-design.ts'
import { normalizeStreamDesign, streamDesignForCollection } from '../../app/src/stream/stream-design/stream-design.ts'
import { type Area, shared, sizeOf } from '../../app/src/stream/widget-places/area.ts'
import type { Evening } from './composed-evening.ts'
import type { DrawnThing } from './drawn-things.ts'
import type { PlacedThings } from './evening-stage.ts'

/** Who loses something. */
export const losers = ['pays', 'face', 'code', 'aim', 'words', 'decoration'] as const
type Loser = (typeof losers)[number]
const weights: Record<Loser, number> = { pays: 5, face: 4, code: 3, aim: 2, words: 1, decoration: 0.2 }

function loserOf(id: string, { part, kind }: Pick<DrawnThing, 'part' | 'kind'>): Loser {
  if (id === 'sponsor') return kind === 'bar' ? 'decoration' : 'pays'
  if (kind === 'code' || part === 'charityLink') return 'code'
  if (kind === 'bar' || kind === 'picture') return 'decoration'
  return 'words'
}

export interface Loss {
  evening: number
  format: OverlayStudioCanvasFormat
  loser: Loser
  /** Whose it is, and which part of it. */
  id: string
  part: string
  by: string
  share: number
  /** Nothing that is written there is unusually long. */
  usual: boolean
}

/** Less than this can still be read. */
const HIDDEN = 0.15
/** What hides something for a while only. */
const passing = ['poll', 'countdown', 'alert', 'wheel', 'entry']
/** Of these, a part that is cut off comes by in a moment, or was meant to go. */
const running = ['ticker', 'donor-scroller', 'chat', 'events', 'tavrins']

/** What viewers can’t see or read of an evening, and because of whom. */
export function lossesOf(evening: Evening, format: OverlayStudioCanvasFormat, drawn: readonly PlacedThings[]): Loss[] {
  const found: Loss[] = []
  const isUsual = (...ids: string[]) => ids.every((id) => evening.sizes[id] !== 'long')
  const lose = (loser: Loser, id: string, part: string, by: string, share: number) => {
    if (share > HIDDEN)
      found.push({ evening: evening.place, format, loser, id, part, by, share, usual: isUsual(id, by) })
  }
  const inFront = (one: PlacedThings, other: PlacedThings) =>
    one.page === other.page ? one.order > other.order : one.page > other.page
  // What frames a game or a camera is open.
  const seen = drawn.filter(({ id, away }) => !away && id !== 'gameplay' && id !== 'camera')
  const { width, height } = canvasSizes[format]
  // The half of how far a design stands out of its panels is solid.
  const [above, after, below, before] = designReach(
    normalizeStreamDesign(evening.look && streamDesignForCollection(evening.look)),
  ).map((reach) => reach / 2)
  const framed = ({ left, top, right, bottom }: Area): Area => ({
    ...{ left: left - before! / width, right: right + after! / width },
    ...{ top: top - above! / height, bottom: bottom + below! / height },
  })
  for (const widget of seen) {
    for (const other of seen.filter((each) => each !== widget && inFront(each, widget))) {
      const covers = [
        ...other.grounds.map(framed),
        ...other.things.filter(({ kind }) => kind !== 'bar').map(({ area }) => area),
      ]
      for (const thing of widget.things) {
        const share = Math.max(0, ...covers.map((area) => shared(area, thing.area))) / (sizeOf(thing.area) || 1)
        lose(loserOf(widget.id, thing), widget.id, thing.part, other.id, share)
      }
    }
    for (const thing of running.includes(widget.id) ? [] : [...widget.things, ...widget.lost]) {
      lose(loserOf(widget.id, thing), widget.id, thing.part, 'cut off', 1 - thing.seen)
    }
    for (const thing of widget.things) {
      // Its own words on its own code or on each other.
      if (thing.kind !== 'text' || running.includes(widget.id)) continue
      for (const other of widget.things) {
        if (other === thing || other.kind === 'bar' || other.part === thing.part) continue
        if (other.kind === 'picture' && widget.id !== 'charity') continue
        const part = shared(other.area, thing.area) / Math.min(sizeOf(other.area), sizeOf(thing.area))
        // A single figure that is missing makes another sum.
        lose(loserOf(widget.id, other), widget.id, `${thing.part} on ${other.part}`, 'itself', 5 * part)
      }
    }
  }
  const shares = ({ left, top, right, bottom }: Area): Area => ({
    ...{ left: left / 100, top: top / 100, right: right / 100, bottom: bottom / 100 },
  })
  const layout = evening.project.formatLayouts[format]
  for (const { id, area } of standingIn(layout).filter((each) => each.id === 'camera' || each.id === 'gameplay')) {
    for (const other of seen) {
      const covers = [...other.grounds.map(framed), ...other.things.map((thing) => thing.area)]
      const share = Math.max(0, ...covers.map((each) => shared(each, shares(area)))) / sizeOf(shares(area))
      lose(id === 'camera' ? 'face' : 'aim', id, id, other.id, share)
    }
  }
  for (const { id, away } of drawn) {
    const [, loser] = [['sponsor', 'pays'] as const, ['charity', 'code'] as const].find(([each]) => each === id) ?? []
    if (away) lose(loser ?? 'words', id, 'gives way', away, 1)
  }
  const sponsor = seen.find(({ id }) => id === 'sponsor')
  const goal = sponsor?.things.some(({ part }) => part === 'sponsorGoalBar')
  if (goal && !sponsor!.things.some(({ part }) => part === 'sponsorGoalWords')) {
    lose('pays', 'sponsor', 'sponsorGoalWords', 'left out', 1)
  }
  for (const id of evening.on) {
    if (showsWidget(layout, id) && drawn.every((each) => each.id !== id)) lose('words', id, id, 'never drawn', 1)
  }
  return found
}

/** Only the worst of each kind counts, however many lines a widget has. */
export function worstOf(all: readonly Loss[]): Loss[] {
  const kept = new Map<string, Loss>()
  for (const loss of all) {
    const key = [loss.evening, loss.format, loss.loser, loss.id, loss.by].join()
    if ((kept.get(key)?.share ?? 0) < loss.share) kept.set(key, loss)
  }
  return [...kept.values()]
}

export function pointsOf({ loser, share, by, id }: Loss): number {
  return weights[loser] * Math.min(1, share) * (passing.includes(by) || passing.includes(id) ? 0.2 : 1)
}
