/*
 * Turns one snapshot of how raids stand into plain data for drawing, without touching the page or
 * reading the clock. raidView takes a RaidStanding, works out the sentence and the retry flag for
 * the whole tool, and runs the same rowView for Twitch and Kick. A row shows either its form or
 * its connect line, never both, because both follow from whether the platform is usable. A
 * countdown moves on only when the caller passes a standing with a later now.
 */
import { minutesAndSeconds } from '../../base/core/minutes-and-seconds.ts'
import { platformNames } from '../../base/core/platforms.ts'
import type { RaidPlatform } from './raid-request.ts'
import { type RaidStatus, savedDestinationText, undoRemainingMs } from './raid-tool.ts'

export type RaidTone = '' | 'done' | 'error'

export interface RaidResult {
  text: string
  tone: RaidTone
}

export interface RaidRowView {
  /**
   * False until a status is there; the row's draw then hides the row and leaves its other parts
   * alone.
   */
  shown: boolean
  saved: string
  /** The channel can be typed and sent. */
  form: boolean
  inputDisabled: boolean
  hint: string
  /**
   * Undefined while no status is known, and also once the platform is usable.
   */
  connect: { text: string; button: string; reconnect: boolean } | undefined
  primary: { label: string; disabled: boolean; busy: boolean; title: string }
  /** Takes the raid back. */
  secondary: { label: string; aria: string; disabled: boolean } | undefined
  result: RaidResult
}

export interface RaidView {
  /** One sentence for the whole tool; may be empty. */
  state: string
  retry: boolean
  twitch: RaidRowView
  kick: RaidRowView
}

/** Everything that the view is drawn from. */
export interface RaidStanding {
  creator: string
  status: RaidStatus | undefined
  loading: boolean
  loadError: string
  /**
   * Kept per platform, so a request on one leaves the other's buttons pressable.
   */
  busy: ReadonlySet<RaidPlatform>
  results: Readonly<Record<RaidPlatform, RaidResult>>
  /** Until when a raid on Twitch may still be cancelled. */
  twitchPendingUntil: number
  kickUndoUntil: number | undefined
  /** An answer said that Twitch must be connected anew. */
  twitchReconnect: boolean
  /**
   * Compared directly with twitchPendingUntil, so both must be in the same unit on the same clock.
   */
  now: number
}

const texts = {
  noCreator: 'Connect a creator profile to use stream controls.',
  loading: 'Loading raid status…',
  reconnect: 'Twitch needs your permission to start raids. Your other Twitch features keep working.',
  live: 'Twitch counts down for up to 90 seconds, then sends your viewers.',
  notLive: 'Twitch raids start only while you are live on Twitch.',
  kick: 'Kick does not let other apps start raids. Tavrin saves where you are raiding and updates Discord; then send your viewers with Raid Channel in your Kick stream dashboard.',
}

const buttons = {
  twitch: { usual: 'Raid on Twitch', busy: 'Starting…' },
  kick: { usual: 'Record Kick raid', busy: 'Recording…' },
}

/**
 * The order decides which sentence wins. A missing creator beats everything, a known status
 * silences both an error and a running load, and an error is shown rather than the loading text.
 */
function stateOf({ creator, status, loadError, loading }: RaidStanding): string {
  if (!creator) return texts.noCreator
  if (status) return ''
  return loadError || (loading ? texts.loading : '')
}

function connectLine(platform: RaidPlatform, needsReconnect: boolean): RaidRowView['connect'] {
  const name = platformNames[platform]
  return needsReconnect
    ? { text: texts.reconnect, button: 'Reconnect Twitch to allow raids', reconnect: true }
    : { text: `Connect ${name} to raid there.`, button: `Connect ${name}`, reconnect: false }
}

function hintOf(platform: RaidPlatform, live: boolean): string {
  if (platform === 'kick') return texts.kick
  return live ? texts.live : texts.notLive
}

/**
 * The way back exists only while its deadline lies ahead: with twitchPendingUntil equal to now,
 * there is no cancel button. For Kick, a deadline 2000 ms ahead gives "Undo (0:02)", and 0 ms left
 * gives undefined.
 */
function secondaryOf(platform: RaidPlatform, standing: RaidStanding, disabled: boolean): RaidRowView['secondary'] {
  const { twitchPendingUntil, kickUndoUntil, now } = standing
  if (platform === 'twitch') {
    return twitchPendingUntil > now ? { label: 'Cancel raid', aria: 'Cancel the Twitch raid', disabled } : undefined
  }
  const left = undoRemainingMs(kickUndoUntil, now)
  const time = minutesAndSeconds(left)
  return left > 0 ? { label: `Undo (${time})`, aria: `Undo Kick raid. Available for ${time}.`, disabled } : undefined
}

function rowView(platform: RaidPlatform, standing: RaidStanding): RaidRowView {
  const { creator, status, busy, results, twitchReconnect } = standing
  // Without a status, connected and live read as false, so the lines below need no check of their
  // own.
  const { connected = false, live = false, destination } = status?.[platform] ?? {}
  const working = busy.has(platform)
  const off = !creator || working
  // Asked only of a connected Twitch, so an unconnected one gets the plain connect line. Either
  // the flag from an earlier answer or the status is enough.
  const needsReconnect =
    platform === 'twitch' && connected && (twitchReconnect || status?.twitch.needsReconnect === true)
  const usable = connected && !needsReconnect
  const { usual, busy: busyLabel } = buttons[platform]
  const offersWayBack = platform === 'twitch' ? usable : connected
  // The input stays open during a request, as it depends on the creator alone, while both buttons
  // follow off. With 'kick' in busy, Kick's primary button reads "Recording…" and is disabled.
  return {
    shown: status !== undefined,
    saved: connected ? savedDestinationText(platform, destination) : '',
    form: usable,
    inputDisabled: !creator,
    hint: usable ? hintOf(platform, live) : '',
    connect: status && !usable ? connectLine(platform, needsReconnect) : undefined,
    primary: { label: working ? busyLabel : usual, disabled: off, busy: working, title: working ? 'Working…' : '' },
    secondary: offersWayBack ? secondaryOf(platform, standing, off) : undefined,
    result: { ...results[platform] },
  }
}

export function raidView(standing: RaidStanding): RaidView {
  const { creator, status, loadError, loading } = standing
  // Retry needs a failed load with nothing to show for it: a status at hand, a load under way or a
  // missing creator each withhold it.
  return {
    state: stateOf(standing),
    retry: creator !== '' && !status && loadError !== '' && !loading,
    twitch: rowView('twitch', standing),
    kick: rowView('kick', standing),
  }
}
