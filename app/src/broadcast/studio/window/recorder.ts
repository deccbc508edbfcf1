import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { outputBridge } from '../../output/bridge.ts'
import type { recordingBridge } from '../../recording/bridge.ts'
import type { BroadcastCommand, RecordingLength } from '../../recording/command.ts'
import { broadcastRecordingMessage } from '../../shared/recording-failure.ts'
import type { BroadcastLastRecording } from '../../shared/recording-state.ts'
import { isRecordingRunning } from '../start-intent.ts'
import { actOnOutputs } from './act-on-outputs.ts'
import type { OutputWatch } from './output-watch.ts'
import type { Preparation } from './preparation.ts'
import { atStage, failureOf } from './start-stage.ts'
import type { StudioState } from './studio-state.ts'

const SAVED = 'Recording saved. Open recordings folder to review it.'
const COMPLETED = 'A recording that was cut off when Tavrin closed is saved now. Open recordings folder to review it.'
const NOT_VALID = 'Recording stopped without a validated file. Previous recordings are preserved.'
const NOT_CONFIRMED = 'Recording Stop was not confirmed. Keep Tavrin open.'
const PREPARING = 'Preparing your recording…'
/** The encoder is tried first. Sources that don't open are told by the recording itself. */
const NOT_STARTED =
  'Your encoder did not pass its check, so the recording did not start. Verify it in Output settings, then record again.'

function outcomeOf(last: BroadcastLastRecording | null | undefined): string {
  if (last?.valid) return SAVED
  return last?.failure ? broadcastRecordingMessage(last.failure, last.output) : NOT_VALID
}

type Order = Pick<BroadcastCommand, 'action' | 'payload'>

export interface RecorderOptions {
  studio: StudioState
  bridge: BridgeOf<typeof recordingBridge> & Pick<BridgeOf<typeof outputBridge>, 'stopBroadcastPreview'>
  watch: OutputWatch
  preparation: Preparation
}

/** Records what would be streamed. */
export class Recorder {
  readonly #options: RecorderOptions
  /** The creator waits for a recording whose end they haven't heard of. Unknown until the first look. */
  #awaited: boolean | undefined

  constructor(options: RecorderOptions) {
    this.#options = options
  }

  toggle(seconds: RecordingLength): Promise<void> {
    const { studio, watch } = this.#options
    const running = isRecordingRunning(studio.now.status?.recording.phase)
    return actOnOutputs(studio, watch, (isCurrent) => (running ? this.#stop() : this.#start(seconds, isCurrent)))
  }

  /** Most recordings end by themselves, and some fail. A stop tells by itself how it went. */
  followEnd(): void {
    const { studio } = this.#options
    const { status, busy } = studio.now
    if (busy) return
    const running = isRecordingRunning(status?.recording.phase)
    // One that broke off before the first look is news as well.
    const ended = !running && (this.#awaited ?? status?.recording.phase === 'failed')
    this.#awaited = status && running
    if (ended && status) studio.say(outcomeOf(status.recording.lastRecording))
  }

  take(sceneId: string): Promise<boolean> {
    return this.#order({ action: 'scene.take', payload: { sceneId } })
  }

  /** What a sudden end of the app had cut off is news once. */
  async tellCompleted(): Promise<void> {
    const { studio, bridge } = this.#options
    const isCurrent = studio.scope()
    const completed = await bridge.completedBroadcastRecordings().catch(() => 0)
    if (completed > 0 && isCurrent()) studio.say(COMPLETED)
  }

  openFolder(): void {
    this.#options.bridge
      .openBroadcastRecordings()
      .catch(() => this.#options.studio.say('The recordings folder could not be opened.'))
  }

  /** Names the state that it is about, so that nothing is done twice or too late. */
  async #order(order: Order): Promise<boolean> {
    const { bridge } = this.#options
    const { creatorId, sessionId, revision } = await bridge.broadcastState()
    const about = { requestId: crypto.randomUUID(), creatorId, sessionId, expectedRevision: revision }
    const { ok } = await bridge.broadcastCommand({ ...about, ...order } as BroadcastCommand)
    return ok
  }

  async #start(seconds: RecordingLength, isCurrent: () => boolean): Promise<string | undefined> {
    const { studio, bridge, preparation } = this.#options
    if (!studio.now.consent) return undefined
    studio.set({ notice: PREPARING, streamIsPast: true })
    try {
      if (studio.now.status?.preview.active) await atStage('stop-preview', bridge.stopBroadcastPreview())
      const planId = await preparation.prepare(studio.startSceneIds, isCurrent)
      if (!planId) return ''
      const payload = { planId, consent: true, seconds } as const
      const started = await atStage('start-request', this.#order({ action: 'record.start', payload }))
      studio.set({ failure: undefined, showProgram: true })
      this.#awaited = started
      return started ? '' : NOT_STARTED
    } catch (error) {
      if (isCurrent()) studio.set(failureOf(error))
      return undefined
    }
  }

  async #stop(): Promise<string> {
    const { studio, watch } = this.#options
    const before = studio.now.status?.recording.lastRecording
    const stopped = await this.#order({ action: 'record.stop', payload: {} }).catch(() => false)
    // Only what is told after the stop, about a new file, can say that it was saved.
    const known = stopped && (await watch.refresh())
    const { phase, lastRecording: last } = studio.now.status?.recording ?? {}
    if (!known || isRecordingRunning(phase)) return NOT_CONFIRMED
    this.#awaited = false
    return last?.valid && last.output === before?.output ? NOT_CONFIRMED : outcomeOf(last)
  }
}
