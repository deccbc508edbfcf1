import { type AccountScope, type Core, confirmed, isTransient } from '../../../base/core/main/index.ts'
import { text, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { Starts } from '../../../base/core/starts.ts'
import { wait } from '../../../base/core/wait.ts'
import {
  entrantOf,
  LONGEST_PRIZE,
  readDraw,
  readLatestDraw,
  type SavedDraw,
  type ServiceDraw,
  shownName,
} from '../giveaway-answers.ts'
import { type GiveawayRevealStyle, isSoleSurvivor } from '../giveaway-reveal.ts'
import { revealedAt, type WheelEventResponse, wheelEventResponse } from '../local-wheel-events.ts'
import type { ClaimTimes } from '../wheel-event.ts'
import type { ClaimWindows } from './claim-windows.ts'
import type { DrawEndings } from './draw-endings.ts'
import { type GiveawayStage, STATE_LIMIT } from './giveaway-stage.ts'
import type { RevealStyles } from './reveal-style.ts'

export interface SpinOptions {
  core: Core
  stage: GiveawayStage
  claims: Pick<ClaimWindows, 'current' | 'replace'>
  endings: Pick<DrawEndings, 'begin' | 'tellWinner'>
  styles: Pick<RevealStyles, 'load'>
  note(sentence: string): void
  /** Ended by whoever takes the wheel off the stream. */
  starts: Starts
  hide(): void
}

export interface SpinResult {
  winner: string
  entrantCount: number
}

const changedBefore = 'The creator changed. Reopen giveaway controls.'
const changedMeanwhile =
  'The creator changed. The draw may have completed; return to that account and review it before drawing again.'
const unconfirmedDraw =
  'QIV did not confirm the draw. If it drew a winner, your stream names them as soon as QIV answers.'
const nobodyNamed = 'QIV named no winner of that draw. Look at the winner history, then draw again.'
const unknownSurvivor =
  'The Sole Survivor winner was shown, but this draw could not be identified to save it as won. Check giveaway history.'
const unsavedSurvivor =
  'The Sole Survivor winner was shown, but QIV could not confirm saving it as won. Check giveaway history.'

/** The winner has half a minute to claim, so a lost answer must not cost more than a part of it. */
const DRAW_LIMIT = 8000
/** How long after a lost answer the winner is looked for. */
const LOOK_PAUSES = [1000, 2000, 4000, 8000, 15_000, 30_000]

interface Reveal {
  seconds: number
  soleSurvivor: boolean
}

function minutes(milliseconds: number): string {
  const left = Math.ceil(milliseconds / 60_000)
  return left === 1 ? 'another minute' : `another ${left} minutes`
}

/** Shows on stream whom the service has drawn, and settles what follows from it. */
export class GiveawaySpin {
  readonly #parts: SpinOptions
  #running: { creatorId: string; result: Promise<SpinResult> } | undefined
  /** The id of the last draw on stream, as far as the service told it. */
  #shownDraw: number | undefined

  constructor(parts: SpinOptions) {
    this.#parts = parts
  }

  /** Two clicks in a row, or a click and a spoken command, are one draw. */
  runLocalGiveawaySpin(): Promise<SpinResult> {
    const creatorId = this.#parts.core.account.creatorId
    if (this.#running?.creatorId === creatorId) return this.#running.result
    const running = { creatorId, result: this.#spin() }
    this.#running = running
    const ended = () => {
      if (this.#running === running) this.#running = undefined
    }
    running.result.then(ended, ended)
    return running.result
  }

  /** A draw that was made on the control center's own giveaway page. That page goes on with the giveaway by itself. */
  async showHostedDraw(posted: UnknownRecord): Promise<WheelEventResponse> {
    const { core, claims, styles } = this.#parts
    const scope = core.account.scope()
    const draw = readDraw(posted)
    const prizeName = text(posted.prizeName, LONGEST_PRIZE).trim() || draw.prizeName || claims.current?.prizeName || ''
    const style = await styles.load(core.account.creatorId)
    if (!scope.current()) throw new Error(changedBefore)
    const { seconds, soleSurvivor } = this.#reveal({ ...draw, prizeName, resumeAfterSpin: false }, style)
    return wheelEventResponse(seconds, soleSurvivor)
  }

  async #spin(): Promise<SpinResult> {
    const { core, styles, stage, endings, starts } = this.#parts
    const scope = core.account.scope()
    const { signal } = starts
    const style = await styles.load(core.account.creatorId)
    if (!scope.current()) throw new Error(changedBefore)
    this.#refuseDuringElimination()
    // An elimination that was hidden has a winner, whom the service's record names only until the next draw.
    if (!stage.localWheelEvents.shown()) await endings.tellWinner()
    if (!scope.current()) throw new Error(changedBefore)
    signal.throwIfAborted()
    const draw = await this.#draw(scope, style, signal)
    if (!scope.current()) throw new Error(changedMeanwhile)
    this.#show(draw, style, signal)
    return { winner: draw.winner, entrantCount: draw.entrants.length }
  }

  /** A second winner would have to claim before anybody sees their name. */
  #refuseDuringElimination(): void {
    const shown = this.#parts.stage.localWheelEvents.shown()
    const left = shown && isSoleSurvivor(shown.revealStyle) ? revealedAt(shown) - Date.now() : 0
    if (left <= 0) return
    throw new Error(
      `Sole Survivor is on your stream for ${minutes(left)}. To draw now, hide the wheel from the stream first.`,
    )
  }

  /** The service may have drawn although its answer got lost. Then its record says who won. */
  async #draw(scope: AccountScope, style: GiveawayRevealStyle, signal: AbortSignal): Promise<ServiceDraw> {
    const { api } = this.#parts.core
    try {
      return readDraw(await api('giveaways/draw', {}, { limit: DRAW_LIMIT }))
    } catch (error) {
      const unseen = scope.current() && (await this.#unseenDraw())
      if (unseen) return unseen
      if (!isTransient(error)) throw error
      void this.#lookForDraw(scope, style, signal)
      throw new Error(unconfirmedDraw)
    }
  }

  async #lookForDraw(scope: AccountScope, style: GiveawayRevealStyle, signal: AbortSignal): Promise<void> {
    const before = this.#shownDraw
    for (const pause of LOOK_PAUSES) {
      await wait(pause)
      // Whoever draws again looks for it, too.
      if (this.#running || !scope.current()) return
      const draw = await this.#unseenDraw()
      if (!draw || this.#running || !scope.current()) continue
      this.#show(draw, style, signal)
      return
    }
    const isOpen = scope.current() && !this.#running && this.#shownDraw === before
    if (isOpen) this.#parts.note(nobodyNamed)
  }

  /** The winner who can claim now, though the stream hasn't named them. */
  async #unseenDraw(): Promise<ServiceDraw | undefined> {
    const { core, claims } = this.#parts
    const state = await core.api('giveaways/state', {}, { limit: STATE_LIMIT }).catch(() => undefined)
    const draw = readLatestDraw(state)
    const { id, claimDeadline = '' } = draw?.saved ?? {}
    const isSeen = id === this.#shownDraw || claimDeadline === claims.current?.deadline
    return isSeen || !(Date.parse(claimDeadline) > core.serviceClock.now()) ? undefined : draw
  }

  #show(draw: ServiceDraw, style: GiveawayRevealStyle, signal: AbortSignal): void {
    const { seconds } = this.#reveal(draw, style)
    // The winner stands, and is told; the wheel is no longer wanted on the picture.
    if (signal.aborted) this.#parts.hide()
    const { id: drawId, giveawayId } = draw.saved ?? {}
    if (drawId === undefined || !giveawayId) return
    this.#parts.core.api('giveaways/reveal', { giveawayId, drawId, revealSeconds: seconds }).catch(() => {})
  }

  #reveal(draw: ServiceDraw, revealStyle: GiveawayRevealStyle): Reveal {
    const { stage, claims, endings } = this.#parts
    const { winner, account, saved, claimSeconds, autoReroll } = draw
    const soleSurvivor = isSoleSurvivor(revealStyle)
    const claimless = soleSurvivor || draw.claimless
    const shown = saved && !claimless ? this.#onOurClock(saved) : undefined
    this.#shownDraw = saved?.id
    const { labelLayouts: _placed, ...event } = stage.draw({
      entrants: draw.entrants.map(shownName),
      winner: shownName(winner),
      accounts: draw.accounts,
      account,
      spinSeconds: draw.spinSeconds,
      revealStyle,
      claim: shown,
    })

    const { spinDurationSeconds: seconds } = event
    if (soleSurvivor) this.#markSoleSurvivorWon(saved)
    if (claimless) claims.replace(undefined)
    const viewer = entrantOf(winner, account, event.createdAt)
    const notice = { winner, viewer, prizeName: draw.prizeName, claimSeconds, claimless, soleSurvivor }
    const times = saved && shown && { opensAt: saved.claimOpensAt, deadline: saved.claimDeadline, shown }
    endings.begin({
      revealedAt: revealedAt(event) - Date.now() + this.#parts.core.serviceClock.now(),
      shown: event,
      notice: saved?.id === undefined ? notice : { ...notice, drawId: saved.id },
      ...(times && { claim: { winner, viewer, ...times, prizeName: draw.prizeName.trim(), claimSeconds, autoReroll } }),
      ...(draw.resumeAfterSpin && { resume: true }),
    })
    return { seconds, soleSurvivor }
  }

  #markSoleSurvivorWon({ id: drawId, giveawayId }: Partial<SavedDraw> = {}): void {
    const { core, note } = this.#parts
    if (drawId === undefined || !giveawayId) {
      note(unknownSurvivor)
      return
    }
    const scope = core.account.scope()
    core
      .api('giveaways/won', { giveawayId, drawId })
      .then(confirmed)
      .catch(() => scope.current() && note(unsavedSurvivor))
  }

  /** Many computers' clocks are off, and the stream counts down by this one's. */
  #onOurClock({ claimOpensAt, claimDeadline }: ClaimTimes): ClaimTimes {
    const here = (time: string) => {
      const moment = Date.parse(time)
      const ours = this.#parts.core.serviceClock.here(moment)
      return Number.isFinite(ours) && ours !== moment ? new Date(ours).toISOString() : time
    }
    return { claimOpensAt: here(claimOpensAt), claimDeadline: here(claimDeadline) }
  }
}
