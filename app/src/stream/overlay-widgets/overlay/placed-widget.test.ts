/*
 * Checks when a placed widget is on stream and how its panel fits the picture. Each test makes a
 * widget on a stage whose canvas is the document's body, then calls `update` with a project and
 * `show` with the switched features, as both are needed before anything appears. Leaving runs on a
 * timer, which the tests advance; fitting runs in a microtask, which they await. Sizes are mocked
 * where the outcome depends on layout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import { type StudioState, studioState } from '../studio-state.ts'
import { placedWidget } from './placed-widget.ts'
import type { Stage } from './stage.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  // The tests find their widget by class in the whole document, so a place left behind would be
  // taken for the next one's.
  document.body.replaceChildren()
})

const box = defaultOverlayWidgetPlacement('goal', 'landscape')
const project: StudioState = {
  ...studioState(normalizeOverlayStudioConfig({}), 'live', 'landscape'),
  goalEnabled: true,
  widgets: [box],
}
const on = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
const off = [{ ...on[0], enabled: false }]

test.each([
  ['its project shows it and its feature is on', {}, on, true, false],
  ['it has nothing to say', { goalLabel: '' }, on, false, false],
  ['its feature is off', {}, off, false, false],
  ['nobody knows of its feature yet', {}, [], false, false],
  ['its feature is off, in a preview', {}, off, false, true],
  ['nobody is connected yet, in a preview', {}, [], true, true],
  ['the project has it switched off', { goalEnabled: false }, on, false, false],
  ['it has no box', { widgets: [] }, on, false, false],
  ['its box is hidden', { hiddenWidgetIds: ['goal' as const] }, on, false, false],
  ['its box is transparent', { widgets: [{ ...box, opacity: 0 }] }, on, false, false],
])('a widget is on stream or not when %s', (_, changes, modules, shown, preview) => {
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview }
  const entry = placedWidget({
    id: 'goal',
    module: 'goal',
    lettersAcross: 20,
    create: () => (news) => news.state.goalLabel !== '',
  })
  const widget = entry.create(stage)
  widget.update(project)
  // The widget is on stream before the changes come, so the cases that expect `false` prove that
  // it leaves, not merely that it never appeared.
  widget.show({ modules: on })
  widget.update({ ...project, ...changes })
  widget.show({ modules })
  // A leaving place is hidden only after 220 ms; until then it would still count as shown.
  vi.advanceTimersByTime(1000)
  expect(document.querySelector('.widgetPlace:not([hidden])') !== null).toBe(shown)
})

test('a narrow box has letters of which its words still have a line', async () => {
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false }
  const widget = placedWidget({ id: 'goal', module: 'goal', lettersAcross: 20, create: () => () => true }).create(stage)
  // The box is 153.6 pixels wide. The usual smallest letters of 28 would leave about 5 `em`
  // across, so a width of 11 `em` decides instead: letters of about 13.96.
  widget.update({ ...project, widgets: [{ ...box, widthPercent: 8 }] })
  widget.show({ modules: on })
  await Promise.resolve()
  const { fontSize } = document.querySelector<HTMLElement>('.widgetPlace')!.style
  expect((1920 * 0.08) / Number.parseFloat(fontSize)).toBeGreaterThan(10)
})

// Columns: lines of text, pixels taken above and below, expected letters and expected top. With 10
// lines between 500 and 340, 240 pixels are free: 28 needs 280 and 25.2 needs 252, but 22.96 fits
// with 229.6. Twenty lines fit at no allowed size, so 18.2, the smallest allowed, stays. In the
// last case the panel is 364 high and would end below the picture from 900, so it stands at 1080 -
// 20 - 364 = 696.
test.each([
  ['where it was put', 6, [100, 100], 28, 456],
  ['clear of the one above', 6, [500, 100], 28, 500],
  ['in smaller letters between two', 10, [500, 340], 22.96, 500],
  ['beneath the one above, where no letters that can be read would fit', 20, [500, 340], 18.2, 500],
  ['on the picture all the same', 20, [900, 0], 18.2, 696],
] as const)('a panel that grows stands %s', async (_, lines, neighbours, letters, top) => {
  const lettersNow = () => Number.parseFloat(document.querySelector<HTMLElement>('.widgetPlace')!.style.fontSize)
  // The height follows the letters written last, so each smaller size that is tried really makes
  // the panel lower.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(() => lines * lettersNow())
  vi.spyOn(HTMLElement.prototype, 'offsetTop', 'get').mockReturnValue(540)
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false }
  const entry = placedWidget({
    id: 'goal',
    module: 'goal',
    lettersAcross: 100,
    create({ keepFree }) {
      keepFree(20, neighbours)
      return () => true
    },
  })
  const widget = entry.create(stage)
  widget.update(project)
  widget.show({ modules: on })
  // The fit was queued before this await, so it has run when the test goes on.
  await Promise.resolve()
  const place = document.querySelector<HTMLElement>('.widgetPlace')!
  expect(Number.parseFloat(place.style.fontSize)).toBeCloseTo(letters)
  const shift = Number.parseFloat(place.querySelector<HTMLElement>('.panel')!.style.top)
  expect(Math.round(540 + shift - place.offsetHeight / 2)).toBe(top)
  vi.restoreAllMocks()
})

test('a panel that is higher than the box that it shares stands on the picture', async () => {
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(function (this: HTMLElement) {
    return this.matches('.panel') ? 320 : 200
  })
  vi.spyOn(HTMLElement.prototype, 'offsetTop', 'get').mockReturnValue(216)
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false }
  const options = { id: 'goal', module: 'goal', lettersAcross: 100, create: () => () => true } as const
  const widget = placedWidget(options).create(stage)
  widget.update(project)
  widget.show({ modules: on })
  const place = document.querySelector('.widgetPlace')!
  // Set before the queued fit runs, which reads it to keep room for the 120 pixels by which the
  // panel is higher than its place.
  place.toggleAttribute('data-shares-panel', true)
  await Promise.resolve()
  // The panel stands on its place's lower edge. Unmoved, that edge is at 316, and a panel of 320
  // would begin 4 pixels above the picture.
  const bottom = 216 + 200 / 2 + Number.parseFloat(place.querySelector<HTMLElement>('.panel')!.style.top)
  expect(bottom - 320).toBeGreaterThan(0)
  vi.restoreAllMocks()
})

test.each([
  ['leaves the stream when the app has died', true as const],
  ['stays when it can do without the app', false],
])('a widget %s', (_, needsApp) => {
  let tick = () => {}
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false }
  const widget = placedWidget({
    id: 'goal',
    module: 'goal',
    lettersAcross: 20,
    ...(needsApp && { needsApp }),
    create({ redraw }) {
      tick = redraw
      return () => true
    },
  })
  const made = widget.create(stage)
  made.update(project)
  made.show({ modules: on })
  // Only with `needsApp` does this mark the widget as outdated, and the redraw that follows must
  // not bring it back.
  made.lost()
  // What counts down draws itself again.
  tick()
  vi.advanceTimersByTime(1000)
  const isGone = () => document.querySelector('.widgetPlace:not([hidden])') === null
  expect(isGone()).toBe(needsApp)
  // An answer from the app ends the outdated state, and the place is shown at once, without a
  // timer.
  made.show({ modules: on })
  expect(isGone()).toBe(false)
})
