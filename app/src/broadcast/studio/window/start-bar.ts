import { createButton, element, setButtonKind, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { broadcastStartGuidance } from '../../readiness/start-guidance.ts'
import { type BroadcastCanvas, broadcastCanvases } from '../../shared/canvas.ts'
import { isCanvasRunning, isLiveRunning, isRecordingRunning } from '../start-intent.ts'
import type { StudioState } from './studio-state.ts'

const BLOCKED = 'Fix the items in Ready to go live first.'

export interface StartDeeds {
  consent(on: boolean): void
  preview(): void
  /** Nothing while this computer can't record. */
  record?(): void
  live(): void
  canvas(canvas: BroadcastCanvas): void
  take(sceneId: string, canvas?: BroadcastCanvas): void
  settings(): void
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
  readonly #take: HTMLButtonElement
  readonly #canvases: Readonly<Record<BroadcastCanvas, HTMLButtonElement>>

  constructor(studio: StudioState, deeds: StartDeeds) {
    this.#studio = studio
    this.#deeds = deeds
    this.consent.addEventListener('change', () => deeds.consent(this.consent.checked))
    this.#preview = createButton('Private preview', 'quiet', deeds.preview)
    this.#record = createButton('Start recording', 'secondary', () => deeds.record?.(), {
      'aria-describedby': this.#reason.id,
    })
    this.#take = createButton('', 'secondary', () => this.#takeScene())
    this.live = createButton('Go live', 'primary', deeds.live, {
      'aria-describedby': `${this.#reason.id} broadcastReadyCheck`,
    })
    const canvasButton = (canvas: BroadcastCanvas) => createButton('', 'secondary', () => deeds.canvas(canvas))
    this.#canvases = { landscape: canvasButton('landscape'), portrait: canvasButton('portrait') }
    this.#mend = createButton('Open Output settings', 'quiet', deeds.settings)
    const buttons = [this.#preview, this.#record, this.#take, ...Object.values(this.#canvases), this.live]
    for (const button of buttons) button.classList.add('hurried')
    this.root = element(
      'footer',
      { class: 'broadcastStart' },
      this.#notice,
      element('div', { class: 'broadcastReason' }, this.#reason, this.#mend),
      element(
        'div',
        { class: 'broadcastStartRow' },
        element(
          'label',
          { class: 'broadcastConsent' },
          this.consent,
          element('span', { text: 'Capture the camera, screen and sound that I chose' }),
        ),
        element('div', { class: 'actions' }, ...buttons),
      ),
    )
  }

  draw(): void {
    const { status, consent, busy, savingScene, checking, notice, mode } = this.#studio.now
    const ready = this.#studio.readinessOf()
    const guidance = broadcastStartGuidance(ready)
    const blocked = ready.items.length > 0
    const waits = busy || savingScene || checking
    const live = isLiveRunning(status?.live.phase)
    const recording = isRecordingRunning(status?.recording?.phase)
    const previewing = status?.preview.active ?? false

    if (this.consent.checked !== consent) this.consent.checked = consent
    setFlag(this.consent, 'disabled', waits || !this.#studio.scene)
    setText(this.#preview, previewing ? 'Stop preview' : 'Private preview')
    setFlag(this.#preview, 'disabled', waits || (!previewing && !consent))
    show(this.#preview, !live && !recording)

    setText(this.#record, recording ? 'Stop recording' : 'Start recording')
    setFlag(this.#record, 'disabled', waits || (!recording && (guidance.record.reason !== '' || live)))
    this.#record.title = guidance.record.reason
    show(this.#record, this.#deeds.record !== undefined && (!live || recording))

    setText(this.live, live ? 'End stream' : 'Go live')
    setButtonKind(this.live, live ? 'secondary' : 'primary')
    const off = guidance.live.reason !== '' || blocked || recording || !status
    setFlag(this.live, 'disabled', waits || (!live && off))
    this.live.title = live ? '' : guidance.live.reason || (blocked ? BLOCKED : '')

    this.#drawTake(live || recording, waits)
    for (const canvas of broadcastCanvases) this.#drawCanvas(canvas, live && canvasesOf(mode).length > 1, waits)

    const summary = checking ? 'Checking your devices, scenes and outputs…' : guidance.summary
    setText(this.#reason, summary)
    show(this.#mend, !checking && guidance.repair === 'output-settings')
    show(this.#reason.parentElement!, summary !== '')
    const told = ready.items.some(({ message }) => message === notice)
    setText(this.#notice, notice)
    show(this.#notice, notice !== '' && !told)
  }

  #drawTake(running: boolean, waits: boolean): void {
    const { project, preparedSceneIds, monitoredScene, monitoredCanvases, mode } = this.#studio.now
    const shown = Object.values(monitoredCanvases)
    const onAir = mode === 'dual' && shown.length > 0 ? shown.every((id) => id === project) : monitoredScene === project
    const prepared = preparedSceneIds.includes(project)
    setText(this.#take, `Put “${this.#studio.nameOf(project)}” on air`)
    show(this.#take, running && prepared && !onAir)
    setFlag(this.#take, 'disabled', waits)
  }

  #drawCanvas(canvas: BroadcastCanvas, shown: boolean, waits: boolean): void {
    const { status } = this.#studio.now
    const button = this.#canvases[canvas]
    const runs = isCanvasRunning(status, canvas)
    const has = status?.routes?.some((route) => route.enabled && route.canvas === canvas) ?? false
    setText(button, `${runs ? 'Stop' : 'Start'} ${canvas}`)
    show(button, shown && (runs || has))
    setFlag(button, 'disabled', waits)
  }

  #takeScene(): void {
    this.#deeds.take(this.#studio.now.project)
  }
}
