import type { RevisedAlert } from '../alerts/overlay-alert.ts'

/** A donation as the "Alerts & Giveaways" page plays it: an alert of the module "charity". */
export interface CharityAlertEvent {
  /** The feature's revision when the donation was heard of. Donations of an older one leave the stream. */
  charityModuleRevision: string
  /** Its place in the feed, from 1. */
  cursor: number
  at: number
  id: string
  /** What the page calls it. */
  alertAuditId: string
  platform: 'Extra Life' | 'Tiltify' | 'Charity'
  eventType: 'donation'
  senderName: string
  title: string
  message: string
  /** Left out when the donor keeps the amount to themselves. */
  support?: { valueCents: number; currency: string }
  createdAt: string
  soundUrl: string
  visualUrl: string
  visualMimeType: string
  /** The packaged clip that its picture was imported from. */
  extraLifeMediaId?: string
  extraLifeHospitalLabel?: string
  videoSoundEnabled: boolean
  durationSeconds: number
  audioDurationSeconds: number
  volume: number
}

/** What `/charity-events` answers. */
export interface CharityEventFeed {
  /** Another one for another campaign, other settings or another run of the app; empty while nothing is collected. */
  feed: string
  cursor: number
  events: CharityAlertEvent[]
  /** Those of earlier answers that are celebrated in another way by now, or not any more. */
  revised: readonly RevisedAlert<CharityAlertEvent>[]
  /** When it was answered. The page says it with its next question. */
  at: number
}

export const CHARITY_EVENTS = '/charity-events'
/** The packaged pictures, which also the stream's pages ask for. */
export const CHARITY_LOGO = '/charity-logo'
export const CHARITY_PATTERN = '/charity-pattern'
export const CHARITY_CONTROLLER_DICE = '/charity-controller-dice'
