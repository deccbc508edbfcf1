import type { BroadcastCanvasMode } from '../devices/broadcast-plan.ts'
import type { BroadcastOutputStatus } from '../output/output-status.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastLivePhase } from '../shared/live-words.ts'
import { type BroadcastRecordingPhase, isRecording } from '../shared/recording-state.ts'

/** Whether a press on "Go live" still means what the creator saw when they pressed. */

const livePhases: readonly BroadcastLivePhase[] = ['starting', 'live', 'stopping', 'unconfirmed']

export const isLiveRunning = (phase: BroadcastLivePhase | undefined): boolean =>
  phase !== undefined && livePhases.includes(phase)

export const isRecordingRunning = (phase: BroadcastRecordingPhase | undefined): boolean =>
  phase !== undefined && isRecording(phase)

/** Something is streamed or recorded, or nobody knows whether it has ended. */
export function isSending(status: BroadcastOutputStatus | undefined): boolean {
  return isLiveRunning(status?.live.phase) || isRecordingRunning(status?.recording.phase)
}

/** The same, or the creator looks at a private preview. */
export function isOutputRunning(status: BroadcastOutputStatus | undefined): boolean {
  return isSending(status) || (status?.preview.active ?? false)
}

export function isCanvasRunning(status: BroadcastOutputStatus | undefined, canvas: BroadcastCanvas): boolean {
  return status?.live.outputs.some((output) => output.canvas === canvas && isLiveRunning(output.phase)) ?? false
}

/** The canvases that viewers see now. */
export function liveCanvases(status: BroadcastOutputStatus | undefined): ReadonlySet<BroadcastCanvas> {
  const live = status?.live.live ? status.live.outputs.filter((output) => output.live) : []
  return new Set(live.map(({ canvas }) => canvas))
}

/** What the outputs that are turned on need; nothing while none is. */
export function wantedMode(status: BroadcastOutputStatus | undefined): BroadcastCanvasMode | undefined {
  const enabled = status?.routes?.filter((route) => route.enabled) ?? []
  const [canvas, other] = new Set(enabled.map((route) => route.canvas))
  return other ? 'dual' : canvas
}

/** One canvas joins the other one, which is live already. */
export function isAdditional(status: BroadcastOutputStatus | undefined, canvas: BroadcastCanvas | undefined): boolean {
  return canvas !== undefined && status?.live.phase === 'live'
}

export function readyForCountdown(
  status: BroadcastOutputStatus | undefined,
  mode: BroadcastCanvasMode,
  canvas?: BroadcastCanvas,
): boolean {
  if (!status?.videoSettings?.encoder || isRecordingRunning(status.recording.phase)) return false
  const routes = (status.routes ?? []).filter((route) => route.enabled && (!canvas || route.canvas === canvas))
  if (routes.length === 0 || (mode !== 'dual' && routes.some((route) => route.canvas !== mode))) return false
  const { phase } = status.live
  if (phase === 'idle' || phase === 'failed') return true
  const joins = isAdditional(status, canvas) && mode === 'dual' && status.runtimeReady
  return joins && !isCanvasRunning(status, canvas!)
}

/** Everything that a start depends on, without counters that move by themselves. Another text means another start. */
export function startFingerprint(status: BroadcastOutputStatus | undefined, canvas?: BroadcastCanvas): string {
  if (!status) return ''
  const { runtimeReady, encoder, videoSettings, routes, destination, live, recording } = status
  // What the other canvas does meanwhile, such as connecting anew, is no reason to call this one off.
  const outputs = live.outputs.filter((output) => output.canvas === canvas).map(({ id, phase }) => [id, phase])
  return JSON.stringify([
    runtimeReady,
    encoder,
    videoSettings,
    routes,
    destination,
    live.phase,
    outputs,
    recording.phase,
  ])
}
