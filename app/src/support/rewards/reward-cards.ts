/*
 * Joins Twitch's reward list, the creator's saved alerts and recent redemptions into one sorted
 * list of cards, then words those cards for the screen. channelPointCards merges the three sources
 * on the string from rewardKey, and the other functions read the finished card: one describes it,
 * one turns it into editor settings, one filters by search words. rememberRedemption maintains the
 * recent list that channelPointCards takes in. None of the functions changes its input, so callers
 * must keep what is returned.
 */
import { twitchPictureHost } from '@qiv/events/emote-pictures'
import { parseAddress } from '@qiv/events/parse-address'
import { capitalized } from '../../base/core/capitalized.ts'
import { counted, countText } from '../../base/core/counted.ts'
import { hasWords } from '../../base/core/has-words.ts'
import { label, text } from '../../base/core/normalize.ts'
import { whenNeeded } from '../../base/core/when-needed.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { isRewardId } from '../stream-events/reward-id.ts'
import {
  type CatalogReward,
  type ChannelPointAlertSetting,
  type ChannelPointLook,
  type ChannelPointProvider,
  type ChannelPointSound,
  providerNames,
  type RewardKey,
  rewardKey,
  rewardProviders,
} from './reward-records.ts'

export const defaultChannelPointTemplate = '{viewer} redeemed {reward}'
export const channelPointTemplateMax = 120
const LONGEST_TITLE = 80
const LONGEST_LINE = 200
const LONGEST_ICON = 500
const MOST_RECENT = 50

type Choices<Value extends string> = readonly { value: Value; label: string }[]

export const channelPointSoundChoices: Choices<ChannelPointSound> = [
  { value: 'silent', label: 'No sound' },
  { value: 'gentle', label: 'Gentle' },
  { value: 'chime', label: 'Chime' },
  { value: 'celebrate', label: 'Celebrate' },
  { value: 'pulse', label: 'Pulse' },
]

export const channelPointLookChoices: Choices<ChannelPointLook> = [
  { value: 'classic', label: 'Classic QIV' },
  { value: 'neon', label: 'Neon glow' },
  { value: 'glass', label: 'Soft light' },
  { value: 'spotlight', label: 'Spotlight' },
]

/** One reward, whether its platform lists it, it has an alert of its own, or somebody has just redeemed it. */
export interface ChannelPointCard extends RewardKey {
  key: string
  title: string
  /** 0 when nobody knows. */
  cost: number
  /** The reward's icon, or empty. */
  image: string
  saved?: ChannelPointAlertSetting
  /** Whether Twitch lists it now; absent while the list is unknown. */
  inCatalog?: boolean
  pausedOnPlatform: boolean
  disabledOnPlatform: boolean
}

export interface RecentRedemption extends RewardKey {
  rewardTitle: string
}

/** The address when it lies where Twitch keeps the icons of rewards, else nothing. */
export function twitchRewardIcon(value: unknown): string {
  // The length is checked before parsing, so a text over 500 characters is refused without being
  // parsed.
  if (typeof value !== 'string' || value.length > LONGEST_ICON) return ''
  const address = parseAddress(value)
  // The host must match exactly, so a subdomain of it fails too. When nothing could be parsed, the
  // optional chaining makes this false.
  const trusted = address?.protocol === 'https:' && address.hostname === twitchPictureHost
  // An address that carries a user name or password is refused even on the right host. What goes
  // out is the parsed href, not the text that came in.
  return trusted && !address.username && !address.password ? address.href : ''
}

const iconOf = (provider: ChannelPointProvider, address: string) =>
  provider === 'twitch' ? twitchRewardIcon(address) : ''

export interface RewardSources {
  /** Twitch's own list; absent while it is unknown. */
  twitchCatalog?: readonly CatalogReward[] | undefined
  saved: readonly ChannelPointAlertSetting[]
  recent?: readonly RecentRedemption[]
}

