/*
 * Holds the rules of the viewers' queue: which settings are allowed, how a queue starts, how a
 * saved one is checked and brought back, and what viewers see of it. Settings of new and restored
 * queues both pass through `queueSettings`, so the same bounds hold for them. `publicGameQueue`
 * cuts a state down to a `QueueOnStream`, and `normalizeQueueOnStream` rebuilds that shape from an
 * unknown value. Only `finishClosed` changes the state it is given; the others return new values.
 */
import { isMoment, isRecord, listed, record, text, type UnknownRecord, visibleText } from '../../base/core/normalize.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'

export type QueuePlatform = PlatformId
export const queuePlatforms: readonly QueuePlatform[] = supportedSourcePlatforms

/**
 * The sentences in `queueSentences` spell out 10 and 100, so they have to change along with
 * `partySize` and `waiting`.
 */
export const queueBounds = { title: 80, name: 80, partySize: 10, waiting: 100, called: 10, seen: 2000 } as const
const LONGEST_ID = 200
const LONGEST_EVENT = 400

export interface QueueSettings {
  title: string
  /** How many "next" calls at once. */
  partySize: number
  /** How many may wait. */
  maximum: number
  /** Whether viewers are answered in chat. */
  replies: boolean
  platforms: readonly QueuePlatform[]
  join: string
  leave: string
  position: string
}

export interface QueuePlayer {
  /**
   * Unique across both lists, apart from the rule that a platform and `userId` occur only once.
   */
  key: string
  platform: QueuePlatform
  /** The account on that platform; "handle:" and a name where TikTok's page tells no account. */
  userId: string
  name: string
  /** When they joined; earlier versions didn't say. */
  at?: string
}

export interface GameQueueState {
  version: 1
  session: string
  /** Commands from before this moment are not for this queue. */
  startedAt: string
  /** Whether commands are read and players can be called. */
  enabled: boolean
  /** Whether new viewers may join. */
  mode: 'open' | 'paused' | 'closed'
  settings: QueueSettings
  /**
   * Nobody may be in both lists, or twice in one: `restoredGameQueue` refuses such a state.
   */
  waiting: QueuePlayer[]
  called: QueuePlayer[]
  /** The commands that were read, the oldest first. */
  seen: string[]
}

export const queueSentences = {
  command: 'Use a command such as !join, with letters, numbers or underscores.',
  sameCommands: 'Join, leave and position need different commands.',
  partySize: 'Choose a party size from 1 to 10.',
  maximum: 'Choose a waiting-list limit from 1 to 100.',
  platforms: 'Choose at least one supported platform.',
  lineup: 'The waiting-list limit cannot be smaller than the current lineup.',
  openFirst: 'Open the queue first.',
  gone: 'That player is no longer in the queue.',
  unreadable: 'Saved game queue could not be read. Your saved file has been kept.',
} as const

/**
 * Without the check, a missing value would be shown as the word “undefined” or “null”. Trimming
 * comes before the limit, so spaces at the ends don't use it up.
 */
const shown = (value: unknown, most: number) =>
  text(visibleText(value === undefined || value === null ? '' : String(value)).trim(), most)
export const playerName = (value: unknown) => shown(value, queueBounds.name) || 'Viewer'

/**
 * Only a missing value gets the usual command; an empty string is taken as chosen and throws. “
 * !JOIN ” becomes “!join”.
 */
function commandOf(value: unknown, usual: string): string {
  const command = String(value ?? usual)
    .trim()
    .toLowerCase()
  // An exclamation mark, a letter and up to 29 more characters make 31 at most, the length at
  // which `normalizeQueueOnStream` limits `join`.
  if (!/^![a-z][a-z0-9_]{0,29}$/.test(command)) throw new Error(queueSentences.command)
  return command
}

/**
 * Digits in a string count as a number, so “5” passes. An empty string becomes 0 and throws, as
 * does 2.5.
 */
function countOf(value: unknown, usual: number, most: number, sentence: string): number {
  const count = Number(value ?? usual)
  if (!Number.isInteger(count) || count < 1 || count > most) throw new Error(sentence)
  return count
}

