import type { UnknownRecord } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import type { AlertGraphicStyle, BuiltInAlertSound } from '../stream-events/reward-look.ts'
import type { AlertDecoration } from './alert-decoration.ts'

/** One alert with everything that a browser source needs to play it. */
export interface OverlayAlert extends AlertEvent {
  /** What the page calls this alert when it reports to `/alert-delivery`. */
  alertAuditId: string
  /** "/asset/…", or empty when no sound of the creator's plays. */
  soundUrl: string
  /** "/asset/…", the picture of a gift or of the viewer, or empty. */
  visualUrl: string
  /** Empty for a picture of the viewer. */
  visualMimeType: string
  /** The video plays with its own sound, and no other sound does. */
  videoSoundEnabled: boolean
  /** 0 to 1. */
  volume: number
  durationSeconds: number
  audioStartSeconds: number
  audioDurationSeconds: number
  decoration?: AlertDecoration
  /** What the creator chose for a channel point reward, in place of a rule's own sound and look. */
  builtInSound?: BuiltInAlertSound
  graphicStyle?: AlertGraphicStyle
}

/** So many alerts may wait in a source that were given to it: more than a raid brings. Each of them can be revised. */
export const MOST_GIVEN = 2000

/** An alert as it is to be played now by a source that has it already, or that it isn't shown any more. */
export type RevisedAlert<Played = OverlayAlert> = Played | { alertAuditId: string; gone: true }

/**
 * The answer of `/events?after=0&testAfter=0&directAfter=-1&initialize=1`. A source sends the three cursors back with
 * its next read, with the `creator` whose events `nextAfter` counts, and `initialize=1` for as long as `providerRead`
 * stays false. The service's other fields (settings, standings, game rounds) travel along as they came; whoever reads them
 * normalises them.
 */
export interface OverlayEventFeed extends UnknownRecord {
  /** In the order in which they are shown. */
  events: OverlayAlert[]
  /** Those of earlier answers that have changed since. Every answer tells of them while they may still wait. */
  revised: readonly RevisedAlert[]
  nextAfter: number
  testAfter: number
  directAfter: number
  /** The service was asked, and answered. */
  providerRead: boolean
  /** Tells one creator from another. */
  creator: string
}

/**
 * The header with which a source says for how many milliseconds it has been open: what has happened since is news to it. A
 * moment wouldn't do, since the computer's clock may be set meanwhile.
 */
export const SOURCE_AGE_HEADER = 'x-qiv-source-age'
