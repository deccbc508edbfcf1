/*
 * Takes the gift news pushed to the window and makes two things of it: a spoken thank-you and an
 * entry for the creator to see. Notices go through the gift speech first, which answers those to
 * show and calls back when it is time to speak. Whether thanks are allowed is asked there and once
 * more by the announcement itself.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import type { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { interactsOn } from '../../../voice/interactions/interaction-settings.ts'
import type { Interactions } from '../../../voice/interactions/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import { createDirectGiftSpeech } from '../direct-gift-speech.ts'

export interface TikTokGiftsOptions {
  speech: Pick<MountedSpeech, 'announce' | 'mayAnnounce' | 'pauseChanged'>
  attention: Pick<LiveAttention, 'addLiveAttention'>
  interactions: Pick<Interactions, 'settings'>
}

/** Thanks the viewers of a TikTok LIVE for their gifts, and shows the creator who gave them. */
export function mountTikTokGifts(
  { status }: Pick<Shell, 'status'>,
  bridge: Pick<BridgeOf<typeof tiktokGiftsBridge>, 'onDirectTikTokGifts'>,
  { speech, attention, interactions }: TikTokGiftsOptions,
): void {
  // Reads the settings at each call instead of keeping them, so a change also reaches thanks that
  // still wait.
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

  // The key leaves out number and time, so a streak that grows from 1 to 40 keeps the same one. As
  // JSON, the pair stays distinct whatever characters the names contain.
  function showSupporter({ giftName, senderDisplayName = unnamedViewer, observedAt }: DirectGiftNotice): void {
    attention.addLiveAttention({
      dedupeKey: `tiktok-gift:${JSON.stringify([senderDisplayName, giftName])}`,
      kind: 'supporter',
      priority: 'normal',
      title: 'Supporter moment',
      detail: `TikTok · ${senderDisplayName} sent ${giftName}`,
      platform: 'tiktok',
      createdAt: observedAt,
    })
  }

  bridge.onDirectTikTokGifts(({ creatorId, notices }) => {
    if (creatorId !== status.creator) return
    for (const notice of thanks.receive(creatorId, notices)) showSupporter(notice)
  })
  // Only the start of a pause matters: thanks still pending are dropped, and its end brings none
  // back.
  speech.pauseChanged.add((paused) => {
    if (paused) thanks.cancel()
  })
}
