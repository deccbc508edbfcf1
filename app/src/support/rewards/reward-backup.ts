/*
 * Writes reward setups to a JSON file and reads such a file back. Reading goes from the outside
 * in: size, JSON, header, number of setups, then each setup with its wording, and the first
 * problem throws a sentence meant for the creator. The writer and the reader share the version and
 * kind constants, so changing either one makes files written earlier unreadable.
 */
import { isRecord, record } from '../../base/core/normalize.ts'
import { isRewardId } from '../stream-events/reward-id.ts'
import { type RewardMapping, rewardKey, rewardProviders } from './reward-records.ts'

export const rewardBackupMaxBytes = 256_000
export const tooLargeBackup = 'This file is too large. Choose an QIV reward backup smaller than 256 KB.'
export const rewardBackupName = 'QIV-native-reward-mappings.json'
export const rewardWordingMax = 300
const VERSION = 1
const KIND = 'qiv-native-reward-mappings'
const MOST_SETUPS = 100

/** Words for a reward that the creator can start from. */
export const automationRecipes: readonly (Pick<RewardMapping, 'action' | 'text'> & { id: string; name: string })[] = [
  {
    id: 'celebrate',
    name: 'Celebrate a viewer',
    action: 'alert',
    text: 'A little celebration for our community! Thank you for being here.',
  },
  {
    id: 'hydrate',
    name: 'Hydration reminder',
    action: 'speech',
    text: 'Time for a water break. Take a sip and look after yourself!',
  },
  {
    id: 'stretch',
    name: 'Stretch break',
    action: 'speech',
    text: "Let's take a quick stretch break. Relax your shoulders and get comfortable.",
  },
  {
    id: 'charity',
    name: 'Charity reminder',
    action: 'alert',
    text: "We're supporting a great cause! Check our charity panel to learn more and donate.",
  },
]

/** Why a wording can't be used, or nothing. Whatever passes can be read back from a backup. */
export function wordingProblem(wording: string): string {
  // The length is measured before trimming and in UTF-16 units, so spaces at the ends count and
  // many emoji count as two. The last check refuses control characters, among them tab and line
  // feed.
  if (!wording.trim()) return 'Write what this reward shows or says.'
  if (wording.length > rewardWordingMax) return `Keep the wording to ${rewardWordingMax} characters.`
  return /[\u0000-\u001f\u007f]/.test(wording) ? 'Keep the wording on one line.' : ''
}

export function writeRewardBackup(setups: readonly RewardMapping[], now: Date): string {
  // Copies named fields only, so that anything else a setup carries stays out of the file.
  // `enabled` is written as it is, although reading always pauses.
  const mappings = setups.map(({ provider, rewardId, action, text, enabled }) => ({
    provider,
    rewardId,
    action,
    text,
    enabled,
  }))
  const backup = { schemaVersion: VERSION, kind: KIND, exportedAt: now.toISOString(), mappings }
  return `${JSON.stringify(backup, undefined, 2)}\n`
}

function parse(source: string): unknown {
  try {
    return JSON.parse(source)
  } catch {
    throw new Error('This is not a readable JSON backup. Choose a file exported by QIV Tavrin.')
  }
}

/**
 * Gives undefined for anything that isn't a complete setup. `find` returns the entry from the
 * known list, which gives the compiler the narrow type without a cast. `enabled` must be a boolean
 * for the entry to be valid, but its value is dropped: an imported setup starts paused and doesn't
 * act until the creator switches it on.
 */
function setupOf(value: unknown): RewardMapping | undefined {
  const { provider, rewardId, action, text, enabled } = record(value)
  const known = rewardProviders.find((name) => name === provider)
  const does = (['alert', 'speech'] as const).find((name) => name === action)
  if (!known || !does || !isRewardId(rewardId) || typeof enabled !== 'boolean') return undefined
  if (typeof text !== 'string' || wordingProblem(text)) return undefined
  return { provider: known, rewardId, action: does, text: text.trim(), enabled: false }
}

/** The setups of a backup, all paused. The file may be anybody's, so it is taken as a whole or not at all. */
export function parseRewardBackup(source: string): RewardMapping[] {
  // Measured before parsing, so that an oversized file is never handed to JSON.parse.
  if (new TextEncoder().encode(source).length > rewardBackupMaxBytes) throw new Error(tooLargeBackup)
  const backup = parse(source)
  const { schemaVersion, kind, mappings } = record(backup)
  if (!isRecord(backup) || schemaVersion !== VERSION || kind !== KIND || !Array.isArray(mappings)) {
    throw new Error('Choose an QIV reward setup backup (version 1).')
  }
  if (mappings.length === 0 || mappings.length > MOST_SETUPS) {
    throw new Error('Choose a backup containing between 1 and 100 reward setups.')
  }
  const seen = new Set<string>()
  // The throw inside `map` ends the import at the first bad entry, so a caller gets either all
  // setups or none.
  return mappings.map((entry, index) => {
    const setup = setupOf(entry)
    const named = `Setup ${index + 1}`
    if (!setup) throw new Error(`${named} is not valid. Nothing was imported; check the original backup.`)
    if (seen.has(rewardKey(setup))) {
      throw new Error(`${named} repeats a reward. Nothing was imported; remove duplicate setups first.`)
    }
    seen.add(rewardKey(setup))
    return setup
  })
}
