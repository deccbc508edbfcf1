import { listed, record } from '../../../base/core/normalize.ts'
import type { Module } from '../../../base/core/service-contract.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { widgetDesign } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { Widget, WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { LIVE_MODULES, type StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { sharedOutputPlaced } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { interruptAlert } from '../../../support/alerts/overlay/alert-interruptions.ts'
import type { GiveawayDisplay } from '../giveaway-display-state.ts'
import { giveawayRevealStyles, isSoleSurvivor } from '../giveaway-reveal.ts'
import { revealSample } from '../reveal-sample.ts'
import { sliceColours } from '../wheel-colours.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { startAlternativeReveal } from './alternative-reveal.ts'
import { createDrawFeed } from './draw-feed.ts'
import { ENTRY, entryBanner, entrySample } from './entry-banner.ts'
import { createGiveawayBox } from './giveaway-box.ts'
import { createGiveawayOutputLifecycle, type GiveawayOutputView, outputTimes } from './giveaway-output-lifecycle.ts'
import { createOpenWheel } from './open-wheel.ts'
import type { Reveal } from './reveal-event.ts'
import { playWheelReveal } from './wheel-reveal.ts'

const DISPLAY_EVERY = 2000
const CLAIM_EVERY = 1000
/** As `giveaway-box.css` has it. */
const LEAVING = 250
/** A reveal that has longer to go ends at once when the app has forgotten it: nobody could take it off the stream. */
const MOST_LEFT = 20_000
const SHORTEST = 6
/** The winner has the stage to themselves for so long; then the alert begins again that gave way to the wheel. */
const PARTY = 4000
/** Long enough to judge its place. */
const ENTRY_SAMPLE = 8000

/** `told` is true where the winner's card already says how. */
function claimWords(seconds: number, told: boolean): string {
  if (!told) return `Say anything in chat to claim · ${seconds}`
  return seconds === 1 ? '1 second left' : `${seconds} seconds left`
}

