import { isRecord, record, type UnknownRecord } from '../../base/core/normalize.ts'
import type { AlertEvent } from './alert-event.ts'

const sounds = ['gentle', 'chime', 'celebrate', 'pulse'] as const
const looks = ['neon', 'glass', 'spotlight'] as const

export type BuiltInAlertSound = (typeof sounds)[number]
export type AlertGraphicStyle = (typeof looks)[number]

/** The sounds and looks that the creator chose for single rewards, from the settings of the service's alert answer. */
export function channelPointLooks(settings: unknown): UnknownRecord[] {
  const { channelPointAlerts } = record(settings)
  return Array.isArray(channelPointAlerts) ? channelPointAlerts.filter(isRecord) : []
}

export interface OwnMedia {
  /** A rule that isn't a general default matches the redemption. */
  specificRule: boolean
  soundAvailable: boolean
  visualAvailable: boolean
}

export interface RewardPresentation {
  /** The reward's sound and look replace what the alert rules would play. */
  rewardWins?: true
  builtInSound?: BuiltInAlertSound
  graphicStyle?: AlertGraphicStyle
}

/** Media that the creator gave this very reward come first, then its own sound and look, then the general alerts. */
export function channelPointLocalPresentation(
  { eventType, platform, giftId }: AlertEvent,
  rewardLooks: readonly UnknownRecord[],
  { specificRule, soundAvailable, visualAvailable }: OwnMedia,
): RewardPresentation {
  if (eventType !== 'Channel Points' || !giftId) return {}
  if (specificRule && (soundAvailable || visualAvailable)) return {}
  const provider = { Twitch: 'twitch', Kick: 'kick' }[platform ?? '']
  const look = provider && rewardLooks.find((entry) => entry.provider === provider && entry.rewardId === giftId)
  if (!look) return {}
  const builtInSound = sounds.find((sound) => sound === look.sound)
  const graphicStyle = looks.find((style) => style === look.graphicStyle)
  return { rewardWins: true, ...(builtInSound && { builtInSound }), ...(graphicStyle && { graphicStyle }) }
}
