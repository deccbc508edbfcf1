import { isRecord } from '../../base/core/normalize.ts'

/** The longest pause that is accepted, counted from the answer that brought it. */
const maxTeamSpeechPauseMs = 6 * 60_000

export interface TeamSpeechControlOptions {
  /** Runs once for each skip of a moderator. */
  skip(): void
  /** The pause began, ended or moved. */
  changed(): void
  /** A moment that the service names, as this computer's clock has it. */
  here(moment: number): number
}

export interface TeamSpeechControl {
  /** Takes in the control as one of the service's answers carried it; they arrive in any order. */
  apply(value: unknown, creatorId: string): void
  /** When the creator's chat may be read again; 0 when it may now. */
  pausedUntil(creatorId: string): number
  reset(): void
}

function wholeOf(value: unknown): number | undefined {
  return Number.isSafeInteger(value) && (value as number) >= 0 ? (value as number) : undefined
}

interface Pause {
  creatorId: string
  until: number
  version: number
}

const noPause: Pause = { creatorId: '', until: 0, version: 0 }

/** What the creator's moderators do to speech: skip a message, or pause the reading of chat. */
export function createTeamSpeechControl({ skip, changed, here }: TeamSpeechControlOptions): TeamSpeechControl {
  let seen: { creatorId: string; skips: number } | undefined
  let pause = noPause

  /** The first count for a creator skips nothing: it includes skips from before this computer was listening. */
  function applySkips(skips: number, creatorId: string): void {
    const known = seen?.creatorId === creatorId ? seen.skips : undefined
    if (known !== undefined && skips <= known) return
    seen = { creatorId, skips }
    if (known !== undefined) skip()
  }

  function applyPause(value: unknown, version: number, creatorId: string): void {
    const same = pause.creatorId === creatorId
    if (same && version < pause.version) return
    const asked = typeof value === 'number' && Number.isFinite(value) ? here(value) : 0
    const until = asked > Date.now() ? Math.min(asked, Date.now() + maxTeamSpeechPauseMs) : 0
    const moved = !same || until !== pause.until
    pause = { creatorId, until, version }
    if (moved) changed()
  }

  return {
    apply(value, creatorId) {
      if (!creatorId || !isRecord(value)) return
      const skips = wholeOf(value.speechSkip)
      if (skips !== undefined) applySkips(skips, creatorId)
      applyPause(value.speechPausedUntil, wholeOf(value.version) ?? 0, creatorId)
    },
    pausedUntil: (creatorId) =>
      creatorId && pause.creatorId === creatorId && pause.until > Date.now() ? pause.until : 0,
    reset() {
      const paused = pause.until > 0
      seen = undefined
      pause = noPause
      if (paused) changed()
    },
  }
}
