import { currencyText } from '../../base/core/money-text.ts'
import type { DonorScrollerSettings } from '../fundraiser/donor-scroller.ts'

/** What of a donation may be read on stream. */
export interface Donor {
  at: number
  name: string
  amount?: number
}

/** The beginning of a year where the settings have their clock, as that clock's own year says. */
function yearOf({ timezone }: DonorScrollerSettings): (at: number) => number {
  const years = new Intl.DateTimeFormat('en-US', { timeZone: timezone, year: 'numeric' })
  return (at) => Number(years.format(at))
}

/** The template with the donor's words. Without an amount, what joins it to the rest goes as well. */
export function donorLine(template: string, { name, amount }: Donor, currency: string): string {
  const said =
    amount === undefined
      ? template.replace(/\s*[—–·:,|-]?\s*\{amount\}/g, '')
      : template.replaceAll('{amount}', () => currencyText(amount, currency))
  return said.replaceAll('{name}', () => name).trim()
}

/** A line for each donor of the chosen year, the newest first. */
export function donorLines(donors: readonly Donor[], settings: DonorScrollerSettings, currency: string): string[] {
  const year = yearOf(settings)
  return donors
    .filter(({ at }) => year(at) === settings.year)
    .toSorted((one, other) => other.at - one.at)
    .map((donor) =>
      donorLine(settings.template, settings.showAmounts ? donor : { ...donor, amount: undefined }, currency),
    )
}
