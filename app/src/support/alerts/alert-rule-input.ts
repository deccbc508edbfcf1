/*
 * Builds a whole alert rule from untyped input, sending texts through `words` and numbers through
 * bounds with a default. The trigger is worked out first, because whether gift ranges are kept
 * depends on it.
 */
import { boundedNumber, record, text, type UnknownRecord } from '../../base/core/normalize.ts'
import { giftRangePlatform, normalizeGiftRanges } from '../stream-events/gift-ranges.ts'
import { normalizeAlertDecoration } from './alert-decoration.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertRule } from './local-alert-config.ts'

/**
 * The rule that a save asks for. Fields that it leaves out are not taken from the stored rule. Throws the creator's
 * sentence for gift sizes that can't be kept.
 */
export function alertRuleFrom(input: unknown, newId: string): LocalAlertRule {
  const given = record(input)
  const trigger = {
    platform: words(given.platform, 30).toLowerCase(),
    eventType: words(given.eventType, 50).toLowerCase(),
    detail: words(given.detail, 100).trim(),
    giftId: words(given.giftId, 100).trim(),
  }
  const decoration = normalizeAlertDecoration(given.decoration)
  // For a trigger that `giftRangePlatform` doesn't accept, ranges are dropped before
  // `normalizeGiftRanges` can throw over them.
  const hasRanges = given.giftRanges !== undefined && giftRangePlatform(trigger) !== undefined
  // Optional fields are spread in, so one without a value leaves no key behind.
  // `useTikTokGiftImage` is tested by type instead, which keeps an explicit false apart from no
  // answer.
  return {
    id: words(given.id, 100) || newId,
    platform: trigger.platform || 'all',
    eventType: trigger.eventType || 'all',
    detail: trigger.detail,
    ...(trigger.giftId && { giftId: trigger.giftId }),
    ...chosenMedia(given),
    videoSoundEnabled: given.videoSoundEnabled === true,
    ...(typeof given.useTikTokGiftImage === 'boolean' && { useTikTokGiftImage: given.useTikTokGiftImage }),
    ...(decoration && { decoration }),
    ...(hasRanges && { giftRanges: normalizeGiftRanges(given.giftRanges) }),
    volume: boundedNumber(given.volume, 0, 1, DEFAULT_VOLUME),
    durationSeconds: seconds(given.durationSeconds),
    audioStartSeconds: boundedNumber(given.audioStartSeconds, 0, 600, 0),
    audioDurationSeconds: seconds(given.audioDurationSeconds ?? given.durationSeconds),
  }
}

/**
 * A number becomes its digits first, so a gift id sent as 5655 is handled as "5655".
 */
function words(value: unknown, most: number): string {
  return text(typeof value === 'number' ? String(value) : value, most)
}

function chosenMedia({ soundAssetId, visualAssetId }: UnknownRecord): Partial<LocalAlertRule> {
  const sound = words(soundAssetId, 100)
  const visual = words(visualAssetId, 100)
  return { ...(sound && { soundAssetId: sound }), ...(visual && { visualAssetId: visual }) }
}

/** 0 stands for no choice. */
function seconds(value: unknown): number {
  // `||` turns 0 into undefined, so it gets the default instead of being held against the minimum
  // of 2. An audio length of 0 therefore ends at the default too, while a missing one takes the
  // alert's own length.
  return boundedNumber(value || undefined, 2, 60, DEFAULT_SECONDS)
}
