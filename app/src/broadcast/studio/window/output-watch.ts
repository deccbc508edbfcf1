import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { outputBridge } from '../../output/bridge.ts'
import type { BroadcastProgramFrame } from '../../output/program-frame.ts'
import { broadcastLiveStartFailure } from '../../readiness/ready-check.ts'
import { broadcastStartMessage } from '../../readiness/start-failure.ts'
import { BroadcastPreviewLoad } from '../../shared/preview-load.ts'
import { isOutputRunning, wantedMode } from '../start-intent.ts'
import type { StudioState } from './studio-state.ts'

const PREVIEW_ENDED =
  'The private preview has ended by itself. Check that your devices are still connected, then open it again.'

const STATUS_MS = 750
const FRAME_MS = 80

export interface OutputWatchOptions {
  studio: StudioState
  bridge: Pick<BridgeOf<typeof outputBridge>, 'broadcastOutputStatus' | 'broadcastProgramFrame'>
  /** Shows the program's picture; null while it can't be read, nothing while there is none. */
  show(frame: BroadcastProgramFrame | undefined | null): void
  /** Whether any part of the page shows the program, or its sound. */
  watched(): boolean
}

/** Follows what is open in the main process, for as long as something is and somebody looks. */
export class OutputWatch {
  readonly #options: OutputWatchOptions
  readonly #load = new BroadcastPreviewLoad()
  #statusTimer: ReturnType<typeof setTimeout> | undefined
  #frameTimer: ReturnType<typeof setTimeout> | undefined
  #statusAsked = 0
  #frameAsked = 0
  /** Since the page is shown: leaving it ends a preview, which is no news. */
  #followed = false
  /** A stream was asked for, and nobody knows yet what became of it. */
  #startPending = false

  constructor(options: OutputWatchOptions) {
    this.#options = options
  }

  get limited(): boolean {
    return this.#options.studio.now.gamePriority && this.#load.limited
  }

  startWasAsked(): void {
    this.#startPending = true
  }

  stop(): void {
    clearTimeout(this.#statusTimer)
    clearTimeout(this.#frameTimer)
    this.#statusAsked += 1
    this.#frameAsked += 1
    this.#frameTimer = undefined
    this.#followed = false
    this.#options.show(undefined)
  }

  forget(): void {
    this.#startPending = false
    this.#load.reset()
    this.stop()
  }

  /** Answers whether the status is known now. */
  async refresh(): Promise<boolean> {
    const { studio, bridge } = this.#options
    if (!studio.creator) return false
    const isCurrent = studio.scope()
    this.#statusAsked += 1
    const asked = this.#statusAsked
    clearTimeout(this.#statusTimer)
    try {
      const status = await bridge.broadcastOutputStatus()
      // An older answer would turn the page back.
      if (!isCurrent() || asked !== this.#statusAsked) return false
      // What was said of something that has ended by itself is no longer so.
      const hasEnded = !studio.now.busy && studio.running && !isOutputRunning(status)
      const notice = studio.sending || !this.#followed ? '' : PREVIEW_ENDED
      this.#followed = true
      const { cpuPressure = false, memoryPressure = false } = status.performance ?? {}
      this.#load.systemPressure(cpuPressure || memoryPressure)
      const mode = wantedMode(status)
      const isNews = mode !== wantedMode(studio.now.status)
      studio.set({ status, ...(hasEnded && { notice }) })
      // Whoever streams upright does so every evening.
      if (mode && isNews && !studio.running && mode !== studio.now.mode) studio.chooseMode(mode)
      this.#takeOutcome()
    } catch {
      if (isCurrent() && asked === this.#statusAsked)
        studio.say('Output status could not be read. Reopen Broadcast and check access.')
      return false
    }
    if (studio.now.visible && studio.running) {
      this.#statusTimer = setTimeout(() => void this.refresh(), STATUS_MS)
      if (this.#frameTimer === undefined) void this.refreshProgram()
    } else if (!studio.running) this.#options.show(undefined)
    return true
  }

  #takeOutcome(): void {
    const { studio } = this.#options
    const live = studio.now.status?.live
    if (!this.#startPending || !live || live.phase === 'starting') return
    this.#startPending = false
    const failure = broadcastLiveStartFailure(live)
    studio.set({
      streamIsPast: false,
      changedOutputs: [],
      ...(failure && { failure, notice: broadcastStartMessage(failure) }),
    })
  }

  async refreshProgram(): Promise<void> {
    const { studio, bridge, show, watched } = this.#options
    clearTimeout(this.#frameTimer)
    this.#frameTimer = undefined
    this.#frameAsked += 1
    const asked = this.#frameAsked
    if (!studio.now.visible || !studio.running || document.hidden || !watched()) return
    const isCurrent = studio.scope()
    const isNewest = () => isCurrent() && asked === this.#frameAsked && studio.now.visible
    const began = performance.now()
    const frame = await bridge.broadcastProgramFrame().catch(() => null)
    if (!isNewest()) return
    const { gamePriority } = studio.now
    if (gamePriority) this.#load.observe(performance.now() - began)
    if (frame) this.#takeScenes(frame)
    show(frame)
    if (!studio.running) return
    const pause = gamePriority ? this.#load.delayMs : FRAME_MS
    this.#frameTimer = setTimeout(() => void this.refreshProgram(), pause)
  }

  /** Drawn only when another scene is on air. */
  #takeScenes({ mode, sceneIds, sceneId, canvasScenes }: BroadcastProgramFrame): void {
    const { studio } = this.#options
    const { mode: chosen, preparedSceneIds, monitoredScene, monitoredCanvases } = studio.now
    // A page that was loaded anew while it is live learns here which canvases are on air. What a preview shows has been
    // chosen here, and may be another one since.
    const shown = studio.sending ? mode : chosen
    const known = JSON.stringify([chosen, preparedSceneIds, monitoredScene, monitoredCanvases])
    if (known === JSON.stringify([shown, sceneIds, sceneId, canvasScenes])) return
    studio.set({ mode: shown, preparedSceneIds: sceneIds, monitoredScene: sceneId, monitoredCanvases: canvasScenes })
  }
}
