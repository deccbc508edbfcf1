/*
 * Checks the round trip of a design: prepareOverlayDesignRequest turns a project into a request
 * and a baseline, and reviewOverlayDesignProposal turns the answer into a changed copy of the
 * scene or throws. The helpers build a small project and take both steps on the same scene. The
 * test of a project that changed meanwhile calls the two functions itself, so that baseline and
 * scene differ. Each call of project() builds equal data anew, which lets tests compare with a
 * fresh one to see that nothing was altered.
 */
import { expect, test } from 'vitest'
import {
  OverlayDesignProposalError,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from './overlay-design-proposal.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import { createBlankOverlayProject } from './overlay-starters.ts'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { showsWidget } from './present-widgets.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioWidgetId } from './widget-placement.ts'

/** A project with a camera at 60 %, and a game that can't be moved. */
function project(fields: Partial<OverlayStudioScene> = {}): OverlayStudioScene {
  const place = (id: OverlayStudioWidgetId) => defaultOverlayWidgetPlacement(id, 'landscape')
  // Just these two items are placed. Chat isn't among them, so a proposal that places it has to
  // switch it on as well.
  const widgets = [
    { ...place('camera'), opacity: 0.6 },
    { ...place('gameplay'), locked: true },
  ]
  const label = { creatorLabel: 'Private label', design: { collection: 'fire-ice' }, chatEnabled: false }
  return { ...normalizeOverlayStudioConfig({}).scenes[0]!, widgets, ...label, ...fields }
}

function review(proposal: unknown, scene = project()) {
  const { baseline } = prepareOverlayDesignRequest(scene)
  // Text goes in as it is. The row with __proto__ needs that: in an object literal the name would
  // set the prototype, and JSON.stringify would leave it out.
  return reviewOverlayDesignProposal(
    typeof proposal === 'string' ? proposal : JSON.stringify(proposal),
    scene,
    baseline,
  )
}
const camera = { id: 'camera', xPercent: 75, yPercent: 60, widthPercent: 25 }
const proposal = (fields: object) => ({ version: 1, canvasFormat: 'landscape', widgets: [], ...fields })

test('a request tells nothing but places and looks, and changes nothing when it comes back', () => {
  const { request } = prepareOverlayDesignRequest(project())
  expect(Object.keys(request).sort()).toEqual(['canvasFormat', 'theme', 'version', 'widgets'])
  // The locked gameplay item is left out of the request altogether, not just marked as locked.
  expect(JSON.stringify(request)).not.toMatch(/Private label|gameplay|fire-ice/)
  const { scene, ...outcome } = review(request)
  // The design field is still there, as the theme that comes back is the one the project has.
  expect(scene).toEqual(project())
  expect(outcome).toEqual({ changedWidgetIds: [], themeChanged: false })
})

test('a proposal changes what it names, in a copy', () => {
  const original = project()
  const border = { style: 'neon', width: 4, color: '#AABBCC' }
  const chat = { id: 'chat', enabled: true, xPercent: 80, yPercent: 50, widthPercent: 25 }
  const widgets = [{ ...camera, border }, chat]
  const { scene, ...outcome } = review(proposal({ theme: 'glass', widgets }), original)
  expect(outcome).toEqual({ changedWidgetIds: ['camera', 'chat'], themeChanged: true })
  // The colour comes back in lower case and switches the accent off. The opacity of 0.6 wasn't
  // named in the proposal and stays.
  const look = { borderStyle: 'neon', borderColor: '#aabbcc', borderUseAccent: false, opacity: 0.6, xPercent: 75 }
  expect(scene.widgets[0]).toMatchObject(look)
  // A newly chosen theme clears design, which held the collection, and enabled on the chat item
  // sets chatEnabled on the scene.
  expect([scene.theme, scene.design, scene.chatEnabled]).toEqual(['glass', undefined, true])
  expect([scene.creatorLabel, scene.formatLayouts]).toEqual([original.creatorLabel, original.formatLayouts])
  expect(original).toEqual(project())
})

// Rows without a sentence fall back to /./, which matches any message with text in it, so they
// check just the class of the error. A border width of 3.5 is refused where 4 passes above, and
// the text '25' is refused though the number would be in range.
test.each<[what: string, refused: unknown, sentence?: RegExp]>([
  ['prose', 'Here is your design: {}'],
  ['an endless text', ' '.repeat(25_000)],
  ['a list', [], /supported settings only/],
  ['another version', proposal({ version: 2 })],
  ['another canvas', proposal({ canvasFormat: 'portrait' }), /different canvas/],
  ['an unknown theme', proposal({ theme: 'url(x)' })],
  ['a field of the project', proposal({ creatorId: 'ann' }), /unsupported settings/],
  ['a prototype', '{"version":1,"canvasFormat":"landscape","widgets":[],"__proto__":{}}', /unsupported settings/],
  ['an unknown item', proposal({ widgets: [{ ...camera, id: 'script' }] })],
  ['an item twice', proposal({ widgets: [camera, camera] })],
  ['an item that is not there', proposal({ widgets: [{ ...camera, id: 'chat' }] })],
  ['a locked item', proposal({ widgets: [{ ...camera, id: 'gameplay' }] }), /locked item/],
  ['a switch for what has none', proposal({ widgets: [{ ...camera, enabled: true }] })],
  ['a place off the canvas', proposal({ widgets: [{ ...camera, xPercent: 101 }] }), /outside the supported range/],
  ['a number in text', proposal({ widgets: [{ ...camera, xPercent: '25' }] }), /outside the supported range/],
  ['an invisible item', proposal({ widgets: [{ ...camera, opacity: 0 }] }), /outside the supported range/],
  ['half a pixel', proposal({ widgets: [{ ...camera, border: { style: 'neon', width: 3.5 } }] }), /outside the/],
  ['a style', proposal({ widgets: [{ ...camera, border: { style: 'neon', width: 3, css: 'x' } }] }), /unsupported/],
  ['an address', proposal({ widgets: [{ ...camera, border: { style: 'neon', width: 3, color: 'url(x)' } }] })],
])('refuses %s', (_, refused, sentence = /./) => {
  expect(() => review(refused)).toThrow(OverlayDesignProposalError)
  expect(() => review(refused)).toThrow(sentence)
})

test('refuses a design for a project that has changed meanwhile', () => {
  // The baseline dates from before the change. The proposal below is valid and names no item, so
  // only the mismatch can refuse it.
  const { baseline } = prepareOverlayDesignRequest(project())
  const changed = project({ goalEnabled: true })
  expect(() => reviewOverlayDesignProposal(JSON.stringify(proposal({})), changed, baseline)).toThrow('project changed')
})

// In the first row chat is enabled but also listed as hidden, so setting chatEnabled alone
// wouldn't show it. In the second a blank project is spread over the usual one.
test.each([
  ['hidden on its own', { chatEnabled: true, hiddenWidgetIds: ['chat' as const] }],
  ['invisible on a blank canvas', createBlankOverlayProject('live', 'Live', 'landscape')],
])('an item that was %s shows when a design switches it on', (_, fields) => {
  const hidden = project(fields)
  const chat = { id: 'chat', enabled: true, xPercent: 80, yPercent: 50, widthPercent: 25 }
  const { scene } = review(proposal({ widgets: [chat] }), hidden)
  expect([showsWidget(hidden, 'chat'), showsWidget(scene, 'chat')]).toEqual([false, true])
  // A request that comes back unchanged must not reveal what is hidden, so the scene has to stay
  // equal.
  expect(review(prepareOverlayDesignRequest(hidden).request, hidden).scene).toEqual(hidden)
})
