/*
 * Takes a press on "Go live" through a countdown, a fresh look at the outputs and the saved
 * project, the encoder check and the scene preparation, down to the request that starts the
 * stream. One pending start holds what was true at the press. Later steps compare the present with
 * it, and a cancel works by clearing it. After the countdown the order is #complete, #run,
 * #prepare, #send, and #send clears the pending start itself just before it asks. The studio is
 * busy from the press on; a cancel during the countdown releases it, after that #run does.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { broadcastPlatformDestinationIssue } from '../../destinations/platforms.ts'
import type { encodingBridge } from '../../encoding/bridge.ts'
import type { liveBridge } from '../../live/bridge.ts'
import type { BroadcastWorkspaceData, outputBridge } from '../../output/bridge.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { BroadcastStreamCountdown } from '../countdown.ts'
import { isAdditional, readyForCountdown, startFingerprint } from '../start-intent.ts'
import { CountdownDialog } from './countdown-dialog.ts'
import type { OutputWatch } from './output-watch.ts'
import type { Preparation } from './preparation.ts'
import type { SceneStore } from './scene-store.ts'
import { atStage, failureOf } from './start-stage.ts'
import type { StudioState } from './studio-state.ts'

const NOTHING_PREPARED = 'Stream start cancelled. No streaming preparation was started.'
const SETTINGS_KEPT = 'Stream start cancelled. Saved settings were preserved.'
const CHECK_STATUS = 'Stream start cancelled. Reopen Broadcast and check output status before trying again.'
const ENCODER_MISSING = `${CHECK_STATUS} Your saved encoder could not be made ready: verify it in Output settings.`
const HELD_UP = 'Your computer was busy for a moment, which stops the countdown. Press Go live again.'
const PROJECT_CHANGED = 'Your saved project changed meanwhile and is loaded now. Look at it, then go live.'
const OUTPUTS_CHANGED = 'Your outputs changed meanwhile. Check them, then go live.'

export type GoLiveBridge = Pick<
  BridgeOf<typeof outputBridge>,
  'broadcastOutputStatus' | 'broadcastWorkspace' | 'stopBroadcastPreview'
> &
  Pick<BridgeOf<typeof encodingBridge>, 'ensureBroadcastRuntime' | 'cancelBroadcastRuntimeInitialization'> &
  Pick<BridgeOf<typeof liveBridge>, 'startBroadcastLive'>

export interface GoLiveOptions {
  studio: StudioState
  bridge: GoLiveBridge
  scenes: SceneStore
  watch: OutputWatch
  preparation: Preparation
  /** The plan that is on air, also after the page was loaded anew. */
  plan: { id: string }
  /** The start was called off, and the keyboard goes back to where it came from. */
  cancelled(): void
}

/** What the creator saw when they pressed. Anything else on the page or in the main process calls the start off. */
interface PendingStart {
  canvas: BroadcastCanvas | undefined
  additional: boolean
  data: BroadcastWorkspaceData
  fingerprint: string
  /**
   * Sent with the encoder request, so that a later cancel can name the same piece of work.
   */
  requestId: string
  /**
   * Only 'initializing' means that work in the main process may have to be stopped. 'cancelled'
   * stays readable for #run, which holds on to this object after it is no longer pending.
   */
  phase: 'countdown' | 'initializing' | 'cancelled'
}

/**
 * The way from "Go live" to the one request that starts a stream. Before that is sent nothing has left this computer, and
 * a cancel says so. From then on there is no cancel any more, only Stop.
 */
