/*
 * Shows the creator's outputs with their switches, and says for each how it stands while a stream
 * runs. The standing is worked out by plain functions from a saved route and the stream's entry
 * with the same id, and outputLines offers the same wording without the list. OutputList keeps one
 * row per route and redraws it from the studio's state on each draw. Figures about the picture
 * arrive separately through observe, which lets them through about once a second and redraws only
 * the figures.
 */
import {
  createButton,
  createStateWord,
  element,
  placeChildren,
  type StateName,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { savedOutputsUnreadable } from '../../destinations/destination-status.ts'
import { broadcastPlatforms } from '../../destinations/platforms.ts'
import type { BroadcastRouteSummary } from '../../destinations/routes.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import {
  broadcastLiveFailureMessage,
  broadcastOverloadLabel,
  broadcastReconnectLabel,
} from '../../readiness/live-sentences.ts'
import { broadcastCanvases, MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import { type BroadcastLiveOutputState, type BroadcastLiveState, neverLive } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import type { BroadcastPaintPerformance } from '../../shared/paint-progress.ts'
import {
  broadcastEncoderPerformanceWarning,
  broadcastPaintLabel,
  broadcastPerformanceLabel,
  broadcastSystemPerformanceLabel,
  broadcastSystemPerformanceWarning,
} from '../../shared/performance-labels.ts'
import { isLiveRunning } from '../start-intent.ts'
import { canvasNames } from './output-actions.ts'
import { createReportButton } from './report-button.ts'
import type { StudioState, StudioStream } from './studio-state.ts'

const NO_OUTPUT = 'No platform yet. Add one, and this is where it says how it stands.'

/** Figures that change with every picture can’t be read. */
const FIGURES_EVERY = 1000

/**
 * Being a record over the phases, it won't compile when a new phase has no words. runStanding
 * overrides some of them, such as 'Live' during a connection test.
 */
const phaseWords: Readonly<Record<BroadcastLivePhase, readonly [StateName, string]>> = {
  idle: ['quiet', 'Offline'],
  starting: ['waiting', 'Connecting'],
  live: ['good', 'Live'],
  stopping: ['waiting', 'Stopping'],
  failed: ['bad', 'Stopped'],
  unconfirmed: ['bad', 'Not confirmed'],
}

interface OutputStanding {
  /**
   * Sets the look of the word; the word itself and the detail are what the creator reads.
   */
  state: StateName
  word: string
  /** Empty where there is no more to say. */
  detail: string
}

/** Its picture is still being opened, so no output runs yet. */
const isOpening = ({ phase, outputs }: BroadcastLiveState) => phase === 'starting' && outputs.length === 0

/**
 * The stream's entry comes before the switch, so an output that still runs tells the truth even if
 * its route is turned off. Without an entry it is 'Off' when disabled, 'Connecting' while the
 * picture opens and 'Ready' otherwise.
 */
function outputStanding(route: BroadcastRouteSummary, live: StudioStream): OutputStanding {
  const output = live.outputs.find(({ id }) => id === route.id)
  if (output) return runStanding(route, output, live)
  if (!route.enabled) return { state: 'quiet', word: 'Off', detail: '' }
  const [state, word] = isOpening(live) ? phaseWords.starting : (['quiet', 'Ready'] as const)
  return { state, word, detail: '' }
}

function runStanding(
  route: Pick<BroadcastRouteSummary, 'name' | 'bandwidthTest'>,
  output: BroadcastLiveOutputState,
  { outputs, endedInput }: StudioStream,
): OutputStanding {
  const [state, word] = phaseWords[output.phase]
  const { diagnostic, reconnect, videoProfile } = output
  // Comes before the phase is looked at, so an output that is trying again reads 'Reconnecting'
  // and shows neither 'Live' nor 'Connecting'.
  if (reconnect) {
    const othersStream = outputs.some(({ live }) => live)
    const refused = diagnostic.encoderCause === 'destination-rejected'
    const detail = broadcastReconnectLabel(route.name, reconnect, { othersStream, refused })
    return { state: 'waiting', word: 'Reconnecting', detail }
  }
  if (output.phase === 'failed') return { state, word, detail: broadcastLiveFailureMessage(diagnostic, endedInput) }
  if (output.phase === 'unconfirmed') {
    return { state, word, detail: 'Nobody knows whether it has ended. Keep Tavrin open and press Stop again.' }
  }
  // An idle output encodes nothing, so it returns before the warnings about overload are asked
  // for.
  if (output.phase === 'idle') return { state, word, detail: '' }
  const overload =
    broadcastOverloadLabel(diagnostic.overload, videoProfile.fps) || broadcastEncoderPerformanceWarning(diagnostic)
  // A test that is live must not read as 'Live', since nobody can watch it. This also comes before
  // the overload, whose sentence is then left out.
  if (output.phase === 'live' && route.bandwidthTest) {
    return { state: 'info', word: 'Testing', detail: 'Its key asks for a connection test: viewers see nothing of it.' }
  }
  // Overload turns a live output from good to waiting but leaves its word at 'Live'. One that is
  // starting or stopping keeps its own state and only gets the sentence.
  return { state: overload && output.phase === 'live' ? 'waiting' : state, word, detail: overload }
}

interface OutputLine extends OutputStanding {
  name: string
}

/** Every output of the stream. Until its picture is there, those that will get it are named all the same. */
export function outputLines(live: StudioStream, routes: BroadcastOutputStatus['routes']): OutputLine[] {
  if (isOpening(live)) {
    // Routes that are null or undefined give no lines at all, and those that are turned off are
    // left out.
    const wanted = (routes ?? []).filter(({ enabled }) => enabled)
    return wanted.map((route) => ({ name: route.name, ...outputStanding(route, live) }))
  }
  return live.outputs.map((output) => {
    // A route may be gone from the list while its output still runs. The output then lends its own
    // name and counts as no connection test.
    const route = routes?.find(({ id }) => id === output.id) ?? { ...output, bandwidthTest: false }
    return { name: route.name, ...runStanding(route, output, live) }
  })
}

export interface OutputListDeeds {
  /**
   * An empty id asks for a new output.
   */
  edit(id: string): void
  turn(id: string, enabled: boolean): void
  copyReport(text: string): Promise<unknown>
}

interface Row {
  /**
   * Built once and then kept; draw fills it again with the newest route and stream.
   */
  root: HTMLElement
  draw(route: BroadcastRouteSummary, live: StudioStream): void
}

/** All outputs of the creator: which of them go live, and the truth about each for as long as it is live. */
export class OutputList {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #deeds: OutputListDeeds
  readonly #list = element('ul', { class: 'rows' })
  readonly #empty = element('p', { class: 'help' })
  /** What the encoder of each canvas, the picture and the computer do. */
  readonly #figures = [1, 2, 3, 4].map(() => element('p', { class: 'caption' }))
  readonly #strain = element('p', { class: 'statusLine', role: 'status' })
  readonly #add: HTMLButtonElement
  /**
   * Kept by route id, so a redraw reuses the same elements, and the keyboard's focus and a switch
   * in use are not lost.
   */
  readonly #rows = new Map<string, Row>()
  #paint: BroadcastPaintPerformance | undefined
  /**
   * When figures were last let through, in the time of performance.now(). Zero means that there is
   * no picture.
   */
  #observedAt = 0

  constructor(studio: StudioState, deeds: OutputListDeeds) {
    this.#studio = studio
    this.#deeds = deeds
    this.#add = createButton('Add an output', 'quiet', () => deeds.edit(''))
    this.root = element(
      'section',
      { class: 'broadcastPart broadcastOutputs', 'aria-label': 'Outputs' },
      element('header', { class: 'cardHead' }, element('h3', { text: 'Outputs' }), this.#add),
      this.#empty,
      this.#list,
      element('div', { class: 'broadcastMeasured' }, ...this.#figures),
      this.#strain,
      createReportButton(studio, deeds.copyReport),
    )
  }

  draw(): void {
    const { status, busy } = this.#studio.now
    const { stream = neverLive } = this.#studio
    const routes = status?.routes ?? []
    // Routes can't be changed while something is being saved, nor while a run goes on without a
    // private preview. With the preview active the switches stay usable unless the studio is busy.
    const locked = busy || (this.#studio.running && !status?.preview.active)
    // Null means that the saved outputs couldn't be read, which must not look like having none.
    // While the status is still unknown, the usual help text stands here.
    setText(this.#empty, status?.routes === null ? savedOutputsUnreadable : NO_OUTPUT)
    show(this.#empty, routes.length === 0)
    this.#drawFigures()
    setState(this.#strain, 'waiting', broadcastSystemPerformanceWarning(status?.performance))
    show(this.#strain, this.#strain.textContent !== '')
    // Adding also needs a creator to save for, and a free place below the limit.
    setFlag(this.#add, 'disabled', locked || !this.#studio.creator || routes.length >= MAX_BROADCAST_OUTPUTS)
    // Rows of deleted routes are dropped, so an id that came back would get a new row. A Map may
    // lose entries while its keys are being walked.
    for (const id of this.#rows.keys()) if (routes.every((route) => route.id !== id)) this.#rows.delete(id)
    const roots = routes.map((route) => {
      const row = this.#rows.get(route.id) ?? this.#createRow(route.id)
      this.#rows.set(route.id, row)
      row.draw(route, stream)
      // Set on each draw and not when the row is built, because the lock comes and goes while the
      // row stays.
      for (const input of row.root.querySelectorAll('input')) setFlag(input, 'disabled', locked)
      return row.root
    })
    // Handed over in the order of the routes, whatever the order in which the rows were created.
    placeChildren(this.#list, roots)
  }

  /** Nothing while there is no picture. */
  observe(paint: BroadcastPaintPerformance | undefined): void {
    // Figures let through at 5000 ms hold back those at 5400; at 6000 the next ones pass. An
    // absent picture is never held back, so its figures vanish at once.
    if (paint && performance.now() - this.#observedAt < FIGURES_EVERY) return
    this.#observedAt = paint ? performance.now() : 0
    this.#paint = paint
    this.#drawFigures()
  }

  #drawFigures(): void {
    const { running, now } = this.#studio
    // Outputs that have ended are left out, since their last measurements say nothing about now.
    const outputs = now.status?.live.outputs.filter(({ phase }) => isLiveRunning(phase)) ?? []
    // One encoder works for all outputs of a canvas.
    const encoders = broadcastCanvases.flatMap((canvas) => outputs.find((output) => output.canvas === canvas) ?? [])
    // At most four lines come together, one for each of the two canvases, one for the picture and
    // one for the computer, which is as many as there are paragraphs.
    const lines = [
      ...encoders.map(({ canvas, diagnostic }) => `${canvasNames[canvas]}: ${broadcastPerformanceLabel(diagnostic)}`),
      ...(this.#paint ? [broadcastPaintLabel(this.#paint)] : []),
      broadcastSystemPerformanceLabel(now.status?.performance),
    ]
    // Lines move up when one is absent. With one encoder and no picture there are two lines, so
    // the last two paragraphs are emptied and hidden. When nothing runs, all are hidden.
    for (const [place, line] of this.#figures.entries()) {
      setText(line, lines[place] ?? '')
      show(line, running && place < lines.length)
    }
  }

  /**
   * The id is fixed for the life of the row, while everything that can be edited is set in draw.
   * The handlers therefore need only the id.
   */
  #createRow(id: string): Row {
    const name = createButton('', 'quiet', () => this.#deeds.edit(id), { class: 'quiet broadcastOutputName' })
    const platform = element('span', { class: 'caption' })
    const word = createStateWord('quiet', '')
    const detail = element('p', { class: 'help' })
    const input = element('input', {
      type: 'checkbox',
      role: 'switch',
      // The browser has already flipped the switch by now, so this passes on the new state and not
      // the old one.
      onchange: () => this.#deeds.turn(id, input.checked),
    })
    const root = element(
      'li',
      { class: 'row' },
      element('div', {}, name, element('div', { class: 'broadcastOutputFacts' }, word, platform), detail),
      element('span', { class: 'switch' }, input),
    )
    let shown: BroadcastRouteSummary | undefined
    return {
      root,
      draw: (route, live) => {
        const { state, word: words, detail: sentence } = outputStanding(route, live)
        setText(name, route.name)
        // Undefined for a platform that isn't in the list; then only the canvas is named.
        const preset = broadcastPlatforms.find((each) => each.id === route.platform)
        const portrait = route.canvas === 'portrait' ? 'Portrait' : 'Landscape'
        // A route named exactly like its platform shows just 'Portrait' or 'Landscape', so the
        // same name isn't read twice. One that was renamed shows platform and canvas.
        setText(platform, preset && preset.name !== route.name ? `${preset.name} · ${portrait}` : portrait)
        setState(word, state, words)
        setText(detail, sentence)
        show(detail, sentence !== '')
        // While it is being saved, it stands as the creator has just put it.
        if (route !== shown || !this.#studio.now.busy) input.checked = route.enabled
        // Compared by identity above: a route object that is new sets the switch even while busy,
        // the same one leaves it as clicked. If saving fails, the first draw after the busy time
        // puts the saved value back.
        shown = route
        // The switch has no text of its own, so this is its name for a screen reader. It is set on
        // each draw to follow a renamed output.
        input.setAttribute('aria-label', `Go live on ${route.name}`)
      },
    }
  }
}
