/*
 * Plays the main process with a source whose answers and pushes the cases control, and watches
 * what the view draws, remembers and reports. Snapshots come in three ways: asked for at the
 * start, pushed, or applied as an action's answer. The view, the session and the news line are
 * real, so the retries, the stored request and the words shown are checked together.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../core/status.ts'
import { NewsLine } from './news-line.ts'
import { createStatusView } from './status-view.ts'
import { createStreamSession } from './stream-session.ts'

const ready = () => document.documentElement.dataset.qivRendererReady
const paired = (creatorId: string): BridgeStatus => ({ ...quietStatus(), paired: true, creatorId })

/**
 * The view registers its listener while it is being created, which puts it into `push`; from then
 * on a case can send snapshots at will.
 */
function view(status = vi.fn(async () => paired('nina'))) {
  let push = (_status: BridgeStatus) => {}
  const source = {
    status,
    refreshHealth: vi.fn(async () => paired('nina')),
    onStatus: (listener: (status: BridgeStatus) => void) => {
      push = listener
    },
  }
  const news = new NewsLine()
  const session = createStreamSession()
  const shown = createStatusView({ source, session, news })
  return { shown, source, line: news.root, push: (snapshot: BridgeStatus) => push(snapshot) }
}

// The session reads its request from `sessionStorage`, so a leftover "yes" would make the next
// case start with a running assistant. The fake timers let the pause between two tries pass at
// once.
beforeEach(() => {
  sessionStorage.clear()
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

test('asks the service itself when the first snapshot did not come', async () => {
  const { shown, source, line } = view(vi.fn().mockRejectedValue(new Error('Not yet.')))
  expect(shown.current).toBeUndefined()
  await shown.initializeDesktopStatus()
  expect(ready()).toBe('error')
  expect(line.textContent).toContain('Retrying automatically…')
  // The pause is 1000 ms. The asynchronous form also lets the promises of the second try settle
  // before the counts are read.
  await vi.advanceTimersByTimeAsync(1000)
  expect([ready(), source.status.mock.calls.length, source.refreshHealth.mock.calls.length]).toEqual(['true', 1, 1])
})

// Three tries are one call of `status` and two of `refreshHealth`, hence the 2. A whole minute
// more brings no fourth.
test('gives up after three tries and still draws the next snapshot', async () => {
  const { shown, source, push } = view(vi.fn().mockRejectedValue(new Error('No.')))
  source.refreshHealth.mockRejectedValue(new Error('No.'))
  await shown.initializeDesktopStatus()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([ready(), source.refreshHealth.mock.calls.length]).toEqual(['error', 2])
  push(paired('nina'))
  expect(ready()).toBe('true')
})

test('a panel that fails leaves the others drawn, and the next snapshot mends it', () => {
  const { shown, push } = view()
  const drawn: string[] = []
  let broken = true
  shown.draw(() => {
    if (broken) throw new TypeError('undefined is not a function')
    drawn.push('header')
  })
  // Registered second but drawn first, because the step "home" comes before the default "panels".
  // That order shows in the list expected at the end.
  shown.draw((_, { creatorChanged }) => drawn.push(`home ${creatorChanged}`), 'home')
  push(paired('nina'))
  expect([ready(), drawn]).toEqual(['error', ['home true']])
  // The first push left "home true" alone, which `slice(1)` drops. Each of the next two adds "home
  // false" and "header".
  broken = false
  push(paired('nina'))
  push(paired('nina'))
  expect([ready(), drawn.slice(1)]).toEqual(['true', ['home false', 'header', 'home false', 'header']])
})

// An action's answer is drawn but doesn't reach arrivals. Each listener remembers the creator it
// has seen itself, so the first push still counts as a change although the view already shows
// "nina".
test('another creator arrives once, also when an answer showed them first', () => {
  const { shown, push } = view()
  const arrived: boolean[] = []
  shown.arrive((_, { creatorChanged }) => arrived.push(creatorChanged))
  shown.applyStatusSnapshot(paired('nina'))
  push(paired('nina'))
  push(paired('nina'))
  expect(arrived).toEqual([true, false])
})

test('a creator’s data stays while the service refuses this computer, and leaves when they sign out', () => {
  const { shown, push } = view()
  const changes: boolean[] = []
  push(paired('nina'))
  // Drawn at once with the snapshot that is there, which gives the first `true`. Losing the
  // pairing keeps the creator's id and gives `false`; the emptied id gives the last `true`.
  shown.draw((_, { creatorChanged }) => changes.push(creatorChanged))
  push({ ...paired('nina'), paired: false })
  expect([shown.creator, shown.connected]).toEqual(['nina', false])
  push(paired(''))
  expect([shown.creator, changes]).toEqual(['', [true, false, true]])
})

test('a running reader at the start means that the assistant was asked for', async () => {
  const { shown, push } = view(vi.fn(async () => ({ ...paired('nina'), activePlatforms: ['twitch' as const] })))
  await shown.initializeDesktopStatus()
  // This snapshot lists no platform any more, so what keeps the session active is the request that
  // the start has stored. A new session, as after a reload, finds it again.
  push(paired('nina'))
  expect([shown.sessionActive, sessionStorage.getItem('qiv-stream-assistant-active')]).toEqual([true, 'yes'])
  expect(createStreamSession().streamAssistantRequested).toBe(true)
})
