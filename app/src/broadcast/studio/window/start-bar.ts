/*
 * Builds the studio's footer once and afterwards only changes what its elements say and show. On
 * each draw, the shared studio state and the readiness worked out from it decide every text,
 * visibility and disabled flag. Clicks go the other way: they call the deeds that were handed in,
 * or store the chosen scope in the state. The bar never calls draw itself, so its owner has to
 * after a change of state.
 */
import {
  createButton,
  createSelect,
  element,
  setButtonKind,
  setFlag,
  setState,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { broadcastPreparationMessage } from '../../readiness/live-sentences.ts'
import type { BroadcastReadiness } from '../../readiness/readiness.ts'
import type { BroadcastSetupStepId } from '../../readiness/setup-steps.ts'
import { broadcastStartGuidance } from '../../readiness/start-guidance.ts'
import { type RecordingLength, recordingLengths } from '../../recording/command.ts'
import { type BroadcastCanvas, broadcastCanvases } from '../../shared/canvas.ts'
import { isCanvasRunning, isLiveRunning, isRecordingRunning } from '../start-intent.ts'
import { outputLines } from './output-list.ts'
import type { StudioFields, StudioState } from './studio-state.ts'

const BLOCKED = 'Fix the items in Ready to go live first.'
const SILENT = 'Nobody hears you: all audio inputs that you chose are muted.'

/**
 * The type asks for an entry for every step, so approve has an empty one. No button ever shows it,
 * because the step comes from missingStep, which returns only encoder, sound or destination.
 */
const mendWords: Readonly<Record<BroadcastSetupStepId, string>> = {
  sources: 'Choose sources',
  sound: 'Set up sound',
  encoder: 'Open Output settings',
  destination: 'Open Output settings',
  approve: '',
}

/** The first thing that a button waits for, in the order in which it is said. */
function missingStep(ready: BroadcastReadiness): BroadcastSetupStepId | undefined {
  // Only the first gap is returned. With neither a stream setup nor sound ready the answer is
  // encoder, and sound follows once the setup is there. Undefined means that there is nothing to
  // lead to.
  if (!ready.streamSetup) return 'encoder'
  if (!ready.soundReady) return 'sound'
  if (!ready.routeReady) return 'destination'
  // The approval also tries the saved encoder.
  return ready.consent && !ready.runtimeReady ? 'encoder' : undefined
}

/**
 * What the bar asks of its owner. Some of these are handed to buttons as bare functions, so an
 * implementation can't count on being called as a method of this object.
 */
export interface StartDeeds {
  consent(on: boolean): void
  preview(): void
  record(seconds: RecordingLength): void
  openRecordings(): void
  openReport(): void
  live(): void
  canvas(canvas: BroadcastCanvas): void
  take(sceneId: string, canvas?: BroadcastCanvas): void
  /** Leads to what is missing. */
  mend(step: BroadcastSetupStepId): void
}

/** Always in view: the approval, the buttons that start and stop, and why one of them is off. */
export class StartBar {
  readonly root: HTMLElement
  readonly consent = element('input', { type: 'checkbox' })
  readonly live: HTMLButtonElement
  readonly #studio: StudioState
  readonly #deeds: StartDeeds
  readonly #reason = element('p', { id: 'broadcastStartReason', class: 'help' })
  readonly #mend: HTMLButtonElement
  readonly #notice = element('p', { class: 'statusLine', role: 'status' })
  readonly #preview: HTMLButtonElement
  readonly #record: HTMLButtonElement
  /**
   * Nothing happens when the choice changes, since the value is read when Record is clicked.
   * Labels switch to minutes at 60: a length of 30 reads "30 s", and one of 120 reads "2 min".
   */
  readonly #length = createSelect(
    recordingLengths.map((seconds) => ({
      value: String(seconds),
      label: seconds < 60 ? `${seconds} s` : `${seconds / 60} min`,
    })),
    () => {},
    { 'aria-label': 'Length of the recording' },
  )
  readonly #recordings: HTMLButtonElement
  readonly #report: HTMLButtonElement
  readonly #consentLabel: HTMLElement
  readonly #outputs = element('ul', { class: 'broadcastStrip', 'aria-label': 'Outputs' })
  readonly #trouble = element('p', { class: 'statusLine', role: 'status' })
  /**
   * The step that the button beside the reason leads to. It is read at the click, and drawing sets
   * it anew whenever that button is shown, so the first value is only a filler.
   */
  #missing: BroadcastSetupStepId = 'encoder'
  readonly #take: HTMLButtonElement
  readonly #scope: HTMLSelectElement
  readonly #canvases: Readonly<Record<BroadcastCanvas, HTMLButtonElement>>

  constructor(studio: StudioState, deeds: StartDeeds) {
    this.#studio = studio
    this.#deeds = deeds
    this.consent.addEventListener('change', () => deeds.consent(this.consent.checked))
    this.#preview = createButton('Private preview', 'quiet', deeds.preview)
    // An option's value is a string, so it is turned back into a number here. The cast holds
    // because the options are made from recordingLengths alone.
    this.#record = createButton(
      'Record',
      'secondary',
      () => deeds.record(Number(this.#length.value) as RecordingLength),
      {
        'aria-describedby': this.#reason.id,
      },
    )
    this.#take = createButton('', 'secondary', () => this.#takeScene())
    this.#scope = createSelect<StudioFields['takeScope']>(
      [
        { value: 'both', label: 'Both canvases' },
        { value: 'landscape', label: 'Landscape' },
        { value: 'portrait', label: 'Portrait' },
      ],
      (takeScope) => studio.set({ takeScope }),
      { 'aria-label': 'Where the scene changes' },
    )
    // The second id belongs to an element that this bar doesn't build. It has to stand in the same
    // document under exactly this id for the description to be read out.
    this.live = createButton('Go live', 'primary', deeds.live, {
      'aria-describedby': `${this.#reason.id} broadcastReadyCheck`,
    })
    const canvasButton = (canvas: BroadcastCanvas) => createButton('', 'secondary', () => deeds.canvas(canvas))
    this.#canvases = { landscape: canvasButton('landscape'), portrait: canvasButton('portrait') }
    this.#mend = createButton('', 'quiet', () => deeds.mend(this.#missing))
    const recordings = createButton('Open recordings folder', 'quiet', deeds.openRecordings)
    this.#recordings = recordings
    this.#report = createButton('See the stream’s report', 'quiet', deeds.openReport)
    const canvases = Object.values(this.#canvases)
    const takes = [this.#scope, this.#take]
    const buttons = [this.#preview, this.#length, this.#record, ...canvases, this.live]
    for (const button of [...takes, ...buttons]) button.classList.add('hurried')
    this.#consentLabel = element(
      'label',
      { class: 'broadcastConsent' },
      this.consent,
      element('span', { text: 'Capture the camera, screen and sound that I chose' }),
    )
    this.root = element(
      'footer',
      { class: 'broadcastStart' },
      this.#trouble,
      element('div', { class: 'broadcastReason' }, this.#notice, this.#recordings, this.#report),
      element('div', { class: 'broadcastReason' }, this.#reason, this.#mend),
      element(
        'div',
        { class: 'broadcastStartRow' },
        this.#consentLabel,
        this.#outputs,
        element('div', { class: 'actions' }, ...takes),
        element('div', { class: 'actions' }, ...buttons),
      ),
    )
  }

  draw(): void {
    const { status, consent, busy, savingScene, notice, mode } = this.#studio.now
    const ready = this.#studio.readinessOf()
    const guidance = broadcastStartGuidance(ready)
    const blocked = ready.items.length > 0
    // Whatever is being listed, a stream can always be ended.
    const checking = this.#studio.now.checking && !this.#studio.sending
    // Holds back the controls that start, stop or switch something. A check does so only while
    // nothing is being sent, but busy and savingScene hold back even End stream.
    const waits = busy || savingScene || checking
    const live = isLiveRunning(status?.live.phase)
    const recording = isRecordingRunning(status?.recording.phase)
    const previewing = status?.preview.active ?? false

    // Setting the box from code fires no change event, so this doesn't call the consent deed
    // again.
    if (this.consent.checked !== consent) this.consent.checked = consent
    setFlag(this.consent, 'disabled', waits || !this.#studio.scene)
    setText(this.#preview, previewing ? 'Stop preview' : 'Private preview')
    // Approval is needed to start a preview, not to stop one: a running preview stays stoppable
    // after consent is withdrawn.
    setFlag(this.#preview, 'disabled', waits || (!previewing && !consent))
    show(this.#preview, !live && !recording)

    setText(this.#record, recording ? 'Stop recording' : 'Record')
    // The reasons against recording count only before it starts. While one runs, the part in
    // brackets is false and only waits can disable Stop recording.
    setFlag(this.#record, 'disabled', waits || (!recording && (guidance.record.reason !== '' || live)))
    this.#record.title = guidance.record.reason
    show(this.#record, !live)
    show(this.#length, !live && !recording)

    setText(this.live, live ? 'End stream' : 'Go live')
    setButtonKind(this.live, live ? 'secondary' : 'primary')
    // Reasons not to start, which a running stream ignores. Without a status nothing is known
    // about the outputs, so that counts as off too.
    const off = guidance.live.reason !== '' || blocked || recording || !status
    setFlag(this.live, 'disabled', waits || (!live && off))
    this.live.title = live ? '' : guidance.live.reason || (blocked ? BLOCKED : '')

    this.#drawTake(live || recording, waits)
    // Both buttons are drawn in every mode, so that they are hidden again when the mode has a
    // single canvas.
    for (const canvas of broadcastCanvases) this.#drawCanvas(canvas, live && canvasesOf(mode).length > 1, waits)

    show(this.#consentLabel, !live && !recording)
    this.#drawOutputs(live)
    // Without a creator the heading says what comes first, and nothing here could be done.
    const reason = this.#studio.creator ? guidance.summary : ''
    const summary = checking ? 'Checking your devices, scenes and outputs…' : reason || this.#whyNotOnAir()
    setText(this.#reason, summary)
    this.#drawMend(checking || reason === '' ? undefined : missingStep(ready))
    show(this.#reason.parentElement!, summary !== '')
    // A notice that is already among the items of the readiness list isn't said a second time
    // here.
    const told = ready.items.some(({ message }) => message === notice)
    setText(this.#notice, notice)
    show(this.#notice, notice !== '' && !told)
    // This button and the next are found by the wording of the notice. Whoever rewrites those
    // sentences has to keep these words in them, or the buttons stay hidden.
    show(this.#recordings, notice.includes('recordings folder'))
    show(this.#report, notice.includes('stream has ended'))
  }

  /** The truth about every platform, for as long as they are live. */
  #drawOutputs(live: boolean): void {
    show(this.#outputs, live)
    const { status, streamIsPast } = this.#studio.now
    const failed = status?.live.phase === 'failed' && !streamIsPast && !this.#studio.running
    // Also empties the line when nothing failed. The checks further down ask whether it has text,
    // and would otherwise find that of the previous draw.
    setState(this.#trouble, 'bad', failed ? broadcastPreparationMessage(status.live.diagnostic) : '')
    const { stream } = this.#studio
    // After a failure the list is hidden, but its lines are still needed for the detail that may
    // go into the trouble line.
    const lines = stream && (live || failed) ? outputLines(stream, status?.routes ?? null) : []
    // Items are reused rather than rebuilt. With three items and two lines the last item goes, and
    // the other two get new text.
    while (this.#outputs.childElementCount > lines.length) this.#outputs.lastElementChild!.remove()
    while (this.#outputs.childElementCount < lines.length) this.#outputs.append(element('li', { class: 'state' }))
    for (const [place, { name, state, word, detail }] of lines.entries()) {
      const item = this.#outputs.children[place] as HTMLElement
      setState(item, state, `${name}: ${word}`)
      item.title = detail
      // One is told in full, and one that has stopped before any other. The rest stands among the outputs.
      const first = !this.#trouble.textContent || (state === 'bad' && !this.#trouble.classList.contains('bad'))
      // Say a waiting output has a detail and a bad one follows: the first fills the line, the
      // second replaces it, and a third can't, because the line is then marked bad.
      if (detail && first) setState(this.#trouble, state, `${name}: ${detail}`)
    }
    // Muted for the last song's applause, and still so when the next evening begins.
    const unheard = this.#studio.sound.silent && (live || status?.preview.active)
    // Silence ranks last: it is told only if no failure and no output's detail has taken the line.
    // It counts during a private preview as well.
    if (unheard && !this.#trouble.textContent) setState(this.#trouble, 'waiting', SILENT)
    show(this.#trouble, this.#trouble.textContent !== '')
  }

  #drawMend(step: BroadcastSetupStepId | undefined): void {
    show(this.#mend, step !== undefined)
    if (!step) return
    this.#missing = step
    setText(this.#mend, mendWords[step])
  }

  #drawTake(running: boolean, waits: boolean): void {
    const { project, preparedSceneIds, monitoredScene, monitoredCanvases, mode, takeScope } = this.#studio.now
    const canvases = canvasesOf(mode)
    const wanted = this.#takeCanvas ? [this.#takeCanvas] : canvases
    // A canvas without an entry of its own shows the common scene. With "a" as the common scene,
    // "b" on portrait and "a" chosen, landscape already shows it and portrait doesn't.
    const isShown = (canvas: BroadcastCanvas) => (monitoredCanvases[canvas] ?? monitoredScene) === project
    // Only a scene that was prepared can be switched to, and only while a stream or recording runs
    // and some scene is being monitored.
    const possible = running && preparedSceneIds.includes(project) && monitoredScene !== ''
    setText(this.#take, `Put “${this.#studio.nameOf(project)}” on air`)
    show(this.#take, possible && !wanted.every(isShown))
    // Asks about all canvases, not just the wanted ones. If the picked canvas already shows the
    // scene, the button goes but this choice stays, so the other canvas can still be picked.
    show(this.#scope, possible && this.#canSplit && !canvases.every(isShown))
    setValue(this.#scope, takeScope)
    for (const control of [this.#take, this.#scope]) setFlag(control, 'disabled', waits)
  }

  /** Each canvas can show a scene of its own. */
  get #canSplit(): boolean {
    // A recording alone isn't enough, even in dual mode: both canvases then change together.
    const { status, mode } = this.#studio.now
    return mode === 'dual' && isLiveRunning(status?.live.phase)
  }

  /** The only canvas on which the scene changes. */
  get #takeCanvas(): BroadcastCanvas | undefined {
    const { takeScope } = this.#studio.now
    // Undefined stands for no single canvas. A stored choice of portrait is thus ignored, though
    // not erased, whenever the canvases can't be split.
    return this.#canSplit && takeScope !== 'both' ? takeScope : undefined
  }

  /** Why there is no button that puts the chosen scene on air. */
  #whyNotOnAir(): string {
    const studio = this.#studio
    const { project, preparedSceneIds } = studio.now
    // Silent if nothing is sent, nothing was prepared or the chosen scene is ready. With A and B
    // prepared and C chosen, it says that only “A” and “B” were made ready.
    if (!studio.sending || preparedSceneIds.length === 0 || preparedSceneIds.includes(project)) return ''
    const ready = preparedSceneIds.map((id) => `“${studio.nameOf(id)}”`).join(' and ')
    return `“${studio.nameOf(project)}” can’t go on air now: only ${ready} ${preparedSceneIds.length > 1 ? 'were' : 'was'} made ready before the start.`
  }

  #drawCanvas(canvas: BroadcastCanvas, shown: boolean, waits: boolean): void {
    const { status } = this.#studio.now
    const button = this.#canvases[canvas]
    const runs = isCanvasRunning(status, canvas)
    // One enabled output on this canvas is enough, and a missing status or list counts as none.
    // Only Start depends on it; a canvas that runs can be stopped regardless.
    const has = status?.routes?.some((route) => route.enabled && route.canvas === canvas) ?? false
    setText(button, `${runs ? 'Stop' : 'Start'} ${canvas}`)
    // Another can join only once the stream runs.
    show(button, shown && (runs || (has && status?.live.phase === 'live')))
    setFlag(button, 'disabled', waits)
  }

  #takeScene(): void {
    // Scene and scope are read at the click, so both are the current ones even if the last draw
    // was earlier.
    this.#deeds.take(this.#studio.now.project, this.#takeCanvas)
  }
}
