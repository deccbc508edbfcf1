import { countText } from '../../base/core/counted.ts'
import { isCount, isRecord, listed, record, type UnknownRecord } from '../../base/core/normalize.ts'
import { platformNames } from '../../base/core/platforms.ts'
import { type CreatorPlatform, creatorPlatformOrder } from '../chat-readers/chat-platforms.ts'

const statuses = ['live', 'offline', 'unavailable', 'error'] as const

/** How many watch on one platform. Without a count nobody knows, which is never the same as nobody. */
export interface ViewerReading {
  platform: CreatorPlatform
  status: (typeof statuses)[number]
  viewers?: number
  checkedAt?: string
  /** Read on the creator's own LIVE page. */
  source?: 'direct-tiktok'
  /** The count as that page writes it, such as "1.2K". */
  displayText?: string
  streamId?: string
  /** An earlier count, kept while newer readings fail. */
  lastKnown?: true
}

export interface LiveViewerSnapshot {
  creatorId: string
  readings: ViewerReading[]
  /** Which of the service's answers came. */
  refresh?: { observations: boolean; rumble: boolean }
}

export const UNKNOWN = 'Unavailable'
export const LAST_KNOWN = ' (last known)'
const FARTHEST_AHEAD = 60_000
const DISPLAYED = /^\d[\d.,KMB]{0,18}$/i

/** Milliseconds for which a reading holds. */
const freshFor = ({ source }: ViewerReading) => (source ? 90_000 : 120_000)
const timeOf = ({ checkedAt }: ViewerReading) => Date.parse(checkedAt ?? '')

/** Rumble's own figures, which say more than the service's look at the channel. */
function rumbleStream(insights: unknown): UnknownRecord | undefined {
  const { streams, sampledAt: checkedAt } = record(insights)
  if (!Array.isArray(streams)) return undefined
  const [live, ...others] = streams.filter((stream) => record(stream).live === true)
  // Who watches two streams would be counted twice.
  if (others.length > 0) return { status: 'unavailable', checkedAt }
  return live ? { status: 'live', viewers: record(live).viewerCount, checkedAt } : { status: 'offline', checkedAt }
}

function normalizeReading(platform: CreatorPlatform, found: unknown): ViewerReading {
  const { status: said, viewers, checkedAt: checked, source, displayText, streamId, lastKnown } = record(found)
  const status = listed(said, statuses, 'unavailable')
  const time = typeof checked === 'string' ? Date.parse(checked) : Number.NaN
  const checkedAt = Number.isNaN(time) ? undefined : new Date(time).toISOString()
  const direct = platform === 'tiktok' && source === 'direct-tiktok'
  return {
    platform,
    status,
    ...(status === 'live' && checkedAt && isCount(viewers) && { viewers }),
    ...(checkedAt && { checkedAt }),
    ...(direct && { source }),
    ...(direct && typeof displayText === 'string' && DISPLAYED.test(displayText) && { displayText }),
    ...(typeof streamId === 'string' && streamId.length <= 200 && { streamId }),
    ...(lastKnown === true && { lastKnown }),
  }
}

/** One reading for each platform, whatever the service and TikTok's page said. */
export function normalizeLiveViewers(observations: unknown, rumble: unknown, tiktok: unknown): ViewerReading[] {
  const rows = Array.isArray(observations) ? observations.filter(isRecord) : []
  return creatorPlatformOrder.map((platform) => {
    if (platform === 'tiktok') return normalizeReading(platform, tiktok)
    const insights = platform === 'rumble' ? rumbleStream(rumble) : undefined
    return normalizeReading(platform, insights ?? rows.find((row) => row.platform === platform))
  })
}

function countOf({ status, displayText, viewers }: ViewerReading): string {
  if (status !== 'live') return ''
  return displayText ?? (viewers === undefined ? '' : countText(viewers))
}

export function viewerLabel(reading: ViewerReading, now = Date.now()): string {
  const age = now - timeOf(reading)
  if (!(age >= -FARTHEST_AHEAD && age <= freshFor(reading))) return UNKNOWN
  if (reading.status === 'offline') return 'Offline'
  const count = countOf(reading)
  return count ? count + (reading.lastKnown ? LAST_KNOWN : '') : UNKNOWN
}

/** What a screen reader says of one platform. */
export function viewerAccessibleName(platform: CreatorPlatform, label: string): string {
  const name = platformNames[platform]
  if (label === 'Offline') return `${name}: offline`
  if (label === UNKNOWN) return `${name}: viewer count unavailable`
  const count = label.replace(LAST_KNOWN, '')
  return `${name}: ${count} ${count === '1' ? 'viewer' : 'viewers'}${count === label ? '' : ', last known'}`
}

/** The newer of two readings, or the last count while it is fresh and nothing says that it is over. */
function newerReading(before: ViewerReading | undefined, next: ViewerReading, now: number): ViewerReading {
  if (!before) return next
  const age = now - timeOf(before)
  // TikTok's page tells its count at once, so an answer that was long on its way knows less.
  const local = next.platform === 'tiktok' && age >= -5000 && age <= 90_000
  if (local && timeOf(before) > (timeOf(next) || 0)) {
    const failed = next.status === 'error' && !next.checkedAt && before.status === 'live'
    return failed ? { ...before, lastKnown: true } : before
  }
  const over =
    next.status === 'offline' ||
    (next.source !== undefined && next.status === 'unavailable') ||
    (next.streamId !== undefined && next.streamId !== before.streamId)
  const held = age >= 0 && age <= freshFor(before) && countOf(before) !== ''
  return held && !over && countOf(next) === '' ? { ...before, lastKnown: true } : next
}

export function mergeViewerReadings(
  current: readonly ViewerReading[],
  incoming: readonly ViewerReading[],
  now = Date.now(),
): ViewerReading[] {
  return incoming.map((next) =>
    newerReading(
      current.find(({ platform }) => platform === next.platform),
      next,
      now,
    ),
  )
}
