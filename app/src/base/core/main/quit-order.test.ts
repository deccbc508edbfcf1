/*
 * Drives a `QuitOrder` through a small shell and writes into one `log` what tasks, releases and
 * the shell do, so each test can compare the order of steps as a list. The shell asks with
 * `request`, and after each finished step the order calls `quit`, which asks again until the
 * answer is "quit" and `end` runs the releases. Steps go on in promises after `ask` has returned,
 * so the tests wait for their outcome.
 */
import { expect, test, vi } from 'vitest'
import { QuitOrder } from './quit-order.ts'

/** A shell that keeps asking until nothing holds the quit, as the real one does. */
function quitting() {
  const log: string[] = []
  const answer = vi.fn(async () => false)
  const order: QuitOrder = new QuitOrder({
    // `ask` is declared further down. That works because the order calls `quit` only after a step
    // has finished, when `ask` has long been set.
    quit: () => ask(),
    ask: answer,
    explain: ({ title }) => log.push(title),
    stayOpen: () => log.push(`stayed, quitting: ${order.quitting}`),
  })
  order.onQuit('chat', () => log.push('released'))
  const ask = () => {
    const answer = order.request()
    if (answer === 'quit') order.end()
    return answer
  }
  return { log, order, ask, answer }
}

/** A task that is needed until it succeeded, and fails as often as told. */
function task(log: string[], name: string, failures = 0) {
  let done = false
  let left = failures
  const work = async () => {
    log.push(name)
    // Compares before it counts down: with `failures` 1 the first call sees 1 and throws, the
    // second sees 0 and succeeds. The name is logged before that, so failed attempts show in the
    // log too.
    if (left-- > 0) throw new Error('Not confirmed.')
    done = true
  }
  return { needed: () => !done, close: work, save: work, resume: () => log.push(`resumed ${name}`) }
}

test('an idle app quits at once', () => {
  const { log, ask } = quitting()
  expect(ask()).toBe('quit')
  expect(log).toEqual(['released'])
})

test('closes, saves and releases in turn, however often it is asked', async () => {
  const { log, order, ask } = quitting()
  order.beforeQuitSave('reports', task(log, 'report'))
  order.beforeQuitClose('recording', task(log, 'recording'))
  // The first request starts closing; the second meets that step under way and starts nothing, so
  // each name is logged once.
  expect([ask(), ask()]).toEqual(['wait', 'wait'])
  expect(order.allowed).toBe(false)
  await vi.waitFor(() => expect(order.allowed).toBe(true))
  expect(log).toEqual(['recording', 'report', 'released'])
})

test('whoever closes the app in the middle of their stream is asked once, and stays unless they leave', async () => {
  const { order, answer } = quitting()
  const question = { title: 'You are live', message: '', detail: '', stay: 'Stay', leave: 'Leave' }
  let live = false
  order.beforeQuitClose('live session', { ...task([], 'stream'), question: () => (live ? question : undefined) })
  expect(await order.mayLeave()).toBe(true)
  live = true
  // The first call marks the question as open before it awaits the answer, so the second gets
  // false without asking.
  expect(await Promise.all([order.mayLeave(), order.mayLeave()])).toEqual([false, false])
  expect(answer).toHaveBeenCalledExactlyOnceWith(question)
  answer.mockResolvedValue(true)
  expect(await order.mayLeave()).toBe(true)
  // It is ending now.
  order.request()
  expect([await order.mayLeave(), answer.mock.calls.length]).toEqual([true, 2])
})

test('a recording that does not close keeps the app open, and the next quit tries again', async () => {
  const { log, order, ask } = quitting()
  order.beforeQuitClose('recording', task(log, 'recording', 1))
  // Sets `quitting` to true, so that the "false" logged below proves that the failure took it
  // back.
  order.announce()
  ask()
  await vi.waitFor(() => expect(log).toHaveLength(3))
  expect(log).toEqual(['recording', 'Broadcast is still closing', 'stayed, quitting: false'])
  ask()
  await vi.waitFor(() => expect(log.slice(3)).toEqual(['recording', 'released']))
})

test('a state that can not be saved resumes what was paused, and the next quit begins with the broadcast again', async () => {
  const { log, order, ask } = quitting()
  const live = task(log, 'new recording')
  let recording = false
  order.beforeQuitClose('recording', { needed: () => recording && live.needed(), close: live.close })
  order.beforeQuitSave('reports', task(log, 'report', 1))
  // Added after the reports, yet saved before them: the place in `quitPlaces` decides.
  order.beforeQuitSave('subathon', task(log, 'timer'))
  ask()
  await vi.waitFor(() => expect(order.quitting).toBe(false))
  // The report is resumed although its own save failed, because a task counts as begun before
  // `save` is awaited.
  expect(log).toEqual([
    'timer',
    'report',
    'resumed timer',
    'resumed report',
    'Stream state could not be saved',
    'stayed, quitting: false',
  ])
  recording = true
  ask()
  await vi.waitFor(() => expect(order.allowed).toBe(true))
  // The timer is missing here: its save had succeeded, so it is no longer needed.
  expect(log.slice(6)).toEqual(['new recording', 'report', 'released'])
})
