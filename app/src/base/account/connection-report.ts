/*
 * Turns a snapshot of the app's connections into plain text that can be handed to support.
 * connectionReport reads the snapshot as unknown values and sends them through small filters,
 * which let through a known word, a value of a fixed shape or a count, and otherwise put a fixed
 * word or zero in its place. Each platform gets one line, joined from its reader's state, the
 * service's readings and the poll counters. A reader's free sentence is not copied:
 * connectionFailureReason swaps it for a word from a table.
 */
import { isCount, listed, record, type UnknownRecord } from '../core/normalize.ts'
import type { PlatformId } from '../core/platforms.ts'
import { HEALTH_STATES } from '../core/service-contract.ts'
import { type BridgeStatus, chatFailureCategories, chatReaderStates } from '../core/status.ts'

/** The report's platforms, in its order. */
export const diagnosticPlatforms: readonly PlatformId[] = ['twitch', 'kick', 'youtube', 'tiktok', 'rumble']

/**
 * The limit itself still passes: 1000000 is printed, while 1000001 reads "unknown".
 */
const MOST_POLLS = 1_000_000

/** The first expression that a reader's sentence matches gives the word that may leave the computer in its place. */
const failureReasons: readonly (readonly [RegExp, string])[] = [
  [/QIV Tavrin could not complete that request/i, 'service_request_failed'],
  [/active on another/i, 'another_reader'],
  [/quota.*exhausted/is, 'quota_wait'],
  [/rate.limit|too many requests/is, 'rate_limit_wait'],
  [
    /\breconnect (?:YouTube|Twitch|Kick)\b|(?:authorization|permission) (?:was |has been )?revoked/i,
    'access_attention',
  ],
  [/no active YouTube|not live|chat (?:has )?ended|chat is not available/i, 'stream_unavailable'],
]

/**
 * The order of the table decides when a sentence fits several entries: one that names both an
 * exhausted quota and a rate limit gives "quota_wait". Keep the g flag off these expressions,
 * since test() would then remember its position from one call to the next.
 */
export function connectionFailureReason(detail: unknown): string {
  if (typeof detail !== 'string') return 'unknown'
  return failureReasons.find(([sentence]) => sentence.test(detail))?.[1] ?? 'unknown'
}

// Whatever the snapshot holds, only what passes one of these filters reaches the report.

const yesOrNo = (value: unknown) => (value === true ? 'yes' : 'no')
const word = (value: unknown, allowed: readonly string[]) => listed(value, allowed, 'unknown')
/**
 * The value goes out unchanged once the test succeeds, so a shape has to be anchored at both ends;
 * otherwise text around a matching part would come along.
 */
const shaped = (value: unknown, shape: RegExp, otherwise: string) =>
  typeof value === 'string' && shape.test(value) ? value : otherwise
/**
 * Takes UTC times with no fraction or with three digits of it: "2026-10-29T16:00:00.000Z" passes,
 * the same time with "+02:00" reads "not recorded". It checks the form, not whether the date
 * exists.
 */
const time = (value: unknown) => shaped(value, /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z$/, 'not recorded')
const polls = (value: unknown) => (isCount(value) && value <= MOST_POLLS ? String(value) : 'unknown')
const includes = (list: unknown, platform: PlatformId) => yesOrNo(Array.isArray(list) && list.includes(platform))

function pollFields(diagnostics: unknown): string[] {
  if (!diagnostics) return ['poll diagnostics=not recorded']
  const counted = record(diagnostics)
  // "none" needs both a zero count and no reason. With three failed polls and no reason the field
  // reads "unknown", because something did fail.
  const neverFailed = counted.failedPolls === 0 && !counted.lastFailureReason
  return [
    `successful polls=${polls(counted.successfulPolls)}`,
    `failed polls=${polls(counted.failedPolls)}`,
    `consecutive failures=${polls(counted.consecutiveFailures)}`,
    `recoveries=${polls(counted.recoveries)}`,
    `last successful poll=${time(counted.lastSuccessAt)}`,
    `last failed poll=${time(counted.lastFailureAt)}`,
    `last poll failure=${neverFailed ? 'none' : word(counted.lastFailureReason, chatFailureCategories)}`,
  ]
}