/** Complete settings of what was chosen; throws the sentence that says what is wrong with it. */
export function queueSettings(chosen: Partial<Record<keyof QueueSettings, unknown>> = {}): QueueSettings {
  const join = commandOf(chosen.join, '!join')
  const leave = commandOf(chosen.leave, '!leave')
  const position = commandOf(chosen.position, '!position')
  // The commands are in lower case by now, so “!q” and “!Q” count as the same one.
  if (new Set([join, leave, position]).size < 3) throw new Error(queueSentences.sameCommands)
  const partySize = countOf(chosen.partySize, 1, queueBounds.partySize, queueSentences.partySize)
  // Without a choice, the limit is the highest one allowed.
  const maximum = countOf(chosen.maximum, queueBounds.waiting, queueBounds.waiting, queueSentences.maximum)
  const platforms: unknown = chosen.platforms ?? queuePlatforms
  const known = (platform: unknown): platform is QueuePlatform => queuePlatforms.includes(platform as QueuePlatform)
  // A missing list means every supported platform, but an empty one is refused, and a single
  // unknown entry refuses the whole list. Duplicates are merged further down.
  if (!Array.isArray(platforms) || platforms.length === 0 || !platforms.every(known)) {
    throw new Error(queueSentences.platforms)
  }
  return {
    title: shown(chosen.title, queueBounds.title) || 'Play with the community',
    partySize,
    maximum,
    replies: chosen.replies === true,
    platforms: [...new Set(platforms)],
    join,
    leave,
    position,
  }
}

export const queueCommands = ({ join, leave, position }: QueueSettings): string[] => [join, leave, position]

/**
 * Starts closed and switched off. Settings that are handed in are checked again, so this can throw
 * too.
 */
export function newGameQueue(session: string, now: string, settings?: QueueSettings): GameQueueState {
  return {
    version: 1,
    session,
    startedAt: now,
    enabled: false,
    mode: 'closed',
    settings: queueSettings(settings),
    waiting: [],
    called: [],
    seen: [],
  }
}

/**
 * An id that is too long is refused rather than cut, since two cut ids could become the same.
 */
const isId = (value: unknown) => typeof value === 'string' && value.length > 0 && value.length <= LONGEST_ID

function isPlayer(value: unknown): boolean {
  const { platform, userId, key, name } = record(value)
  return queuePlatforms.includes(platform as QueuePlatform) && isId(userId) && isId(key) && typeof name === 'string'
}

/** A saved queue; it never goes on by itself. Throws when anything in it can't be true. */
export function restoredGameQueue(saved: unknown): GameQueueState {
  const { version, session, startedAt, waiting, called, seen } = record(saved)
  // The length is checked before any entry is looked at; a list that is too long is refused, not
  // shortened.
  const listOf = (value: unknown, most: number) => {
    if (!Array.isArray(value) || value.length > most) throw new Error(queueSentences.unreadable)
    return value as unknown[]
  }
  if (version !== 1 || !isId(session) || !isMoment(startedAt)) throw new Error(queueSentences.unreadable)
  const lists = [listOf(called, queueBounds.called), listOf(waiting, queueBounds.waiting)]
  const events = listOf(seen, queueBounds.seen)
  // Both lists are checked as one, so a player who was called and also waits counts as a
  // duplicate.
  const players = lists.flat()
  if (!players.every(isPlayer)) throw new Error('Saved game queue contains an invalid player.')
  const all = players as QueuePlayer[]
  const keys = new Set(all.map(({ key }) => key))
  // The platform belongs to the identity: “twitch:7” and “youtube:7” are two people.
  const people = new Set(all.map(({ platform, userId }) => `${platform}:${userId}`))
  if (keys.size < all.length || people.size < all.length) {
    throw new Error('Saved game queue contains duplicate players.')
  }
  // A deep copy, so that later changes to the queue don't reach the object that was handed in.
  const state = structuredClone(saved) as GameQueueState
  const named = (player: QueuePlayer) => ({ ...player, name: playerName(player.name) })
  // Whatever was saved, the queue comes back switched off and closed, with its players and read
  // commands kept. Saved settings that break a rule throw the sentence for that rule.
  return {
    ...state,
    enabled: false,
    mode: 'closed',
    settings: queueSettings(record(state.settings)),
    waiting: state.waiting.map(named),
    called: state.called.map(named),
    seen: events.map((event) => shown(event, LONGEST_EVENT)),
  }
}

