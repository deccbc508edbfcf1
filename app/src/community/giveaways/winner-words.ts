/*
 * Turns a winner notice into the sentence that is spoken and the note for the stream report. Both
 * come from the same branch, so prize and outcome agree; the sentence uses the spoken name, the
 * note the name from the notice.
 */
import type { StreamNote } from '../../evening/stream-session/stream-report.ts'
import type { GiveawayWinnerNotice } from './bridge.ts'

export interface WinnerWords {
  /** What the assistant says. */
  said: string
  /** What the stream report keeps. */
  note: Extract<StreamNote, { type: 'giveaway' }>
}

const CLAIM_SECONDS = 30

/** `spokenName`: the winner as they may be named aloud. */
export function winnerWords(notice: GiveawayWinnerNotice, spokenName: string, now = Date.now()): WinnerWords {
  const { winner, claimless, soleSurvivor } = notice
  const prize = notice.prizeName.trim() || 'the giveaway prize'
  // Zero, or what is no number, becomes 30.
  const seconds = Number(notice.claimSeconds) || CLAIM_SECONDS
  const words = (said: string, title: string, detail: string): WinnerWords => ({
    said,
    note: { type: 'giveaway', title, detail: `${prize} · ${detail}`, referenceId: `giveaway:${winner}:${now}` },
  })
  // This comes before the sole survivor is looked at: whoever must still claim hears of the wheel
  // and the seconds.
  if (!claimless) {
    return words(
      `The wheel landed on ${spokenName}. ${spokenName} won ${prize}! You have ${seconds} seconds to type anything in chat and claim it.`,
      `${winner} was drawn`,
      `${seconds}-second claim window`,
    )
  }
  return soleSurvivor === false
    ? words(`${spokenName} won ${prize}! No claim needed.`, `${winner} won`, 'no claim needed')
    : words(
        `${spokenName} is the Sole Survivor and won ${prize}! No claim needed.`,
        `${winner} won Sole Survivor`,
        'no claim needed',
      )
}
