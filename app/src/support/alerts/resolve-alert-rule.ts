import { countText } from '../../base/core/counted.ts'
import { giftNameKey, type TikTokGiftCatalogEntry } from '../../chat/tiktok/gift-pictures.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { chooseGiftRange, giftAmount, giftRangePlatform } from '../stream-events/gift-ranges.ts'
import { localEventFamily } from './alert-family.ts'
import type { LocalAlertRule } from './local-alert-config.ts'

type Rules = readonly LocalAlertRule[]
type Gifts = readonly TikTokGiftCatalogEntry[]

/** Events of the service's games for which no alert rule plays. For the wheel, the creator can choose a sound. */
const wordless = new Set(['points drop', 'reward info'])
const WHEEL = 'points wheel'

/**
 * The one rule that an event plays: the most specific that fits, with the sound and picture that it lacks taken from the
 * more general ones. Nothing when no rule fits.
 */
export function resolveLocalAlertRule(event: AlertEvent, rules: Rules, gifts: Gifts = []): LocalAlertRule | undefined {
  const eventType = (event.eventType ?? '').toLowerCase()
  if (wordless.has(eventType)) return undefined
  if (eventType === WHEEL) return wheelSound(rules)
  const [first, ...lower] = candidates(event, rules, gifts)
  return first && sized(withInheritedMedia(first, lower), event)
}

function wheelSound(rules: Rules): LocalAlertRule | undefined {
  const rule = rules.find(({ eventType }) => eventType === 'points-wheel')
  if (!rule?.soundAssetId) return undefined
  const { visualAssetId: _picture, ...sound } = rule
  return { ...sound, videoSoundEnabled: false } as LocalAlertRule
}

/** The most specific rule first; of several that fit equally well, the one that was saved first. */
function candidates(event: AlertEvent, rules: Rules, gifts: Gifts): LocalAlertRule[] {
  const platform = (event.platform ?? '').toLowerCase()
  const family = localEventFamily(event.eventType)
  const giftedSub = giftNameKey(event.giftName) === 'gifted subscription'
  const names = namesEvent(event, gifts)
  const own = (rule: LocalAlertRule) => rule.platform.toLowerCase() === platform
  const general = (rule: LocalAlertRule) => rule.platform === 'all'
  const levels: ((rule: LocalAlertRule) => boolean)[] = [
    (rule) => own(rule) && [family, 'all'].includes(rule.eventType) && names(rule),
    (rule) => general(rule) && rule.eventType === family && names(rule),
    (rule) => giftedSub && general(rule) && rule.eventType === 'gifted-sub',
    (rule) => own(rule) && rule.eventType === family && !rule.detail,
    (rule) => general(rule) && rule.eventType === family && !rule.detail,
    // Rewards are redeemed all the time, so the alerts for every kind of event leave them out.
    (rule) => family !== 'channel-points' && own(rule) && rule.eventType === 'all' && !rule.detail,
    (rule) => family !== 'channel-points' && general(rule) && rule.eventType === 'all' && !rule.detail,
  ]
  return [...new Set(levels.flatMap((fits) => rules.find(fits) ?? []))]
}

function namesEvent(event: AlertEvent, gifts: Gifts): (rule: LocalAlertRule) => boolean {
  const listed = event.giftId ? gifts.find(({ giftId }) => giftId === event.giftId) : undefined
  const { giftName, giftQuantity = 1 } = event
  // A creator may have said how many, as in "1,000 Bits", or that alone.
  const amounts = giftName ? [String(giftQuantity), countText(giftQuantity)] : []
  // The platform may call the gift by its name in the viewer's language.
  const names = [giftName, listed?.name, ...amounts, ...amounts.map((amount) => `${amount} ${giftName}`)]
    .map(giftNameKey)
    .filter(Boolean)
  return ({ detail, giftId }) => {
    const wanted = giftNameKey(detail)
    if (!wanted) return false
    if (giftId && event.giftId) return giftId === event.giftId
    if (names.length > 0) return names.includes(wanted)
    return giftNameKey(event.senderName) === wanted || saysWords(giftNameKey(event.title), wanted)
  }
}

/** "hi" stands in "ann says hi", not in "chitra". */
function saysWords(sentence: string, words: string): boolean {
  const apart = (character: string | undefined) => !character || !/[\p{L}\p{N}]/u.test(character)
  for (let at = sentence.indexOf(words); at >= 0; at = sentence.indexOf(words, at + 1)) {
    if (apart(sentence[at - 1]) && apart(sentence[at + words.length])) return true
  }
  return false
}

function withInheritedMedia(first: LocalAlertRule, lower: Rules): LocalAlertRule {
  const rule = { ...first }
  for (const next of lower) {
    const silent = !rule.soundAssetId
    rule.useTikTokGiftImage ??= next.useTikTokGiftImage
    if (!rule.visualAssetId && next.visualAssetId) {
      rule.visualAssetId = next.visualAssetId
      if (silent) rule.videoSoundEnabled = next.videoSoundEnabled
    }
    if (silent && next.soundAssetId) {
      // The start is taken over with the sound; how long it plays stays the alert's own.
      const { soundAssetId, audioStartSeconds } = next
      Object.assign(rule, { soundAssetId, audioStartSeconds })
    }
  }
  return rule
}

/** Bigger gifts may bring media of their own. */
function sized(rule: LocalAlertRule, event: AlertEvent): LocalAlertRule {
  if (!giftRangePlatform(rule)) return rule
  const range = chooseGiftRange(rule.giftRanges, giftAmount(event))
  if (!range) return rule
  const { soundAssetId, visualAssetId } = range
  return {
    ...rule,
    ...(visualAssetId && { visualAssetId }),
    ...(soundAssetId && { soundAssetId, videoSoundEnabled: false }),
  }
}
