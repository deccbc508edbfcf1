import { boundedNumber } from '../../base/core/normalize.ts'
import { isPlatform, platformNames } from '../../base/core/platforms.ts'
import {
  type AlertCard,
  type AlertChoice,
  type AlertTarget,
  type PlatformOverride,
  platformTarget,
  sameTarget,
} from './alert-cards.ts'
import type { AlertDecoration } from './alert-decoration.ts'
import { giftedSubDetail } from './alert-family.ts'
import type { AlertRuleInput } from './bridge.ts'
import {
  DEFAULT_SECONDS,
  DEFAULT_VOLUME,
  generalAlertId,
  isGeneralAlert,
  type LocalAlertRule,
} from './local-alert-config.ts'

/** Stands among the pictures, and means the one of the gift that was received. */
export const tiktokGiftPictureChoice = 'tiktok-gift-picture'

/** The alert that the editor is open on. */
export interface QuickTarget extends AlertTarget {
  key: string
  title: string
  /** Over the title: where the alert plays. */
  eyebrow: string
  /** Empty for an alert of which nothing is saved, unless its id is known beforehand. */
  ruleId: string
  /** The TikTok gift whose name it is for. */
  giftId?: string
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
  /** Platform and event, with a space between. */
  event: string
  /** The name that narrows it to some events; empty for all of their kind. */
  detail: string
}

const wholeSeconds = (seconds: number) => boundedNumber(Math.round(seconds) || undefined, 2, 60, DEFAULT_SECONDS)

/** Whether an alert can play for a TikTok gift. */
export function tiktokGiftPictureApplies({ platform, eventType }: Omit<AlertTarget, 'detail'>): boolean {
  return ['tiktok', 'all'].includes(platform) && ['gift', 'all'].includes(eventType)
}

function showsGiftPicture({ platform = 'all', eventType = 'all', useTikTokGiftImage }: Partial<LocalAlertRule> = {}) {
  return useTikTokGiftImage === true && tiktokGiftPictureApplies({ platform, eventType })
}

/** A saved alert in the editor's terms; without one, what a new alert starts with. */
export function quickDraft(rule?: Partial<LocalAlertRule>): QuickDraft {
  const { volume = DEFAULT_VOLUME, durationSeconds = DEFAULT_SECONDS } = rule ?? {}
  return {
    soundAssetId: rule?.soundAssetId ?? '',
    visualAssetId: showsGiftPicture(rule) ? tiktokGiftPictureChoice : (rule?.visualAssetId ?? ''),
    volume: Math.round(boundedNumber(volume, 0, 1, DEFAULT_VOLUME) * 100),
    durationSeconds: wholeSeconds(rule?.audioDurationSeconds ?? durationSeconds),
    audioStartSeconds: rule?.audioStartSeconds ?? 0,
    videoSoundEnabled: rule?.videoSoundEnabled ?? false,
    decoration: rule?.decoration ?? {},
    event: eventKey({ platform: rule?.platform ?? 'all', eventType: rule?.eventType ?? 'all' }),
    detail: rule?.detail ?? '',
  }
}

export const eventKey = ({ platform, eventType }: Omit<AlertTarget, 'detail'>) => `${platform} ${eventType}`

export function eventOf(key: string): Omit<AlertTarget, 'detail'> {
  const [platform = '', ...eventType] = key.split(' ')
  return { platform, eventType: eventType.join(' ') }
}

/** What edits change in the rule. Whatever they don't name stays as it is saved by then. */
export function quickChanges(target: AlertTarget, edits: Partial<QuickDraft>): AlertRuleInput {
  const { soundAssetId, visualAssetId, volume, durationSeconds, event, ...others } = edits
  const changes: AlertRuleInput = { ...others, ...(event !== undefined && eventOf(event)) }
  if (soundAssetId !== undefined) changes.soundAssetId = soundAssetId
  const giftPicture = visualAssetId === tiktokGiftPictureChoice
  // The chosen picture stays for gifts that bring none.
  if (visualAssetId !== undefined && !giftPicture) changes.visualAssetId = visualAssetId
  const isAsked = visualAssetId !== undefined || !tiktokGiftPictureApplies(target)
  if (isAsked && tiktokGiftPictureApplies({ ...target, ...changes } as AlertTarget)) {
    changes.useTikTokGiftImage = giftPicture
  }
  if (volume !== undefined) changes.volume = volume / 100
  if (durationSeconds !== undefined) {
    changes.durationSeconds = wholeSeconds(durationSeconds)
    changes.audioDurationSeconds = changes.durationSeconds
  }
  return changes
}

