import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { liveBridge } from '../../live/bridge.ts'
import type { outputBridge } from '../../output/bridge.ts'
import { type BroadcastStartFailure, broadcastStartMessage } from '../../readiness/start-failure.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { isCanvasRunning, isLiveRunning } from '../start-intent.ts'
import type { GoLive } from './go-live.ts'
import type { OutputWatch } from './output-watch.ts'
import type { Preparation } from './preparation.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import { atStage, StageFailure } from './start-stage.ts'
import type { StudioState } from './studio-state.ts'

const NOT_READY = 'Not ready to go live yet. Nothing has started. Fix the items in Ready to go live.'
const PREVIEW_STARTED = 'Private scene preview and sound check. No recording, stream or Dazivo Dirududov has started.'
const STOP_UNCONFIRMED = 'Stream shutdown is unconfirmed. Keep Tavrin open and try Stop again.'

export const canvasNames: Readonly<Record<BroadcastCanvas, string>> = { landscape: 'Landscape', portrait: 'Portrait' }

export interface OutputActionsOptions {
  studio: StudioState
  bridge: Pick<BridgeOf<typeof outputBridge>, 'startBroadcastPreview' | 'stopBroadcastPreview'> &
    Pick<BridgeOf<typeof liveBridge>, 'stopBroadcastLive' | 'stopBroadcastCanvas' | 'takeBroadcastLive'>
  watch: OutputWatch
  inputs: ReadyInputs
  preparation: Preparation
  goLive: GoLive
  /** Leads the keyboard to what has to be mended first. */
  notReady(): void
}

/** What the buttons for previews and streams do. Each comes to one sentence. */
export class OutputActions {
  readonly #options: OutputActionsOptions

  constructor(options: OutputActionsOptions) {
    this.#options = options
  }

  /** Runs one action at a time. What it answers is said, unless the page has another creator by then. */
  async #act(work: (isCurrent: () => boolean) => Promise<string | undefined>): Promise<void> {
    const { studio, watch } = this.#options
    if (studio.now.busy || !studio.creator) return
    const isCurrent = studio.scope()
    studio.set({ busy: true, notice: '' })
    try {
      const sentence = await work(isCurrent)
      if (isCurrent() && sentence !== undefined) studio.say(sentence)
    } finally {
      if (isCurrent()) {
        await watch.refresh()
        if (isCurrent()) studio.set({ busy: false })
      }
    }
  }

  togglePreview(): Promise<void> {
    const { studio, bridge, preparation } = this.#options
    return this.#act(async (isCurrent) => {
      studio.set({ failure: undefined })
      try {
        if (studio.now.status?.preview.active) {
          await atStage('stop-preview', bridge.stopBroadcastPreview())
          return 'Private preview stopped.'
        }
        if (!studio.now.consent || !studio.scene) return undefined
        const planId = await preparation.prepare([studio.scene.id], isCurrent)
        if (!planId) return undefined
        await atStage('start-request', bridge.startBroadcastPreview({ planId, consent: true }))
        studio.set({ showProgram: true })
        return PREVIEW_STARTED
      } catch (error) {
        if (isCurrent()) this.#takeFailure(error)
        return undefined
      }
    })
  }

  #takeFailure(error: unknown): void {
    const failure: BroadcastStartFailure =
      error instanceof StageFailure ? error.failure : { stage: 'start-request', reason: 'unknown' }
    this.#options.studio.set({ failure, notice: broadcastStartMessage(failure) })
  }

  /** The private preview belongs to the approval, and ends with it. */
  async setConsent(consent: boolean): Promise<void> {
    const { studio, bridge, watch, inputs } = this.#options
    studio.set({ consent })
    if (consent) {
      inputs.schedule(true)
      if (!studio.now.busy && !studio.running) await this.togglePreview()
    } else if (studio.now.status?.preview.active) {
      await bridge.stopBroadcastPreview().catch(() => {})
      await watch.refresh()
    }
  }

  toggleLive(): Promise<void> {
    const { studio, bridge } = this.#options
    if (!isLiveRunning(studio.now.status?.live.phase)) return this.checkThenCountdown()
    return this.#act(() =>
      bridge.stopBroadcastLive().then(
        () => 'Your stream has ended on every platform.',
        () => STOP_UNCONFIRMED,
      ),
    )
  }

  toggleCanvas(canvas: BroadcastCanvas): Promise<void> {
    const { studio, bridge } = this.#options
    if (!isCanvasRunning(studio.now.status, canvas)) return this.checkThenCountdown(canvas)
    return this.#act(() =>
      bridge.stopBroadcastCanvas(canvas).then(
        () => `${canvasNames[canvas]} outputs stopped. Other outputs keep running.`,
        () => 'Canvas shutdown is unconfirmed. Keep Tavrin open.',
      ),
    )
  }

  /** The countdown never begins for a reason that can be seen before. */
  async checkThenCountdown(canvas?: BroadcastCanvas): Promise<void> {
    const { studio, inputs, goLive, notReady } = this.#options
    const { checking, busy, status } = studio.now
    if (checking || busy || goLive.pending) return
    if (canvas && status?.live.phase === 'live') {
      goLive.begin(canvas)
      return
    }
    const isCurrent = studio.scope()
    studio.set({ checking: true, notice: '' })
    await inputs.refresh(true)
    if (!isCurrent()) return
    studio.set({ checking: false })
    if (studio.readinessOf(canvas).items.length === 0) {
      goLive.begin(canvas)
      return
    }
    studio.say(NOT_READY)
    notReady()
  }

  take(sceneId: string, canvas?: BroadcastCanvas): Promise<void> {
    const { bridge } = this.#options
    const done = canvas
      ? `Selected scene is now on ${canvas}. Other canvas and shared sound stay as configured.`
      : 'Selected prepared scene is now on output.'
    return this.#act(() =>
      bridge.takeBroadcastLive(sceneId, canvas).then(
        () => done,
        () => 'Scene change was not confirmed. Check your output before another Take.',
      ),
    )
  }
}
