import { list, record, text } from '../../base/core/normalize.ts'
import type { CreditRow } from '../stream-reports/credit-rows.ts'
import { creditCategories } from '../stream-reports/stream-recap.ts'
import { type CreditsPresentation, type CreditsSettings, normalizeCredits } from './credits-settings.ts'

/** Where the credits page hears whether to roll, and whom to name. */
export const CREDITS_ROLL = '/credits-roll'

/** The roll tells the frame that shows it: `detail` says whether names pass now. */
export const CREDITS_ROLLING = 'qiv-credits-rolling'

/** The streaming software tells a page whether its scene is on air, in `detail.visible`. */
export const SOURCE_VISIBLE = 'obsSourceVisibleChanged'

/** The project that is on air all evening, unless the creator has made another one for that. */
const ALL_EVENING = 'live'

/** Whether only a Play lets names pass there: by themselves they would open the next stream. */
export function waitsForPlay(project: string, { onlyByPlay }: Pick<CreditsSettings, 'onlyByPlay'>): boolean {
  return project === ALL_EVENING || onlyByPlay === true
}

const MOST_ROWS = 5000

/** The creator's last words are told with it: what is on air is drawn from a copy that no edit reaches. */
export interface CreditsRoll extends CreditsPresentation, Pick<CreditsSettings, 'seconds' | 'closing'> {
  /** Stands for the creator whose names these are. */
  creator: string
  /** Somebody has pressed Play or Stop since the app started. */
  pressed: boolean
  /** Only with the first answer about a roll. */
  rows?: CreditRow[]
  /** With later ones: what rows say now that must not stand there as they came. Without a title nothing is left of them. */
  revised?: RevisedRow[]
}

export type RevisedRow = Pick<CreditRow, 'id' | 'title'>

function rowOf(value: unknown): CreditRow | undefined {
  const { id, category, title, platform } = record(value)
  const known = creditCategories.find((one) => one === category)
  return known && { id: text(id, 30), category: known, title: text(title, 180), platform: text(platform, 30) }
}

function revisedRow(value: unknown): RevisedRow | undefined {
  const { id, title } = record(value)
  return { id: text(id, 30), title: text(title, 180) }
}

export function normalizeCreditsRoll(value: unknown): CreditsRoll {
  const { enabled, stopped, revision, rows, revised, creator, pressed } = record(value)
  const { seconds, closing } = normalizeCredits(value)
  return {
    seconds,
    closing,
    creator: text(creator, 64),
    pressed: pressed === true,
    enabled: enabled === true,
    stopped: stopped !== false,
    revision: text(revision, 200),
    ...(Array.isArray(rows) && { rows: list(rows, MOST_ROWS, rowOf) }),
    ...(Array.isArray(revised) && { revised: list(revised, MOST_ROWS, revisedRow) }),
  }
}

/** The roll that has begun on a page. */
export interface KnownRoll {
  /** Empty when none has. */
  revision: string
  creator: string
  /** Names pass now. */
  rolls: boolean
}

/** What a page does when it hears how the credits stand. */
export function nextOfRoll(heard: CreditsRoll, known: KnownRoll): 'stop' | 'play' | 'go on' {
  const { enabled, stopped, revision, rows, creator, pressed } = heard
  // Names of the one who was here before must not pass on the stream of the next.
  if (!enabled || (known.rolls && creator !== known.creator)) return 'stop'
  // An app that was started anew knows of no press. Names that pass meanwhile come to their end.
  if (known.rolls && !pressed) return 'go on'
  if (stopped) return 'stop'
  return rows && revision !== known.revision ? 'play' : 'go on'
}
