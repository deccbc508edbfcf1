import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type Core, forThePage } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'
import { giveawaysBridge } from '../bridge.ts'
import { type ClaimOutcome, giveawayClaimOutcome, type LocalClaimWindow } from '../direct-giveaway-claims.ts'
import { entrantOf, shownName } from '../giveaway-answers.ts'
import type { ClaimTimes } from '../wheel-event.ts'
import { STATE_LIMIT } from './giveaway-stage.ts'

/** The claim window of the winner on stream. */
export interface CurrentClaim extends LocalClaimWindow {
  readonly creatorId: string
  readonly prizeName: string
  /** Who it is; earlier versions only saved the name. */
  readonly viewer?: Viewer
  /** What the winner was told that they have; 0 when nobody could tell them in time. */
  claimSeconds: number
  /** They had less than the giveaway gives, so the prize goes on to nobody by itself. */
  isShortened?: true
  /** Whether a chat has taken the line that names them, once it was to be posted. */
  isTold?: boolean
  /** Draws again when nobody claims. */
  readonly autoReroll: boolean
  /** Its times on this computer's clock, by which the stream counts down. */
  readonly shown: ClaimTimes
}

export interface ClaimOptions {
  core: Core
  modules: Pick<WidgetModules, 'moduleEnabledLocal'>
  announcements: ChatReaders['announcements']
  words: Pick<StreamWords, 'name' | 'isRemoved'>
  /** Waits for claims that are on their way to the service. */
  settle(window: LocalClaimWindow): Promise<void>
  settled(window: CurrentClaim): void
  spin(): Promise<unknown>
  /** The giveaway is off the picture: its creator hid it, or the stream is over. */
  isAway(): boolean
}

/** Who claims in the last moment has claimed. */
const LAST_MOMENT_MS = 250
/** How long a settled claim stays on stream. */
const CLEAN_UP_MS = 6000
const REDRAW_MS = 1000
const LATEST_REDRAW_MS = 60_000
/** The service may close the window a moment later by its own clock than this computer does. */
const UNDECIDED_WAITS = [1000, 2000, 4000]
const UNCONFIRMED =
  'Claim status could not be confirmed. Automatic redraw is stopped; check winner history before drawing again.'
const STOPPED = 'Automatic redraw is stopped'
const TRY_BY_HAND = 'Draw the next winner by hand.'

/** At most one winner can claim at a time. What became of it is only ever told as the service says it. */
export class ClaimWindows {
  readonly #parts: ClaimOptions
  #current: CurrentClaim | undefined
  #deadline: NodeJS.Timeout | undefined
  #cleanUp: NodeJS.Timeout | undefined

  constructor(parts: ClaimOptions) {
    this.#parts = parts
  }

  get current(): CurrentClaim | undefined {
    return this.#current
  }

