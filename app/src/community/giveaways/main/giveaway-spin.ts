import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { text, type UnknownRecord } from '../../../base/core/normalize.ts'
import { LONGEST_PRIZE, readDraw, type SavedDraw, type ServiceDraw, shownName } from '../giveaway-answers.ts'
import { type GiveawayRevealStyle, isSoleSurvivor } from '../giveaway-reveal.ts'
import { type WheelEventResponse, wheelEventResponse } from '../local-wheel-events.ts'
import type { ClaimTimes } from '../wheel-event.ts'
import type { ClaimWindows } from './claim-windows.ts'
import type { DrawEndings } from './draw-endings.ts'
import type { GiveawayStage } from './giveaway-stage.ts'
import type { RevealStyles } from './reveal-style.ts'

export interface SpinOptions {
  core: Core
  account: Pick<AccountSession, 'creator'>
  stage: GiveawayStage
  claims: Pick<ClaimWindows, 'current' | 'replace'>
  endings: Pick<DrawEndings, 'begin'>
  styles: Pick<RevealStyles, 'load'>
  note(sentence: string): void
}

export interface SpinResult {
  winner: string
  entrantCount: number
}

const changedBefore = 'The creator changed. Reopen giveaway controls.'
const changedMeanwhile =
  'The creator changed. The draw may have completed; return to that account and review it before drawing again.'
const unknownSurvivor =
  'The Sole Survivor winner was shown, but this draw could not be identified to save it as won. Check giveaway history.'
const unsavedSurvivor =
  'The Sole Survivor winner was shown, but QIV could not confirm saving it as won. Check giveaway history.'

interface Reveal {
  seconds: number
  soleSurvivor: boolean
}

/** Shows on stream whom the service has drawn, and settles what follows from it. */
export class GiveawaySpin {
  readonly #parts: SpinOptions
  #running: { creatorId: string; result: Promise<SpinResult> } | undefined

  constructor(parts: SpinOptions) {
    this.#parts = parts
  }

  /** Two clicks in a row, or a click and a spoken command, are one draw. */
  runLocalGiveawaySpin(): Promise<SpinResult> {
    const creatorId = this.#parts.account.creator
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
    const { core, account, claims, styles } = this.#parts
    const scope = core.account.scope()
    const draw = readDraw(posted)
    const prizeName = text(posted.prizeName, LONGEST_PRIZE).trim() || draw.prizeName || claims.current?.prizeName || ''
    const style = await styles.load(account.creator)
    if (!scope.current()) throw new Error(changedBefore)
    const { seconds, soleSurvivor } = this.#reveal({ ...draw, prizeName, resumeAfterSpin: false }, style)
    return wheelEventResponse(seconds, soleSurvivor)
  }

  async #spin(): Promise<SpinResult> {
    const { core, account, styles } = this.#parts
    const scope = core.account.scope()
    const style = await styles.load(account.creator)
    if (!scope.current()) throw new Error(changedBefore)
    const answer = await core.api('giveaways/draw', {})
    if (!scope.current()) throw new Error(changedMeanwhile)
    const draw = readDraw(answer)
    const { seconds } = this.#reveal(draw, style)
    const { id: drawId, giveawayId } = draw.saved ?? {}
    if (drawId !== undefined && giveawayId) {
      core.api('giveaways/reveal', { giveawayId, drawId, revealSeconds: seconds }).catch(() => {})
    }
    return { winner: draw.winner, entrantCount: draw.entrants.length }
  }

  #reveal(draw: ServiceDraw, revealStyle: GiveawayRevealStyle): Reveal {
    const { stage, claims, endings } = this.#parts
    const { winner, saved, claimSeconds, autoReroll } = draw
    const soleSurvivor = isSoleSurvivor(revealStyle)
    const claimless = soleSurvivor || draw.claimless
    const shown = saved && !claimless ? this.#onOurClock(saved) : undefined
    stage.banner = undefined
    const { labelLayouts: _placed, ...event } = stage.localWheelEvents.publish({
      entrants: draw.entrants.map(shownName),
      winner: shownName(winner),
      spinSeconds: draw.spinSeconds,
      revealStyle,
      claim: shown,
    })

    const { spinDurationSeconds: seconds, createdAt } = event
    if (soleSurvivor) this.#markSoleSurvivorWon(saved)
    if (claimless) claims.replace(undefined)
    const notice = { winner, prizeName: draw.prizeName, claimSeconds, claimless, soleSurvivor }
    const times = saved && shown && { opensAt: saved.claimOpensAt, deadline: saved.claimDeadline, shown }
    endings.begin({
      revealedAt: createdAt + seconds * 1000,
      shown: event,
      notice: saved?.id === undefined ? notice : { ...notice, drawId: saved.id },
      ...(times && { claim: { winner, ...times, prizeName: draw.prizeName.trim(), claimSeconds, autoReroll } }),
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
    core.api('giveaways/won', { giveawayId, drawId }).catch(() => scope.current() && note(unsavedSurvivor))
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