/** What differs between the draft as it is saved and as the creator has it now. */
export function quickEdits(before: QuickDraft, after: QuickDraft): Partial<QuickDraft> {
  const keys = Object.keys(after) as (keyof QuickDraft)[]
  const changed = keys.filter((key) => JSON.stringify(before[key]) !== JSON.stringify(after[key]))
  return Object.fromEntries(changed.map((key) => [key, after[key]]))
}

/** A built-in alert is for all events of its kind; gifted subs are always called so. */
export function hasOwnName({ builtIn, detail }: QuickTarget): boolean {
  return !builtIn && detail !== giftedSubDetail
}

/** The alert as it is until something is saved of it. */
export function quickStart({
  ruleId,
  platform,
  eventType,
  detail,
  giftId,
}: Pick<QuickTarget, 'ruleId' | 'giftId' | keyof AlertTarget>): LocalAlertRule {
  const target = { platform, eventType, detail }
  return {
    id: ruleId,
    ...target,
    volume: DEFAULT_VOLUME,
    durationSeconds: DEFAULT_SECONDS,
    ...(giftId && { giftId }),
    // "No" is a choice as well: else the gift picture of a more general alert would take the place of this one's own.
    ...(tiktokGiftPictureApplies(target) && { useTikTokGiftImage: false }),
  }
}

/** What is saved of the alert. The service may keep it under an id of its own. */
export function savedAlert(
  target: Pick<QuickTarget, 'ruleId'> & AlertTarget,
  rules: readonly LocalAlertRule[],
): LocalAlertRule | undefined {
  const known = rules.find(({ id }) => id === target.ruleId)
  if (known || isGeneralAlert({ id: target.ruleId })) return known
  return rules.find((rule) => !isGeneralAlert(rule) && sameTarget(rule, target))
}

const eyebrowOf = (platform: string) =>
  (isPlatform(platform) ? platformNames[platform] : 'Every platform').toUpperCase()

export function quickTargetFor({ key, title, platform, eventType, detail, builtIn, rule }: AlertCard): QuickTarget {
  const ruleId = rule?.id ?? (builtIn && platform === 'all' ? generalAlertId(eventType) : '')
  return { key, title, platform, eventType, detail, builtIn, ruleId, eyebrow: eyebrowOf(platform) }
}

/** A platform's own alert for an event that every platform has. */
export function platformQuickTarget(card: AlertCard, { platform, rule }: PlatformOverride): QuickTarget {
  return {
    ...platformTarget(card.eventType, platform),
    key: `${card.key}:${platform}`,
    title: `${card.title} on ${platformNames[platform]}`,
    eyebrow: eyebrowOf(platform),
    ruleId: rule?.id ?? '',
    builtIn: false,
  }
}

/** What the editor is open on once a rule is saved: with another event or name, it belongs to another card. */
export function quickTargetOf(rule: LocalAlertRule, cards: readonly AlertCard[]): QuickTarget | undefined {
  for (const card of cards) {
    if (card.rule?.id === rule.id) return quickTargetFor(card)
    const own = card.overrides?.find((override) => override.rule?.id === rule.id)
    if (own) return platformQuickTarget(card, own)
  }
  return undefined
}

/** An alert that the creator is about to add. */
export function newQuickTarget(trigger: AlertTarget, { value, label, detail }: AlertChoice): QuickTarget {
  const name = detail ? '' : trigger.detail
  return {
    ...trigger,
    key: `new:${trigger.platform}:${value}`,
    title: [label, name].filter(Boolean).join(' · '),
    eyebrow: eyebrowOf(trigger.platform),
    ruleId: '',
    builtIn: false,
  }
}
