/*
 * Checks how a patch in JSON becomes a changed scene, a saved configuration and a proposal.
 * `change` stringifies a patch and reviews it against a scene from `withCamera`, which is built
 * anew at each call, so no test sees another's edits. The configuration test follows the whole
 * path: scene out of the saved project, review, frame back into the project, scene read again.
 * Refusals are told apart by their sentences.
 */
import { expect, test } from 'vitest'
import { selectOverlayFormat } from '../overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'
import {
  type LocalDesignTarget,
  localDesignConfig,
  localDesignObject,
  localDesignProposal,
  localDesignScene,
  localDesignSelector,
  localDesignVisual,
  localDesignWidget,
  reviewLocalDesign,
} from './frame-policy.ts'

const saved = normalizeOverlayStudioConfig({})
const selector = { projectId: 'live', format: 'landscape', target: 'camera', revision: 0 } as const

function withCamera(fields: Partial<OverlayStudioWidgetPlacement>): OverlayStudioScene {
  const scene = selectOverlayFormat(saved.scenes[0]!, 'landscape')
  const camera = { ...defaultOverlayWidgetPlacement('camera', 'landscape'), ...fields }
  // The old camera has to go: lookups take the first widget with a matching id, which would hide
  // the appended one.
  return { ...scene, widgets: [...scene.widgets.filter(({ id }) => id !== 'camera'), camera] }
}
const neon = { borderStyle: 'neon', borderWidth: 7, borderColor: '#6622ff', borderUseAccent: false } as const
const change = (patch: object, scene = withCamera({}), target: LocalDesignTarget = 'camera') =>
  reviewLocalDesign(JSON.stringify(patch), scene, target)
const cameraOf = (scene: OverlayStudioScene) => localDesignWidget(scene, 'camera')

test('a patch changes what it names, and completes a border from the frame', () => {
  const scene = withCamera(neon)
  const gold = change({ border: { color: '#ffd700' } }, scene)
  expect(cameraOf(gold)).toEqual({ ...cameraOf(scene), borderColor: '#ffd700' })
  expect(cameraOf(change({ border: { width: 3 } }, gold))).toMatchObject({ borderStyle: 'neon', borderWidth: 3 })
  expect(localDesignVisual(cameraOf(gold))).toEqual({ borderColor: '#ffd700' })
  // No colour is named, so the frame keeps following the accent, and the visual has no colour to
  // pass on.
  const accent = change({ border: { width: 3 } })
  expect([cameraOf(accent).borderUseAccent, localDesignVisual(cameraOf(accent))]).toEqual([true, {}])
  expect(scene).toEqual(withCamera(neon))
})

// Two checks meet here. The number 7.5 is stopped by the width minimum before a proposal is built,
// while the string "25" skips that check, which looks at numbers only, and is refused by the
// proposal review.
test.each<[patch: unknown, sentence: string]>([
  [{}, 'This request made no changes.'],
  [{ border: {} }, 'This request made no border changes.'],
  [{ widthPercent: 7.5 }, 'Frame width must be between 8% and 100%'],
  [{ height: 5 }, 'Unsupported local design data.'],
  [[], 'Unsupported local design data.'],
  [{ widthPercent: '25' }, 'outside the supported range'],
  [{ opacity: 0 }, 'outside the supported range'],
])('%j is refused: %s', (patch, sentence) => {
  expect(() => change(patch as object)).toThrow(sentence)
})

test('only an unlocked camera or gameplay frame is changed', () => {
  const frame = 'Choose an unlocked camera or gameplay frame.'
  expect(() => change({ widthPercent: 20 }, withCamera({ locked: true }))).toThrow(frame)
  expect(() => change({ widthPercent: 20 }, withCamera({}), 'chat' as LocalDesignTarget)).toThrow(frame)
  // `change` would turn this text into a valid JSON string, so only the direct call reaches the
  // parse failure.
  expect(() => reviewLocalDesign('no JSON', withCamera({}), 'camera')).toThrow('Unsupported local design response.')
})

test('a saved configuration changes in the one frame of the one format, and its proposal says the same', () => {
  const draft = change({ widthPercent: 25, border: { color: '#800080' } }, localDesignScene(saved, selector))
  const config = localDesignConfig(saved, selector, draft)
  expect(cameraOf(localDesignScene(config, selector))).toEqual(cameraOf(draft))
  expect(config.widgets).toEqual(draft.widgets)
  expect(config.scenes[0]!.formatLayouts.portrait).toEqual(saved.scenes[0]!.formatLayouts.portrait)
  expect(config.scenes.slice(1)).toEqual(saved.scenes.slice(1))
  const { widgets } = JSON.parse(localDesignProposal(draft, 'camera'))
  expect(widgets).toEqual([expect.objectContaining({ id: 'camera', widthPercent: 25, border: expect.anything() })])
  // An opacity of 0 is left out of the frame's entry, so the patch supplies the only one and the
  // review goes through.
  expect(reviewLocalDesign('{"opacity":0.5}', withCamera({ opacity: 0 }), 'camera')).toBeDefined()
})

test('an invisible frame can be designed', () => {
  const scene = withCamera({ opacity: 0 })
  // Neither the patch nor the frame's entry names an opacity, and the scene's own 0 survives the
  // review.
  expect(cameraOf(change({ widthPercent: 30 }, scene))).toMatchObject({ opacity: 0, widthPercent: 30 })
  expect(localDesignProposal(scene, 'camera')).not.toContain('opacity')
})

test('records from elsewhere must be plain', () => {
  // A getter's property descriptor has no `value`, which tells it from plain data without running
  // it.
  const computed = Object.defineProperty({}, 'projectId', { get: () => 'live', enumerable: true })
  for (const value of [null, [], new Date(), computed, { [Symbol('projectId')]: 1 }])
    expect(() => localDesignObject(value, ['projectId'])).toThrow('Unsupported local design data.')
  expect(localDesignSelector({ ...selector })).toEqual(selector)
  // The revision '1' fails because `Number.isFinite` converts no strings, and `more` because it is
  // not a listed key.
  for (const wrong of [{ format: 'round' }, { target: 'chat' }, { projectId: '' }, { revision: '1' }, { more: 1 }])
    expect(() => localDesignSelector({ ...selector, ...wrong })).toThrow('Unsupported local design data.')
})
