import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import type { seasonalLevels } from '../stream-design/stream-design.ts'
import { type SceneKitPiece, sceneKitPieceShown } from './scene-kit.ts'
import type { SceneKitKind } from './scene-pieces.ts'

export type SceneLevel = (typeof seasonalLevels)[number]

const counted = ['snow', 'lights', 'sparkles', 'icicles'] as const
type Counted = (typeof counted)[number]

/** What the pieces of a project may cost together, and how many of each a single one may have. */
const levels: Readonly<Record<SceneLevel, Record<'budget' | 'bulbs' | Counted, number>>> = {
  light: { budget: 14, bulbs: 14, snow: 8, lights: 12, sparkles: 4, icicles: 12 },
  balanced: { budget: 32, bulbs: 30, snow: 18, lights: 28, sparkles: 10, icicles: 26 },
  full: { budget: 80, bulbs: 40, snow: 30, lights: 44, sparkles: 20, icicles: 40 },
}

/** Frames fill the picture; all else is small. */
const costs: Partial<Record<SceneKitKind, number>> = { border: 3, 'camera-frame': 2 }
const BULB_COST = 0.1
const DECORATION_COST = 0.05

export type SceneLimit = 'lights' | 'snow' | 'text lights' | 'sparkles' | 'icicles' | 'pieces'

/** How many bulbs a string has, or how much lies on a text. Other pieces have nothing to count. */
export type GrantedCounts = Partial<Record<'bulbs' | Counted, number>>

export interface SceneBudgetPlan {
  level: SceneLevel
  budget: number
  used: number
  /** The pieces for which nothing was left. */
  skipped: string[]
  /** What is drawn less than the creator chose. */
  limited: SceneLimit[]
  pieces: Record<string, GrantedCounts>
}

/** Keeps what a project's pieces draw within its performance level, without changing the pieces. */
export function planSceneKitBudget(
  pieces: readonly SceneKitPiece[],
  level: SceneLevel,
  format: OverlayStudioCanvasFormat,
): SceneBudgetPlan {
  const most = levels[level]
  const plan: SceneBudgetPlan = { level, budget: most.budget, used: 0, skipped: [], limited: [], pieces: {} }
  const limited = new Set<SceneLimit>()

  function grant({ kind, count = 22, text }: SceneKitPiece): { cost: number; counts: GrantedCounts } {
    let cost = costs[kind] ?? 1
    const counts: GrantedCounts = {}
    if (kind === 'lights') {
      counts.bulbs = Math.min(count, most.bulbs)
      if (counts.bulbs < count) limited.add('lights')
      cost += counts.bulbs * BULB_COST
    }
    for (const name of text ? counted : []) {
      const { on, amount = 50 } = text!.deco[name]
      const wanted = on ? Math.round((amount / 100) * levels.full[name]) : 0
      const granted = Math.min(wanted, most[name])
      if (granted < wanted) limited.add(name === 'lights' ? 'text lights' : name)
      counts[name] = granted
      cost += granted * DECORATION_COST
    }
    return { cost, counts }
  }

  for (const piece of pieces) {
    if (!sceneKitPieceShown(piece, format)) continue
    const { cost, counts } = grant(piece)
    // The first one is drawn whatever it costs.
    if (plan.used > 0 && plan.used + cost > plan.budget) {
      plan.skipped.push(piece.id)
      limited.add('pieces')
      continue
    }
    plan.used += cost
    plan.pieces[piece.id] = counts
  }
  return { ...plan, used: Math.round(plan.used * 10) / 10, limited: [...limited] }
}
