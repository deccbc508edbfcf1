import { list, record, text } from '../../base/core/normalize.ts'
import type { RecentSupport } from './recent-support-history.ts'

/** The live part of `/studio-state` with the newest supporters first. */
export const RECENT_SUPPORTERS = 'supporters'
const MOST_SUPPORTERS = 8

/** What leaves the app of somebody's support: enough to say who did what. */
export interface SupporterLine {
  id: string
  platform: string
  eventType: string
  title: string
}

const LONGEST = 200

function normalizeSupporterLine(value: unknown): SupporterLine | undefined {
  const { id, platform, eventType, title } = record(value)
  const line = {
    id: String(id ?? ''),
    platform: text(platform, LONGEST),
    eventType: text(eventType, LONGEST),
    title: text(title, LONGEST),
  }
  return line.title ? line : undefined
}

export function normalizeSupporterLines(value: unknown): SupporterLine[] {
  return list(value, MOST_SUPPORTERS, normalizeSupporterLine)
}

/** The history comes with the newest last. */
export function supporterLines(history: readonly RecentSupport[]): SupporterLine[] {
  return normalizeSupporterLines(history.toReversed())
}
