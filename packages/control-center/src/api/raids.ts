/*
 * Starts, cancels and records raids to other channels, and announces raids that came in. A Twitch
 * raid is a countdown kept in the feeds, and no timer ends it: the Twitch handlers call settle
 * first, which completes a raid whose time has passed. A Kick raid is only noted after the fact,
 * takes effect at once and can be taken back for two minutes. Settings for incoming raids share
 * one endpoint, with the operation named in the request.
 */
import { askedChoice, askedFlag, askedText, askedWhole } from '../asked.ts'
import { PLATFORM_NAMES, type RaidDestination, type RaidSettings } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'
import { addAlert, type Feeds } from '../stream/feeds.ts'
import { alertOf } from '../stream/stream-events.ts'

const COUNTDOWN = 90_000
const UNDO_TIME = 120_000
const LOGIN = /^[a-z0-9_-]{1,50}$/i

/**
 * The declared never return type lets the compiler narrow after a call, so twitch and kick count
 * as defined below their checks. The code goes along for clients that tell refusals apart without
 * reading the sentence.
 */
function refuse(code: string, sentence: string): never {
  throw new Refusal(409, sentence, { code })
}

/**
 * The name is kept as typed for display and in lower case as the login. The caller's own login is
 * compared with the lower-case form, so it has to be in lower case too.
 */
function destinationOf(platform: 'twitch' | 'kick', login: string, own: string): RaidDestination {
  const name = PLATFORM_NAMES[platform]
  if (!LOGIN.test(login)) refuse('invalid_destination', `That is no ${name} channel name.`)
  if (login.toLowerCase() === own) refuse('self_raid', 'Choose a channel other than your own.')
  return { platform, destinationName: login, destinationLogin: login.toLowerCase() }
}

/** Twitch sends the viewers off when its countdown ends, which is when the destination is saved and announced. */
function settle(creator: Creator, feeds: Feeds): void {
  const raid = feeds.twitchRaid
  // Nothing to do without a raid or while the countdown still runs. That makes repeated calls
  // harmless.
  if (!raid || raid.startsAt > Date.now()) return
  creator.raids.twitchDestination = raid.to
  feeds.twitchRaid = undefined
  // The news bears the time the countdown ended, not the time of this call. A raid started at
  // 12:00:00 and first looked at by a poll at 12:05:00 is dated 12:01:30.
  feeds.twitchRaidNews = { status: 'updated', at: new Date(raid.startsAt).toISOString() }
}

export const raidSettings = ({ raids, links }: Creator): RaidSettings => ({
  incomingRaidShoutoutsEnabled: raids.shoutouts,
  incomingRaidMinimumViewers: raids.minimumViewers,
  incomingRaidTemplate: raids.template,
  incomingRaidAfterAlert: raids.saved,
  kickConnected: links.kick !== undefined,
  ...(links.kick && {
    kickRaidStatus: { detail: 'Kick does not announce raids itself. Confirm one when it arrives.' },
  }),
})

export function saveRaidSettings(creator: Creator, asked: Record<string, unknown>): void {
  // The old values are spread first so that both raid destinations survive. All fields are read
  // before the assignment, so one refused field leaves the settings unchanged.
  creator.raids = {
    ...creator.raids,
    shoutouts: askedFlag(asked, 'incomingRaidShoutoutsEnabled'),
    minimumViewers: askedWhole(asked, 'incomingRaidMinimumViewers', 0, 1_000_000, 'Enter a whole number of viewers.'),
    template: askedText(asked, 'incomingRaidTemplate', 300, 'Use a message of up to 300 characters.'),
    saved: true,
  }
}

export function raidAnswers(
  service: Service,
): Answers<
  | 'GET raid/status'
  | 'raid/twitch/start'
  | 'raid/twitch/cancel'
  | 'raid/kick/record'
  | 'raid/kick/undo'
  | 'raid/settings'
