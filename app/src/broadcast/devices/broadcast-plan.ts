import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { canvasSizes } from '../../stream/overlay-projects/widget-placement.ts'
import { type BroadcastCanvas, broadcastCanvases, type CanvasSize } from '../shared/canvas.ts'

export type BroadcastCanvasMode = BroadcastCanvas | 'dual'

/** What a creator wants on air. */
export interface BroadcastChoice {
  mode: BroadcastCanvasMode
  /** One or two projects, the first of which is seen first. */
  sceneIds: string[]
}

export interface BroadcastPlanCanvas extends CanvasSize {
  format: BroadcastCanvas
  /** The project with this format open. */
  scene: OverlayStudioScene
}

export interface BroadcastPlanScene {
  id: string
  name: string
  canvases: BroadcastPlanCanvas[]
}

/** Projects as they were when a broadcast was prepared. Later edits don't reach it. */
export interface BroadcastPlan {
  version: 1
  creatorId: string
  mode: BroadcastCanvasMode
  scenes: BroadcastPlanScene[]
  assets: OverlayStudioConfig['assets']
  /** The creator's overlays with the chosen projects alone. */
  snapshot: OverlayStudioConfig
  /** Another one as soon as anything in the plan is different. */
  id: string
}

function isChoice(choice: unknown): choice is BroadcastChoice {
  const { mode, sceneIds } = (choice ?? {}) as Partial<BroadcastChoice>
  if (!mode || ![...broadcastCanvases, 'dual'].includes(mode) || !Array.isArray(sceneIds)) return false
  const known = new Set(sceneIds)
  return known.size === sceneIds.length && [1, 2].includes(known.size) && sceneIds.every((id) => typeof id === 'string')
}

export function canvasesOf(mode: BroadcastCanvasMode): readonly BroadcastCanvas[] {
  return mode === 'dual' ? broadcastCanvases : [mode]
}

export function planScene(saved: OverlayStudioScene, mode: BroadcastCanvasMode): BroadcastPlanScene {
  const canvases = canvasesOf(mode).map((format) => ({
    format,
    ...canvasSizes[format],
    scene: selectOverlayFormat(saved, format),
  }))
  return { id: saved.id, name: saved.name, canvases }
}

/** The plan without its id, which only the main process can make. */
export function planContent(
  creatorId: string,
  config: OverlayStudioConfig,
  choice: unknown,
): Omit<BroadcastPlan, 'id'> {
  if (!creatorId || !isChoice(choice)) throw new Error('Choose one or two saved scenes and a canvas mode.')
  const { mode, sceneIds } = choice
  const scenes = sceneIds.map((id) => {
    const saved = config.scenes.find((scene) => scene.id === id)
    if (!saved) throw new Error('Saved scene no longer exists. Reload the project.')
    return planScene(saved, mode)
  })
  const chosen = config.scenes.filter(({ id }) => sceneIds.includes(id))
  const snapshot = { ...config, activeScene: sceneIds[0]!, scenes: chosen }
  return structuredClone({ version: 1, creatorId, mode, scenes, assets: config.assets, snapshot })
}
