/*
 * Translates the charity part of a layout into one flat record of settings, and such a record back
 * into the layout's fields. Reading fills in a usual value wherever the layout has none, and
 * writing nests the values again and has the goal normalized. Nothing is saved here: the fields go
 * on to `withCharity`. The goal is built anew from the record alone, so whoever changes one
 * setting has to start from the complete record that was read from the layout.
 */
import { writablePlatforms } from '../../chat/chat-readers/chat-platforms.ts'
import { normalizeCharityAutomation } from '../fundraiser/charity-automation.ts'
import {
  type CharityDisplay,
  type CharityGoal,
  type CharityKind,
  normalizeCharityGoal,
} from '../fundraiser/charity-goal.ts'
import { type DonorScrollerSettings, normalizeDonorScroller } from '../fundraiser/donor-scroller.ts'
import { USUAL_CHARITY_LABEL } from '../fundraiser/entered-fundraiser.ts'
import type { CharityFields } from './charity-sharing.ts'
import { type CharityLayout, USUAL_CHARITY_TARGET } from './charity-state.ts'

/** Everything that a creator sets up of a fundraiser, each under the name of its field. */
export interface CharitySettings {
  shown: boolean
  label: string
  raised: number
  target: number
  kind: CharityKind
  reference: string
  currency: CharityGoal['currency']
  donationUrl: string
  /**
   * Belongs to one format, like the switches for link, QR and stats: `goalWithPresentation` leaves
   * the other format's own as they are.
   */
  layout: CharityDisplay['layout']
  hospitalName: string
  showDonationLink: boolean
  showQr: boolean
  showStats: boolean
  /**
   * Part of the fundraiser itself: a change counts in `charityInformationKey` and reaches the
   * other format too.
   */
  artworkId: string
  message: string
  donorsShown: boolean
  donorMode: DonorScrollerSettings['mode']
  donorTemplate: string
  donorYearMode: DonorScrollerSettings['yearMode']
  /**
   * Compared with a donation's year on the clock of `donorTimezone`: one from 03:00 UTC on 1
   * January 2024 counts for 2023 in New York.
   */
  donorYear: number
  donorTimezone: string
  /**
   * Switched off, `{amount}` leaves the line together with the sign that joins it to the name.
   */
  donorAmounts: boolean
  donorSeconds: number
  reminds: boolean
  reminder: string
  reminderMinutes: number
  reminderPlatforms: readonly string[]
  celebrates: boolean
  alertImage: string
  alertSound: string
  alertSeconds: number
  alertVideoSound: boolean
}

/**
 * Handed out as the same object each time, so whoever gets it must not change it.
 */
const noGoal: CharityGoal = { kind: 'manual', reference: '', currency: 'USD' }

/**
 * Normalizes on each reading; a goal that is absent or doesn't pass becomes a manual one, so
 * callers needn't check for nothing.
 */
export function openGoal({ charityGoal }: CharityLayout): CharityGoal {
  return normalizeCharityGoal(charityGoal) ?? noGoal
}

export function charitySettings(layout: CharityLayout): CharitySettings {
  const goal = openGoal(layout)
  const display: Partial<CharityDisplay> = goal.display ?? {}
  const donors = normalizeDonorScroller(display.donorScroller)
  // Until something is saved, reminders would go everywhere.
  const { reminder, alert } = normalizeCharityAutomation(
    goal.automation ?? { reminder: { platforms: writablePlatforms } },
  )
  // `??` replaces only what is absent: a saved 0, `false` or empty text stays. A layout without
  // any charity fields gives a manual goal in USD, 0 raised of 100, shown as "progress".
  return {
    shown: layout.charityEnabled,
    label: layout.charityLabel ?? USUAL_CHARITY_LABEL,
    raised: layout.charityCurrent ?? 0,
    target: layout.charityTarget ?? USUAL_CHARITY_TARGET,
    kind: goal.kind,
    reference: goal.reference,
    currency: goal.currency,
    donationUrl: goal.donationUrl ?? '',
    layout: display.layout ?? 'progress',
    hospitalName: display.hospitalName ?? '',
    showDonationLink: display.showDonationLink ?? true,
    showQr: display.showQr ?? true,
    showStats: display.showStats ?? false,
    artworkId: display.artworkId ?? '',
    message: display.message ?? '',
    donorsShown: donors.enabled,
    donorMode: donors.mode,
    donorTemplate: donors.template,
    donorYearMode: donors.yearMode,
    donorYear: donors.year,
    donorTimezone: donors.timezone,
    donorAmounts: donors.showAmounts,
    donorSeconds: donors.seconds,
    reminds: reminder.enabled,
    reminder: reminder.message,
    reminderMinutes: reminder.intervalMinutes,
    reminderPlatforms: reminder.platforms,
    celebrates: alert.enabled,
    alertImage: alert.imageAssetId,
    alertSound: alert.soundAssetId,
    alertSeconds: alert.durationSeconds,
    alertVideoSound: alert.videoSoundEnabled === true,
  }
}

/** The layout's fields that hold the settings. */
export function charityFields(settings: CharitySettings): CharityFields {
  const { kind, reference, currency, donationUrl } = settings
  // A setting that `charitySettings` reads has to be written back here or below, else the next
  // save drops it.
  const donorScroller = {
    enabled: settings.donorsShown,
    mode: settings.donorMode,
    template: settings.donorTemplate,
    yearMode: settings.donorYearMode,
    year: settings.donorYear,
    timezone: settings.donorTimezone,
    showAmounts: settings.donorAmounts,
    seconds: settings.donorSeconds,
  }
  const { layout, hospitalName, showDonationLink, showQr, showStats, artworkId, message } = settings
  const display = { donorScroller, layout, hospitalName, showDonationLink, showQr, showStats, artworkId, message }
  // `charityGoal` is a key of the result even if normalizing yields nothing, so these fields,
  // spread over a layout, replace its old goal.
  return {
    charityEnabled: settings.shown,
    charityLabel: settings.label,
    charityCurrent: settings.raised,
    charityTarget: settings.target,
    charityGoal: normalizeCharityGoal({
      kind,
      reference,
      currency,
      donationUrl,
      display,
      automation: {
        reminder: {
          enabled: settings.reminds,
          message: settings.reminder,
          intervalMinutes: settings.reminderMinutes,
          platforms: settings.reminderPlatforms,
        },
        alert: {
          enabled: settings.celebrates,
          videoSoundEnabled: settings.alertVideoSound,
          imageAssetId: settings.alertImage,
          soundAssetId: settings.alertSound,
          durationSeconds: settings.alertSeconds,
        },
      },
    }),
  }
}