export class GoLive {
  readonly dialog = new CountdownDialog(() => this.cancel())
  readonly #options: GoLiveOptions
  readonly #countdown = new BroadcastStreamCountdown({
    valid: () => this.#stands(),
    tick: (seconds) => this.dialog.count(seconds),
    complete: () => void this.#complete(),
    cancel: (heldUp) => this.#finishCancelled(heldUp),
  })
  #pending: PendingStart | undefined

  constructor(options: GoLiveOptions) {
    this.#options = options
  }

  get pending(): boolean {
    return this.#pending !== undefined
  }

  begin(canvas?: BroadcastCanvas): void {
    const { studio } = this.#options
    const { data, status, busy, mode, consent, visible } = studio.now
    const additional = isAdditional(status, canvas)
    // A second press during a start ends here, so there is never more than one pending start.
    if (busy || this.#pending || !data || !visible || document.hidden) return
    // A canvas that joins takes the picture and the sound that are on air.
    const approved = additional || (consent && studio.sound.ready)
    if (!approved || !readyForCountdown(status, mode, canvas)) return
    const issue = destinationIssue(status, canvas)
    if (issue) {
      studio.say(issue)
      return
    }
    // Has to be set before the countdown starts, because #stands answers false while nothing is
    // pending.
    this.#pending = {
      canvas,
      additional,
      data,
      fingerprint: startFingerprint(status, canvas),
      requestId: crypto.randomUUID(),
      phase: 'countdown',
    }
    studio.set({ busy: true, notice: '', streamIsPast: !additional })
    this.dialog.say({
      title: canvas ? `Starting ${canvas}` : 'Starting your stream',
      text: additional
        ? 'Your other canvas keeps streaming. In ten seconds Tavrin connects this canvas using the existing capture and sound. Cancel to leave it offline.'
        : 'Streaming has not started. You have ten seconds to cancel. At zero, Tavrin begins preparing and connecting.',
      state: 'Streaming has not started.',
    })
    // A countdown that refuses to start must not leave the studio busy, so the pending start is
    // cleared again at once.
    if (this.#countdown.start()) this.dialog.open()
    else this.#finishCancelled()
  }

  cancel(): void {
    // While the countdown runs, its own callback leads to #finishCancelled. Once it is over, as
    // during preparation, there is nothing left for it to cancel and the call is made here.
    if (!this.#countdown.cancel()) this.#finishCancelled()
  }

  #stands(): boolean {
    const { studio } = this.#options
    const { visible, data, consent, savingScene, status, mode } = studio.now
    const start = this.#pending
    // The data is compared by identity: a newly loaded project calls the start off here even if
    // its contents are equal.
    if (!start || !visible || document.hidden || data !== start.data || savingScene) return false
    const approved = start.additional || (consent && studio.sound.ready)
    if (!approved || !readyForCountdown(status, mode, start.canvas)) return false
    return startFingerprint(status, start.canvas) === start.fingerprint
  }

  #finishCancelled(heldUp = false): void {
    const start = this.#pending
    if (!start) return
    // Cleared before anything else is told, so a repeated call finds nothing pending and returns.
    this.#pending = undefined
    // Has to be read before the phase is overwritten on the next line.
    const initializing = start.phase === 'initializing'
    start.phase = 'cancelled'
    if (initializing) {
      const { requestId } = start
      // The start is called off on this side whatever the answer is, so a rejection is dropped.
      this.#options.bridge.cancelBroadcastRuntimeInitialization({ requestId }).catch(() => {})
    }
    this.dialog.close()
    // What has begun comes to its end first.
    const notice = heldUp ? `${NOTHING_PREPARED} ${HELD_UP}` : NOTHING_PREPARED
    // After a cancel during preparation the studio stays busy, since #run still waits for its
    // current step and releases it in its finally block. A cancel during the countdown has no #run
    // behind it and releases it here.
    this.#options.studio.set({ busy: initializing, notice: initializing ? SETTINGS_KEPT : notice })
    this.#options.cancelled()
  }

  async #complete(): Promise<void> {
    const start = this.#pending
    if (!start) return
    const { studio, bridge } = this.#options
    try {
      // Both are asked for anew, because what the page knows may be older than what the main
      // process has.
      const [status, data] = await Promise.all([bridge.broadcastOutputStatus(), bridge.broadcastWorkspace()])
      // The creator may have cancelled while the answers were under way; by identity, a newer
      // start doesn't count as this one.
      if (this.#pending !== start) return
      if (this.#refuse(start, status, data)) return
      // Set only after #refuse has let the start through, so a refusal still counts as a cancel
      // during the countdown and releases the studio at once.
      start.phase = 'initializing'
      studio.set({ status })
      this.dialog.say({
        title: 'Preparing your stream',
        text: 'The countdown is complete. Tavrin is checking your saved setup before connecting. You can still cancel.',
        state: 'Checking your saved encoder. Streaming has not started.',
      })
      this.dialog.count(undefined)
    } catch {
      this.#fail(start, CHECK_STATUS)
      return
    }
    await this.#run(start)
  }

  /** What is there by now isn't what the creator saw. The page takes it, so that the next press is about that. */
  #refuse(start: PendingStart, status: BroadcastOutputStatus, data: BroadcastWorkspaceData): boolean {
    const { studio, scenes } = this.#options
    // The answer is a new object, so identity would always differ; the contents are compared as
    // text instead.
    const projectChanged = JSON.stringify(data) !== JSON.stringify(start.data)
    const outputsChanged =
      startFingerprint(status, start.canvas) !== start.fingerprint ||
      !readyForCountdown(status, studio.now.mode, start.canvas)
    if (this.#stands() && !projectChanged && !outputsChanged) return false
    // Comes before the sentences below, because the cancel writes a general notice of its own.
    this.cancel()
    // Data of another creator than the one now shown is neither taken over nor spoken about.
    if (data.creatorId !== studio.creator) return true
    studio.set({ status })
    scenes.take(data)
    if (projectChanged) studio.say(`${NOTHING_PREPARED} ${PROJECT_CHANGED}`)
    else if (outputsChanged) studio.say(`${NOTHING_PREPARED} ${OUTPUTS_CHANGED}`)
    return true
  }

  #fail(start: PendingStart, sentence: string): void {
    // Once #send has cleared the pending start this does nothing, so a request that has been sent
    // is never reported as cancelled.
    if (this.#pending !== start) return
    this.cancel()
    this.#options.studio.say(sentence)
  }

  async #run(start: PendingStart): Promise<void> {
    const { studio, watch } = this.#options
    // Taken before the first wait, so that a late result isn't written into a studio that has
    // moved on.
    const isCurrent = studio.scope()
    try {
      const planId = await this.#prepare(start)
      if (planId) await this.#send(start, planId)
    } catch (error) {
      // What was called off has nothing more to tell.
      if (!isCurrent() || start.phase === 'cancelled') return
      // An error in preparation gives both this sentence and the failure below. An error of the
      // start request itself gives only the failure.
      this.#fail(start, CHECK_STATUS)
      studio.set(failureOf(error))
    } finally {
      // Runs for a cancelled start too, which is what ends the busy state that #finishCancelled
      // left on.
      if (isCurrent()) {
        studio.set({ busy: false })
        await watch.refresh()
      }
    }
  }

  /** Answers the plan to start; nothing when the start was called off. */
  async #prepare(start: PendingStart): Promise<string | undefined> {
    const { studio, bridge, preparation, plan } = this.#options
    // It joins what is on air, beneath which no encoder can be changed.
    if (start.additional) return plan.id
    // Asked again after each wait below, since a cancel doesn't interrupt a step that is already
    // under way.
    const isWanted = () => this.#pending === start
    const { status } = studio.now
    // It holds the encoder and the devices that the stream needs.
    if (status?.preview.active) await atStage('stop-preview', bridge.stopBroadcastPreview())
    if (!isWanted()) return undefined
    // The revision tells which saved video settings this start relies on; without any it is 0.
    const encoder = await bridge.ensureBroadcastRuntime({
      requestId: start.requestId,
      expectedSettingsRevision: status?.videoSettings?.revision ?? 0,
    })
    if (!isWanted()) return undefined
    if (!encoder.ready) {
      // Calls the start off while it is initializing. The missing plan then keeps #run from
      // reaching #send.
      this.#fail(start, ENCODER_MISSING)
      return undefined
    }
    this.dialog.say({
      title: 'Preparing your stream',
      text: 'Tavrin is preparing your scenes. You can still cancel.',
      state: 'Streaming has not started.',
    })
    return preparation.prepare(studio.startSceneIds, isWanted)
  }

  async #send({ canvas, additional }: PendingStart, planId: string): Promise<void> {
    const { studio, bridge, watch, plan } = this.#options
    // Viewers may see something from now on, so nothing says "cancelled" any more.
    this.#pending = undefined
    this.dialog.close()
    studio.set({ failure: undefined, notice: '', showProgram: true })
    // Without a chosen canvas the key is left out altogether.
    await atStage('start-request', bridge.startBroadcastLive({ planId, consent: true, ...(canvas && { canvas }) }))
    watch.startWasAsked()
    // Reached only when the request succeeded. A joining canvas was started with this same plan,
    // so there is nothing to remember.
    if (!additional) plan.id = planId
  }
}

function destinationIssue(
  status: BroadcastOutputStatus | undefined,
  canvas: BroadcastCanvas | undefined,
): string | undefined {
  // With three enabled routes of which one is portrait, a start of portrait looks at that one, a
  // start without a canvas at all three. An unknown status gives no routes and so no issue.
  const routes = status?.routes?.filter((route) => route.enabled && (!canvas || route.canvas === canvas)) ?? []
  return (
    routes.map(({ platform, server }) => broadcastPlatformDestinationIssue(platform, server)).find(Boolean) ?? undefined
  )
}
