/*
 * Mounts the tools with one counting tool on a fake window and checks what its tile shows, says
 * and focuses. `openTools` hands each test the promises behind the tool's readings and presses, so
 * a test picks the order in which answers arrive, and late or failed ones can be played through.
 * Time is fake: five-second steps bring the next reading, and `settle` lets an answer take effect.
 * Creators and switched-off modules come in through `push`, as status changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../live-screen/window/fake-live-screen.ts'
import { type Done, mountStreamTools, type StreamTool } from './index.ts'

interface Counted {
  /**
   * The desk compares this with the creator it asked for and drops a state that names another, so
   * each answer in the tests has to name the right one.
   */
  creatorId: string
  count: number
}

beforeEach(() => {
  sessionStorage.clear()
  // Must come before the tools are mounted, so that the reading interval and the time a sentence
  // stays are under the test's control.
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

/**
 * At this count the button is barred with "That is all.", which gives the tests a hindrance that
 * comes from the tool itself.
 */
const MOST = 9

/** A tool with one button, whose readings and presses are answered when the test says so. */
function openTools() {
  const { shell, push } = openFakeWindow()
  // Gives the tests a second route, so that one of them can leave the Live screen.
  shell.navigation.provide('command', { panel: 'localPanel' })
  const tools = mountStreamTools(shell, { bringForward() {} }, fakeLiveScreen(shell))
  const readings: PromiseWithResolvers<Counted>[] = []
  const presses: PromiseWithResolvers<Done<Counted>>[] = []
  // Keeps each request pending in the order of asking: `readings[0]` is the first reading, and
  // `readings[1]` exists only once a second one has been asked for.
  const later = <Value>(list: PromiseWithResolvers<Value>[]) => {
    const answer = Promise.withResolvers<Value>()
    list.push(answer)
    return answer.promise
  }
  /** Where viewers see the count. */
  const place = { isThere: true }
  const counter: StreamTool<Counted> = {
    title: 'Counter',
    keywords: [],
    module: 'queue',
    waiting: 'Waiting for the count.',
    settings: { label: 'Counter settings', open: vi.fn() },
    load: () => later(readings),
    create(desk) {
      const value = document.createElement('p')
      const button = document.createElement('button')
      // The press goes through the desk, which bars further presses until the matching entry in
      // `presses` is answered.
      button.onclick = () => void desk.act(() => later(presses))
      const draw = () => {
        value.textContent = String(desk.state?.count ?? '--')
        desk.allow(button, desk.state?.count === MOST ? 'That is all.' : '')
        return ''
      }
      return { value, actions: [button], draw, targets: [button] }
    },
    place: {
      wanted: ({ count }) => count > 0,
      unseen() {
        if (place.isThere) return undefined
        const mend = () => {
          place.isThere = true
          return 'Placed on “Live”.'
        }
        return { sentence: 'Your streaming software doesn’t show it yet.', action: 'Put it on stream', mend }
      },
    },
  }
  // The tool is there before the creator connects and the route opens, so the first reading is
  // already pending when a test begins.
  tools.provide('queue', counter)
  push({ paired: true, creatorId: 'ada' })
  shell.navigation.openSidebarRoute('live')
  const tile = document.querySelector<HTMLElement>('[data-tool="queue"]')!
  const button = tile.querySelector<HTMLButtonElement>('.toolActions button')!
  // Moving the clock by nothing still runs the promise callbacks that are waiting, without
  // bringing the next reading nearer.
  const settle = () => vi.advanceTimersByTimeAsync(0)
  return {
    shell,
    push,
    tools,
    tile,
    place,
    button,
    readings,
    presses,
    settle,
    value: () => tile.querySelector('.toolValue')!.textContent,
    said: () => tile.querySelector('.toolSaid')!.textContent,
  }
}

test('a reading from before a press doesn’t take back what the press did', async () => {
  const { button, readings, presses, settle, value, said } = openTools()
  expect(button.title).toBe('Waiting for the count.')
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  // The second reading starts here and is still pending when the button is pressed.
  await vi.advanceTimersByTimeAsync(5000)
  button.click()
  expect(button.title).toBe('Working…')
  presses[0]!.resolve({ said: 'Added.', state: { creatorId: 'ada', count: 2 } })
  await settle()
  // This answer was asked for before the press. The desk has counted newer news since then, so the
  // old 1 doesn't replace the 2.
  readings[1]!.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  expect([value(), said(), button.title]).toEqual(['2', 'Added.', ''])
  await vi.advanceTimersByTimeAsync(6000)
  expect(said()).toBe('')
})

test('nothing of an earlier creator is shown, and a press of theirs blocks nobody', async () => {
  const { push, button, readings, presses, settle, value, said } = openTools()
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  button.click()
  // The change starts a new visit in the desk: ada's count is forgotten, and her unanswered press
  // no longer keeps the button barred.
  push({ paired: true, creatorId: 'ben' })
  presses[0]!.resolve({ said: 'Added.', state: { creatorId: 'ada', count: 2 } })
  await settle()
  expect([value(), said()]).toEqual(['--', ''])
  // The last reading is the one asked for ben; the first was ada's.
  readings.at(-1)!.resolve({ creatorId: 'ben', count: 7 })
  await settle()
  expect([value(), button.disabled]).toEqual(['7', false])
  push({ paired: false, creatorId: '' })
  expect([button.disabled, said()]).toEqual([true, 'Connect a creator profile to use stream controls.'])
})

test('a tool that can’t be read says so until it can', async () => {
  const { readings, settle, said, value } = openTools()
  // The wording of a programming error isn't meant for the creator, so the tile shows the general
  // sentence instead.
  readings[0]!.reject(new TypeError('x is undefined'))
  await settle()
  expect(said()).toBe('Could not load this tool. It will try again shortly.')
  await vi.advanceTimersByTimeAsync(5000)
  readings[1]!.resolve({ creatorId: 'ada', count: 3 })
  await settle()
  expect([said(), value()]).toEqual(['', '3'])
})

test('what came of a press stands, though the tool can’t be read after it', async () => {
  const { button, readings, presses, settle, said } = openTools()
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  button.click()
  presses[0]!.reject(new Error('Nobody knows whether it was done.'))
  await settle()
  // A press that fails brings no state, so the desk asks for one by itself. That is this second
  // reading, and its failure must not cover the sentence of the press.
  readings[1]!.reject(new TypeError('fetch failed'))
  await settle()
  expect(said()).toBe('Nobody knows whether it was done.')
  // Somebody has had the time to read it by the next reading that works.
  await vi.advanceTimersByTimeAsync(10_000)
  // Resolving a settled promise again does nothing, so this answers just the reading begun at five
  // seconds. The tick at ten seconds started none, because that one was still under way.
  for (const reading of readings) reading.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  expect(said()).toBe('')
})

test('nothing is read while nobody looks, and a tool that is switched off is left out', async () => {
  const { shell, push, tile, readings } = openTools()
  shell.navigation.openSidebarRoute('command')
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await vi.advanceTimersByTimeAsync(20_000)
  // Leaving the screen stops the interval: twenty seconds would otherwise have brought four more
  // ticks.
  expect(readings).toHaveLength(1)
  const off = { id: 'queue', enabled: false, revision: '1', changedAt: null } as const
  push({ paired: true, creatorId: 'ada', widgetModules: [off] })
  expect(tile.hidden).toBe(true)
})

test('somebody who looks for a tool ends at its button as soon as that can be pressed', async () => {
  const { tools, tile, button, readings } = openTools()
  tools.open('queue')
  // Until the first answer the button is barred by the waiting sentence, so the focus rests on the
  // heading.
  expect(document.activeElement).toBe(tile.querySelector('h4'))
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect(document.activeElement).toBe(button)
})

test('what hinders a tool is told to whoever looks for it, until it hinders no more', async () => {
  const { tools, tile, readings, said, settle } = openTools()
  readings[0]!.resolve({ creatorId: 'ada', count: MOST })
  await settle()
  tools.open('queue')
  expect([said(), document.activeElement?.textContent]).toEqual(['That is all.', 'Counter settings'])
  await vi.advanceTimersByTimeAsync(5000)
  // With 3 the tool gives no reason any more, and a hindrance that no longer holds is taken back.
  readings[1]!.resolve({ creatorId: 'ada', count: 3 })
  await settle()
  expect([said(), tile.querySelector<HTMLElement>('.toolSaid')!.hidden]).toEqual(['', true])
})

test('a press that takes its own button away leaves the keyboard beside the others', async () => {
  const { button, readings, presses, settle, tile } = openTools()
  readings[0]!.resolve({ creatorId: 'ada', count: 1 })
  await settle()
  button.focus()
  button.click()
  // Reaching 9 bars the very button that has the focus, which must then go to the row around it
  // instead of being lost.
  presses[0]!.resolve({ said: 'Done.', state: { creatorId: 'ada', count: MOST } })
  await settle()
  expect(document.activeElement).toBe(tile.querySelector('.toolActions'))
})

test('a tool that runs and that viewers don’t see says so, and can be put on stream', async () => {
  const { tile, place, readings, settle, said } = openTools()
  place.isThere = false
  const put = tile.querySelector<HTMLButtonElement>('.toolActions button:last-child')!
  const offered = async (count: number) => {
    // Answers the newest reading, so the clock must move on by five seconds between two calls.
    readings.at(-1)!.resolve({ creatorId: 'ada', count })
    await settle()
    return !put.hidden
  }
  // At 0 the place isn't wanted, so nothing is offered although viewers can't see the tool; at 1
  // it is.
  expect(await offered(0)).toBe(false)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await offered(1)).toBe(true)
  expect(put.textContent).toBe('Put it on stream')
  expect(tile.textContent).toContain('Your streaming software doesn’t show it yet.')
  put.click()
  await settle()
  expect([said(), put.hidden]).toEqual(['Placed on “Live”.', true])
})
