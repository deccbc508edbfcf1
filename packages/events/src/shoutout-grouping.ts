import { parseAddress } from './parse-address.ts'

/** What tells which creator a shout-out card is for. */
export interface ShoutoutCard {
  eventType?: string
  channelUrl?: string
}

const channelHosts = ['twitch.tv', 'www.twitch.tv', 'kick.com', 'www.kick.com']

/** The same text for cards that send viewers to one creator; empty for a card that stands alone. */
export function shoutoutKey({ eventType, channelUrl = '' }: ShoutoutCard): string {
  const channel = eventType === 'Creator Shoutout' ? parseAddress(channelUrl) : undefined
  if (channel?.protocol !== 'https:' || !channelHosts.includes(channel.host)) return ''
  const handle = channel.pathname.replace(/^\/+|\/+$/g, '').toLowerCase()
  return /^[a-z0-9_-]+$/.test(handle) ? handle : ''
}

/** A card that waits for its turn on the overlay page. */
export interface QueuedShoutout {
  platform?: string
  message?: string
  channelUrl?: string
  /** What the card was joined from, in order of arrival and without repeats. */
  _platforms?: string[]
  _channels?: string[]
  _auditIds?: string[]
}

function joined(...texts: (string | undefined)[]): string[] {
  return [...new Set(texts.filter((text): text is string => Boolean(text)))]
}

/** "Find their Twitch and Kick channel links in chat." */
export function findTheirChannels(platforms: readonly string[]): string {
  return `Find their ${platforms.join(' and ')} channel links in chat.`
}

/** Takes a further card of the same creator into the waiting one. */
export function mergeShoutout(target: QueuedShoutout, event: QueuedShoutout): void {
  target._platforms = joined(...(target._platforms ?? [target.platform]), event.platform)
  target._channels = joined(...(target._channels ?? [target.channelUrl]), event.channelUrl)
  target._auditIds = joined(...(target._auditIds ?? []), ...(event._auditIds ?? []))
  target.platform = target._platforms.join(' and ')
  if (target._platforms.length > 1) target.message = findTheirChannels(target._platforms)
}
