import { boundedNumber, list, record, text, withoutAbsent } from '../../base/core/normalize.ts'
import { type WritablePlatform, writablePlatforms } from '../../chat/chat-readers/chat-platforms.ts'

/** What the chats are told now and then while the creator is live. */
export interface CharityReminder {
  enabled: boolean
  /** `{link}` stands for the donation page. */
  message: string
  intervalMinutes: number
  platforms: WritablePlatform[]
}

/** How a donation is celebrated on stream. */
export interface CharityAlertSettings {
  enabled: boolean
  /** Absent while the alert's video plays silently. */
  videoSoundEnabled?: true
  /** Of the creator's alert media; empty without a picture of its own. */
  imageAssetId: string
  soundAssetId: string
  durationSeconds: number
}

export interface CharityAutomation {
  reminder: CharityReminder
  alert: CharityAlertSettings
}

const LONGEST_MESSAGE = 350

/** Numbers also arrive as text, from older files. 0 counts as none. */
function numberWithin(value: unknown, least: number, most: number, usual: number): number {
  return boundedNumber(Number(value) || usual, least, most, usual)
}

/** The id of one of the creator's own files. It can never name a path. */
export function mediaId(value: unknown): string {
  return typeof value === 'string' && /^[\w-]{1,100}$/.test(value) ? value : ''
}

export function normalizeCharityAutomation(value: unknown): CharityAutomation {
  const { reminder: savedReminder, alert: savedAlert } = record(value)
  const reminder = record(savedReminder)
  const alert = record(savedAlert)
  const platforms = list(reminder.platforms, Infinity, (id) => writablePlatforms.find((known) => known === id))
  return {
    reminder: {
      enabled: reminder.enabled === true,
      message: text(String(reminder.message ?? '').replace(/[\u0000-\u001f\u007f]/g, ''), LONGEST_MESSAGE),
      intervalMinutes: numberWithin(reminder.intervalMinutes, 15, 30, 20),
      platforms: [...new Set(platforms)],
    },
    alert: withoutAbsent<CharityAlertSettings>({
      enabled: alert.enabled === true,
      videoSoundEnabled: alert.videoSoundEnabled === true ? true : undefined,
      imageAssetId: mediaId(alert.imageAssetId),
      soundAssetId: mediaId(alert.soundAssetId),
      durationSeconds: numberWithin(alert.durationSeconds, 3, 60, 8),
    }),
  }
}
