/*
 * Turns a saved kit into the plain description that the overlay draws for one format. The budget
 * plan decides first which pieces appear and how many bulbs or decorations each gets. Placement,
 * reactions and text paint are then joined to those grants, and the saved kit itself stays as it
 * is.
 */
import type { DrawnKit, DrawnPiece } from '@qiv/events/kit/drawn-piece'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { planSceneKitBudget, type SceneLevel } from './scene-budget.ts'
import { type SceneKit, type SceneKitPiece, sceneKitPlacement } from './scene-kit.ts'
import { sceneKitReaction } from './scene-reactions.ts'
import { sceneTextPaint } from './scene-text-paint.ts'

/** A rule without a rest of its own may answer every moment. */
function rulesOf({ reactions }: SceneKitPiece): DrawnPiece['reactions'] {
  return Object.fromEntries(
    Object.entries(reactions).map(([moment, rule]) => [
      moment,
      { reaction: sceneKitReaction(rule), cooldown: typeof rule === 'object' ? rule.cooldown : 0 },
    ]),
  )
}

/** A project's pieces as one format shows them, within what its performance level lets them cost. */
export function drawnKit({ style, pieces }: SceneKit, format: OverlayStudioCanvasFormat, level: SceneLevel): DrawnKit {
  // The plan has no entry for a hidden or skipped piece, and that absence drops it below. A piece
  // with nothing to count has an empty entry and is still drawn. Pieces claim the budget from back
  // to front, so their order in the kit decides which ones are left out.
  const plan = planSceneKitBudget(pieces, level, format)
  const drawn = pieces.flatMap((piece): DrawnPiece[] => {
    const granted = plan.pieces[piece.id]
    if (!granted) return []
    const { id, kind, motion, twinkle, text, sag = 0, colors = [] } = piece
    const { bulbs, snow = 0, lights = 0, sparkles = 0, icicles = 0 } = granted
    return [
      {
        ...{ id, kind, motion, place: sceneKitPlacement(piece, format), reactions: rulesOf(piece) },
        ...(twinkle && { twinkle }),
        ...(bulbs !== undefined && { lights: { count: bulbs, sag, colors } }),
        ...(text && {
          text: {
            ...{ words: text.words, ...sceneTextPaint(text), snow, lights, sparkles, icicles },
            ...{ garland: text.deco.garland.on, hat: text.deco.hat.on },
            ...(text.detail && { detail: text.detail }),
          },
        }),
      },
    ]
  })
  return { style, portrait: format === 'portrait', pieces: drawn }
}