/** A closed queue has ended once nobody is left in it. */
export function finishClosed(state: GameQueueState): void {
  // Players who were called count as well, so the queue stays enabled until both lists are empty.
  // An open or paused queue is left alone even when empty.
  if (state.mode === 'closed' && state.waiting.length + state.called.length === 0) state.enabled = false
}

export interface QueueOnStream {
  title: string
  enabled: boolean
  mode: GameQueueState['mode']
  join: string
  count: number
  partySize: number
  called: Pick<QueuePlayer, 'name' | 'platform'>[]
  /** The first who wait. */
  waiting: (Pick<QueuePlayer, 'name' | 'platform'> & { position: number })[]
}

/**
 * Both the sending and the reading side cut to this number.
 */
const SHOWN = 5

const HANDLE = 'handle:'
/**
 * In lower case, so that two spellings of a handle give one player: “Ada” and “ADA” both become
 * “handle:ada”.
 */
export const handleId = (handle: string) => HANDLE + handle.toLowerCase()

/** Who a player is. */
export function queueViewer({ platform, userId, name, at }: QueuePlayer): Viewer {
  // “handle:ada” becomes the account “ada”; anything else is passed on as an id.
  const whose = userId.startsWith(HANDLE) ? { account: userId.slice(HANDLE.length) } : { id: userId }
  return { name, platform, ...whose, ...(at && { at }) }
}

/** What viewers may see. `nameOf`: how a player is named there. */
export function publicGameQueue(state: GameQueueState, nameOf = ({ name }: Viewer) => name): QueueOnStream {
  // While the queue is switched off no names go out, but `count` still tells how many wait. With
  // eight waiting in an enabled queue, `count` is 8 and the list holds positions 1 to 5.
  const { settings, enabled, mode, waiting, called } = state
  // Takes over the name and platform only, so keys and user ids don't reach the stream.
  const seen = (player: QueuePlayer) => ({ name: nameOf(queueViewer(player)), platform: player.platform })
  return {
    title: settings.title,
    enabled,
    mode,
    join: settings.join,
    count: waiting.length,
    partySize: settings.partySize,
    called: enabled ? called.map(seen) : [],
    waiting: enabled ? waiting.slice(0, SHOWN).map((player, index) => ({ ...seen(player), position: index + 1 })) : [],
  }
}

/**
 * Anything but a record gives nothing at all; within a record, unusable fields get a fallback
 * instead. A `count` that isn't a number becomes 0, and a `partySize` of 0 becomes 1. Positions
 * are counted anew from the order of the list, whatever the entries say.
 */
export function normalizeQueueOnStream(value: unknown): QueueOnStream | undefined {
  if (!isRecord(value)) return undefined
  const people = (list: unknown, most: number): UnknownRecord[] =>
    Array.isArray(list) ? list.slice(0, most).filter(isRecord) : []
  const seen = ({ name, platform }: UnknownRecord) => ({
    name: playerName(name),
    platform: listed(platform, queuePlatforms, 'twitch'),
  })
  return {
    title: shown(value.title, queueBounds.title),
    enabled: value.enabled === true,
    mode: listed(value.mode, ['open', 'paused', 'closed'], 'closed'),
    join: shown(value.join, 31),
    count: Number(value.count) || 0,
    partySize: Number(value.partySize) || 1,
    called: people(value.called, queueBounds.called).map(seen),
    waiting: people(value.waiting, SHOWN).map((player, index) => ({ ...seen(player), position: index + 1 })),
  }
}