export function channelPointCards({ twitchCatalog, saved, recent = [] }: RewardSources): ChannelPointCard[] {
  // The order of the three loops below decides which source wins: the Twitch list comes first,
  // saved alerts add to it, and recent redemptions only fill gaps.
  const cards = new Map<string, ChannelPointCard>()

  // A card as it stands when no list confirms it. inCatalog becomes false only for Twitch with a
  // known list, and an empty list counts as known; otherwise the field stays absent, which
  // channelPointCardMeta treats differently from false.
  function unlisted({ provider, rewardId }: RewardKey, title: string): ChannelPointCard {
    return {
      key: rewardKey({ provider, rewardId }),
      provider,
      rewardId,
      title,
      cost: 0,
      image: '',
      ...(provider === 'twitch' && twitchCatalog && { inCatalog: false }),
      pausedOnPlatform: false,
      disabledOnPlatform: false,
    }
  }

  for (const { id, title, cost, image = '', enabled, paused } of twitchCatalog ?? []) {
    const card = unlisted({ provider: 'twitch', rewardId: id }, title)
    // Spread after the card, so inCatalog: true replaces the false that unlisted has just set.
    const listed = { cost, image: twitchRewardIcon(image), inCatalog: true }
    cards.set(card.key, { ...card, ...listed, pausedOnPlatform: paused, disabledOnPlatform: !enabled })
  }
  for (const alert of saved) {
    // A reward that Twitch lists keeps its current title and price; only one without a card falls
    // back to the title stored with the alert.
    const card = cards.get(rewardKey(alert)) ?? unlisted(alert, alert.rewardTitle)
    // The listed icon goes before the stored one, which has to pass the same host check.
    cards.set(card.key, { ...card, image: card.image || iconOf(alert.provider, alert.imageUrl), saved: alert })
  }
  for (const redeemed of recent) {
    // The first entry for a reward wins. As rememberRedemption puts the newest first, that is the
    // latest title.
    if (!cards.has(rewardKey(redeemed))) cards.set(rewardKey(redeemed), unlisted(redeemed, redeemed.rewardTitle))
  }
  return [...cards.values()].sort(inOrder)
}

/**
 * Base sensitivity ignores case and accents, so "Café" and "cafe" tie and inOrder goes on to the
 * reward id.
 */
const titles = whenNeeded(() => new Intl.Collator(undefined, { sensitivity: 'base' }))

/** Twitch before Kick, cheap before dear, and what has no known price last. */
function inOrder(one: ChannelPointCard, other: ChannelPointCard): number {
  // Cost 0 means unknown, so it counts as the largest number: 300 sorts before 0. Two unknown
  // prices differ by 0 and are ordered by title.
  const price = ({ cost }: ChannelPointCard) => cost || Number.MAX_VALUE
  return (
    rewardProviders.indexOf(one.provider) - rewardProviders.indexOf(other.provider) ||
    price(one) - price(other) ||
    titles().compare(one.title, other.title) ||
    one.rewardId.localeCompare(other.rewardId)
  )
}

/** Puts the reward of a redemption first. Answers the same list when the event names no reward. */
export function rememberRedemption(
  recent: readonly RecentRedemption[],
  { platform, rewardId, rewardTitle }: AlertEvent,
  most = MOST_RECENT,
): readonly RecentRedemption[] {
  // Events carry the display name, such as "Twitch", so it is mapped back to the key "twitch".
  const provider = rewardProviders.find((name) => providerNames[name] === platform)
  const title = label(rewardTitle, LONGEST_TITLE)
  // Returning the very same array lets a caller see by identity that nothing was added.
  if (!provider || !isRewardId(rewardId) || !title) return recent
  const redeemed = { provider, rewardId, rewardTitle: title }
  // An earlier entry of the same reward is taken out first, so a repeat moves to the front with
  // its new title. With 50 other rewards remembered, a new one pushes out the last.
  return [redeemed, ...recent.filter((known) => rewardKey(known) !== rewardKey(redeemed))].slice(0, most)
}

/**
 * An id that isn't among the choices is shown as it is, since normalizeRewardAlert lets unknown
 * sounds and looks through.
 */
const labelIn = (choices: Choices<string>, id: string) => choices.find(({ value }) => value === id)?.label ?? id
export const soundLabel = (id: string): string => labelIn(channelPointSoundChoices, id)
export const lookLabel = (id: string): string => labelIn(channelPointLookChoices, id)

export function costLabel(cost: number): string {
  return cost > 0 ? counted(cost, 'point') : ''
}

export const kickLookNote = 'Kick sends no reward picture; your alert uses the Kick look.'

