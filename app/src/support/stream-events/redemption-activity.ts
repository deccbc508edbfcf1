import { list, numberFromText, personName, record, text } from '../../base/core/normalize.ts'
import type { AlertEvent } from './alert-event.ts'
import { isRewardId } from './reward-id.ts'

const NEWEST_READ = 50
const platforms = ['Twitch', 'Kick']

export interface RedemptionActivity {
  /** Where the next read goes on; never below the one that was asked with. */
  cursor: number
  events: AlertEvent[]
}

function position(value: unknown): number {
  const number = numberFromText(value)
  return Number.isSafeInteger(number) ? (number as number) : Number.NEGATIVE_INFINITY
}

/** The viewer's words are only read aloud where the creator chose that for the reward. */
function readAloudFields(item: Record<string, unknown>, message: string): AlertEvent {
  if (item.readAloud !== true || !message) return {}
  const viewerId = text(item.viewerId, 100)
  const viewerLogin = text(item.viewerLogin, 60)
  return {
    readAloud: true,
    viewerName: personName(item.viewer, 60),
    ...(viewerId && { viewerId }),
    ...(viewerLogin && { viewerLogin }),
  }
}

function redemptionEvent(value: unknown, after: number): AlertEvent | undefined {
  const item = record(value)
  const seq = position(item.seq)
  const title = personName(item.title, 200)
  const createdAt = text(item.createdAt, 100)
  if (seq <= after || !platforms.includes(item.platform as string) || !title) return undefined
  if (Number.isNaN(Date.parse(createdAt))) return undefined
  const message = text(item.message, 200)
  const rewardTitle = text(item.rewardTitle, 80)
  return {
    // The service numbers redemptions apart from its other rows.
    id: -seq,
    platform: item.platform as string,
    eventType: 'Channel Points',
    title,
    message,
    createdAt,
    ...readAloudFields(item, message),
    ...(isRewardId(item.rewardId) && rewardTitle && { rewardId: item.rewardId, rewardTitle }),
  }
}

/** The redemptions of an alert poll's answer as rows of the activity feed. */
export function channelPointsActivityEvents(value: unknown, after: number): RedemptionActivity {
  const { cursor, items } = record(value)
  const newest = Array.isArray(items) ? items.slice(-NEWEST_READ) : []
  const events = list(newest, NEWEST_READ, (item) => redemptionEvent(item, after))
  return { cursor: Math.max(after, position(cursor), ...events.map(({ id }) => -Number(id))), events }
}
