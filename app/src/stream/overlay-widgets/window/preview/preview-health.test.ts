/*
 * Plays the part of the preview's pages against `installProjectPreviewHealth`, with fake timers
 * and plain objects in place of iframes. Each test gets a fresh installation with a limit of 100
 * ms and generation 7. `report` sends what a page would say, and `latest` reads the status that
 * was last posted to the parent window. As the installation itself posts one status, counts of
 * calls start at one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toldSize } from '../../told-size.ts'
import { installProjectPreviewHealth } from './preview-health.ts'
import { type PreviewLayer, previewLayers } from './preview-layers.ts'

const ORIGIN = 'http://127.0.0.1:17841'
const said = vi.fn()
/**
 * Only what the health code touches: the address and window by which a sender is recognised, the
 * style that hides a frame, and a listener for errors that does nothing.
 */
let frames: Record<PreviewLayer, { src: string; contentWindow: object; style: object; addEventListener: () => void }>

beforeEach(() => {
  vi.useFakeTimers()
  said.mockClear()
  vi.spyOn(window.parent, 'postMessage').mockImplementation(said)
  const layers = previewLayers.map((id) => {
    const src = `${ORIGIN}/browser/${id}/live?preview=1`
    return [id, { src, contentWindow: {}, style: {}, addEventListener() {} }]
  })
  frames = Object.fromEntries(layers)
  vi.spyOn(document, 'getElementById').mockImplementation((id) => frames[id as PreviewLayer] as never)
  installProjectPreviewHealth(ORIGIN, 100, 7)
})
afterEach(() => {
  // The message listener stays on the window after a test. This event makes it deaf and clears its
  // timers, which has to happen while the timers are still the fake ones.
  dispatchEvent(new Event('pagehide'))
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function report(layer: PreviewLayer, message: object, from: object = {}): void {
  const { contentWindow, src } = frames[layer]
  // `message` is spread after `href` and `from` after the right source and origin, so a test can
  // replace any one of them.
  const event = new MessageEvent('message', { data: { href: src, ...message } })
  dispatchEvent(Object.assign(event, { ...{ source: contentWindow, origin: ORIGIN }, ...from }))
}
const ready = (layer: PreviewLayer, visibility = {}) => report(layer, { type: 'qiv-project-preview-ready', visibility })
const queue = { type: 'qiv-project-widget-size', id: 'queue', width: 680, height: 512 }
const latest = () => said.mock.lastCall?.[0]

test('a preview is ready once all of its pages are', () => {
  expect(latest()).toMatchObject({ type: 'qiv-project-preview-status', generation: 7, state: 'loading', bounds: {} })
  ready('background')
  // Of these three only `chat` is kept: `wheel` belongs to the alerts page, and 'yes' is no
  // boolean.
  ready('foreground', { chat: true, wheel: true, goal: 'yes' })
  expect(latest().state).toBe('loading')
  ready('alerts')
  // Ten times the limit passes, to show that a page that has answered no longer runs out of time.
  vi.advanceTimersByTime(1000)
  expect([latest().state, latest().visibility]).toEqual(['ready', { chat: true }])
})

test('a silent page is loaded once more, then named, and may still come', () => {
  ready('background')
  ready('foreground')
  const first = frames.alerts.src
  vi.advanceTimersByTime(100)
  expect(frames.alerts.src).toBe(`${first}&previewRetry=1`)
  expect(latest()).toMatchObject({ state: 'loading', layers: [{}, {}, { retries: 1 }] })
  // An answer under the first address no longer counts once the frame has the retry address, so
  // the second 100 ms still end in an error.
  report('alerts', { type: 'qiv-project-preview-ready', href: first })
  vi.advanceTimersByTime(100)
  expect(latest()).toMatchObject({ state: 'error', layers: [{}, {}, { id: 'alerts', state: 'error' }] })
  ready('alerts')
  expect(latest().state).toBe('ready')
})

test('a size is told once', () => {
  report('alerts', queue)
  report('alerts', queue)
  // One call from the installation and one for the first size; the second report changes nothing
  // in the status.
  expect(said).toHaveBeenCalledTimes(2)
  expect(latest().bounds).toEqual({ queue: { width: 680, height: 512 } })
})

test.each<[what: string, message: object, from?: object, layer?: PreviewLayer]>([
  ['another window', queue, { source: {} }],
  ['another origin', queue, { origin: 'https://example.com' }],
  ['another address', { ...queue, href: `${ORIGIN}/browser/alerts/brb` }],
  ['another page', queue, {}, 'foreground'],
  ['a width that the widget never has', { ...queue, width: 500 }],
  ['an endless height', { ...queue, height: Number.POSITIVE_INFINITY }],
  ['too great a height', { ...queue, height: 2401 }],
])('ignores the size from %s', (_, message, from = {}, layer = 'alerts') => {
  report(layer, message, from)
  // The one call is the status from the installation.
  expect(said).toHaveBeenCalledTimes(1)
})

test('hears how charity came out from the page that draws it', () => {
  report('foreground', { type: 'qiv-project-widget-size', id: 'charity', width: 700, height: 200 })
  ready('foreground', { charity: true })
  expect(latest()).toMatchObject({ bounds: { charity: { width: 700 } }, visibility: { charity: true } })
})

test('takes the size of a widget whose box a creator has narrowed', () => {
  // The poll counts at a single width, so the narrowed box has to be told at that scale: 201 / 300
  // × 500 = 335.
  report('alerts', { type: 'qiv-project-widget-size', id: 'poll', ...toldSize('poll', 300, 201) })
  expect(latest().bounds).toEqual({ poll: { width: 500, height: 335 } })
})
