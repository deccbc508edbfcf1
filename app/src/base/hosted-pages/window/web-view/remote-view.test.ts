/*
 * Drives the view that createRemoteView builds around a fake web view, on a clock that the tests
 * move themselves. open() sets up a panel and hands back the fake's controls together with the
 * view's own functions; a test scripts how paths answer, opens one, moves the clock, then reads
 * the recorded loads, the problem sentence and the callbacks. A call that needs a pause is started
 * without await, then the clock moves, then the call is awaited: awaited first, it would hang. The
 * groups cover opening and leaving, tries after a failure, and events that the page causes itself.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createFakeWebview } from './fake-web-view.ts'
import { createRemoteView } from './remote-view.ts'

const origin = 'https://center.example'

/**
 * Spreads the fake, the remote view and its navigation into one object, so that tests can pick
 * from all three by name; where names collide, the later spread wins.
 */
function open() {
  const panel = document.createElement('section')
  const fake = createFakeWebview(origin)
  panel.append(fake.view)
  document.body.replaceChildren(panel)
  // These spies stand in for the view's callbacks. `confirmLeaving` refuses unless a test says
  // otherwise, so a page with unsaved content stays by default.
  const told = { reached: vi.fn(), loaded: vi.fn(), signIn: vi.fn(), home: vi.fn(), asked: vi.fn(), stayed: vi.fn() }
  const confirmLeaving = vi.fn(async () => false)
  const remote = createRemoteView({ view: fake.view, panel, origin, confirmLeaving, ...told })
  // An empty text means that no problem is shown, which lets one comparison check both the
  // sentence and its absence.
  const problem = () => {
    const shown = panel.querySelector<HTMLElement>('#controlCenterProblem')!
    return shown.hidden ? '' : shown.querySelector('p')!.textContent
  }
  // Matches the whole label. A button that isn't there makes the click throw, so a wrong remedy
  // fails the test here.
  const press = (label: string) =>
    [...panel.querySelectorAll('button')].find((button) => button.textContent === label)!.click()
  return {
    ...fake,
    ...remote,
    ...remote.navigation,
    panel,
    told,
    confirmLeaving,
    problem,
    press,
    navigation: remote.navigation,
  }
}

