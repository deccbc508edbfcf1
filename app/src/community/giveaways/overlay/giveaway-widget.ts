import { listed, record, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { ModuleId, WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { wait } from '../../../base/core/wait.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { ownDesign } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { Widget, WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { LIVE_MODULES, type StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { sharedOutputPlaced } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { createMomentSender } from '../../../stream/stream-design/overlay/stream-moments.ts'
import { type GiveawayDisplay, openWheelDisplay } from '../giveaway-display-state.ts'
import { giveawayRevealStyles, isSoleSurvivor } from '../giveaway-reveal.ts'
import { crowdDraw, crowdSizes, revealSample } from '../reveal-sample.ts'
import { sliceColours } from '../wheel-colours.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { besidePayers } from './beside-payers.ts'
import { createDrawFeed } from './draw-feed.ts'
import { DrawQueue } from './draw-queue.ts'
import { DrawShow } from './draw-show.ts'
import { ENTRY, entryBanner, entrySample } from './entry-banner.ts'
import { createGiveawayBox, type GiveawayBox } from './giveaway-box.ts'
import { outputTimes } from './giveaway-output-lifecycle.ts'
import { createOpenWheel, type OpenWheelView } from './open-wheel.ts'

const DISPLAY_EVERY = 2000
const CLAIM_EVERY = 1000
/** A reveal that has longer to go ends at once when the app has forgotten it: nobody could take it off the stream. */
const MOST_LEFT = 20_000
const SHORTEST = 6
/** Seconds; long enough to judge its place. */
const ENTRY_SAMPLE = 8
/** A pretend crowd reads the call to enter, and then comes in so many groups. */
const CALL_MS = 5000
const GROUPS = 8
const GROUP_MS = 500

/** Everything that viewers see of a giveaway: the call to enter, the names that have, and who wins. */
class GiveawayWidget implements Widget {
  readonly feeds: readonly Feed[]
  readonly #stage: Stage
  readonly #box: GiveawayBox
  readonly #openWheel: OpenWheelView
  readonly #entry: Widget
  readonly #show: DrawShow
  readonly #queue = new DrawQueue()
  #state: StudioState | undefined
  /** What the app says besides, for the call to enter. */
  #parts: UnknownRecord = {}
  /** Nothing until the app has said which features are on. */
  #modules: readonly WidgetModulePreference[] | undefined
  /** What viewers can enter now, and the answer that said it. */
  #display: GiveawayDisplay = {}
  #answered = ''
  /** Whether the app knows of the draw on screen: one that has started anew may not. */
  #known = false
  /** Rises with each private test, which ends the one before. */
  #test = 0

  constructor(stage: Stage) {
    this.#stage = stage
    this.#box = createGiveawayBox(stage)
    this.#openWheel = createOpenWheel(this.#box)
    this.#entry = entryBanner.create(stage)
    const raise = createMomentSender(stage.preview)
    this.#show = new DrawShow(this.#box, {
      coloursOf: (names) => this.#coloursOf(names),
      won: () => raise({ kind: 'winner', size: 1 }),
      cardSaysHow: () => this.#state!.winnerCardClaimLine,
      moved: () => this.#makeRoom(),
      finished: () => this.#goOn(),
      cleared: () => this.#drawOpenWheel(),
    })
    const draws = createDrawFeed({
      renamed: (event) => this.#known && this.#show.rename(event),
      drawn: (events) => this.#take(events),
      hidden: (through) => this.#hide(through),
      forgotten: () => this.#forgetDraws(),
    })
    const claims = { everyMs: CLAIM_EVERY, read: () => this.#readClaim() }
    const displays = { everyMs: DISPLAY_EVERY, read: () => this.#readDisplay() }
    this.feeds = [draws, claims, displays]
    if (stage.preview) this.#hearTests()
  }

  update(state: StudioState): void {
    this.#state = state
    this.#box.wear(state)
    // A preview shows both where the creator has them.
    this.#entry.update(this.#stage.preview ? state : besidePayers(state))
    this.#follow()
  }

  show(parts: UnknownRecord): void {
    this.#parts = parts
    this.#modules = (parts[LIVE_MODULES] ?? []) as WidgetModulePreference[]
    this.#follow()
  }

  drop(isOver: (feature: ModuleId) => boolean): void {
    if (!isOver('giveaways')) return
    this.#queue.clear()
    this.#end()
    this.#forgetDisplay()
    this.#drawDisplay()
  }

  lost(): void {
    // Without the app, nobody knows whether viewers can still enter. A winner stays the winner.
    this.#forgetDisplay()
    this.#entry.lost()
    this.#drawDisplay()
  }

  dispose(): void {
    this.#show.dispose()
    this.#entry.dispose()
    this.#box.root.remove()
  }

  #isPlaced(): boolean {
    const { preview } = this.#stage
    const module = this.#modules?.find(({ id }) => id === 'giveaways')
    return (module?.enabled ?? preview) && sharedOutputPlaced(this.#state, 'giveaways', preview)
  }

  #coloursOf(names: readonly string[]): string[] {
    const state = this.#state!
    const own = state.widgets.find(({ id }) => id === 'wheel')
    const { primary = own?.accentColor ?? state.accentColor, secondary } = ownDesign(own ?? {}, state) ?? {}
    return sliceColours(names.length, state.wheelColors, primary, secondary)
  }

  /** The project or the features may be others now. */
  #follow(): void {
    if (this.#show.draw && !this.#isPlaced()) this.#end()
    this.#playNext()
    this.#drawDisplay()
  }

  #take(draws: readonly LocalWheelEvent[]): void {
    if (draws.length === 0) return
    this.#known = true
    this.#queue.add(draws)
    this.#makeRoom()
    this.#playNext()
  }

  #hide(through: number): void {
    this.#queue.hide(through)
    const { draw } = this.#show
    if (draw && draw.id <= through) this.#end()
  }

  /** The app has started anew. */
  #forgetDraws(): void {
    this.#queue.clear()
    this.#known = false
    const { draw } = this.#show
    if (!draw || outputTimes(draw).revealAt - Date.now() <= MOST_LEFT) return
    this.#begin({ ...draw, createdAt: Date.now() - SHORTEST * 1000, spinDurationSeconds: SHORTEST })
  }

  #makeRoom(): void {
    const { draw, phase } = this.#show
    if (draw && this.#queue.isWaitingFor(draw, phase)) this.#end()
  }

  #end(): void {
    this.#show.end()
    this.#goOn()
  }

  #goOn(): void {
    this.#drawEntry()
    this.#playNext()
  }

  /** Starts the next draw when none is on screen. */
  #playNext(): void {
    if (!this.#state || !this.#modules) return
    if (!this.#isPlaced()) this.#queue.clear()
    while (!this.#show.draw) {
      const next = this.#queue.next()
      if (!next) return
      this.#begin(next)
    }
  }

  #begin(draw: LocalWheelEvent): void {
    if (!this.#show.begin(draw)) return
    // Whether viewers can enter again afterwards is asked anew.
    this.#forgetDisplay()
    this.#openWheel.stop()
    this.#drawEntry()
  }

  async #readClaim(): Promise<void> {
    const { draw, phase } = this.#show
    if (!draw || phase === 'revealing' || isSoleSurvivor(draw.revealStyle)) return
    await this.#show.hearClaim(async () => {
      const claim: unknown = JSON.parse(await readText('/claim-state'))
      // An app that has started anew may not know of the claim, which goes on all the same.
      return this.#known || record(claim).winner ? claim : undefined
    })
  }

  async #readDisplay(): Promise<void> {
    if (this.#show.draw) return
    const answer = await readText('/giveaway-display-state')
    if (this.#show.draw || answer === this.#answered) return
    this.#answered = answer
    this.#display = record(JSON.parse(answer))
    this.#drawDisplay()
  }

  #forgetDisplay(): void {
    this.#display = {}
    this.#answered = ''
  }

  #drawDisplay(): void {
    this.#drawEntry()
    this.#drawOpenWheel()
  }

  #drawOpenWheel(): void {
    if (this.#show.draw || this.#box.root.dataset.phase === 'out') return
    const hasRoom = this.#state && besidePayers(this.#state).widgets.some(({ id }) => id === 'wheel')
    const wheel = this.#isPlaced() && hasRoom ? this.#display.openWheel : undefined
    this.#openWheel.show(wheel, wheel ? this.#coloursOf(wheel.slices) : [])
  }

  #drawEntry(): void {
    this.#entry.show({ ...this.#parts, [ENTRY]: this.#show.draw ? {} : this.#display })
  }

  #hearTests(): void {
    hearPreview('qiv-project-test', ({ kind, revealStyle, seconds, entrants }) => {
      const style = listed(revealStyle, giveawayRevealStyles, 'wheel')
      const length = typeof seconds === 'number' ? seconds : undefined
      if (kind === 'entry') this.#tryEntry(length ?? ENTRY_SAMPLE)
      if (kind === 'wheel') this.#tryReveal(revealSample(style))
      if (kind === 'crowd') void this.#tryCrowd(crowdDraw(style, listed(entrants, crowdSizes, crowdSizes[0]), length))
    })
  }

  #tryEntry(seconds: number): void {
    this.#display = entrySample
    this.#drawEntry()
    setTimeout(() => {
      this.#forgetDisplay()
      this.#drawEntry()
    }, seconds * 1000)
  }

  #tryReveal(draw: LocalWheelEvent): void {
    this.#test += 1
    this.#queue.clear()
    this.#end()
    this.#queue.add([draw])
    this.#playNext()
  }

  /** A whole giveaway: the call to enter, the names as they come, and the draw. What was there before comes back after it. */
  async #tryCrowd(draw: LocalWheelEvent): Promise<void> {
    this.#test += 1
    const test = this.#test
    this.#queue.clear()
    this.#end()
    for (let group = 0; group <= GROUPS; group += 1) {
      const slices = draw.entrants.slice(0, Math.ceil((draw.entrants.length * group) / GROUPS))
      const openWheel = openWheelDisplay({ slices })
      this.#display = { ...entrySample, ...(openWheel && { openWheel }) }
      this.#drawDisplay()
      await wait(group === 0 ? CALL_MS : GROUP_MS)
      if (test !== this.#test) return
    }
    this.#tryReveal({ ...draw, createdAt: Date.now() })
  }
}

export const giveawayWidget: WidgetEntry = { ...entryBanner, create: (stage) => new GiveawayWidget(stage) }
