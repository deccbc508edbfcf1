/*
 * Runs whole overlay pages through `runWidgets` with fake timers and a stubbed `fetch`, and
 * records what reaches the widgets' `show`, `drop` and `lost`. The usual stub gives addresses that
 * start with `/events` a fixed answer and everything else the shared `state`, so a test plays out
 * a change by replacing `state` and then moving the clock on. What was asked for and what is
 * answered start afresh before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { wait } from '../../../base/core/wait.ts'
import type { Widget } from '../../overlay-widgets/overlay/widget.ts'
import { runWidgets } from './run-widgets.ts'

const asked: string[] = []
let state: UnknownRecord = {}

beforeEach(() => {
  vi.useFakeTimers()
  asked.length = 0
  state = { config: {}, wheel: 3 }
  history.replaceState(null, '', '/browser/foreground/live')
  // Faults that `runWidgets` catches are logged, and some widgets here throw on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  document.body.innerHTML = '<script type="application/json" id="qiv-page-data">{"project":"live"}</script>'
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address)
    const events = { events: [1, 2], standings: [2], nextAfter: 0, testAfter: 0, directAfter: 0, providerRead: true }
    // `state` is read at each request, so a new object counts from the next poll on.
    return new Response(JSON.stringify(address.startsWith('/events') ? events : state))
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('each widget hears what it asked for, in the order of the list, whatever happens to another one', async () => {
  const shown: [string, UnknownRecord][] = []
  const widget = (name: string): Widget => ({
    update() {},
    show: (parts) => void shown.push([name, parts]),
    lost() {},
    dispose() {},
  })
  const fail = () => {
    throw new Error('A fault in one widget.')
  }
  // The first entry never becomes a widget and the second throws at each call, yet those after
  // them get their parts. `games` is shown both events but keeps 2, so `alerts` behind it gets
  // only `[1]`.
  runWidgets([
    { events: ['events'], create: fail },
    { live: ['wheel'], create: () => ({ ...widget('broken'), update: fail, show: fail }) },
    { events: ['standings'], create: () => widget('standings') },
    { events: ['events'], create: () => ({ ...widget('games'), keeps: (event) => event === 2 }) },
    { live: ['wheel'], events: ['events'], create: () => widget('alerts') },
  ])
  await vi.advanceTimersByTimeAsync(10)
  // No widget here has a `drop`, so the creator and the modules aren't asked for.
  expect(asked[0]).toBe('/studio-state?project=live&format=landscape&live=wheel')
  expect(shown).toHaveLength(4)
  // The wheel comes from another feed than the events, so its place in `shown` is left open; the
  // order is checked among the event parts alone.
  expect(shown).toContainEqual(['alerts', { wheel: 3 }])
  expect(shown.filter(([, parts]) => !('wheel' in parts))).toEqual([
    ['standings', { standings: [2] }],
    ['games', { events: [1, 2] }],
    ['alerts', { events: [1] }],
  ])
})

test('a widget drops what it has of a feature that is switched off, and everything with another creator', async () => {
  const heard: unknown[] = []
  const modules = (enabled: boolean, revision = '1') => [{ id: 'alerts', enabled, revision }]
  state = { config: {}, creator: 'ann', modules: modules(true), wheel: 1 }
  runWidgets([
    {
      live: ['wheel'],
      create: () => ({
        update() {},
        show: ({ wheel }) => void heard.push(wheel),
        drop: (isOver) => void heard.push([isOver('alerts'), isOver('chat')]),
        lost() {},
        dispose() {},
      }),
    },
  ])
  for (const next of [
    { creator: 'ann', modules: modules(false), wheel: 2 },
    { creator: 'ann', modules: modules(true, '2'), wheel: 3 },
    // Off and on again between two answers.
    { creator: 'ann', modules: modules(true, '4'), wheel: 4 },
    { creator: 'ben', modules: [], wheel: 5 },
  ]) {
    // Moves the clock before it replaces the state, so each state is answered before the next one
    // takes its place. The last one gets its second after the loop.
    await vi.advanceTimersByTimeAsync(1000)
    state = { config: {}, ...next }
  }
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked[0]).toContain('live=creator&live=modules&live=wheel')
  // Switching off drops alerts alone, and `drop` comes before the `show` of the same answer. On
  // again at revision 2 drops nothing. From revision 2 to 4 the module is on both times, but the
  // jump tells of a switch in between. Another creator ends every feature asked about, also
  // `chat`, which no answer listed.
  expect(heard).toEqual([1, [true, false], 2, 3, [true, false], 4, [true, true], 5])
})

test('an alert that arrives before the page hears of its new creator otherwise is kept', async () => {
  const heard: unknown[] = []
  const signedIn = ['ann', 'ben']
  let creator = ''
  vi.stubGlobal('fetch', async (address: string) => {
    if (!address.startsWith('/studio-state')) {
      const next = signedIn.shift()
      creator = next ?? creator
      const events = next ? [`a follow of ${next}`] : []
      return new Response(JSON.stringify({ creator, events, providerRead: true }))
    }
    // The studio state answers later than the events, so an events answer can be the first to name
    // the next creator.
    await wait(100)
    return new Response(JSON.stringify({ config: {}, creator, modules: [] }))
  })
  runWidgets([
    {
      events: ['events'],
      create: () => ({
        update() {},
        show: ({ events }) => void heard.push(...(events as string[])),
        drop: () => void heard.splice(0),
        lost() {},
        dispose() {},
      }),
    },
  ])
  await vi.advanceTimersByTimeAsync(3000)
  // The second events answer names ben itself, so `drop` removes ann's follow before `show` adds
  // his. The state answer that names ben afterwards must not drop again, or his would be lost too.
  expect(heard).toEqual(['a follow of ben'])
})

test.each([
  ['on stream', '', true],
  ['in a preview, whose samples nothing brings back', '?preview=1', false],
])('a widget clears what it shows when the app is silent: %s', async (_where, address, clears) => {
  history.replaceState(null, '', `/browser/foreground/live${address}`)
  vi.stubGlobal('fetch', async () => new Response('', { status: 503 }))
  const lost = vi.fn()
  // Only a live part is asked for, so no events feed runs and `lost` can come from the studio
  // state feed alone.
  runWidgets([{ live: ['modules'], create: () => ({ update() {}, show() {}, lost, dispose() {} }) }])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(lost.mock.calls.length > 0).toBe(clears)
})
