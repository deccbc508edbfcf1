/*
 * Turns a status snapshot, and optionally the service's answer and the microphone test, into a
 * list of findings, each with an outcome and a sentence for the creator. `checkItems` builds the
 * list, `checkHeadline` condenses its outcomes into one line, and `supportReport` appends them to
 * the connection report. Nothing is stored or fetched here, so the same input gives the same
 * findings.
 */
import type { ConnectionCheck } from '../../base/account/bridge.ts'
import { connectionReport } from '../../base/account/connection-report.ts'
import { platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import { platformsTurnedOn } from '../../chat/chat-readers/chat-platforms.ts'
import { platformConnection } from './platform-connection.ts'

/**
 * `bad` and `waiting` decide the headline. `untested` leaves it alone, so a missing overlay or
 * voice still allows "Everything is in order."
 */
export type CheckOutcome = 'good' | 'waiting' | 'bad' | 'untested'

export interface CheckItem {
  id: 'computer' | 'service' | 'platforms' | 'overlay' | 'voice' | 'microphone'
  label: string
  outcome: CheckOutcome
  sentence: string
  /** The page that mends it, and what to press or read there. */
  route?: string
  control?: string
}

export interface CheckInput {
  status: BridgeStatus
  /** The service's own answer, after a check. */
  remote?: ConnectionCheck['remote'] | undefined
  /** Whether the last microphone test passed; absent where the microphone can't be tested. */
  microphoneReady?: boolean
}

function computerItem({ paired }: BridgeStatus): CheckItem {
  const item = { id: 'computer', label: 'This computer', route: 'connections', control: '#syncAccountButton' } as const
  if (paired) return { ...item, outcome: 'good', sentence: 'Connected to your creator profile.' }
  return { ...item, outcome: 'bad', sentence: 'Connect it to your creator profile first.' }
}

/**
 * The order of the questions keeps one cause from being counted twice: without pairing the service
 * is `untested`, not `bad`, so the headline speaks of one thing. An outage comes before `remote`,
 * whose answer may stem from an earlier check.
 */
function serviceItem({ serverOnline, paired }: BridgeStatus, remote: CheckInput['remote']): CheckItem {
  const item = { id: 'service', label: 'QIV service' } as const
  if (!paired) return { ...item, outcome: 'untested', sentence: 'Checked once this computer is connected.' }
  if (!serverOnline) {
    const sentence = 'It can’t be reached. Check your internet connection; the app tries again by itself.'
    return { ...item, outcome: 'bad', sentence }
  }
  // This sentence is the service's own text. It is for the screen, and `supportReport` leaves it
  // out.
  if (remote && 'error' in remote) return { ...item, outcome: 'waiting', sentence: remote.error }
  return { ...item, outcome: 'good', sentence: 'It answers this computer.' }
}

/**
 * Joins all platforms that are turned on into one item. The worst of them sets the outcome, while
 * the sentence names the state of each.
 */
function platformsItem(status: BridgeStatus): CheckItem {
  const item = {
    id: 'platforms',
    label: 'Streaming platforms',
    route: 'connections',
    control: '#platformsCard',
  } as const
  const platforms = platformsTurnedOn(status)
  // Needed before the test below, since `every` is true for an empty list and would report `good`
  // with nothing connected.
  if (platforms.length === 0) return { ...item, outcome: 'waiting', sentence: 'None is connected yet.' }
  const connections = platforms.map((platform) => ({ platform, ...platformConnection(platform, status) }))
  const sentence = connections.map(({ platform, summary }) => `${platformNames[platform]}: ${summary.state}.`).join(' ')
  // Lost access comes first because only the creator can mend it; one such platform makes the item
  // `bad` however well the others do.
  if (connections.some(({ lost }) => lost)) return { ...item, outcome: 'bad', sentence }
  // A resting platform counts as in order: Twitch "Connected" and YouTube "Waiting for stream"
  // give `good`, while one "Not connected" gives `waiting`.
  const inOrder = connections.every(({ summary, resting }) => summary.ready || resting)
  return { ...item, outcome: inOrder ? 'good' : 'waiting', sentence }
}

/**
 * An open output is the stronger evidence, so it is asked about first; a mere setup is `good` too,
 * but its sentence admits what was not tested. No case is `waiting` or `bad`, so the overlay can't
 * change the headline.
 */
function overlayItem({ overlayConfigured, openOutputs }: BridgeStatus): CheckItem {
  const item = { id: 'overlay', label: 'Overlay', route: 'overlay-output' } as const
  if (openOutputs.length > 0) return { ...item, outcome: 'good', sentence: 'Your streaming software shows it.' }
  if (overlayConfigured)
    return { ...item, outcome: 'good', sentence: 'Set up. Its picture on your stream was not tested.' }
  return { ...item, outcome: 'untested', sentence: 'Your streaming software doesn’t show it right now.' }
}

function voiceItem({ naturalVoicesInstalled }: BridgeStatus): CheckItem {
  const item = { id: 'voice', label: 'Natural voice', route: 'tavrin-voice' } as const
  if (naturalVoicesInstalled) return { ...item, outcome: 'good', sentence: 'Installed.' }
  return { ...item, outcome: 'untested', sentence: 'Not installed on this computer.' }
}

/**
 * A failed test gives `untested` rather than `bad`, because the microphone is optional.
 */
function microphoneItem(ready: boolean): CheckItem {
  const item = { id: 'microphone', label: 'Microphone' } as const
  if (ready) return { ...item, outcome: 'good', sentence: 'It heard you in the last test.' }
  return { ...item, outcome: 'untested', sentence: 'Only needed when you talk to your Tavrin.' }
}

/** Everything that was found. What should be mended first comes first. */
export function checkItems({ status, remote, microphoneReady }: CheckInput): CheckItem[] {
  // The platforms are left out while the computer isn't paired. For the microphone, `undefined`
  // and `false` differ: the first gives no item, the second an untested one.
  return [
    computerItem(status),
    serviceItem(status, remote),
    ...(status.paired ? [platformsItem(status)] : []),
    overlayItem(status),
    voiceItem(status),
    ...(microphoneReady === undefined ? [] : [microphoneItem(microphoneReady)]),
  ]
}

/**
 * Counts items, not platforms: two platforms with lost access are still "One thing needs you.",
 * while they and an unreachable service make "2 things need you." Anything `bad` hides what is
 * merely `waiting`.
 */
export function checkHeadline(items: readonly CheckItem[]): string {
  const count = (wanted: CheckOutcome) => items.filter(({ outcome }) => outcome === wanted).length
  if (count('bad') > 0) return count('bad') === 1 ? 'One thing needs you.' : `${count('bad')} things need you.`
  return count('waiting') > 0 ? 'Not everything is ready yet.' : 'Everything is in order.'
}

/** The connection report with the check's findings, in words of our own alone. */
export function supportReport(status: BridgeStatus, items: readonly CheckItem[]): string {
  // Takes the id and outcome alone, as in `computer=good; service=waiting`. Sentences must stay
  // out, since one may hold text from the service that names the creator.
  const findings = items.map(({ id, outcome }) => `${id}=${outcome}`).join('; ')
  return `${connectionReport(status)}\nConnection check: ${findings}`
}