> {
  return {
    'GET raid/status'(_asked, { creator, feeds }) {
      settle(creator, feeds)
      const { twitch, kick } = creator.links
      // Zero stands for no undo, whether no raid was noted or its time ran out. The answer below
      // turns it into false and null.
      const undoUntil = feeds.kickRaid && feeds.kickRaid.undoUntil > Date.now() ? feeds.kickRaid.undoUntil : 0
      return {
        twitch: {
          connected: twitch !== undefined,
          login: twitch?.login ?? '',
          displayName: twitch?.displayName ?? '',
          live: feeds.streams.twitch.live,
          hasRaidScope: twitch !== undefined && !twitch.revoked,
          needsReconnect: twitch?.revoked ?? false,
          destination: creator.raids.twitchDestination,
          discord: feeds.twitchRaidNews ?? null,
        },
        kick: {
          connected: kick !== undefined,
          displayName: kick?.displayName ?? '',
          live: feeds.streams.kick.live,
          undoAvailable: undoUntil > 0,
          undoUntil: undoUntil ? new Date(undoUntil).toISOString() : null,
          destination: creator.raids.kickDestination,
        },
      }
    },

    'raid/twitch/start'(asked, { creator, feeds }) {
      // Needed before the check for a running raid: otherwise one whose countdown is over would
      // still block the next.
      settle(creator, feeds)
      const { twitch } = creator.links
      if (!twitch) refuse('not_connected', 'Connect Twitch before raiding.')
      if (twitch.revoked) refuse('reconnect_required', 'Reconnect Twitch before raiding.')
      const to = destinationOf('twitch', askedText(asked, 'login', 100), twitch.login)
      if (feeds.twitchRaid) refuse('already_raiding', 'A raid is already counting down.')
      feeds.twitchRaid = { to, startsAt: Date.now() + COUNTDOWN }
      return { started: true, discord: 'awaiting_twitch_confirmation' }
    },

    'raid/twitch/cancel'(_asked, { creator, feeds }) {
      // A raid whose countdown has ended is completed here first, so it can no longer be cancelled
      // and the request is refused.
      settle(creator, feeds)
      if (!feeds.twitchRaid) refuse('no_pending_raid', 'There is no raid to cancel.')
      feeds.twitchRaid = undefined
      return {}
    },

    'raid/kick/record'(asked, { creator, feeds }) {
      const { kick } = creator.links
      if (!kick) refuse('not_connected', 'Connect Kick before noting a raid.')
      // No own login is compared for Kick. The empty string can't match, because LOGIN demands at
      // least one character.
      const destination = destinationOf('kick', askedText(asked, 'slug', 100), '')
      const undoUntil = Date.now() + UNDO_TIME
      // The previous destination has to be remembered before the next line overwrites it. Noting a
      // second raid replaces this entry, so undo goes back one raid and no further.
      feeds.kickRaid = { before: creator.raids.kickDestination, undoUntil }
      creator.raids.kickDestination = destination
      service.keep()
      const discord = creator.discordConfigured ? 'updated' : 'no_announcement'
      return { recorded: true, undoUntil: new Date(undoUntil).toISOString(), discord, destination }
    },

    'raid/kick/undo'(_asked, { creator, feeds }) {
      const raid = feeds.kickRaid
      if (!raid) refuse('nothing_to_undo', 'There is no raid to take back.')
      if (raid.undoUntil < Date.now()) refuse('undo_expired', 'This raid can no longer be taken back.')
      creator.raids.kickDestination = raid.before
      // Clearing the entry makes the undo work once; a second try finds nothing to take back.
      feeds.kickRaid = undefined
      service.keep()
      return { discord: creator.discordConfigured ? 'updated' : 'no_announcement' }
    },

    'raid/settings'(asked, { creator, feeds }) {
      const operation = askedChoice(asked, 'operation', ['load', 'save', 'confirm-kick'])
      // Loading and saving both answer with the full settings, and what falls through the two
      // cases is a received Kick raid to confirm.
      if (operation === 'load') return raidSettings(creator)
      if (operation === 'save') {
        saveRaidSettings(creator, asked)
        service.keep()
        return raidSettings(creator)
      }
      if (!creator.links.kick) throw new Refusal(409, 'Connect Kick to announce a received raid.')
      const handle = askedText(asked, 'handle', 50)
      if (!LOGIN.test(handle)) throw new Refusal(400, 'Enter the Kick name of the channel that raided you.')
      // An empty answer counts as 0 viewers. Text like abc becomes NaN and is refused below, as
      // are 12.5 and -3.
      const viewers = Number(askedText(asked, 'viewers', 10) || 0)
      if (!Number.isSafeInteger(viewers) || viewers < 0) throw new Refusal(400, 'Enter a whole number of viewers.')
      addAlert(feeds, alertOf({ platform: 'kick', kind: 'raid', name: handle, count: viewers }, service.numbers.next()))
      return { message: `The raid by ${handle} was announced.` }
    },
  }
}
