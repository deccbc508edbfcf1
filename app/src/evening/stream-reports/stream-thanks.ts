/*
 * Turns the credits of a report into a public thank-you and into the address where it can be
 * published. Credits become rows, equal rows are merged, and the rows become lines for the full
 * list or entries for a draft. A draft takes entries from the front until its destination's
 * measure is full, and ends with the number of those left out. X has a form of its own with
 * weighted length; the other destinations share one.
 */
import { HOSTED_PAGES } from '../../base/core/service-contract.ts'
import type { ThanksDestination } from './bridge.ts'
import { type CreditRow, type CreditsRecapInput, creditRows, recapCreditEntries } from './credit-rows.ts'

/**
 * Keyed by the whole destination type, so a new destination doesn't compile until it has a label.
 */
export const thanksLabels: Readonly<Record<ThanksDestination, string>> = {
  x: 'X',
  facebook: 'Facebook',
  club: 'Club',
  copy: 'Copy anywhere',
}

/**
 * Counted in UTF-16 units, as `length` gives them, whereas the limit for X is a weight from
 * `estimatedXLength`.
 */
export const LONGEST_THANKS = 10_000
export const LONGEST_X_POST = 280

const OPENING =
  'Thank you for the follows, subscriptions and contributions during our stream! Your continued support means so much.'
const CLOSING = '\n\nThank you for being part of our community!'
/** What X counts once; everything else counts twice. */
const lightCharacters = [
  [0x0000, 0x10ff],
  [0x2000, 0x200d],
  [0x2010, 0x201f],
  [0x2032, 0x2037],
] as const

/** Everybody to thank, each once however often they gave the same. */
export function recordedSupporters(report: CreditsRecapInput): CreditRow[] {
  // A Map keeps the order of first insertion, so a repeated row changes neither the place nor the
  // spelling of the first one.
  const rows = new Map<string, CreditRow>()
  for (const row of creditRows(recapCreditEntries(report))) {
    // The reference is left out on purpose of the key: two gifts with the same sentence are one
    // thank-you. "Kick" and "kick" meet here, but titles must match exactly.
    const key = `${row.category}:${row.platform.toLowerCase()}:${row.title}`
    if (!rows.has(key)) rows.set(key, row)
  }
  return [...rows.values()]
}

const lineOf = ({ title, platform }: CreditRow) => (platform ? `${title} (${platform})` : title)

export function supporterList(report: CreditsRecapInput): string {
  return recordedSupporters(report).map(lineOf).join('\n')
}

export function estimatedXLength(text: string): number {
  let weight = 0
  // Iterating a string yields code points, not UTF-16 units, so "🎉" is looked up once and weighs
  // 2. An emoji joined from several code points weighs the sum of its parts.
  for (const character of text) {
    const code = character.codePointAt(0)!
    weight += lightCharacters.some(([first, last]) => code >= first && code <= last) ? 1 : 2
  }
  return weight
}

interface DraftForm {
  between: string
  closing: string
  fits(text: string): boolean
}

const xForm: DraftForm = { between: ' · ', closing: '', fits: (text) => estimatedXLength(text) <= LONGEST_X_POST }
const postForm: DraftForm = { between: '\n', closing: CLOSING, fits: (text) => text.length <= LONGEST_THANKS }

/** A post that names as many as fit, whole and in their order, and counts the others. */
export function streamThanksDraft(report: CreditsRecapInput, destination: ThanksDestination): string {
  const rows = recordedSupporters(report)
  if (rows.length === 0) return ''
  const form = destination === 'x' ? xForm : postForm
  // Outside X, a title with a line break becomes several entries: "A\nB" on kick gives "A" and "B
  // (kick)". The count of those left out is therefore one of entries, not of rows.
  const names = rows.flatMap((row) => (destination === 'x' ? row.title : lineOf(row).split('\n')))

  // Builds the complete text, with count and closing, so that `fits` measures what would really be
  // posted. With no entry named, the list and its blank line are dropped.
  function draft(named: number, list: string): string {
    const left = names.length - named
    const others = left > 0 ? `\nAnd ${left} more recorded supporter entries—thank you all!` : ''
    return `${OPENING}${named > 0 ? `\n\n${list}` : ''}${others}${form.closing}`
  }

  let named = 0
  let list = ''
  for (const name of names) {
    const longer = named === 0 ? name : `${list}${form.between}${name}`
    // The first entry that doesn't fit ends the list, even if a shorter one follows; skipping it
    // would break the order.
    if (!form.fits(draft(named + 1, longer))) break
    list = longer
    named += 1
  }
  return draft(named, list)
}

/** The page on which the creator publishes; only X takes the draft along. A bare path is the control center's. */
export function thanksDestinationUrl(destination: ThanksDestination, text: string): string {
  switch (destination) {
    case 'x':
      // Encoding keeps "&", "#" and "+" in the draft from being read as parts of the address.
      return `https://x.com/intent/post?text=${encodeURIComponent(text)}`
    case 'facebook':
      return 'https://www.facebook.com/'
    case 'club':
      return HOSTED_PAGES.club
    case 'copy':
      return ''
  }
}
