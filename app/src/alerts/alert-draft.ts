import { boundedNumber } from '../core/normalize.ts'
import type { AlertTarget } from './alert-cards.ts'
import type { AlertDecoration } from './alert-decoration.ts'
import type { AlertRuleInput } from './bridge.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertRule } from './local-alert-config.ts'

/** Stands among the pictures, and means the one of the gift that was received. */
export const tiktokGiftPictureChoice = 'tiktok-gift-picture'

/** The alert that the editor is open on. */
export interface QuickTarget extends AlertTarget {
  key: string
  title: string
  /** Over the title: where the alert plays. */
  eyebrow: string
  /** The saved rule's, or the one that a new rule will get. */
  ruleId: string
  /** It goes back to its default in place of being deleted. */
  builtIn: boolean
}

/** What the creator can choose for an alert. */
export interface QuickDraft {
  /** Empty for none. */
  soundAssetId: string
  /** An asset's id, `tiktokGiftPictureChoice`, or empty. */
  visualAssetId: string
  /** In percent. */
  volume: number
  durationSeconds: number
  audioStartSeconds: number
  videoSoundEnabled: boolean
  decoration: AlertDecoration
}

const wholeSeconds = (seconds: number) => boundedNumber(Math.round(seconds) || undefined, 2, 60, DEFAULT_SECONDS)

/** Whether an alert can play for a TikTok gift. */
export function tiktokGiftPictureApplies({ platform, eventType }: AlertTarget): boolean {
  return ['tiktok', 'all'].includes(platform) && ['gift', 'all'].includes(eventType)
}

/** A saved alert in the editor's terms; without one, what a new alert starts with. */
export function quickDraft(rule?: Partial<LocalAlertRule>): QuickDraft {
  const { volume = DEFAULT_VOLUME, durationSeconds = DEFAULT_SECONDS } = rule ?? {}
  return {
    soundAssetId: rule?.soundAssetId ?? '',
    visualAssetId: rule?.useTikTokGiftImage ? tiktokGiftPictureChoice : (rule?.visualAssetId ?? ''),
    volume: Math.round(boundedNumber(volume, 0, 1, DEFAULT_VOLUME) * 100),
    durationSeconds: wholeSeconds(rule?.audioDurationSeconds ?? durationSeconds),
    audioStartSeconds: rule?.audioStartSeconds ?? 0,
    videoSoundEnabled: rule?.videoSoundEnabled ?? false,
    decoration: rule?.decoration ?? {},
  }
}

/** What edits change in the rule. Whatever they don't name stays as it is saved by then. */
export function quickChanges(target: AlertTarget, edits: Partial<QuickDraft>): AlertRuleInput {
  const { soundAssetId, visualAssetId, volume, durationSeconds, ...others } = edits
  const changes: AlertRuleInput = { ...others }
  if (soundAssetId !== undefined) {
    changes.soundAssetId = soundAssetId
    // The sound that was just picked is meant to be heard.
    if (soundAssetId) changes.videoSoundEnabled ??= false
  }
  if (visualAssetId !== undefined) {
    const giftPicture = visualAssetId === tiktokGiftPictureChoice
    // The chosen picture stays for gifts that bring none.
    if (!giftPicture) changes.visualAssetId = visualAssetId
    if (tiktokGiftPictureApplies(target)) changes.useTikTokGiftImage = giftPicture
  }
  if (volume !== undefined) changes.volume = volume / 100
  if (durationSeconds !== undefined) {
    changes.durationSeconds = wholeSeconds(durationSeconds)
    changes.audioDurationSeconds = changes.durationSeconds
  }
  return changes
}

/** The alert as it is until something is saved of it. */
export function quickStart({ ruleId, platform, eventType, detail }: QuickTarget): LocalAlertRule {
  const target = { platform, eventType, detail }
  return {
    ...{ id: ruleId, ...target, volume: DEFAULT_VOLUME, durationSeconds: DEFAULT_SECONDS },
    // "No" is a choice as well: else the gift picture of a more general alert would take the place of this one's own.
    ...(tiktokGiftPictureApplies(target) && { useTikTokGiftImage: false }),
  }
}
