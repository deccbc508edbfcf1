import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import { isOpen, type LiveAttentionItem } from '../../../evening/live-attention/live-attention.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { interactsOn } from '../../../voice/interactions/interaction-settings.ts'
import type { Interactions } from '../../../voice/interactions/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import { createDirectGiftSpeech } from '../direct-gift-speech.ts'

export interface TikTokGiftsOptions {
  speech: Pick<MountedSpeech, 'announce' | 'mayAnnounce' | 'pauseChanged'>
  attention: Pick<LiveAttention, 'addLiveAttention' | 'liveAttentionItems' | 'resolveAttentionWhere'>
  interactions: Pick<Interactions, 'settings'>
}

/** Gifts can come by the hundred, and the creator's inbox holds questions too. */
const MOST_SHOWN = 10
const MOST_PRICES = 1000
const REPORT = 'tiktok-gift:'

/** Thanks the viewers of a TikTok LIVE for their gifts, and shows the creator who gave them. */
export function mountTikTokGifts(
  { status }: Pick<Shell, 'status'>,
  bridge: Pick<BridgeOf<typeof tiktokGiftsBridge>, 'onDirectTikTokGifts'>,
  { speech, attention, interactions }: TikTokGiftsOptions,
): void {
  const eligible = () => {
    const { settings } = interactions
    return speech.mayAnnounce() && settings.supporterThanks && interactsOn(settings, 'tiktok')
  }
  const thanks = createDirectGiftSpeech({
    eligible,
    speak() {
      const text = 'Thank you for the gifts!'
      speech.announce({ text, kind: 'gift-thanks', mostWaiting: 1, sourcePlatform: 'tiktok', canSpeak: eligible })
    },
  })

  /** What the gift of each item costs, by its key. */
  const prices = new Map<string, number>()

  /** What is great outlasts what is small; of equals the newest stay. */
  function makeRoom(): void {
    const priceOf = ({ dedupeKey }: LiveAttentionItem) => prices.get(dedupeKey) ?? 0
    const open = attention.liveAttentionItems.filter((item) => isOpen(item) && item.dedupeKey.startsWith(REPORT))
    const small = new Set(open.toSorted((a, b) => priceOf(b) - priceOf(a)).slice(MOST_SHOWN))
    if (small.size > 0) attention.resolveAttentionWhere((item) => small.has(item))
  }

  function showSupporter({ giftName, senderDisplayName = 'A viewer', observedAt }: DirectGiftNotice, price = 0): void {
    const dedupeKey = `${REPORT}${JSON.stringify([senderDisplayName, giftName])}`
    keepNewest(prices, dedupeKey, price, MOST_PRICES)
    attention.addLiveAttention({
      dedupeKey,
      kind: 'supporter',
      priority: 'normal',
      title: 'Supporter moment',
      detail: `TikTok · ${senderDisplayName} sent ${giftName}`,
      platform: 'tiktok',
      createdAt: observedAt,
    })
  }

  bridge.onDirectTikTokGifts(({ creatorId, notices, prices: listed }) => {
    if (creatorId !== status.creator) return
    for (const notice of thanks.receive(creatorId, notices)) showSupporter(notice, listed[notice.giftName])
    makeRoom()
  })
  speech.pauseChanged.add((paused) => {
    if (paused) thanks.cancel()
  })
}
