import { type Core, CreatorRecord, confirmed, creatorFileName, isTransient } from '../../../base/core/main/index.ts'
import { isRecord, record, text } from '../../../base/core/normalize.ts'
import { wait } from '../../../base/core/wait.ts'
import type { GiveawayWinnerNotice } from '../bridge.ts'
import type { LocalClaimWindow } from '../direct-giveaway-claims.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { calculateWheelLabelLayouts } from '../wheel-geometry.ts'
import type { ClaimWindows, CurrentClaim } from './claim-windows.ts'
import type { Audience } from './winner-publication.ts'

export type ClaimOfDraw = Omit<CurrentClaim, 'status' | 'creatorId'>

/** What is still to follow from a draw. Each part is taken away once it is done. */
export interface DrawEnding {
  /** When the stream has shown who won, by the service's time: the app may be started anew until then, or the clock set. */
  revealedAt: number
  /** What browser sources show, until the creator hides it. */
  shown?: ShownDraw
  notice?: GiveawayWinnerNotice
  /** The chats know who won: the app was ending, and another computer may go on with them. */
  posted?: true
  claim?: ClaimOfDraw
  /** The service waits for the reveal before it takes entries again. */
  resume?: true
  /** The id of the giveaway that the creator took off the stream, or an empty text where nobody knows it. */
  hidden?: string
  /** The id of the open giveaway that viewers of a stream have seen. */
  seen?: string
}

/** Where each name stands on the wheel follows from the rest. */
export type ShownDraw = Omit<LocalWheelEvent, 'labelLayouts'>

export interface EndingOptions {
  claims: Pick<ClaimWindows, 'replace'>
  /** Settles once the service's record of the draw was read. */
  publish(notice: GiveawayWinnerNotice, audience: Audience): Promise<void>
  /** Puts a draw back on the stream. */
  show(event: LocalWheelEvent): void
  /** Keeps a giveaway off the stream. */
  hide(giveaway: string): void
  /** Whether the last stream goes on, after a brief stop. */
  streamGoesOn(): Promise<boolean>
}

/** After the reveal: until the pages have surely shown the winner, and until viewers may enter again. */
const NOTICE_MS = 100
const RESUME_MS = 1000
/** A service that is away must not leave the giveaway closed to viewers. After the last pause it is asked as often again. */
const RESUME_PAUSES = [2000, 5000, 15_000, 30_000, 60_000, 120_000]
/** Milliseconds that the end of the app waits for it. */
const LONGEST_RESUME = 5000
/** Seconds that a winner may have lost before their name is told: those on stream are no better. */
const LOST_SECONDS = 2
/** An app that ends tells who won a reveal that would have been over by then. Eliminations go on with its next start. */
const NEAR_END_MS = 30_000
/** Nobody waits any longer for the name of a winner. */
const LATEST_NOTICE_MS = 300_000

const isShownDraw = (value: unknown): value is ShownDraw =>
  isRecord(value) &&
  Array.isArray(value.entrants) &&
  value.entrants.includes(value.winner) &&
  [value.id, value.createdAt, value.targetRotationDegrees, value.spinDurationSeconds].every(Number.isFinite)

function savedEnding(value: unknown): DrawEnding | undefined {
  const { revealedAt, shown, notice, posted, claim, resume, hidden, seen } = record(value)
  if (typeof revealedAt !== 'number') return undefined
  return {
    revealedAt,
    ...(isShownDraw(shown) && { shown }),
    ...(isRecord(notice) && text(notice.winner, Infinity) && { notice: notice as unknown as GiveawayWinnerNotice }),
    ...(posted === true && { posted }),
    ...(isRecord(claim) && isRecord(claim.shown) && { claim: claim as unknown as ClaimOfDraw }),
    ...(resume === true && { resume }),
    ...(typeof hidden === 'string' && { hidden }),
    ...(typeof seen === 'string' && { seen }),
  }
}

const nothing = async () => {}

/** Whose draw was looked for. */
interface Restored {
  creatorId: string
  done: Promise<void>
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
  #restored: Restored | undefined
  /** When the latest draw was revealed. */
  #latest = 0
  /** Takes entries again before the latest draw is revealed. */
  #resumeNow = nothing
  /** Tells who won the latest draw before it is revealed. */
  #tellNow = nothing
  /** Who won the latest draw, while nobody was told. */
  #untold: (Pick<DrawEnding, 'revealedAt' | 'posted'> & { notice: GiveawayWinnerNotice }) | undefined
  /** What is written down as seen. */
  #seen = ''

