import { isRecord, record, type UnknownRecord } from './contract.ts'
import type { Creator } from './creator.ts'
import { Refusal } from './refusal.ts'
import type { Feeds } from './stream/feeds.ts'

const REVEAL_LIFE = 12_000
const CHECK_IN = '/api/bridge/heartbeat'

/** Answer fields that have their place among the creator's settings. */
const SAVED_FIELDS: Record<string, keyof Creator> = {
  'account.serviceAdministratorRole': 'role',
  'account.releaseChannel': 'releaseChannel',
  'checkin.discordConfigured': 'discordConfigured',
  'checkin.overlayConfigured': 'overlayConfigured',
  'checkin.tavrinName': 'tavrinName',
}

/** Puts `value` at the end of a path of names; without a value it takes away what is there. */
function put(holder: UnknownRecord, [name, ...rest]: string[], value: unknown): void {
  if (!name || name === '__proto__') throw new Refusal(400, 'Name the field to set, such as "profile.chatMaxLength".')
  if (rest.length > 0) {
    const inner = { ...record(holder[name]) }
    put(inner, rest, value)
    holder[name] = inner
  } else if (value === undefined) delete holder[name]
  else holder[name] = value
}

/** Where a dotted path leads: to a saved value, or else to a field of some call's answer. */
function placeOf(creator: Creator, feeds: Feeds, path: string): [holder: object, names: string[]] {
  const [area = '', ...names] = path.split('.')
  if (area === 'profile') return [creator, ['profile', ...names]]
  if (area === 'help' || area === 'respond') {
    // A question may hold dots of its own.
    return names.length === 0 ? [creator.knows, [area]] : [creator.knows[area], [names.join('.')]]
  }
  if (area === 'giveaway') {
    if (!feeds.round) throw new Refusal(400, 'Open a giveaway first.')
    return [feeds.round.giveaway, names]
  }
  const saved = SAVED_FIELDS[path]
  if (saved) return [creator, [saved]]
  return [creator.set, [area === 'checkin' ? CHECK_IN : area, ...names]]
}

/** Sets a saved value, or a field of some call's answer from now on. Without a value, the field is as it was. */
export function setField(creator: Creator, feeds: Feeds, path: string, value: unknown): void {
  const [holder, names] = placeOf(creator, feeds, path)
  put(holder as UnknownRecord, names, value)
}

function merged(answer: unknown, fields: UnknownRecord): UnknownRecord {
  const whole = { ...record(answer) }
  for (const [name, value] of Object.entries(fields)) {
    whole[name] = isRecord(value) && isRecord(whole[name]) ? merged(whole[name], value) : value
  }
  return whole
}

/** Rounds that were set run against this service's own clock, and end by it. */
function runningGames(fields: UnknownRecord): UnknownRecord {
  const now = Date.now()
  const games = Object.entries(fields).flatMap(([name, value]) => {
    if (name === 'freeEntryReveals' && Array.isArray(value)) {
      return [[name, value.filter((reveal) => Number(record(reveal).createdAt) > now - REVEAL_LIFE)]]
    }
    if (!isRecord(value) || typeof value.closesAt !== 'number') return [[name, value]]
    return value.closesAt > now ? [[name, { ...value, serverNow: now }]] : []
  })
  return Object.fromEntries(games)
}

/** An answer with the fields that were set for its path. */
export function withSetFields(creator: Creator, path: string, answer: unknown): unknown {
  const fields = creator.set[path]
  if (!fields) return answer
  return merged(answer, path === 'alerts' ? runningGames(fields) : fields)
}
