/*
 * Checks the way from a creator's words, or a model's JSON, to a reviewed scene. The exact rules
 * read a prompt straight into a theme or a list of changes, while the helpers compile an answer
 * against a prepared request and pass the resulting proposal through the real review. What is
 * expected is therefore what the review lets through, not just what the compiler wrote.
 */
import { expect, test } from 'vitest'
import {
  type OverlayDesignPlacement,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from '../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { layouts } from './arrangements.ts'
import { compileCompositionOperations, compileCompositionPlan } from './composition.ts'
import { exactCompositionOperations } from './exact-composition.ts'
import { exactOverlayTheme } from './exact-theme.ts'
import { starterProject } from './fake-designs.ts'

const game = starterProject('gameplay-focus')
const portrait = starterProject('vertical-gaming')

/**
 * Sets the flag on every widget, so exactly the named one is locked afterwards, whatever was
 * locked before.
 */
function locked(scene: OverlayStudioScene, id: string): OverlayStudioScene {
  return { ...scene, widgets: scene.widgets.map((widget) => ({ ...widget, locked: widget.id === id })) }
}

const operations = (prompt: string, scene = game) =>
  exactCompositionOperations(prompt, prepareOverlayDesignRequest(scene).request)

/**
 * The answer is turned into JSON text and the proposal too, since both the compiler and the review
 * read text. A refusal throws from in here, so tests of one wrap the call in a function.
 */
function reviewed(scene: OverlayStudioScene, compile: typeof compileCompositionPlan, answer: unknown) {
  const { baseline, request } = prepareOverlayDesignRequest(scene)
  const proposal = JSON.stringify(compile(JSON.stringify(answer), request))
  const review = reviewOverlayDesignProposal(proposal, scene, baseline)
  const find = (id: string) => review.scene.widgets.find((widget) => widget.id === id)
  return { ...review, find }
}
const operated = (ops: string[], scene = game) => reviewed(scene, compileCompositionOperations, { ops })
const planned = (plan: unknown, scene = game) => reviewed(scene, compileCompositionPlan, plan)

// One sentence that the rules can't account for, or that speaks against the first, makes the whole
// prompt undefined. A theme is never taken from half a wish.
test.each([
  ['Use the Neon theme. Keep every widget in its current position.', 'neon'],
  ['switch to soft-gradient', 'soft-gradient'],
  ['Use the Neon theme and move the camera.', undefined],
  ['Use the Neon theme. Keep the camera at the center.', undefined],
  ['Do not use the Neon theme.', undefined],
  ['Use the Neon theme. Delete everything.', undefined],
  ['Use the Neon theme. Keep the current theme.', undefined],
])('the theme of "%s"', (prompt, theme) => {
  expect(exactOverlayTheme(prompt)).toBe(theme)
})

// The same all or nothing holds for commands: "Hide gameplay" after a good command yields no
// commands at all, not the first one alone.
test.each([
  ['Add chat and Move chat to the top right', ['chat:show', 'chat:top-right']],
  ['Move the webcam to the bottom-left. Keep everything else unchanged.', ['camera:bottom-left']],
  ['Do not move chat to the top right', undefined],
  ['Move chat to the top right and make it red', undefined],
  ['Move chat to the top right if it overlaps the camera', undefined],
  ['Move chat to the top right. Hide gameplay.', undefined],
  ['Move chat to the top right and delete my project', undefined],
  ['Move chat to the top right and keep everything else unchanged', undefined],
  ['Make a conversation layout', undefined],
])('the commands of "%s"', (prompt, ops) => {
  expect(operations(prompt)).toEqual(ops)
})

// The two ways refuse differently: the exact rules answer undefined, while the plan throws because
// the prepared request doesn't list the locked camera.
test('a locked item is out of reach', () => {
  expect(operations('Move camera to the top right', locked(game, 'camera'))).toBeUndefined()
  expect(() => planned({ edits: [{ id: 'camera', at: 'center' }] }, locked(game, 'camera'))).toThrow('locked')
})

// On the portrait canvas the chat is 82 wide around 57, so its right edge is at 57 + 41 = 98 and 2
// percent stay free.
test.each([
  [game, [75, 23, 30]],
  [portrait, [57, 23, 82]],
])('a new item stands inside the canvas, and nothing else moves', (scene, place) => {
  const { find, ...review } = operated(['chat:show', 'chat:top-right'], scene)
  const { xPercent, yPercent, widthPercent } = find('chat')!
  expect([xPercent, yPercent, widthPercent]).toEqual(place)
  // Arrays must match in full here, so a second changed widget would fail the test.
  expect(review).toMatchObject({ changedWidgetIds: ['chat'], themeChanged: false, scene: { chatEnabled: true } })
})

test('changes build on each other', () => {
  const { find, scene } = operated(['layout:conversation', 'camera:smaller', 'camera:neon', 'camera:color:red'])
  // The conversation layout makes the camera 60 wide, as a later test shows, and "smaller" brings
  // that arranged width to 48.
  expect(find('camera')).toMatchObject({ widthPercent: 48, borderStyle: 'neon', borderColor: '#ff0000' })
  expect(scene.chatEnabled).toBe(true)
})

/**
 * Height as a share of width for each item: 4:3 for the camera, 16:9 for the game.
 */
const heights = { camera: 3 / 4, gameplay: 9 / 16 } as const

test.each([game, portrait])('every layout keeps camera and game inside the canvas', (scene) => {
  const canvas = scene.canvasFormat === 'landscape' ? 16 / 9 : 9 / 16
  for (const layout of layouts) {
    // A larger camera in a corner is the hardest case for the margins.
    const edits = [{ id: 'camera', size: 'larger', at: 'bottom-right' }]
    const { find } = planned({ layout, spacing: 'compact', edits }, scene)
    for (const [id, shape] of Object.entries(heights)) {
      const { xPercent, yPercent, widthPercent } = find(id) as OverlayDesignPlacement
      // Widths are percentages of the canvas width and heights of its height, so the canvas ratio
      // converts between them. On a landscape canvas a camera 48 wide is 48 × 3/4 × 16/9 = 64
      // percent high, which makes half.y 32.
      const half = { x: widthPercent / 2, y: (widthPercent * shape * canvas) / 2 }
      const edges = [xPercent - half.x, yPercent - half.y, 100 - xPercent - half.x, 100 - yPercent - half.y]
      // The margin is 2 percent; the bound is a little lower because of rounding in floating-point
      // sums.
      for (const edge of edges) expect(edge).toBeGreaterThan(1.999)
    }
  }
})

test('a plan leaves what is locked, and the saved project', () => {
  const scene = locked(game, 'sponsor')
  // A deep copy, because a comparison with the scene itself could not show that it had been
  // altered.
  const before = structuredClone(scene)
  const review = planned({ layout: 'conversation', theme: 'glass', edits: [] }, scene)
  expect(review.find('sponsor')).toEqual(scene.widgets.find(({ id }) => id === 'sponsor'))
  expect(review.changedWidgetIds).toContain('chat')
  expect(review.find('camera')!.widthPercent).toBe(60)
  expect([review.scene.theme, scene]).toEqual(['glass', before])
})

const edits = (...of: object[]) => ({ edits: of })

test.each([
  ['an address', edits({ id: 'camera', at: 'left', url: 'x' })],
  ['a switch for what has none', edits({ id: 'camera', show: false })],
  ['a colour by name', edits({ id: 'camera', color: 'red' })],
  ['no change', edits({ id: 'camera' })],
  ['two edits for one item', edits({ id: 'camera', at: 'left' }, { id: 'camera', size: 'small' })],
  ['an unknown layout', { layout: 'invented' }],
  ['orders', { commands: [] }],
  ['a list', []],
])('refuses a plan with %s', (_, plan) => {
  expect(() => planned(plan)).toThrow()
})

// "constructor" is a name that plain objects inherit, so it would get through a lookup that didn't
// ask for own keys. "camera:hide" is well formed but fails because the camera has no switch.
test.each([
  ['camera'],
  ['camera:top:left'],
  ['camera:color'],
  ['camera:constructor'],
  ['layout:neon'],
  ['camera:hide'],
])('refuses the change "%s"', (operation) => {
  expect(() => operated([operation])).toThrow()
})
