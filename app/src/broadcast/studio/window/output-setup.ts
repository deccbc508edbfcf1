/*
 * Sends changes of outputs and encoder settings to the main process, one at a time. changeRoute(),
 * verify() and renew() all pass through #change(), which marks the studio busy, withdraws consent,
 * closes an open preview, does the work and has OutputWatch read the status again. A failed call
 * isn't thrown on to the caller: it becomes a notice on the page and an answer of undefined.
 * readAgain() changes nothing and goes straight to the watch.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { destinationsBridge } from '../../destinations/bridge.ts'
import { keyIssue, serverHoldsKey } from '../../destinations/destination.ts'
import { broadcastPlatformDestinationIssue } from '../../destinations/platforms.ts'
import type { BroadcastRouteUpdate } from '../../destinations/routes.ts'
import type { BroadcastOutputReady, BroadcastOutputSetup, encodingBridge } from '../../encoding/bridge.ts'
import type { outputBridge } from '../../output/bridge.ts'
import { broadcastSetupMessage } from '../../readiness/setup-message.ts'
import type { OutputWatch } from './output-watch.ts'
import type { StudioState } from './studio-state.ts'

const NOT_SAVED = 'Output could not be saved. Stop capture and check protected storage.'

export interface OutputSetupOptions {
  studio: StudioState
  bridge: Pick<BridgeOf<typeof destinationsBridge>, 'updateBroadcastRoute' | 'renewBroadcastRoutes'> &
    Pick<BridgeOf<typeof encodingBridge>, 'configureBroadcastOutput' | 'renewBroadcastVideo'> &
    Pick<BridgeOf<typeof outputBridge>, 'stopBroadcastPreview'>
  watch: OutputWatch
}

/** Changes what streams are sent with: the encoder and the outputs. The page asks again for approval afterwards. */
export class OutputSetup {
  readonly #options: OutputSetupOptions

  constructor(options: OutputSetupOptions) {
    this.#options = options
  }

  /** Answers whether it is saved; nothing when it wasn't even sent. Why stands on the page. */
  async changeRoute(change: BroadcastRouteUpdate, progress = ''): Promise<boolean | undefined> {
    const { studio, bridge } = this.#options
    const { server, key, platform, remove } = change
    const saved = studio.now.status?.routes?.find(({ id }) => id === change.id)
    // A removal or a mere change of name skips the check, so it still works on an output whose
    // saved server wouldn't pass.
    const touchesServer = !remove && (server !== undefined || key !== undefined || platform !== undefined)
    const pasted = server !== undefined && key !== undefined && serverHoldsKey({ server, key })
    // New values go before saved ones. If only a key is changed on a saved YouTube output, its
    // saved platform and server are checked. A new output without a server is checked with an
    // empty one.
    const issue = pasted
      ? keyIssue
      : touchesServer && broadcastPlatformDestinationIssue(platform ?? saved?.platform, server ?? saved?.server ?? '')
    if (issue) {
      studio.say(issue)
      return undefined
    }
    const isCurrent = studio.scope()
    const done = await this.#change(
      progress,
      (error) => friendlyBridgeError(error, NOT_SAVED),
      () => bridge.updateBroadcastRoute(change),
    )
    // The id is added even if it is there already, so the list may hold it twice. OutputWatch
    // empties the list once the outcome of a stream start is known.
    if (done && isCurrent()) studio.set({ changedOutputs: [...studio.now.changedOutputs, change.id] })
    return done !== undefined
  }

  /** Answers what passed the check; nothing when none did. */
  verify(setup: BroadcastOutputSetup): Promise<BroadcastOutputReady | undefined> {
    return this.#change(
      'Checking the bundled encoder with a generated frame. No camera or screen capture…',
      broadcastSetupMessage,
      () => this.#options.bridge.configureBroadcastOutput(setup),
    )
  }

  /** What couldn't be read may be readable by now. */
  async readAgain(): Promise<void> {
    const { studio, watch } = this.#options
    // Only null asks for another reading. A status that hasn't arrived yet gives undefined here
    // and starts none.
    const { routes, videoSettings } = studio.now.status ?? {}
    if (routes === null || videoSettings === null) await watch.refresh()
  }

  /** Begins anew with what can't be read. */
  async renew(part: 'outputs' | 'video'): Promise<void> {
    const { bridge } = this.#options
    // The function is taken off the bridge and called on its own, so it can't rely on `this`.
    const work = part === 'outputs' ? bridge.renewBroadcastRoutes : bridge.renewBroadcastVideo
    await this.#change('', broadcastSetupMessage, work)
  }

  /**
   * Runs one change from start to end. The answer is undefined when the work failed, and also when
   * it was never begun because other work is under way or there is no creator.
   */
  async #change<Answer>(
    progress: string,
    sentenceOf: (error: unknown) => string,
    work: () => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const { studio, bridge, watch } = this.#options
    if (studio.now.busy || !studio.creator) return undefined
    const isCurrent = studio.scope()
    const previewing = studio.now.status?.preview.active
    // Consent is withdrawn before the work starts, so it has to be given again even if the change
    // fails.
    studio.set({ busy: true, consent: false, notice: progress })
    try {
      // Nothing is changed beneath an open preview.
      if (previewing) await bridge.stopBroadcastPreview()
      // Not reached when the preview can't be stopped: that error goes to the catch below, and
      // nothing is changed.
      const answer = await work()
      if (isCurrent()) studio.say('')
      return answer
    } catch (error) {
      if (isCurrent()) studio.say(sentenceOf(error))
      return undefined
    } finally {
      // Busy stays set during the refresh, which keeps the watch from reporting the preview
      // stopped above as one that ended by itself. The scope is checked again afterwards, because
      // it may have changed during the wait.
      if (isCurrent()) {
        // Also when the fields were edited meanwhile: what is saved by now is what counts.
        await watch.refresh()
        if (isCurrent()) studio.set({ busy: false })
      }
    }
  }
}
