import { list, record, text } from '../../base/core/normalize.ts'
import type { CreditRow } from '../stream-reports/credit-rows.ts'
import { creditCategories } from '../stream-reports/stream-recap.ts'
import type { CreditsPresentation } from './credits-settings.ts'

/** Where the credits page hears whether to roll, and whom to name. */
export const CREDITS_ROLL = '/credits-roll'

/** The roll tells the frame that shows it: `detail` says whether names pass now. */
export const CREDITS_ROLLING = 'qiv-credits-rolling'

const MOST_ROWS = 5000

export interface CreditsRoll extends CreditsPresentation {
  /** Only with the first answer about a roll. */
  rows?: CreditRow[]
}

function rowOf(value: unknown): CreditRow | undefined {
  const { category, title, platform } = record(value)
  const known = creditCategories.find((one) => one === category)
  return known && { category: known, title: text(title, 180), platform: text(platform, 30) }
}

export function normalizeCreditsRoll(value: unknown): CreditsRoll {
  const { enabled, stopped, revision, rows } = record(value)
  return {
    enabled: enabled === true,
    stopped: stopped !== false,
    revision: text(revision, 200),
    ...(Array.isArray(rows) && { rows: list(rows, MOST_ROWS, rowOf) }),
  }
}
