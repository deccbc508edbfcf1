import type { ProjectLayout } from '../overlay-projects/project-layout.ts'
import { normalizeStreamDesign } from '../stream-design/stream-design.ts'
import { planSceneKitBudget, type SceneLevel } from './scene-budget.ts'
import { normalizeSceneKit, sceneKitPieceLabel } from './scene-kit.ts'

export const sceneLevelNames = { light: 'Light', balanced: 'Balanced', full: 'Full' } as const

/** How much a project's design lets its scene cost. Only seasonal designs have a choice. */
export function sceneLevelOf(design: unknown): SceneLevel {
  return normalizeStreamDesign(design)?.seasonalLevel ?? 'balanced'
}

/** Says which pieces the project's performance level has no room for, or whether one of them is; empty when all are drawn. */
export function leftOutNote({ sceneKit, design, canvasFormat }: ProjectLayout, only?: string): string {
  const { pieces } = normalizeSceneKit(sceneKit) ?? { pieces: [] }
  const level = sceneLevelOf(design)
  const { skipped } = planSceneKitBudget(pieces, level, canvasFormat)
  const names = pieces
    .filter(({ id }) => skipped.includes(id) && (only === undefined || id === only))
    .map((piece) => sceneKitPieceLabel(piece, pieces))
  if (names.length === 0) return ''
  const canRise = level !== 'full' && normalizeStreamDesign(design)?.seasonalLevel !== undefined
  const remedy = canRise ? 'Choose a higher level, or hide another piece' : 'Hide another piece'
  return `Not drawn: ${names.join(', ')}. Your ${sceneLevelNames[level]} performance level has no room for more pieces. ${remedy} to see ${names.length > 1 ? 'them' : 'it'}.`
}