function platformLine(platform: PlatformId, snapshot: UnknownRecord): string {
  const reader = record(record(snapshot.readerHealth)[platform])
  const service = record(record(snapshot.platformHealth)[platform])
  // In other states the detail may be an ordinary remark. A waiting reader that says "Kick chat
  // has ended." must not be reported as a failure.
  const failing = reader.state === 'reconnecting' || reader.state === 'unavailable'
  const fields = [
    `linked=${includes(snapshot.connectedPlatforms, platform)}`,
    `reader active=${includes(snapshot.activePlatforms, platform)}`,
    `state=${word(reader.state, chatReaderStates)}`,
    `last chat=${time(reader.lastMessageAt)}`,
    `authorization=${word(service.authorization, HEALTH_STATES)}`,
    `chat=${word(service.chat, HEALTH_STATES)}`,
    `live detection=${word(service.liveDetection, HEALTH_STATES)}`,
    `failure reason=${failing ? connectionFailureReason(reader.detail) : 'none'}`,
    ...pollFields(reader.diagnostics),
  ]
  return `${platform}: ${fields.join('; ')}`
}

function directTikTokLine(status: unknown): string {
  const { connected, chatObservations, giftNoticeUpdates } = record(status)
  // Unlike the poll counters, a missing or malformed count reads 0 here, and MOST_POLLS doesn't
  // apply.
  const count = (value: unknown) => (isCount(value) ? value : 0)
  return `Direct TikTok: connected=${yesOrNo(connected)}; observed chat rows=${count(chatObservations)}; gift notice updates=${count(giftNoticeUpdates)}; quantities and identities unverified; sending/moderation unavailable`
}

/**
 * The support report: a plain text made of fixed words, counts and times alone, so that a creator can hand it to anyone.
 */
export function connectionReport(status: BridgeStatus): string {
  // The copy gives up the declared field types on purpose of the filters: a value may differ from
  // what BridgeStatus promises, so each field is read as unknown. A new field needs a filter of
  // its own before it goes into the text.
  const snapshot: UnknownRecord = { ...status }
  const tiktokSource =
    snapshot.tiktokSource === 'direct' ? 'Direct TikTok browser reader' : 'Direct TikTok setup needed'
  // One entry is one line, apart from the platforms, which are spread into one line apiece. The
  // closing sentences make promises about the content, so they have to be kept in step with what
  // the lines above print.
  return [
    'QIV connection snapshot',
    `Checked: ${new Date().toISOString()}`,
    `QIV version: ${shaped(snapshot.installedVersion, /^\d+\.\d+\.\d+$/, 'unknown')}`,
    `Installed channel: ${word(snapshot.installedReleaseChannel, ['stable', 'beta'])}`,
    `Overlay configured: ${yesOrNo(snapshot.overlayConfigured)}; natural voices installed: ${yesOrNo(snapshot.naturalVoicesInstalled)} (delivery not tested)`,
    `Paired: ${yesOrNo(snapshot.paired)}; service reachable: ${yesOrNo(snapshot.serverOnline)}; last heartbeat: ${time(snapshot.lastHeartbeatAt)}`,
    ...diagnosticPlatforms.map((platform) => platformLine(platform, snapshot)),
    `TikTok receiving source: ${tiktokSource}`,
    directTikTokLine(snapshot.directTikTok),
    'Waiting for a live stream does not require reconnecting. Service outages need a connection check; unknown failures need status review before reconnecting.',
    'Poll counters cap at 1,000,000 and cover this app session; they reset on creator change or app restart; provider pages and Direct TikTok are separate observations.',
    'This snapshot is not a live delivery test. Voice, overlays and supported analytics need separate stream checks.',
    'No credentials, account names, chat text, URLs, or raw error messages are included.',
  ].join('\n')
}
