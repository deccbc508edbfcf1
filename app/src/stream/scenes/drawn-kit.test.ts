/*
 * Checks how the performance level cuts down a kit, from the plan to what is drawn and what the
 * creator is told. The same rows of borders go through the budget, the drawn kit and the note, so
 * the three have to agree on which pieces are left out. Paint for texts is checked on its own at
 * the end.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { drawnKit } from './drawn-kit.ts'
import { leftOutNote } from './left-out-pieces.ts'
import { planSceneKitBudget } from './scene-budget.ts'
import { createSceneKitPiece, createSceneKitStarter, type SceneKitPiece, withPieceShown } from './scene-kit.ts'
import { createSceneKitText } from './scene-text.ts'
import { sceneTextPaint } from './scene-text-paint.ts'

const lights: SceneKitPiece = { ...createSceneKitPiece('lights'), count: 40 }

/**
 * Handing over the pieces made so far gives each border its own id, border-1, border-2 and so on.
 * The plan stores its grants by id, so equal ids would overwrite each other.
 */
function borders(count: number): SceneKitPiece[] {
  const pieces: SceneKitPiece[] = []
  while (pieces.length < count) pieces.push(createSceneKitPiece('border', pieces))
  return pieces
}

test.each([
  ['full', 40, []],
  ['balanced', 30, ['lights']],
  ['light', 14, ['lights']],
] as const)('at the level "%s" a string of 40 has %i bulbs', (level, bulbs, limited) => {
  expect(planSceneKitBudget([lights], level, 'landscape')).toMatchObject({ pieces: { 'lights-1': { bulbs } }, limited })
})

// A border costs 3, so a budget of 14 takes four of them for 12 and skips the other eight. All
// twelve cost 36, which the 80 of "full" covers.
test('what costs too much together is left out, and what is hidden costs nothing', () => {
  const plan = planSceneKitBudget(borders(12), 'light', 'landscape')
  expect(plan.used).toBeLessThanOrEqual(14)
  expect(plan.limited).toEqual(['pieces'])
  expect(drawnKit({ ...createSceneKitStarter(), pieces: borders(12) }, 'landscape', 'light').pieces).toHaveLength(
    12 - plan.skipped.length,
  )
  expect(planSceneKitBudget(borders(12), 'full', 'landscape').skipped).toEqual([])
  const hidden = borders(12).map((piece) => withPieceShown(piece, 'portrait', false))
  expect(planSceneKitBudget(hidden, 'light', 'portrait')).toMatchObject({ used: 0, skipped: [] })
})

test('a piece that the performance level leaves out is named, with what helps', () => {
  const { formatLayouts } = normalizeOverlayStudioConfig({}).scenes[0]!
  const kit = { ...createSceneKitStarter(), pieces: borders(5) }
  const note = (level: string, only?: string) => {
    const design = { collection: 'winter-lights', seasonalLevel: level }
    return leftOutNote({ ...formatLayouts.landscape, sceneKit: kit, design }, only)
  }
  // Five borders cost 15 against 14, so just border-5 is named.
  expect(note('light')).toMatch(/^Not drawn: \S.* 5\. Your Light performance level .*Choose a higher level/)
  expect(note('light', 'border-1')).toBe('')
  expect(note('full')).toBe('')
})

test('a look that the creator changed by hand is painted in one colour', () => {
  const gold = createSceneKitText('golden')
  expect(sceneTextPaint(gold).face).toMatchObject({ color: 'transparent' })
  // The exact comparison makes sure that no other property of the golden face stays behind.
  expect(sceneTextPaint({ ...gold, style: 'custom', fill: '#123456' }).face).toEqual({ color: '#123456' })
  expect(sceneTextPaint({ ...gold, glow: 0 }).back).not.toHaveProperty('text-shadow')
})
