import { boundedNumber, flag, isRecord, text } from '../../../base/core/normalize.ts'
import { normalizeAlertEvent } from '../../stream-events/alert-event.ts'
import { normalizeAlertDecoration } from '../alert-decoration.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME } from '../local-alert-config.ts'
import type { OverlayAlert } from '../overlay-alert.ts'

export interface Giver {
  name: string
  quantity: number
}

/** An alert on its way through the page. */
export interface PageAlert extends OverlayAlert {
  /** When the page took it in. */
  _queuedAt: number
  /** What the computer's clock was ahead of the page's own then. Setting it later makes no alert older. */
  _clockAhead: number
  /** The alerts that its card stands for, in order of arrival. */
  _auditIds: string[]
  /** Of a shout-out that arrived from several platforms. */
  _platforms?: string[]
  _channels?: string[]
  /** Who sent the gifts that one card shows together, the greatest first. */
  _givers?: Giver[]
  /** The alerts that its card stands for, as they came, where they are several. */
  _parts?: readonly PageAlert[]
  /** What happens while the creator tries it out, in place of the alert's own event. */
  _moment?: string
}

/** An alert as the overlay server or a private preview hands it over; nothing for what is no record. */
export function normalizePageAlert(value: unknown): PageAlert | undefined {
  const event = normalizeAlertEvent(value)
  if (!event || !isRecord(value)) return undefined
  const alertAuditId = text(value.alertAuditId, 100)
  const decoration = normalizeAlertDecoration(value.decoration)
  const durationSeconds = boundedNumber(value.durationSeconds, 2, 60, DEFAULT_SECONDS)
  return {
    ...(event as OverlayAlert),
    alertAuditId,
    soundUrl: text(value.soundUrl, 2000),
    visualUrl: text(value.visualUrl, 2000),
    visualMimeType: text(value.visualMimeType, 100),
    videoSoundEnabled: flag(value.videoSoundEnabled),
    volume: boundedNumber(value.volume, 0, 1, DEFAULT_VOLUME),
    durationSeconds,
    audioStartSeconds: boundedNumber(value.audioStartSeconds, 0, 600, 0),
    audioDurationSeconds: boundedNumber(value.audioDurationSeconds, 2, 60, durationSeconds),
    ...(decoration && { decoration }),
    _queuedAt: Date.now(),
    _clockAhead: Date.now() - performance.now(),
    _auditIds: alertAuditId ? [alertAuditId] : [],
  }
}