  constructor(core: Core, parts: EndingOptions) {
    this.#core = core
    this.#parts = parts
    this.#saved = new CreatorRecord(core, {
      file: (creatorId) => `giveaways/${creatorFileName(creatorId)}.json`,
      normalize: (value) => savedEnding(value) ?? null,
      unreadable: 'The last draw could not be read.',
      creatorChanged: 'The creator changed.',
    })
    core.quit.beforeQuitSave('winner', {
      needed: () => this.#canPostNow || this.#resumeNow !== nothing,
      save: async () => {
        if (this.#canPostNow) await this.#postNow()
        // The app may not come back tonight, and the giveaway goes on without it.
        await Promise.race([this.#resumeNow(), wait(LONGEST_RESUME)])
      },
    })
  }

  begin(ending: DrawEnding): void {
    this.#restored = { creatorId: this.#core.account.creatorId, done: Promise.resolve() }
    this.#change((saved) => ({ ...ending, ...(saved?.seen !== undefined && { seen: saved.seen }) }))
    this.#goOn(ending)
  }

  /** Goes on, once, with what the last run of the app or an earlier visit of this creator has left. */
  restore(): Promise<void> {
    const { creatorId } = this.#core.account
    if (this.#restored?.creatorId === creatorId) return this.#restored.done
    const restored: Restored = { creatorId, done: Promise.resolve() }
    this.#restored = restored
    restored.done = this.#restore(restored)
    return restored.done
  }

  async #restore(restored: Restored): Promise<void> {
    const ending = restored.creatorId ? await this.#saved.load() : null
    // Its stream ended without a word: the app was closed, or the computer went off.
    const leftOpen = ending?.seen !== undefined && ending.seen !== ending.hidden && !(await this.#parts.streamGoesOn())
    if (!ending || this.#restored !== restored || restored.creatorId !== this.#core.account.creatorId) return
    const { shown, hidden, seen, ...left } = ending
    const away = leftOpen ? seen : hidden
    if (away !== undefined) this.#parts.hide(away)
    if (leftOpen) this.steppedAside(seen!)
    if (shown) {
      const { entrants, targetRotationDegrees } = shown
      const labelLayouts = calculateWheelLabelLayouts(entrants.length, targetRotationDegrees)
      this.#parts.show({ ...shown, labelLayouts })
    }
    this.#goOn(left)
  }

  /** The draw on stream has other names by now, or had to leave it. */
  judged(draw: LocalWheelEvent | undefined): void {
    this.#change((saved) => {
      if (!saved?.shown) return saved
      const { shown: _before, ...rest } = saved
      if (!draw) return rest
      const { labelLayouts: _placed, ...shown } = draw
      return { ...rest, shown }
    })
  }

  /** The winner has claimed, or never will. */
  settled({ deadline }: LocalClaimWindow): void {
    this.#change((saved) => {
      if (saved?.claim?.deadline !== deadline) return saved
      const { claim: _settled, shown: _over, ...rest } = saved
      return rest
    })
  }

  /** The creator took the giveaway and its draw off the stream, where they stay away. */
  hidden(giveaway: string): void {
    this.#change((saved) => {
      const { shown: _hidden, ...rest } = saved ?? { revealedAt: 0 }
      return { ...rest, hidden: giveaway }
    })
    // An elimination may take hours, and nobody sees this one any more.
    void this.#resumeNow()
  }

  /** Nobody sees the end of the latest draw any more: tells who won it, unless they still have to claim. */
  tellWinner(): Promise<void> {
    return this.#tellNow()
  }

  /** The giveaway stays away once its draw was seen. */
  steppedAside(giveaway: string): void {
    this.#change((saved) => ({ revealedAt: 0, ...saved, hidden: giveaway }))
  }

  /** Viewers of the stream that runs see this giveaway. */
  seen(giveaway: string): void {
    if (giveaway === this.#seen) return
    this.#seen = giveaway
    this.#change((saved) => ({ revealedAt: 0, ...saved, seen: giveaway }))
  }

  /** The creator puts a giveaway on the stream, whichever was seen or hidden before. */
  opened(): void {
    this.#seen = ''
    this.#change((saved) => {
      if (saved?.hidden === undefined && saved?.seen === undefined) return saved
      const { hidden: _hidden, seen: _seen, ...rest } = saved
      return rest
    })
  }

  /** Another creator is in force. What is written down waits until this one comes back. */
  forget(): void {
    for (const timer of this.#timers) clearTimeout(timer)
    this.#timers.clear()
    this.#resumeNow = nothing
    this.#tellNow = nothing
    this.#untold = undefined
    this.#restored = undefined
    this.#seen = ''
  }

  get #canPostNow(): boolean {
    const { revealedAt = Infinity, posted } = this.#untold ?? {}
    return !posted && revealedAt < this.#core.serviceClock.now() + NEAR_END_MS
  }

  async #postNow(): Promise<void> {
    const untold = this.#untold
    if (!untold) return
    untold.posted = true
    await this.#change((saved) => (saved?.revealedAt === untold.revealedAt ? { ...saved, posted: true } : saved))
    await this.#parts.publish(untold.notice, 'chats')
  }

  #goOn({ notice, posted, claim, resume, revealedAt }: DrawEnding): void {
    const { creatorId } = this.#core.account
    const isOurs = () => creatorId === this.#core.account.creatorId
    const canClaim = () => Date.parse(claim?.deadline ?? '') > this.#core.serviceClock.now()
    // The app was closed meanwhile, or the computer slept.
    const untilRevealed = () => revealedAt - this.#core.serviceClock.now()
    const isNews = () => (claim ? canClaim() : untilRevealed() > -LATEST_NOTICE_MS)
    const window = claim && canClaim() ? { ...claim, creatorId, status: 'waiting' as const } : undefined
    /** Whoever is named late has less time to claim than the giveaway gives, and is told how much. */
    const withTimeLeft = (told: GiveawayWinnerNotice): GiveawayWinnerNotice => {
      if (!claim) return told
      const left = Math.ceil((Date.parse(claim.deadline) - this.#core.serviceClock.now()) / 1000)
      if (left >= told.claimSeconds - LOST_SECONDS) return told
      const shorter = { claimSeconds: Math.max(0, left), isShortened: true as const }
      Object.assign(window ?? {}, shorter)
      this.#change((saved) =>
        saved?.claim?.deadline === claim.deadline ? { ...saved, claim: { ...saved.claim, ...shorter } } : saved,
      )
      return { ...told, claimSeconds: shorter.claimSeconds }
    }
    const left = untilRevealed()
    this.#latest = revealedAt
    const done = (part: 'notice' | 'resume') =>
      this.#change((saved) => {
        // A newer draw has taken the place of this one.
        if (saved?.revealedAt !== revealedAt) return saved
        const { [part]: _done, ...rest } = saved
        return rest
      })
    if (window) this.#parts.claims.replace(window)
    this.#tellNow = nothing
    this.#untold = undefined
    if (notice) {
      const untold = { revealedAt, notice, posted }
      this.#untold = untold
      const tell = this.#later(left + NOTICE_MS, async () => {
        if (this.#untold === untold) this.#untold = undefined
        done('notice')
        const told = withTimeLeft(notice)
        if (isNews()) await this.#parts.publish(told, untold.posted ? 'all but chats' : 'all')
      })
      if (notice.claimless) this.#tellNow = tell
    }
    const takeEntriesAgain = async (pauses: readonly number[]): Promise<void> => {
      // Nobody enters while the next winner is being drawn.
      if (this.#latest !== revealedAt) return
      this.#resumeNow = nothing
      const lost = await this.#core
        .api('giveaways/resume', {})
        .then(confirmed)
        .then(() => false, isTransient)
      if (!isOurs()) return
      if (lost) takeEntriesIn(pauses[0]!, pauses.length > 1 ? pauses.slice(1) : pauses)
      else done('resume')
    }
    const takeEntriesIn = (pause: number, pauses: readonly number[]) => {
      this.#resumeNow = this.#later(pause, () => takeEntriesAgain(pauses))
    }
    this.#resumeNow = nothing
    if (resume) takeEntriesIn(left + RESUME_MS, RESUME_PAUSES)
  }

  /** A full disk costs no winner anything as long as the app runs. */
  async #change(edit: (saved: DrawEnding | null) => DrawEnding | null): Promise<void> {
    await this.#saved.change(edit).catch(() => {})
  }

  /** Answers what does the work at once instead, where it hasn't begun. */
  #later(milliseconds: number, work: () => Promise<void>): () => Promise<void> {
    const begin = async () => {
      clearTimeout(timer)
      if (!this.#timers.delete(timer)) return
      await work().catch((error) => console.error('A draw could not be finished.', error))
    }
    const timer = setTimeout(begin, Math.max(0, milliseconds))
    this.#timers.add(timer)
    return begin
  }
}