function soundWords(sound: string): string {
  // "silent" needs its own case because its label would give "no sound sound"; "chime" becomes
  // "chime sound".
  return sound === 'silent' ? 'no sound' : `${soundLabel(sound).toLowerCase()} sound`
}

/** The line under a reward: what its alert does, and how it stands on its platform. Media of its own replace sound and look. */
export function channelPointCardMeta(card: ChannelPointCard & { ownMedia?: string }): string {
  const { provider, saved, inCatalog, image, disabledOnPlatform, pausedOnPlatform, ownMedia } = card
  const aloud = saved?.readAloud ? 'message read aloud' : 'message not read aloud'
  if (provider === 'kick' && !ownMedia) {
    // With the sound "gentle" and no reading aloud this gives "gentle sound · message not read
    // aloud. ", whose last space separates it from the note.
    const own = saved && `${soundWords(saved.sound)} · ${aloud}. `
    return own ? capitalized(own) + kickLookNote : kickLookNote
  }
  // Compared with false on purpose: undefined means the list is unknown, and then nothing may be
  // said about it. This comes before ownMedia, so a reward missing from the list says so even with
  // its own media.
  if (inCatalog === false) {
    return saved
      ? 'Not in your Twitch rewards now. Reset alert to remove these settings.'
      : 'Seen in a recent redemption. Not in your Twitch rewards now.'
  }
  // Turned off outranks paused when both hold. Each text starts with a space because it is
  // appended to a finished sentence.
  const onTwitch = disabledOnPlatform ? ' Turned off on Twitch.' : pausedOnPlatform ? ' Paused on Twitch.' : ''
  if (ownMedia) return `${ownMedia} · ${aloud}.${onTwitch}`
  if (!saved) return `Default alert: viewer and reward name.${onTwitch}`
  const icon = image ? 'Twitch icon' : 'No Twitch icon'
  return `${[icon, lookLabel(saved.graphicStyle), soundWords(saved.sound), aloud].join(' · ')}.${onTwitch}`
}

/** What the editor starts with. */
export function channelPointDraft({
  provider,
  rewardId,
  title,
  image,
  saved,
}: ChannelPointCard): ChannelPointAlertSetting {
  if (saved) {
    // The card's present icon replaces the stored one, and a Kick draft drops any stored address.
    const imageUrl = provider === 'twitch' ? image || saved.imageUrl : ''
    return { ...saved, rewardTitle: title || saved.rewardTitle, imageUrl }
  }
  return {
    provider,
    rewardId,
    rewardTitle: text(title, LONGEST_TITLE),
    imageUrl: image,
    enabled: true,
    template: defaultChannelPointTemplate,
    readAloud: false,
    sound: 'silent',
    graphicStyle: 'classic',
  }
}

/** The rewards whose name and platform hold every word. */
export function findRewards(cards: readonly ChannelPointCard[], words: string): readonly ChannelPointCard[] {
  // The platform name is searched along with the title, so "kick" finds Kick rewards whatever they
  // are called.
  return cards.filter(({ title, provider }) => hasWords(`${title} ${providerNames[provider]}`, words))
}

/** Why an alert's words can't be saved, or nothing. */
export function channelPointDraftProblem({ template }: Pick<ChannelPointAlertSetting, 'template'>): string {
  // Exactly 120 characters pass. Loading allows a template of up to 1000, so a stored one can be
  // too long here and must be shortened before it can be saved.
  if (template.length > channelPointTemplateMax) return `Keep the alert text to ${channelPointTemplateMax} characters.`
  return /[\u0000-\u001f\u007f]/.test(template) ? 'Keep the alert text on one line.' : ''
}

/** The words of an alert, as the control center fills them in. */
export function channelPointPreviewText(
  template: string,
  { viewer, reward, cost }: { viewer: string; reward: string; cost: number },
): string {
  const filled: Record<string, string> = { viewer, reward, cost: countText(cost) }
  const words = template.trim() || defaultChannelPointTemplate
  // All placeholders are filled in one pass by a function, so a viewer named "{reward}" or "$&"
  // appears literally. Other names in braces stay as typed.
  return text(
    words.replace(/\{(viewer|reward|cost)\}/g, (_, name: string) => filled[name]!),
    LONGEST_LINE,
  )
}
