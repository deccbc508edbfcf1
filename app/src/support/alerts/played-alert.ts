import type { AlertEvent } from '../stream-events/alert-event.ts'
import type { RewardPresentation } from '../stream-events/reward-look.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertAsset, type LocalAlertRule } from './local-alert-config.ts'
import type { OverlayAlert } from './overlay-alert.ts'

export interface AlertMedia {
  sound?: LocalAlertAsset | undefined
  visual?: LocalAlertAsset | undefined
  /** The address of the received gift's picture; empty when the alert doesn't show it. */
  giftPicture?: string
}

type PlayedFields = Pick<
  OverlayAlert,
  | 'soundUrl'
  | 'visualUrl'
  | 'visualMimeType'
  | 'videoSoundEnabled'
  | 'volume'
  | 'durationSeconds'
  | 'audioStartSeconds'
  | 'audioDurationSeconds'
  | 'decoration'
>

function assetUrl(asset: LocalAlertAsset | undefined): string {
  return asset ? `/asset/${encodeURIComponent(asset.id)}` : ''
}

/** What a rule makes of an event: its sound and picture, how loud and how long. */
export function playedFields(
  event: AlertEvent,
  rule: LocalAlertRule | undefined,
  { sound, visual, giftPicture = '' }: AlertMedia,
): PlayedFields {
  const { volume = DEFAULT_VOLUME, durationSeconds = DEFAULT_SECONDS } = rule ?? {}
  return {
    soundUrl: assetUrl(sound),
    visualUrl: giftPicture || assetUrl(visual) || (event.profileImageUrl ?? ''),
    visualMimeType: giftPicture ? 'image/png' : (visual?.mimeType ?? ''),
    videoSoundEnabled: !giftPicture && rule?.videoSoundEnabled === true,
    volume,
    durationSeconds,
    audioStartSeconds: rule?.audioStartSeconds ?? 0,
    audioDurationSeconds: rule?.audioDurationSeconds ?? durationSeconds,
    ...(rule?.decoration && { decoration: rule.decoration }),
  }
}

/** What a channel point reward's own sound and look put in place of what the rules would play. */
export function rewardFields(event: AlertEvent, { rewardWins, ...look }: RewardPresentation): Partial<OverlayAlert> {
  if (!rewardWins) return {}
  const visualUrl = event.profileImageUrl ?? ''
  return { ...look, soundUrl: '', visualUrl, visualMimeType: '', videoSoundEnabled: false }
}