  /** Puts a new window in the place of the one before, or none. */
  replace(window: CurrentClaim | undefined): void {
    this.#current = window
    clearTimeout(this.#deadline)
    clearTimeout(this.#cleanUp)
    if (!window) return
    const left = Date.parse(window.deadline) - this.#parts.core.serviceClock.now()
    this.#deadline = setTimeout(() => this.#resolve(window).catch(complain), Math.max(0, left || 0) + LAST_MOMENT_MS)
  }

  /** `quiet`: the claim was read late, so it is recorded without being spoken. */
  confirm(window: CurrentClaim, quiet = false): void {
    if (window !== this.#current || window.status === 'claimed') return
    clearTimeout(this.#deadline)
    window.status = 'claimed'
    this.#tell(window, `Congratulations ${window.winner}! You claimed ${prizeOf(window)}.`, quiet)
    this.#clearLater(window)
  }

  /** The service told how the giveaway stands. It also hears chats that this computer doesn't read. */
  hear(state: unknown): void {
    const window = this.#current
    if (window && this.#isOpen(window) && giveawayClaimOutcome(state, window) === 'claimed') this.confirm(window)
  }

  /** What browser sources count down by. */
  snapshot(): object {
    const { creatorId, winner, viewer, shown, status } = this.#current ?? {}
    const { core, words } = this.#parts
    if (!winner || !shown || creatorId !== core.account.creatorId) return {}
    const whose = { ...(viewer ?? entrantOf(winner)), name: shownName(winner) }
    if (words.isRemoved(whose)) return {}
    return { winner: words.name(whose), opensAt: shown.claimOpensAt, deadline: shown.claimDeadline, status }
  }

  async #resolve(window: CurrentClaim): Promise<void> {
    const { announcements, settle, modules, spin } = this.#parts
    if (!this.#isOpen(window)) return
    await settle(window)
    const outcome = await this.#askOutcome(window)
    if (!this.#isOpen(window)) return
    if (outcome === 'claimed') return this.confirm(window)
    if (outcome !== 'expired') return announcements.note('giveaways', UNCONFIRMED)
    window.status = 'expired'
    this.#tell(window, unclaimed(window))
    this.#clearLater(window)
    if (!window.autoReroll) return
    await wait(REDRAW_MS)
    const stillExpired = this.#isCurrent(window) && window.status === 'expired'
    if (!stillExpired || !modules.moduleEnabledLocal('giveaways')) return
    const reason = this.#reasonToStop(window)
    if (reason) return announcements.note('giveaways', `${STOPPED}, as ${reason}. ${TRY_BY_HAND}`)
    await spin().catch((error) => {
      announcements.note('giveaways', `${STOPPED}. ${friendlyBridgeError(forThePage(error), TRY_BY_HAND)}`)
    })
  }

  #reasonToStop({ winner, deadline, isShortened, isTold }: CurrentClaim): string {
    const { core, announcements, isAway } = this.#parts
    if (isShortened) return `${winner} had less time to claim than others`
    if (isTold === false && announcements.open.length > 0) return `your chat may not have heard that ${winner} won`
    // A computer that slept through the deadline wakes up to another stream.
    const isLate = core.serviceClock.now() - Date.parse(deadline) > LATEST_REDRAW_MS
    return isLate || isAway() || announcements.live.length === 0 ? 'viewers may not see who wins' : ''
  }

  async #askOutcome(window: CurrentClaim): Promise<ClaimOutcome> {
    const { api } = this.#parts.core
    for (const pause of [...UNDECIDED_WAITS, undefined]) {
      if (!this.#isOpen(window)) return 'unconfirmed'
      const state = await api('giveaways/state', {}, { limit: STATE_LIMIT }).catch(() => ({}))
      const outcome = giveawayClaimOutcome(state, window)
      if (outcome !== 'undecided' || pause === undefined) return outcome
      await wait(pause)
    }
    return 'unconfirmed'
  }

  #isCurrent(window: CurrentClaim): boolean {
    return window === this.#current && window.creatorId === this.#parts.core.account.creatorId
  }

  #isOpen(window: CurrentClaim): boolean {
    return this.#isCurrent(window) && window.status === 'waiting'
  }

  #tell({ winner, viewer }: CurrentClaim, message: string, quiet = false): void {
    const { core, modules, words } = this.#parts
    if (!modules.moduleEnabledLocal('giveaways') || words.isRemoved(viewer ?? entrantOf(winner))) return
    try {
      core.bridge.push(giveawaysBridge.onGiveawayAnnouncement, { message, ...(quiet && { quiet }) })
    } catch {
      // The window is being closed. The claim is settled all the same.
    }
  }

  #clearLater(window: CurrentClaim): void {
    this.#parts.settled(window)
    clearTimeout(this.#cleanUp)
    this.#cleanUp = setTimeout(() => {
      if (window === this.#current) this.#current = undefined
    }, CLEAN_UP_MS)
  }
}

const complain = (error: unknown) => console.error('A claim could not be settled.', error)
const prizeOf = ({ prizeName }: CurrentClaim) => prizeName || 'the giveaway prize'

function unclaimed(window: CurrentClaim): string {
  const { winner, claimSeconds } = window
  const said = claimSeconds
    ? `did not claim ${prizeOf(window)} within ${claimSeconds} seconds`
    : `could not be told in time of winning ${prizeOf(window)}`
  return `${winner} ${said}. The prize was not claimed.`
}
