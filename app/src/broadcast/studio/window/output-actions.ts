/*
 * Carries out the presses that open or stop the private preview, start or stop a stream, and put
 * another scene on the output. Each deed runs through actOnOutputs and resolves to the sentence
 * for the creator, with failed stops and takes turned into sentences of their own. Opening waits
 * for several requests, so the code asks after each wait whether the page and its creator are
 * still the same. Going live passes a readiness check before the countdown, and consent drives the
 * preview in both directions.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { encodingBridge } from '../../encoding/bridge.ts'
import type { liveBridge } from '../../live/bridge.ts'
import type { outputBridge } from '../../output/bridge.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { isCanvasRunning, isLiveRunning } from '../start-intent.ts'
import { actOnOutputs } from './act-on-outputs.ts'
import type { GoLive } from './go-live.ts'
import type { OutputWatch } from './output-watch.ts'
import type { Preparation } from './preparation.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { Recorder } from './recorder.ts'
import { atStage, failureOf } from './start-stage.ts'
import type { StudioState } from './studio-state.ts'

const NOT_READY = 'Not ready to go live yet. Nothing has started. Fix the items in Ready to go live.'
const PREVIEW_OPENS = 'Opening your camera, screen and sound for a private preview…'
const PREVIEW_STARTED = 'Private scene preview and sound check. No recording, stream or Dazivo Dirududov has started.'
/**
 * Covers a take that was answered with false as well as one whose request failed.
 */
const NOT_TAKEN = 'Scene change was not confirmed. Check your output before another Take.'
const ENDED = 'Your stream has ended on every platform.'
const NEVER_LIVE = 'Your stream was stopped before it was live. Viewers saw nothing of it.'
const STOP_UNCONFIRMED = 'Stream shutdown is unconfirmed. Keep Tavrin open and try Stop again.'

export const canvasNames: Readonly<Record<BroadcastCanvas, string>> = { landscape: 'Landscape', portrait: 'Portrait' }

export interface OutputActionsOptions {
  studio: StudioState
  /**
   * Only the requests that are used here are asked for, so a test can pass a small object.
   */
  bridge: Pick<BridgeOf<typeof outputBridge>, 'startBroadcastPreview' | 'stopBroadcastPreview'> &
    Pick<BridgeOf<typeof encodingBridge>, 'ensureBroadcastRuntime'> &
    Pick<BridgeOf<typeof liveBridge>, 'stopBroadcastLive' | 'stopBroadcastCanvas' | 'takeBroadcastLive'>
  watch: OutputWatch
  inputs: ReadyInputs
  preparation: Preparation
  goLive: GoLive
  /**
   * Changes the scene when no stream runs.
   */
  recorder: Pick<Recorder, 'take'>
  /** Leads the keyboard to what has to be mended first. */
  notReady(): void
}

/** What the buttons for previews and streams do. Each comes to one sentence. */
export class OutputActions {
  readonly #options: OutputActionsOptions
  /** The preview was told to end, once. */
  #stopping = false

  constructor(options: OutputActionsOptions) {
    this.#options = options
  }

  #act(work: (isCurrent: () => boolean) => Promise<string | undefined>): Promise<void> {
    return actOnOutputs(this.#options.studio, this.#options.watch, work)
  }

