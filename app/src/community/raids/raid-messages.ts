/*
 * Turns the outcome of a raid request into the sentence the creator reads. A refusal goes through
 * raidErrorMessage, which looks up the body's code in a table whose entries are either finished
 * sentences or functions that fill in the operation, platform or waiting time. Successes have
 * functions of their own, which choose by what the service said of Discord and send the creator to
 * look there when they don't know the value. Nothing here keeps state or sends anything: the
 * controller stores the text as the result of its platform.
 */
import { counted } from '../../base/core/counted.ts'
import type { UnknownRecord } from '../../base/core/normalize.ts'
import { platformNames } from '../../base/core/platforms.ts'
import type { RaidOperation, RaidPlatform } from './raid-request.ts'

/**
 * Stands in for a code that the table lacks, and for a missing code on anything but a status
 * reading.
 */
const unknown = 'That did not complete. Check the Raid tool and try again.'
const statusUnread = 'The raid status could not be read. Try again.'
const offline = 'Tavrin could not reach the QIV service. Check your internet connection, then try again.'

/** After an answer that got lost, the platform itself is where the creator finds out. */
const unclear: Readonly<Record<RaidOperation, string>> = {
  status: offline,
  'twitch-start': 'Twitch did not confirm whether the raid started. Check Twitch before trying again.',
  'twitch-cancel': 'Twitch did not confirm the cancel. Check Twitch: the raid may still be counting down.',
  'kick-record': 'Tavrin did not get an answer. Check the saved Kick raid before trying again.',
  'kick-undo': 'Tavrin did not get an answer. Check the saved Kick raid before taking it back again.',
}

/**
 * Takes an unknown value because retryAfterSeconds comes straight from the answer's body. Missing,
 * zero, negative, NaN and infinite values all get the vague sentence.
 */
function waitSentence(seconds: unknown): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds <= 0)
    return 'Wait a few minutes before trying again.'
  const whole = Math.ceil(seconds)
  // Rounded up, so that nobody is told to come back too early: 42 stays 42 seconds, 89.5 becomes
  // 90 and so 2 minutes, 300 becomes 5 minutes.
  const [count, unit] = whole < 90 ? [whole, 'second'] : [Math.ceil(whole / 60), 'minute']
  return `Try again in about ${counted(count, unit)}.`
}

interface Refused {
  operation: RaidOperation
  platform: RaidPlatform
  /** The platform's name. */
  name: string
  /**
   * The whole answer, for sentences that need more than the code, such as the waiting time of
   * rate_limited.
   */
  body: UnknownRecord
}

type Sentence = string | ((refused: Refused) => string)

/** One sentence for each code with which the service refuses. Its own words never reach the creator. */
const refusals = new Map<unknown, Sentence>([
  ['missing_scope', 'Reconnect Twitch to allow raids. Your other Twitch features keep working.'],
  ['reconnect_required', 'Your Twitch connection needs to be renewed. Reconnect Twitch, then try again.'],
  ['already_raiding', 'A Twitch raid is already counting down. Cancel it before you start another one.'],
  ['raid_declined', 'Twitch would not start this raid. That channel may not take raids now; choose another one.'],
  ['destination_not_found', ({ name }) => `No ${name} channel has this name. Check how it is spelled.`],
  ['self_raid', 'You cannot raid your own channel. Choose another one.'],
  ['unconfirmed', ({ operation }) => unclear[operation]],
  ['no_answer', ({ operation }) => unclear[operation]],
  ['invalid_destination', ({ name }) => `Enter a ${name} channel name or the link to a channel.`],
  ['not_connected', ({ name }) => `Connect ${name} to raid there.`],
  ['undo_expired', 'Taking back a Kick raid is possible for 2 minutes and has ended.'],
  ['nothing_to_undo', 'There is no Kick raid to undo.'],
  ['no_pending_raid', 'There is no Twitch raid counting down.'],
  ['offline', offline],
  ['busy', ({ name }) => `${name} is still finishing your last request. Try again in a moment.`],
  ['in_progress', 'This raid is still being saved. Try again in a moment.'],
  ['twitch_unavailable', 'Twitch does not answer right now. You do not need to reconnect; try again in a moment.'],
  [
    'rate_limited',
    ({ platform, body }) => {
      // The space at the end separates the rule from the waiting sentence; for Kick only the
      // latter remains.
      const rule = platform === 'twitch' ? 'Twitch allows 10 raid requests every 10 minutes. ' : ''
      return rule + waitSentence(body.retryAfterSeconds)
    },
  ],
  ['unpaired', 'Connect this computer to your creator profile, then try again.'],
])

export function raidErrorMessage(operation: RaidOperation, body: UnknownRecord): string {
  // The table is a Map, so a code like "constructor" finds nothing, where a plain object would
  // hand out an inherited function. A status reading without a code, such as the empty body the
  // controller passes when its request failed, gets its own sentence.
  const sentence = refusals.get(body.code) ?? (operation === 'status' && !body.code ? statusUnread : unknown)
  if (typeof sentence === 'string') return sentence
  // The operation's prefix decides. A status reading has no platform in its name and counts as
  // Twitch.
  const platform = operation.startsWith('kick') ? 'kick' : 'twitch'
  return sentence({ operation, platform, name: platformNames[platform], body })
}

export function twitchStartedMessage(discord: unknown): string {
  return discord === 'awaiting_twitch_confirmation'
    ? 'Raid started. Twitch shows a countdown; Discord updates when Twitch confirms the raid.'
    : 'Raid started. Twitch shows a countdown; check Discord after the raid.'
}

/**
 * An empty destination means that the status named no channel; the sentence then leaves it out. A
 * Discord status other than the three known ones ends in "Check Discord."
 */
export function twitchConfirmedMessage(discord: string, destination: string): string {
  const raid = destination ? `Twitch confirmed the raid to ${destination}.` : 'Twitch confirmed the raid.'
  if (discord === 'updated') return `${raid} Discord is updated.`
  if (discord === 'partial') return `${raid} Only some of your Discord messages were updated.`
  return discord === 'failed' ? `${raid} Discord could not be updated.` : `${raid} Check Discord.`
}

/**
 * Told when the last look, begun 130 seconds after Twitch accepted the raid, brought no news
 * either. The controller gives it a neutral tone, since silence on Discord doesn't prove that the
 * raid failed.
 */
export const twitchUnconfirmedMessage = 'Discord shows no change after this raid. Check Twitch and Discord.'

/**
 * Recording doesn't start the raid on Kick, so all three sentences end with the steps the creator
 * still has to take there.
 */
export function kickRecordedMessage(discord: unknown, login: string): string {
  const finish = `open your Kick stream dashboard, choose Raid Channel and pick ${login}.`
  if (discord === 'updated') return `Discord updated. Finish the raid in Kick: ${finish}`
  if (discord === 'no_announcement')
    return `There is no live announcement on Discord to update. Finish the raid in Kick: ${finish}`
  return `Kick raid saved. Check Discord, then finish the raid in Kick: ${finish}`
}

export function kickUndoneMessage(discord: unknown): string {
  if (discord === 'updated') return 'Kick raid removed. Discord is updated.'
  return discord === 'no_announcement'
    ? 'Kick raid removed. There was no announcement on Discord to change.'
    : 'Kick raid removed. Check Discord.'
}