/**
 * Moves the fake clock and lets promises settle between timers. With 0 ms it lets work go on that
 * is already due, without using up any pause.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => void vi.useFakeTimers())
// Timers that a test left pending go with the fake clock and can't fire in the next test.
afterEach(() => void vi.useRealTimers())

describe('openRemotePath', () => {
  test('loads a page once and leaves it alone while it is shown', async () => {
    const { openRemotePath, loads, page, told } = open()
    await openRemotePath('/account')
    await openRemotePath('/account')
    expect(loads).toEqual(['/account'])
    expect(page.remotePageReady).toBe(true)
    expect(told.reached).toHaveBeenCalledTimes(2)
  })

  test('leaves a page that holds something unsaved only when the creator says so', async () => {
    const { openRemotePath, answers, calls, loads, confirmLeaving, told, problem } = open()
    await openRemotePath('/account')
    // From here on the page objects to being left. The refusal keeps `/account` loaded and is
    // reported through `stayed`, not as a problem.
    answers.objectsToLeaving = () => true
    await openRemotePath('/dashboard/creators')
    expect([loads, told.stayed.mock.calls.length, problem()]).toEqual([['/account'], 1, ''])
    confirmLeaving.mockResolvedValue(true)
    await openRemotePath('/dashboard/creators')
    expect(loads).toEqual(['/account', '/dashboard/creators'])
    expect(calls.at(-1)?.name).toBe('leave')
    confirmLeaving.mockClear()
    // A forced opening skips the question but still runs the page's `leave` function before the
    // third load.
    await openRemotePath('/account', { force: true })
    expect([loads.length, calls.at(-1)?.name, confirmLeaving.mock.calls.length]).toEqual([3, 'leave', 0])
  })

  test('shows no page under the heading of another one', async () => {
    const { openRemotePath, answers, view, hold, confirmLeaving, told } = open()
    // Looks at the `concealed` class alone. The problem panel hides the view by its `hidden`
    // property, which is a separate matter.
    const seen = () => !view.classList.contains('concealed')
    await openRemotePath('/account')
    const { promise: arrival, resolve: arrive } = Promise.withResolvers<void>()
    hold(arrival)
    answers.objectsToLeaving = () => true
    confirmLeaving.mockImplementationOnce(async () => {
      // Whoever decides about what isn't saved still sees it.
      expect(seen()).toBe(true)
      return true
    })
    const opened = openRemotePath('/dashboard/creators')
    await pass()
    expect(seen()).toBe(false)
    // `reached` may return a promise, and the view stays concealed until it settles. Arriving is
    // therefore not enough to show the page; the clock stands still here, so the 1,000 ms fallback
    // after `dom-ready` can't reveal it either.
    const { promise: part, resolve: choosePart } = Promise.withResolvers<void>()
    told.reached.mockReturnValueOnce(part)
    arrive()
    await opened
    expect(seen()).toBe(false)
    choosePart()
    await pass()
    expect(seen()).toBe(true)
    hold()
    answers.objectsToLeaving = () => false
    // With no page reached, the concealment has to end all the same, or the old page would stay
    // invisible. The 2,000 ms leave room for the pauses of 500 and 1,000 ms between tries.
    view.loadURL = async () => Promise.reject(new Error('No connection'))
    const failed = openRemotePath('/account')
    await pass(2000)
    await failed
    expect(seen()).toBe(true)
  })

  test('leaves a page that hangs', async () => {
    const { openRemotePath, answers, loads } = open()
    await openRemotePath('/account')
    // An answer that never comes loses the race against the 1,500 ms limit. Whatever isn't `true`
    // counts as no objection, so the next page loads.
    answers.objectsToLeaving = () => new Promise(() => {})
    const opened = openRemotePath('/dashboard/creators')
    await pass(1500)
    await opened
    expect(loads).toEqual(['/account', '/dashboard/creators'])
  })

  test('loads a page anew for another creator, or when it is told to', async () => {
    const { openRemotePath, loads } = open()
    await openRemotePath('/workspace/stream-details?creatorId=one')
    await openRemotePath('/workspace/stream-details?creatorId=two')
    await openRemotePath('/workspace/stream-details?creatorId=two', { force: true })
    expect(loads).toHaveLength(3)
  })

  test('waits for a page that is loading already', async () => {
    const { openRemotePath, follow, loads, page } = open()
    // The page starts loading without `openRemotePath`. The later call has to join that load,
    // which the empty list of loads proves.
    const loading = follow(`${origin}/workspace/stream-details`)
    await openRemotePath('/workspace/stream-details')
    expect(page.remotePageReady).toBe(true)
    expect(loads).toEqual([])
    await loading
  })

  test('comes back to the page that it has just left, whatever the view was asked for meanwhile', async () => {
    const { openRemotePath, hold, page, problem } = open()
    await openRemotePath('/dashboard/creators')
    const events = Promise.withResolvers<void>()
    hold(events.promise)
    // Neither opening is awaited yet: the way back begins while the load of `/account` is still
    // held, so its late events arrive when another page is wanted.
    const left = openRemotePath('/account')
    await pass()
    const back = openRemotePath('/dashboard/creators')
    await pass()
    hold()
    events.resolve()
    await pass(2000)
    await Promise.all([left, back])
    expect([page.remotePath, page.remotePageReady, problem()]).toEqual(['/dashboard/creators', true, ''])
  })

  test('asks a page that answers with a failure again after 500 and 1,000 ms', async () => {
    const { openRemotePath, loads, pages, page } = open()
    // The loads come at 0, 500 and 1,500 ms. The answer turns to 200 after the second one, so the
    // third succeeds.
    pages['/account'] = 503
    const opened = openRemotePath('/account')
    await pass(500)
    expect(loads).toHaveLength(2)
    pages['/account'] = 200
    await pass(1000)
    await opened
    expect([loads.length, page.remotePageReady]).toEqual([3, true])
  })

  test('tries again after a failure, and a second caller joins in', async () => {
    const { openRemotePath, loads, pages, page, problem } = open()
    pages['/account'] = 'refused'
    // The second call isn't forced and finds the same path under way, so it shares that result.
    // Two loads are the refused one and its repetition; a caller that didn't join would add more.
    const both = Promise.all([openRemotePath('/account', { force: true }), openRemotePath('/account')])
    await pass()
    pages['/account'] = 200
    await pass(500)
    await both
    expect(loads).toEqual(['/account', '/account'])
    expect([page.remotePageReady, problem()]).toEqual([true, ''])
  })

  test('gives way to a newer selection', async () => {
    const { openRemotePath, loads, pages, page, problem } = open()
    pages['/account'] = 500
    const older = openRemotePath('/account')
    await pass()
    await openRemotePath('/dashboard/creators')
    // Long enough for both later tries of the older selection, had it not been dropped.
    await pass(5000)
    await older
    expect(loads).toEqual(['/account', '/dashboard/creators'])
    expect([page.remotePath, problem()]).toEqual(['/dashboard/creators', ''])
  })

  test('counts the sign-in page as an arrival', async () => {
    const { openRemotePath, loads, redirects, page, problem } = open()
    redirects['/account'] = '/signin'
    await openRemotePath('/account')
    expect([loads.length, page.remotePath, problem()]).toEqual([1, '/signin', ''])
  })

  // The silent page gets 10,000 ms, here 9,999 and 1. The finish event fired in between belongs to
  // the earlier page and must not pass for an arrival. The new guest takes its address from `src`,
  // and the view must remain the panel's last child.
  test('puts a fresh guest in place of one that hangs', async () => {
    const { openRemotePath, pages, page, view, panel, fire } = open()
    pages['/account'] = 'silent'
    const opening = openRemotePath('/account')
    await pass()
    // The page before it has still been loading.
    fire('did-finish-load')
    await pass(9999)
    pages['/account'] = 200
    await pass(1)
    await opening
    expect([view.getAttribute('src'), page.remotePageReady]).toEqual([`${origin}/account`, true])
    expect(panel.lastElementChild).toBe(view)
  })
})

describe('a page that fails', () => {
  // Returns once the tries at 0, 500 and 1,500 ms have failed. The problem is then on screen and
  // the first recovery pause of 2,000 ms has just begun.
  async function fail(status: number | 'refused' = 500) {
    const opened = open()
    opened.pages['/account'] = status
    const opening = opened.openRemotePath('/account')
    await pass(1500)
    await opening
    return opened
  }

  test('says so in place of the view', async () => {
    const { problem, view } = await fail()
    expect(problem()).toMatch(/^The page did not load successfully\./)
    expect(view.hidden).toBe(true)
  })

  test('is opened again after longer and longer pauses, until it loads', async () => {
    const { view, loads, pages, problem } = await fail('refused')
    const loadURL = vi.spyOn(view, 'loadURL')
    const failed = Date.now()
    const times: number[] = []
    while (times.length < 7) {
      // Goes from timer to timer, since some fire without loading anything; a time is noted when
      // the number of loads has grown.
      await vi.advanceTimersToNextTimerAsync()
      if (loadURL.mock.calls.length > times.length) times.push((Date.now() - failed) / 1000)
    }
    // Sums of the pauses 2, 5, 10, 30 and 60 seconds, the last one repeating: 2, 2 + 5 = 7, 7 + 10
    // = 17, and so on. A recovery makes a single load, otherwise times such as 2.5 would turn up.
    expect(times).toEqual([2, 7, 17, 47, 107, 167, 227])
    pages['/account'] = 200
    await pass(60_000)
    expect([problem(), view.hidden]).toEqual(['', false])
    const settled = loads.length
    await pass(600_000)
    expect(loads).toHaveLength(settled)
  })

  // Recovery isn't scheduled while a navigation is in flight. The hanging `/account` must not
  // count as one any more once `/dashboard/creators` was selected, or the 2,000 ms would pass
  // without a new try.
  test('is opened again also while an older selection still hangs', async () => {
    const { openRemotePath, pages, page, problem } = open()
    pages['/account'] = 'silent'
    void openRemotePath('/account')
    await pass()
    pages['/dashboard/creators'] = 'refused'
    void openRemotePath('/dashboard/creators')
    await pass(1500)
    expect(problem()).not.toBe('')
    pages['/dashboard/creators'] = 200
    await pass(2000)
    expect([page.remotePageReady, problem()]).toEqual([true, ''])
  })

  // Going Home abandons the selection and cancels the waiting timer, so a whole minute brings no
  // further load.
  test('stays closed once the creator went Home', async () => {
    const { loads, press, problem, told } = await fail()
    press('Return to Home')
    expect([problem(), told.home.mock.calls.length]).toEqual(['', 1])
    const before = loads.length
    await pass(60_000)
    expect(loads).toHaveLength(before)
  })

  test('opens at once when asked', async () => {
    const { pages, press, problem, page } = await fail()
    pages['/account'] = 200
    press('Try again')
    await pass()
    expect([problem(), page.remotePageReady]).toEqual(['', true])
  })

  // The first error leads to a load after 2,000 ms. That page breaks at once, so the next pause is
  // 5,000 ms, split here into 2,000 without a load and 3,000 with one. The error fired in the
  // middle changes nothing, because a timer is already waiting.
  test('keeps its growing pauses when it breaks as soon as it has loaded', async () => {
    const { openRemotePath, fire, loads } = open()
    const broken = { level: 3, message: 'Uncaught TypeError: x', sourceId: '' }
    await openRemotePath('/account')
    for (const [pause, expected] of [
      [2000, 2],
      [2000, 2],
      [3000, 3],
    ] as const) {
      fire('console-message', broken)
      await pass(pause)
      expect(loads).toHaveLength(expected)
    }
    // Exactly the time after which a loaded page counts as proven. The fourth load then resets the
    // count, and the fifth comes after the shortest pause.
    await pass(10_000)
    // That page has lasted, and the next one begins without its past.
    await openRemotePath('/dashboard/creators')
    fire('console-message', broken)
    await pass(2000)
    expect(loads).toHaveLength(5)
  })

  // Advice cancels recovery instead of scheduling it, and going back merely uncovers the page, so
  // what was entered there isn't lost to a reload.
  test('is not loaded anew for a piece of advice', async () => {
    const { openRemotePath, showControlCenterAdvice, loads, press, problem } = open()
    await openRemotePath('/account')
    showControlCenterAdvice('Choose a voice first.')
    await pass(60_000)
    expect(problem()).toBe('Choose a voice first.')
    press('Back to the page')
    expect([problem(), loads.length]).toEqual(['', 1])
  })

  test('waits for the creator when only a sign-in helps', async () => {
    const { openRemotePath, showControlCenterProblem, loads, press, told } = open()
    await openRemotePath('/account')
    showControlCenterProblem('Sign in again.', true)
    await pass(60_000)
    expect(loads).toHaveLength(1)
    press('Sign in again in your browser')
    expect(told.signIn).toHaveBeenCalledOnce()
  })

  // A panel with such a mark is off screen, and the problem is dropped before anything is shown or
  // scheduled.
  test.each([
    ['hidden', ''],
    ['data-task-excluded', 'true'],
  ])('says nothing in a panel that is marked %s', (mark, value) => {
    const { panel, showControlCenterProblem, problem } = open()
    panel.setAttribute(mark, value)
    showControlCenterProblem('Too late.')
    expect(problem()).toBe('')
  })
})

describe('what the page does by itself', () => {
  // Nothing was asked of the navigation here, so a failure goes straight to the panel, 500 ms
  // after the event. Code -3 means that a newer load took over, and it stays silent even then.
  test.each([
    ['aborted by a newer one', -3, ''],
    ['that failed', -2, 'The desktop page did not finish loading. Reload it and try the control again.'],
  ])('a load %s', async (_case, errorCode, sentence) => {
    const { openRemotePath, page, fire, problem } = open()
    await openRemotePath('/account')
    const url = page.address
    fire('did-start-navigation', { url, isMainFrame: true, isInPlace: false })
    fire('did-fail-load', { errorCode, validatedURL: url, isMainFrame: true })
    await pass(499)
    expect(problem()).toBe('')
    await pass(1)
    expect(problem()).toBe(sentence)
  })

  test('a provider’s sign-in page is shown untouched', async () => {
    const { openRemotePath, fire, follow, redirects, problem, told } = open()
    await openRemotePath('/account')
    // Opening `/account` has already called `loaded`; without clearing it, the count of 0 below
    // couldn't hold.
    told.loaded.mockClear()
    redirects['/auth/google/start'] = '/../'
    fire('did-start-navigation', { url: `${origin}/auth/google/start`, isMainFrame: true, isInPlace: false })
    await follow('https://accounts.google.com/signin')
    fire('console-message', { level: 3, message: 'Uncaught ReferenceError: x', sourceId: '' })
    expect([problem(), told.loaded.mock.calls.length]).toEqual(['', 0])
  })

  test('a crash is told', async () => {
    const { openRemotePath, fire, problem } = open()
    await openRemotePath('/account')
    fire('render-process-gone')
    expect(problem()).toMatch(/^The page stopped unexpectedly\./)
  })
})