  /**
   * Stops an active preview, or else opens one in the order encoder, plan, start, because the
   * start needs the plan's id. Without consent or a scene nothing is opened.
   */
  togglePreview(): Promise<void> {
    const { studio, bridge, preparation } = this.#options
    return this.#act(async (isCurrent) => {
      // Asked after each long wait. A hidden page counts as left, even if the creator is still the
      // same.
      const isSeen = () => isCurrent() && studio.now.visible
      studio.set({ failure: undefined })
      try {
        if (studio.now.status?.preview.active) {
          await atStage('stop-preview', bridge.stopBroadcastPreview())
          return 'Private preview stopped.'
        }
        if (!studio.now.consent || !studio.scene) return undefined
        studio.set({ notice: PREVIEW_OPENS, streamIsPast: true })
        await this.#readyEncoder()
        // The check is handed on, since the page may be left during the preparation too. Without a
        // plan id the attempt ends with an empty sentence.
        const planId = await preparation.prepare([studio.scene.id], isSeen)
        if (!planId) return ''
        await atStage('start-request', bridge.startBroadcastPreview({ planId, consent: true }))
        // The start has already gone through by now, so leaving is not enough: without this stop
        // the camera and sound would stay open with nobody watching.
        if (!isSeen()) {
          await atStage('stop-preview', bridge.stopBroadcastPreview())
          return ''
        }
        studio.set({ showProgram: true })
        return PREVIEW_STARTED
      } catch (error) {
        // Leaving the page ends a preview that is still opening, which is no failure.
        if (!isSeen()) return ''
        studio.set(failureOf(error))
        return undefined
      }
    })
  }

  /** A recording needs it, too, and can't begin without. The preview itself opens all the same. */
  async #readyEncoder(): Promise<void> {
    const { studio, bridge } = this.#options
    // Nothing to do if the runtime is ready, or if no encoder has been saved that could be
    // verified.
    const { runtimeReady, videoSettings } = studio.now.status ?? {}
    if (runtimeReady || !videoSettings?.encoder) return
    // Names the revision of the settings this page has last seen, so the request is tied to them.
    const request = { requestId: crypto.randomUUID(), expectedSettingsRevision: videoSettings.revision }
    await bridge.ensureBroadcastRuntime(request).catch(() => {})
  }

  /** The approval opens the private preview. */
  async setConsent(consent: boolean): Promise<void> {
    const { studio, inputs } = this.#options
    // Taken before the refresh, so a change of scope during the wait can be noticed after it.
    const isCurrent = studio.scope()
    studio.set({ consent })
    if (!consent || studio.running) return
    await inputs.refresh()
    // All three are asked again after the wait. Consent may have been withdrawn, and if a preview
    // had opened meanwhile, toggling would close it.
    if (isCurrent() && studio.now.consent && !studio.running) await this.togglePreview()
  }

  /** And the preview ends with it, whatever took it away. */
  followConsent(): void {
    // Meant to be called again and again. The flag keeps a second stop from being sent while the
    // status still shows the preview, and it is cleared once the status no longer does. A busy
    // studio is left for a later call.
    const { consent, busy, status } = this.#options.studio.now
    if (!status?.preview.active) this.#stopping = false
    else if (!consent && !busy && !this.#stopping) {
      this.#stopping = true
      void this.togglePreview()
    }
  }

  toggleLive(): Promise<void> {
    const { studio, bridge } = this.#options
    // The button starts when nothing runs and stops otherwise. A stop that fails resolves to a
    // sentence as well, which tells the creator to keep the app open.
    if (!isLiveRunning(studio.now.status?.live.phase)) return this.checkThenCountdown()
    return this.#act(() =>
      bridge.stopBroadcastLive().then(
        () => this.#ended(),
        () => STOP_UNCONFIRMED,
      ),
    )
  }

  toggleCanvas(canvas: BroadcastCanvas): Promise<void> {
    const { studio, bridge } = this.#options
    const { status } = studio.now
    if (!isCanvasRunning(status, canvas)) return this.checkThenCountdown(canvas)
    // Read before the stop is sent, so the sentence rests on what ran at the press. With portrait
    // live, stopping landscape says that the others keep running; without it the whole stream has
    // ended.
    const othersRun = isCanvasRunning(status, canvas === 'landscape' ? 'portrait' : 'landscape')
    return this.#act(() =>
      bridge.stopBroadcastCanvas(canvas).then(
        () => (othersRun ? `${canvasNames[canvas]} outputs stopped. Other outputs keep running.` : this.#ended()),
        () => 'Canvas shutdown is unconfirmed. Keep Tavrin open.',
      ),
    )
  }

  /** As the main process knows it by now: a stream may have been live just before it was stopped. */
  async #ended(): Promise<string> {
    const { studio, watch } = this.#options
    const known = await watch.refresh()
    // Nobody is told that viewers saw nothing unless the refresh succeeded and liveSince is null.
    // When the refresh fails, the sentence stays with the plain end.
    return known && studio.now.status?.live.liveSince === null ? NEVER_LIVE : ENDED
  }

  /** The countdown never begins for a reason that can be seen before. */
  async checkThenCountdown(canvas?: BroadcastCanvas): Promise<void> {
    const { studio, inputs, goLive, notReady } = this.#options
    const { checking, busy, status } = studio.now
    // A second press does nothing while a check, another deed or a countdown is under way.
    if (checking || busy || goLive.pending) return
    // The stream is live already, so a further canvas begins without a new check of the inputs.
    if (canvas && status?.live.phase === 'live') {
      goLive.begin(canvas)
      return
    }
    const isCurrent = studio.scope()
    studio.say('')
    await inputs.refresh()
    if (!isCurrent()) return
    // Read after the refresh, so it judges the inputs as they are now. A single open item keeps
    // the countdown from beginning and leads the keyboard to the list.
    if (studio.readinessOf(canvas).items.length === 0) {
      goLive.begin(canvas)
      return
    }
    studio.say(NOT_READY)
    notReady()
  }

  take(sceneId: string, canvas?: BroadcastCanvas): Promise<void> {
    const { studio, bridge, recorder } = this.#options
    const live = isLiveRunning(studio.now.status?.live.phase)
    // The async wrapper turns an error thrown at once into a rejection, so it ends in the same
    // sentence as a failed request. Without a stream the recorder takes the scene, and the canvas
    // plays no part in the request.
    const taken = async () => (live ? bridge.takeBroadcastLive(sceneId, canvas) : recorder.take(sceneId))
    const done = canvas
      ? `Selected scene is now on ${canvas}. Other canvas and shared sound stay as configured.`
      : 'Selected prepared scene is now on output.'
    // Only an explicit false counts as refused; an answer without a value passes as done.
    return this.#act(() =>
      taken().then(
        (confirmed) => (confirmed === false ? NOT_TAKEN : done),
        () => NOT_TAKEN,
      ),
    )
  }
}