export function createGiveawayWidget(stage: Stage): Widget {
  const box = createGiveawayBox(stage)
  const openWheel = createOpenWheel(box)
  const entry = entryBanner.create(stage)
  const output = createGiveawayOutputLifecycle({ render, finish: finishWheel })
  let state: StudioState | undefined
  /** Nothing until the app has said which features are on. */
  let modules: readonly Module[] | undefined
  let display: GiveawayDisplay = {}
  let answered = ''
  let queue: LocalWheelEvent[] = []
  /** The draw that is on screen. */
  let playing: LocalWheelEvent | undefined
  /** Whether the app knows of this draw: one that has started anew may not. */
  let known = false
  let phase: GiveawayOutputView['phase'] = 'revealing'
  let reveal: Reveal | undefined
  let interruption: { end(): void } | undefined
  let leaving: ReturnType<typeof setTimeout> | undefined

  function placed(): boolean {
    const module = modules?.find(({ id }) => id === 'giveaways')
    return (module?.enabled ?? stage.preview) && sharedOutputPlaced(state, 'giveaways', stage.preview)
  }

  function coloursOf(names: readonly string[]): string[] {
    const { wheelColors, accentColor } = state!
    return sliceColours(names.length, wheelColors, widgetDesign(state!)?.primary ?? accentColor)
  }

  function startReveal(event: LocalWheelEvent): Reveal {
    const { createdAt, revealAt } = outputTimes(event)
    const shown = {
      ...event,
      spinDurationSeconds: (revealAt - createdAt) / 1000,
      remainingDurationMilliseconds: Math.max(0, revealAt - Date.now()),
      centerImageUrl: box.centre,
    }
    const isWheel = (event.revealStyle ?? 'wheel') === 'wheel'
    box.showWheel(isWheel)
    if (!isWheel) return startAlternativeReveal(shown, box.host)
    return playWheelReveal({ event: shown, host: box.host, dial: box.dial, colours: coloursOf(event.entrants) })
  }

  function begin(event: LocalWheelEvent): boolean {
    if (!output.begin(event)) return false
    clearTimeout(leaving)
    reveal?.cancel()
    box.card.hideWinnerCard()
    box.root.classList.remove('carded', 'unclaimed')
    box.claim.hidden = true
    playing = event
    // Whether viewers can enter again afterwards is asked anew.
    forgetDisplay()
    phase = 'revealing'
    const survivor = isSoleSurvivor(event.revealStyle)
    document.body.classList.toggle('soleSurvivorLive', survivor)
    if (!survivor) interruption = interruptAlert()
    openWheel.stop()
    box.root.hidden = false
    box.root.dataset.phase = 'in'
    reveal = startReveal(event)
    drawEntry()
    return true
  }

  /** Starts the next draw when none is on screen. Of several that are over, only the last is shown. */
  function playWheel(): void {
    if (!state || !modules) return
    if (!placed()) queue = []
    while (!playing && queue.length > 0) {
      const next = queue.shift()!
      const isOver = outputTimes(next).revealAt <= Date.now()
      if (!(isOver && queue.length > 0)) begin(next)
    }
  }

  function clear(): void {
    reveal?.cancel()
    reveal = undefined
    box.host.replaceChildren()
    box.card.hideWinnerCard()
    box.showWheel(false)
    box.root.hidden = true
    delete box.root.dataset.phase
    drawOpenWheel()
  }

  function finishWheel(): void {
    if (!playing) return
    output.stop()
    playing = undefined
    interruption?.end()
    document.body.classList.remove('soleSurvivorLive')
    box.root.dataset.phase = 'out'
    leaving = setTimeout(clear, LEAVING)
    drawEntry()
    playWheel()
  }

  function render(view: GiveawayOutputView): void {
    const claiming = view.phase === 'claim'
    if (phase === 'revealing' && view.phase !== 'revealing') {
      const ended = interruption
      setTimeout(() => ended?.end(), PARTY)
      const carded = box.card.showWinnerCard(playing!)
      box.root.classList.toggle('carded', carded)
      // There is no line on how to claim.
      box.root.classList.toggle('unclaimed', !claiming && !isSoleSurvivor(playing!.revealStyle))
    }
    const told = box.root.classList.contains('carded') && state!.winnerCardClaimLine
    box.claim.hidden = !claiming
    if (claiming) box.claim.textContent = claimWords(view.remainingSeconds, told)
    phase = view.phase
    if (phase !== 'revealing' && queue.length > 0) finishWheel()
  }

  function forgetDisplay(): void {
    display = {}
    answered = ''
  }

  function drawOpenWheel(): void {
    if (playing || box.root.dataset.phase === 'out') return
    const wheel = placed() ? display.openWheel : undefined
    openWheel.show(wheel, wheel ? coloursOf(wheel.slices) : [])
  }

  function drawEntry(): void {
    entry.show({ [LIVE_MODULES]: modules ?? [], [ENTRY]: playing ? {} : display })
  }

  const draws = createDrawFeed({
    drawn(events) {
      if (events.length === 0) return
      known = true
      queue.push(...events)
      if (playing && phase !== 'revealing') finishWheel()
      playWheel()
    },
    hidden(through) {
      queue = queue.filter(({ id }) => id > through)
      if (playing && playing.id <= through) finishWheel()
    },
    forgotten() {
      queue = []
      known = false
      if (!playing) return
      const event = playing
      if (outputTimes(event).revealAt - Date.now() <= MOST_LEFT) return
      playing = undefined
      begin({ ...event, createdAt: Date.now() - SHORTEST * 1000, spinDurationSeconds: SHORTEST })
    },
  })

  const claims: Feed = {
    everyMs: CLAIM_EVERY,
    async read() {
      if (!playing || phase === 'revealing' || isSoleSurvivor(playing.revealStyle)) return
      const token = output.token()
      const claim: unknown = JSON.parse(await readText('/claim-state'))
      // An app that has started anew may not know of the claim, which goes on all the same.
      if (known || record(claim).winner) output.update(claim, token)
    },
  }

  const displays: Feed = {
    everyMs: DISPLAY_EVERY,
    async read() {
      if (playing) return
      const answer = await readText('/giveaway-display-state')
      if (playing || answer === answered) return
      answered = answer
      display = record(JSON.parse(answer))
      drawDisplay()
    },
  }

  function drawDisplay(): void {
    drawEntry()
    drawOpenWheel()
  }

  if (stage.preview) {
    hearPreview('qiv-project-test', ({ kind, revealStyle }) => {
      if (kind === 'entry') {
        display = entrySample
        drawEntry()
        setTimeout(() => {
          forgetDisplay()
          drawEntry()
        }, ENTRY_SAMPLE)
      }
      if (kind !== 'wheel') return
      finishWheel()
      queue = [revealSample(listed(revealStyle, giveawayRevealStyles, 'wheel'))]
      playWheel()
    })
  }

  return {
    feeds: [draws, claims, displays],
    update(next) {
      state = next
      box.wear(next)
      entry.update(next)
      if (playing && !placed()) finishWheel()
      playWheel()
      drawDisplay()
    },
    show(parts) {
      modules = (parts[LIVE_MODULES] ?? []) as Module[]
      if (playing && !placed()) finishWheel()
      playWheel()
      drawDisplay()
    },
    drop(isOver) {
      if (!isOver('giveaways')) return
      queue = []
      finishWheel()
      forgetDisplay()
      drawDisplay()
    },
    lost() {
      // Without the app, nobody knows whether viewers can still enter. A winner stays the winner.
      forgetDisplay()
      entry.lost()
      drawDisplay()
    },
    dispose() {
      output.stop()
      clearTimeout(leaving)
      reveal?.cancel()
      interruption?.end()
      entry.dispose()
      box.root.remove()
    },
  }
}

/** Everything that viewers see of a giveaway: the call to enter, the names that have, and who wins. */
export const giveawayWidget: WidgetEntry = { live: [LIVE_MODULES], create: createGiveawayWidget }
