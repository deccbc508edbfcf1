import type { PageStorage } from '../../base/core/page-storage.ts'
import type { LibraryItem } from '../../guide/feature-library/library-item.ts'

export const MOST_PINS = 6

/** Tools that have their own tile on the Live screen, so they aren't offered a second time. */
export const streamControlWidgetIds: readonly string[] = ['shared-poll', 'game-queue', 'subathon', 'giveaway-reveal']

/** What opens over the Live screen; everything else has a page. */
const opensInPlace: readonly string[] = [
  ...streamControlWidgetIds,
  'countdown',
  'goal',
  'chat',
  'events',
  'creator',
  'watermark',
  'credits',
]

type Pinnable = Pick<LibraryItem, 'id' | 'kind'> & { future?: boolean }

const keyOf = (creatorId: string) => `qiv-live-widgets-v1:${encodeURIComponent(creatorId)}`

export const isPinnable = ({ kind, future }: Pinnable) => kind === 'Widgets' && future !== true

export const pinHint = (id: string) => (opensInPlace.includes(id) ? 'Open pop-out controls' : 'Open settings workspace')
export const isOpenedInPlace = (id: string) => opensInPlace.includes(id)

/** Also an empty choice is one. */
export function liveWidgetPinsSaved(storage: Pick<PageStorage, 'read'>, creatorId: string): boolean {
  return creatorId !== '' && Array.isArray(storage.read(keyOf(creatorId)))
}

/** The shortcuts of this creator; the stream's own tools while they chose none. */
export function liveWidgetPins(
  storage: Pick<PageStorage, 'read'>,
  creatorId: string,
  items: readonly Pinnable[],
): string[] {
  const pinnable = items.filter(isPinnable).map(({ id }) => id)
  if (!liveWidgetPinsSaved(storage, creatorId)) return streamControlWidgetIds.filter((id) => pinnable.includes(id))
  const saved = storage.read(keyOf(creatorId)) as unknown[]
  return [...new Set(saved)].filter((id): id is string => pinnable.includes(id as string)).slice(0, MOST_PINS)
}

/** The pins that stand in the row: those that merely repeat a tile are left out unless the creator wants them. */
export function shownWidgetPins(...from: Parameters<typeof liveWidgetPins>): string[] {
  const pins = liveWidgetPins(...from)
  const [storage, creatorId] = from
  return liveWidgetPinsSaved(storage, creatorId) ? pins : pins.filter((id) => !streamControlWidgetIds.includes(id))
}

export function saveWidgetPins(storage: PageStorage, creatorId: string, pins: readonly string[]): boolean {
  return storage.write(keyOf(creatorId), pins)
}
