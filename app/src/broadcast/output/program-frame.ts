import type { BroadcastCanvasMode } from '../devices/broadcast-plan.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastPaintPerformance } from '../shared/paint-progress.ts'
import type { OutputReadings } from './output-configuration.ts'

/** What the studio shows of the output that is open: a small picture, and what belongs to it. */
export interface BroadcastProgramFrame extends OutputReadings {
  width: number
  height: number
  /** A data address. */
  image: string
  mode: BroadcastCanvasMode
  /** The scenes that can be taken. */
  sceneIds: string[]
  /** The scene that is heard. */
  sceneId: string
  canvasScenes: Partial<Record<BroadcastCanvas, string>>
  paintPerformance: BroadcastPaintPerformance
  /** Whether a fullscreen window is shown, where the output follows one. */
  captureStatus?: string
}
