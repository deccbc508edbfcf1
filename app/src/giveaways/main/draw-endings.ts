import { type Core, CreatorRecord, creatorFileName, isTransient } from '../../core/main/index.ts'
import { isRecord, record, text } from '../../core/normalize.ts'
import type { GiveawayWinnerNotice } from '../bridge.ts'
import type { ClaimWindows, CurrentClaim } from './claim-windows.ts'

export type ClaimOfDraw = Omit<CurrentClaim, 'status' | 'creatorId'>

/** What is still to follow from a draw. Each part is taken away once it is done. */
export interface DrawEnding {
  /** When the stream has shown who won, in epoch milliseconds. */
  revealedAt: number
  notice?: GiveawayWinnerNotice
  claim?: ClaimOfDraw
  /** The service waits for the reveal before it takes entries again. */
  resume?: true
}

export interface EndingOptions {
  claims: Pick<ClaimWindows, 'replace'>
  publish(notice: GiveawayWinnerNotice): void
}

/** After the reveal: until the pages have surely shown the winner, and until viewers may enter again. */
const NOTICE_MS = 100
const RESUME_MS = 1000
/** A service that is away for a moment must not leave the giveaway closed to viewers. */
const RESUME_PAUSES = [2000, 5000, 15_000, 30_000, 60_000, 120_000]
/** The main window that has just loaded draws its first snapshot before it tells of a winner. */
const START_MS = 1000
/** Nobody waits any longer for the name of a winner. */
const LATEST_NOTICE_MS = 300_000

function savedEnding(value: unknown): DrawEnding | undefined {
  const { revealedAt, notice, claim, resume } = record(value)
  if (typeof revealedAt !== 'number') return undefined
  return {
    revealedAt,
    ...(isRecord(notice) && text(notice.winner, Infinity) && { notice: notice as unknown as GiveawayWinnerNotice }),
    ...(isRecord(claim) && isRecord(claim.shown) && { claim: claim as unknown as ClaimOfDraw }),
    ...(resume === true && { resume }),
  }
}

/**
 * Finishes what a draw has begun: the winner's name is told, they can claim, and viewers can enter again. It is written
 * down, so that an app that ends in the middle of a reveal goes on where it was.
 */
export class DrawEndings {
  readonly #core: Core
  readonly #parts: EndingOptions
  readonly #saved: CreatorRecord<DrawEnding | null>
  readonly #timers = new Set<NodeJS.Timeout>()
  /** Whose draw was looked for since the start. */
  #restored = ''

  constructor(core: Core, parts: EndingOptions) {
    this.#core = core
    this.#parts = parts
    this.#saved = new CreatorRecord(core, {
      file: (creatorId) => `giveaways/${creatorFileName(creatorId)}.json`,
      normalize: (value) => savedEnding(value) ?? null,
      unreadable: 'The last draw could not be read.',
      creatorChanged: 'The creator changed.',
    })
  }

  begin(ending: DrawEnding): void {
    this.#restored = this.#core.account.creatorId
    this.#change(() => ending)
    this.#goOn(ending)
  }

  /** Goes on with what the last run of the app, or an earlier visit of this creator, has left. */
  async restore(): Promise<void> {
    const { creatorId } = this.#core.account
    if (!creatorId || this.#restored === creatorId) return
    this.#restored = creatorId
    const ending = await this.#saved.load()
    if (!ending || this.#restored !== creatorId || creatorId !== this.#core.account.creatorId) return
    const now = this.#core.serviceClock.now()
    const canClaim = ending.claim !== undefined && Date.parse(ending.claim.deadline) > now
    const isNews = ending.notice?.claimless ? Date.now() - ending.revealedAt < LATEST_NOTICE_MS : canClaim
    this.#goOn(
      {
        revealedAt: ending.revealedAt,
        ...(isNews && ending.notice && { notice: ending.notice }),
        ...(canClaim && { claim: ending.claim! }),
        ...(ending.resume && { resume: true }),
      },
      START_MS,
    )
  }

  /** Another creator is in force. What is written down waits until this one comes back. */
  forget(): void {
    for (const timer of this.#timers) clearTimeout(timer)
    this.#timers.clear()
    this.#restored = ''
  }

  #goOn(ending: DrawEnding, least = 0): void {
    const { notice, claim, resume, revealedAt } = ending
    const left = revealedAt - Date.now()
    const done = (part: 'notice' | 'resume') =>
      this.#change((saved) => {
        // A newer draw has taken the place of this one.
        if (saved?.revealedAt !== revealedAt) return saved
        const { [part]: _done, ...rest } = saved
        return rest
      })
    if (claim) this.#parts.claims.replace({ ...claim, creatorId: this.#core.account.creatorId, status: 'waiting' })
    if (notice) {
      this.#later(Math.max(least, left + NOTICE_MS), () => {
        done('notice')
        this.#parts.publish(notice)
      })
    }
    const takeEntriesAgain = async (pauses: readonly number[]): Promise<void> => {
      const { creatorId } = this.#core.account
      const [pause, ...later] = pauses
      const lost = await this.#core.api('giveaways/resume', {}).then(() => false, isTransient)
      if (creatorId !== this.#core.account.creatorId) return
      if (!lost) done('resume')
      else if (pause) this.#later(pause, () => void takeEntriesAgain(later))
    }
    if (resume) this.#later(Math.max(least, left + RESUME_MS), () => void takeEntriesAgain(RESUME_PAUSES))
  }

  /** A full disk costs no winner anything as long as the app runs. */
  #change(edit: (saved: DrawEnding | null) => DrawEnding | null): void {
    this.#saved.change(edit).catch(() => {})
  }

  #later(milliseconds: number, work: () => void): void {
    const timer = setTimeout(() => {
      this.#timers.delete(timer)
      work()
    }, milliseconds)
    this.#timers.add(timer)
  }
}
