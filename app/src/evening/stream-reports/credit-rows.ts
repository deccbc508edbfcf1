import { list, text } from '../../base/core/normalize.ts'
import { keptGiftNotice } from '../../chat/tiktok/gift-notices.ts'
import type { DirectTikTokAnalytics } from '../../chat/tiktok/live-analytics.ts'
import {
  type CreditCategory,
  type CreditEntry,
  creditCategories,
  type StoredRecaps,
  type StreamRecap,
} from './stream-recap.ts'

const MOST_ROWS = 5000
const MOST_GIFT_NOTICES = 500

/** What of a report thanks people. */
export interface CreditsRecapInput {
  credits?: readonly CreditEntry[]
  analytics?: { directTikTok?: Pick<DirectTikTokAnalytics, 'gifts'> }
}

export interface CreditRow extends Omit<CreditEntry, 'reference'> {
  /** Tells rows apart, whatever they say. */
  id: string
}

/** The report whose supporters the credits name: the creator's open one, else their newest. */
export function creditsRecap({ active, history }: StoredRecaps, creatorId: string): StreamRecap | undefined {
  if (!creatorId) return undefined
  return [...(active ? [active] : []), ...history].find((recap) => recap.creatorId === creatorId)
}

/** Everybody whom a report can thank. What TikTok's page showed of gifts is thanked for once, and counted nowhere. */
export function recapCreditEntries(recap: CreditsRecapInput | undefined): CreditEntry[] {
  const shown = recap?.analytics?.directTikTok?.gifts.slice(-MOST_GIFT_NOTICES) ?? []
  const thanked = new Map<string, CreditEntry>()
  for (const { senderDisplayName = '', giftName, observedAt: at } of list(shown, MOST_GIFT_NOTICES, keptGiftNotice)) {
    const key = JSON.stringify([senderDisplayName, giftName])
    if (thanked.has(key)) continue
    const title = `${senderDisplayName || 'A TikTok viewer'} — thank you for ${giftName}!`
    const viewer = { name: senderDisplayName, platform: 'tiktok', at }
    thanked.set(key, { category: 'gifts', title, platform: 'TikTok', reference: `direct-observed:${key}`, viewer })
  }
  return [...(recap?.credits ?? []), ...thanked.values()]
}

/** Follows are free: when there are too many rows, the oldest of them go, and no supporter who paid. */
export function withoutSurplus<Row extends Pick<CreditEntry, 'category'>>(rows: readonly Row[], most: number): Row[] {
  let surplus = rows.length - most
  return rows.filter(({ category }) => {
    const leaves = surplus > 0 && category === 'followers'
    if (leaves) surplus -= 1
    return !leaves
  })
}

export function creditRows(
  entries: readonly CreditEntry[],
  { categories }: { categories: readonly CreditCategory[] } = { categories: creditCategories },
): CreditRow[] {
  const rows = new Map<string, CreditRow>()
  for (const { category, title, platform, reference, viewer } of entries) {
    if (!creditCategories.includes(category) || !categories.includes(category) || !title) continue
    const id = `${category}:${platform}:${reference || title}`
    const row = { id, category, title: text(title, 180), platform: text(platform, 30) }
    if (!rows.has(id)) rows.set(id, { ...row, ...(viewer && { viewer }) })
  }
  return withoutSurplus([...rows.values()], MOST_ROWS).slice(0, MOST_ROWS)
}
