/*
 * Drives the mounted window as a creator would, and checks what reaches the page, the bridge and
 * the screen. `mount` builds the window from the app's own markup, puts a fake web view into it
 * and hands back the levers: `open` changes the route, `follow` navigates inside the view, `act`
 * sends an action through the bridge. A test changes `answers` and `redirects` to decide how a
 * page replies or where a path ends, then reads `loads`, `calls`, `problem` or the bridge's mocks.
 * Timers are faked, so whatever waits on one stands still until `pass` moves the clock.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { mountAccount } from '../../account/window/index.ts'
import { type BridgeStatus, quietStatus } from '../../core/status.ts'
import { createShell } from '../../window-shell/window/index.ts'
import type { HostedPageAction } from '../hosted-navigation.ts'
import { mountHostedPages } from './hosted-pages.ts'
import { createFakeWebview } from './web-view/fake-web-view.ts'

const origin = 'https://center.example'
const page = readFileSync(join(import.meta.dirname, '../../../index.html'), 'utf8')
/**
 * The id `one` comes back in the setup guide's answer and in the path of the stream details. The
 * detail is empty so that it adds no sentence of its own to the status lines.
 */
const paired: BridgeStatus = { ...quietStatus(), paired: true, serverOnline: true, creatorId: 'one', detail: '' }
/**
 * Without a number it moves no time, but still runs what is due and lets settled promises go on.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

/** The real window with the hosted pages in it, and a web view whose pages answer as a test says. */
async function mount(first: BridgeStatus = paired) {
  // Replaces the whole body, so each mount starts from fresh elements. Scripts inserted through
  // `innerHTML` don't run, which leaves the mounting to the lines below.
  document.body.innerHTML = /<body>([\s\S]*)<\/body>/.exec(page)![1]!
  const fake = createFakeWebview(origin)
  // The fake takes over the id and the place of the real view before anything is mounted, so a
  // lookup by id finds the fake.
  fake.view.id = 'controlWebview'
  document.getElementById('controlWebview')!.replaceWith(fake.view)
  // By default a page accepts whatever it is told. Tests that need a refusal or a delay replace
  // this answer.
  fake.answers.tellPage = () => true
  // Does nothing until the window registers its listener through `onHostedPageAction`, which then
  // takes this place.
  let act = (_action: HostedPageAction) => {}
  const bridge = {
    status: async () => first,
    refreshHealth: vi.fn(async () => first),
    startChat: vi.fn(async () => first),
    pairComputer: vi.fn(async () => paired),
    setMode: vi.fn(async () => first),
    syncBrowserAccount: vi.fn(async () => paired),
    cancelBrowserAccount: vi.fn(async () => {}),
    signOutDesktop: vi.fn(async () => quietStatus()),
    localControlToken: vi.fn(async () => 'secret'),
    onStatus: () => () => {},
    onHostedPageAction(listener: typeof act) {
      act = listener
      return () => {}
    },
  }
  const shell = createShell({ controlCenterOrigin: origin, overlayOrigin: 'http://127.0.0.1:17843' }, bridge)
  shell.navigation.provide('command', { panel: 'localPanel' })
  shell.navigation.provide('community', { panel: 'localPanel' })
  const hosted = mountHostedPages(shell, bridge, mountAccount(shell, bridge))
  // Started after the pages and the local panels are in place, so that the first status meets a
  // complete window. The `pass` below lets that first status arrive before a test begins.
  shell.start()
  await pass()
  // Gives the argument of each `tellPage` call with this name, in order: telling
  // `showAccountSection` first `security`, then `devices` yields those two words.
  const calls = (name: string) =>
    fake.calls.filter((call) => call.name === 'tellPage' && call.input[0] === name).map(({ input }) => input[1])
  // An empty string means that the notice is hidden, even if an old text still stands in it.
  const problem = () => {
    const shown = document.getElementById('controlCenterProblem')!
    return shown.hidden ? '' : shown.querySelector('p')!.textContent
  }
  const open = async (route: string) => {
    shell.navigation.openSidebarRoute(route)
    await pass()
  }
  return { ...fake, fake, bridge, shell, hosted, calls, problem, open, act: (action: HostedPageAction) => act(action) }
}

const text = (id: string) => document.getElementById(id)!.textContent

beforeEach(() => {
  vi.useFakeTimers()
  // A value kept for the session by one test must not decide the next one.
  sessionStorage.clear()
})
afterEach(() => void vi.useRealTimers())

describe('the sidebar’s hosted pages', () => {
  test('show the section that was asked for last', async () => {
    const { open, calls, loads } = await mount()
    await open('account-security')
    await open('account-devices')
    // Both sections belong to the account page, so the second is told to the page that is already
    // there and costs no second load.
    expect(loads).toEqual(['/account'])
    expect(calls('showAccountSection')).toEqual(['security', 'devices'])
  })

  test('say once that a page came without its application', async () => {
    const { open, answers, problem, hosted } = await mount()
    // A false answer to `tellPage` stands for a page that loaded but whose application didn't take
    // the call.
    answers.tellPage = () => false
    await open('account-profile')
    expect(problem()).toMatch(/^Account & Settings did not finish initializing\./)
    expect(hosted.page.remotePageReady).toBe(false)
  })

  test('say nothing about a section that the creator has left', async () => {
    const { open, answers, problem, hosted } = await mount()
    let answer = (_offered: boolean) => {}
    // Holds the answer back, so that the creator can be gone before it arrives.
    answers.tellPage = () => new Promise((resolve) => (answer = resolve))
    await open('account-profile')
    await open('command')
    // The refusal arrives with another route open. It must neither raise a notice nor mark the
    // page as not ready.
    answer(false)
    await pass()
    expect([problem(), hosted.page.remotePageReady]).toEqual(['', true])
  })

  test('leave the part alone that was chosen before the last one was there', async () => {
    const { open, answers, fake } = await mount()
    // Keeps the first part waiting while the second is chosen. From then on new calls are answered
    // at once, and only the old one is still open.
    const first = Promise.withResolvers<boolean>()
    answers.tellPage = () => first.promise
    await open('private-tests')
    answers.tellPage = () => true
    await open('advanced-discord')
    first.resolve(true)
    await pass()
    // The late answer belongs to a part that is no longer wanted, so it must not move the focus.
    expect(fake.calls.filter(({ name }) => name === 'focusHostedTask')).toEqual([])
  })

  test('ask for one sign-in when the view is signed out, and keep the computer', async () => {
    const { open, redirects, problem, bridge } = await mount()
    // Sends the account page to the sign-in, as for a view whose session has ended while the
    // computer is still paired.
    redirects['/account'] = '/signin'
    await open('account-profile')
    expect(problem()).toMatch(/Your computer remains connected and your saved settings are unchanged\.$/)
    // Lifted before the retry, so that the account page can open once the sign-in is done.
    delete redirects['/account']
    document.querySelector<HTMLElement>('[data-recovery="retry"]')!.click()
    await pass()
    expect(bridge.syncBrowserAccount).toHaveBeenCalledOnce()
    expect(problem()).toBe('')
  })
})

describe('a page that is lent to the project editor', () => {
  async function lend() {
    const mounted = await mount()
    const { shell, hosted, answers } = mounted
    const container = document.createElement('div')
    shell.frame.panel('overlayStudioPanel').append(container)
    shell.navigation.provide('overlay-editor', { panel: 'overlayStudioPanel' })
    shell.navigation.openSidebarRoute('overlay-editor')
    const told: string[] = []
    // Notes each state with the focus added, which tells two requests apart: `ready` comes from
    // the plain one, `readybonus` from the one for the bonus.
    const show = (focus: '' | 'bonus') =>
      hosted.showEditorTask({
        container,
        title: 'Community points',
        task: 'community-points',
        focus,
        tell: (state) => told.push(`${state}${focus}`),
      })
    // Anything but true counts as a page of somebody else, so the plain case has to answer exactly
    // this.
    answers.showProjectTask = () => true
    const panel = document.getElementById('controlPanel')!
    return { ...mounted, container, told, show, panel }
  }

  test('shows the last task that was asked for, also after a hiccup', async () => {
    const { told, show, answers, panel, container } = await lend()
    // The first attempt fails and the next succeeds. The retry waits 500 ms, well within the 2000
    // ms that pass below.
    answers.showProjectTask = vi.fn().mockRejectedValueOnce(new Error('gone')).mockResolvedValue(true)
    // Both are asked for without a pause. The second raises the revision while the first is still
    // waiting, so the first ends without reporting `ready`.
    void show('')
    void show('bonus')
    await pass(2000)
    expect(told.at(-1)).toBe('readybonus')
    // Compares whole entries, so `readybonus` doesn't count as `ready`.
    expect(told).not.toContain('ready')
    expect([panel.parentNode, panel.inert]).toEqual([container, false])
  })

  test('asks for a sign-in where the control center does, and shows the task afterwards', async () => {
    const { told, show, redirects, hosted, follow } = await lend()
    redirects['/dashboard/creators'] = '/signin'
    await follow(`${origin}/signin`)
    // The clock runs while the task is pending. Awaiting the task by itself would hang if it
    // waited on a faked timer.
    await Promise.all([show(''), pass(2000)])
    // A sign-in page is an answer and not a failed load, so it is reported without going through
    // the retry delays.
    expect(told).toEqual(['loading', 'signed-out'])
    delete redirects['/dashboard/creators']
    hosted.signInAgain()
    await pass(2000)
    expect(told.at(-1)).toBe('ready')
  })

  test('can’t be used when it belongs to somebody else', async () => {
    const { told, show, answers, panel } = await lend()
    answers.showProjectTask = vi.fn(() => false)
    // The retry delays add up to 500 + 1500 = 2000 ms, so after 5000 ms another attempt would have
    // shown itself.
    await Promise.all([show(''), pass(5000)])
    expect([told, panel.inert]).toEqual([['loading', 'failed'], true])
    // The answer false is judged after the retries, not inside them. Asking again would not change
    // whose page it is, and the panel stays inert.
    expect(answers.showProjectTask).toHaveBeenCalledOnce()
  })

  test('comes back for its own pages, unless that would lose something', async () => {
    const { show, answers, panel, container, open, shell, hosted, loads } = await lend()
    const reached = vi.fn()
    hosted.provideHostedPage('stream-details', { path: () => '/workspace/stream-details?creatorId=one', reached })
    await Promise.all([show(''), pass(2000)])
    answers.objectsToLeaving = () => true
    // Once the page has been left it objects no more, so the move that follows isn't held up by
    // the same question.
    answers.leave = () => Object.assign(answers, { objectsToLeaving: () => false })
    // Asks for the other page, checks that the question names the lent task, and presses the
    // button with the given word.
    const answer = async (word: string) => {
      await open('stream-details')
      // The page that would lose something isn't the one on screen.
      expect(document.querySelector('#desktopConfirmation')!.textContent).toContain('Leave “Community points”')
      const buttons = [...document.querySelectorAll<HTMLElement>('#desktopConfirmation button')]
      buttons.find(({ textContent }) => textContent === word)!.click()
      await pass(2000)
    }
    await answer('Cancel')
    // After Cancel neither the route nor the place of the panel may have changed.
    expect([shell.navigation.route, panel.parentNode]).toEqual(['overlay-editor', container])
    await answer('Continue')
    // Coming home hides the panel. That it is visible here shows that the newly opened page
    // brought it back into view.
    expect([shell.navigation.route, panel.parentNode === container, panel.hidden]).toEqual([
      'stream-details',
      false,
      false,
    ])
    expect([loads.at(-1), reached.mock.calls.length]).toEqual(['/workspace/stream-details?creatorId=one', 1])
  })
})

test('a context bar is there once a feature filled it, on its own page', async () => {
  const { open, hosted } = await mount()
  const shown = vi.fn()
  hosted.provideContextBar('creatorAppearanceBar', { controls: document.createElement('button'), shown })
  const visible = () => !document.getElementById('creatorAppearanceBar')!.hidden
  await open('account-security')
  // Security is a section of the same account page, so it isn't enough for the bar that the page
  // is open: the section has to be the right one.
  expect([visible(), shown.mock.calls.length]).toEqual([false, 0])
  await open('account-profile')
  expect([visible(), shown.mock.calls.length]).toEqual([true, 1])
})

describe('the control token', () => {
  test('is given to the dashboard and to no other page', async () => {
    const { open, calls, follow } = await mount()
    expect(calls('setLocalControl')).toEqual([{ origin: 'http://127.0.0.1:17843', token: 'secret' }])
    await open('account-profile')
    // Has the dashboard's path on a foreign host, so a check of the path alone would give the
    // token away. Whether the navigation itself fails doesn't matter here, hence the ignored
    // rejection.
    await follow('https://id.twitch.tv/dashboard/creators').catch(() => {})
    // Still the one call from the start: neither the account page nor the foreign host added
    // another.
    expect(calls('setLocalControl')).toHaveLength(1)
  })
})

describe('signing this computer out', () => {
  const request = `${origin}/signin?desktopLogout=1`

  test('is done when the creator asks on the account page', async () => {
    const { open, follow, bridge } = await mount()
    await open('account-security')
    await follow(request)
    await pass()
    expect(bridge.signOutDesktop).toHaveBeenCalledOnce()
  })

  test('is done also when the account page was still loading its last pictures', async () => {
    const { fire, follow, bridge } = await mount()
    const url = `${origin}/account`
    // Only the start of the navigation and its arrival are reported, and no end of loading. The
    // request that follows has to count the account page as its origin already.
    fire('did-start-navigation', { url, isMainFrame: true, isInPlace: false })
    fire('did-frame-navigate', { url, isMainFrame: true, httpResponseCode: 200 })
    await follow(request)
    await pass()
    expect(bridge.signOutDesktop).toHaveBeenCalledOnce()
  })

  // Each case breaks one condition and keeps the others: the page where it began, the value in the
  // query, or the site of the address.
  test.each([
    ['another page', '/dashboard/creators', request],
    ['another link', '/account', `${origin}/signin?desktopLogout=0`],
    ['another site', '/account', 'https://elsewhere.example/signin?desktopLogout=1'],
  ])('is not done for %s', async (_case, from, to) => {
    const { hosted, follow, bridge } = await mount()
    await hosted.openRemotePath(from)
    await follow(to)
    await pass()
    expect(bridge.signOutDesktop).not.toHaveBeenCalled()
  })
})

describe('the account button', () => {
  const press = async () => {
    document.getElementById('syncAccountButton')!.click()
    await pass()
  }

  test('connects the computer and opens the pages anew', async () => {
    const { bridge, loads } = await mount(quietStatus())
    expect(text('syncAccountButton')).toBe('Sign In and Connect This Computer')
    // Paired, but with the service offline, so the name is known while the profile isn't. That is
    // why the line speaks of waiting.
    bridge.syncBrowserAccount.mockResolvedValueOnce({ ...paired, accountDisplayName: 'Ada', serverOnline: false })
    await press()
    expect(text('connectionActionStatus')).toBe(
      'This computer is connected as Ada. Waiting for the service to load your profile.',
    )
    expect(text('syncAccountButton')).toBe('Change QIV Account')
    expect([text('sidebarAccountName'), document.getElementById('accountCard')!.hidden]).toEqual(['Ada', true])
    expect(loads).toEqual(['/dashboard/creators'])
  })

  test('says once on its page whose the computer is now', async () => {
    const { bridge } = await mount(quietStatus())
    // The same sentence arrives as the status detail, which the connection page shows already. The
    // action line must then stay empty.
    const detail = 'This computer is connected as Ada.'
    bridge.syncBrowserAccount.mockResolvedValueOnce({ ...paired, accountDisplayName: 'Ada', detail })
    await press()
    expect(text('connectionCenterAccountStatus')).toContain(detail)
    expect(text('connectionActionStatus')).toBe('')
  })

  test('opens a page once more that was on its way before the approval', async () => {
    const { bridge, shell, redirects, loads, hosted } = await mount(quietStatus())
    // Leaves the approval open, so that the test can place it between the start of a page and its
    // end.
    const approval = Promise.withResolvers<BridgeStatus>()
    bridge.syncBrowserAccount.mockReturnValueOnce(approval.promise)
    await press()
    redirects['/account'] = '/signin'
    shell.navigation.openSidebarRoute('account-profile')
    // Lets promises go on without moving the clock, and stops as soon as the load has begun. At
    // that point the redirect to the sign-in has had its effect.
    while (loads.length === 0) await Promise.resolve()
    delete redirects['/account']
    approval.resolve(paired)
    await pass()
    // The first load ended at the sign-in because it began unapproved. The approval therefore has
    // to cause a second load of the same page.
    expect([loads, hosted.page.remotePath]).toEqual([['/account', '/account'], '/account'])
  })

  test('a second press opens the page again, and the creator can cancel until it is over', async () => {
    const { bridge, act, shell } = await mount(quietStatus())
    let fail = (_error: Error) => {}
    // Keeps the first attempt open until the test calls `fail`. Nothing is awaited between the
    // second press and that call, so the attempt is under way throughout.
    bridge.syncBrowserAccount.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)))
    await press()
    act({ kind: 'connect-account' })
    expect(bridge.syncBrowserAccount).toHaveBeenCalledTimes(2)
    const cancel = document.getElementById('cancelAccountButton')!
    cancel.click()
    expect(bridge.cancelBrowserAccount).toHaveBeenCalledOnce()
    // An unrelated status and two changes of route come in between. Neither may replace the line
    // that tells the creator what is being waited for.
    shell.status.applyStatusSnapshot({ ...quietStatus(), serverOnline: true, detail: 'Starting a chat reader…' })
    for (const route of ['account-profile', 'connections']) shell.navigation.openSidebarRoute(route)
    expect(text('connectionActionStatus')).toMatch(/^Opening secure approval\./)
    fail(new Error('The connection was not approved in your browser.'))
    await pass()
    expect(text('connectionActionStatus')).toBe('The connection was not approved in your browser.')
    expect(cancel.hidden).toBe(true)
  })

  test('shows what waits in the browser for as long as it does', async () => {
    const { shell } = await mount()
    const line = () => document.getElementById('connectionActionStatus')!
    shell.status.applyStatusSnapshot({
      ...paired,
      browserTask: 'Complete Kick permissions in your browser, then return.',
    })
    expect(line().textContent).toMatch(/^Complete Kick permissions/)
    // The next status carries no browser task, and that alone has to take the line away.
    shell.status.applyStatusSnapshot(paired)
    expect(line().hidden).toBe(true)
  })
})

describe('the setup guide', () => {
  // Carries the same creator id as the paired status, so the text belongs to the creator on
  // screen.
  const spoken = { creatorId: 'one', text: 'Your alert setup.' }

  test('is read aloud in the creator’s voice', async () => {
    const { hosted, answers, act } = await mount({ ...paired, desktopVoiceName: 'natural:af_heart' })
    const speech = { busy: vi.fn(() => false), read: vi.fn(), stopAll: vi.fn() }
    hosted.provideSpeech(speech)
    await hosted.openRemotePath('/workspace/setup')
    answers.askPage = () => spoken
    act({ kind: 'read' })
    // The page is asked for its text asynchronously, so reading needs this pause. Stopping takes
    // effect within the call.
    await pass()
    act({ kind: 'stop' })
    expect(speech.read).toHaveBeenCalledExactlyOnceWith('Your alert setup.')
    expect(speech.stopAll).toHaveBeenCalledOnce()
  })

  // The first case has no voice but is free to speak; the second has a voice but is busy. So each
  // sentence can come from one reason alone.
  test.each([
    ['without a voice', '', false, /^Choose your Tavrin voice/],
    ['while something is spoken', 'natural:af_heart', true, /^Your Tavrin is already speaking/],
  ])('explains why it is not read %s', async (_case, desktopVoiceName, busy, sentence) => {
    const { hosted, open, act, problem } = await mount({ ...paired, desktopVoiceName })
    hosted.provideSpeech({ busy: () => busy, read: vi.fn(), stopAll: vi.fn() })
    await open('connections')
    act({ kind: 'read' })
    await pass()
    expect(problem()).toMatch(sentence)
  })

  test('says so when it leads to a tool that is not there', async () => {
    const { open, act, problem } = await mount()
    await open('connections')
    // No feature answers for this route. The notice appears within the call, so no `pass` is
    // needed before it is read.
    act({ kind: 'tool', route: 'subathon' })
    expect(problem()).toMatch(/^This version of QIV Tavrin does not have that tool yet/)
  })
})

describe('coming back from the browser', () => {
  test('reads the panes of the open connection page again, once a second at most', async () => {
    const { open, calls, bridge } = await mount()
    await open('connections')
    window.dispatchEvent(new Event('focus'))
    await pass(500)
    // Comes 500 ms after the first focus and so falls within the pause of 1000 ms. It is dropped
    // before the bridge is asked, which leaves one call of each kind.
    window.dispatchEvent(new Event('focus'))
    await pass()
    expect(bridge.refreshHealth).toHaveBeenCalledOnce()
    expect(calls('loadTwitchConnection')).toHaveLength(1)
    expect(calls('loadSocialAnnouncement')).toHaveLength(1)
  })

  test('starts the YouTube reader again when its permission was renewed', async () => {
    const { shell, bridge } = await mount()
    // Two statuses made with this differ in nothing but the expiry, so only the renewed permission
    // can be the reason for the restart.
    const youtube = (authorizationExpiresAt: string): BridgeStatus => ({
      ...paired,
      readerHealth: { youtube: { state: 'reconnecting', detail: 'Reconnect YouTube.', lastMessageAt: '' } },
      platformHealth: { youtube: { authorization: 'ready', authorizationExpiresAt } },
    })
    // Without this wish, and with no platform active, the reader would not count as requested and
    // would stay as it is.
    shell.session.requestStreamAssistant(true)
    // Has to come before the focus: it shows the expired permission that the refreshed status,
    // valid until 2999, is compared with.
    shell.status.applyStatusSnapshot(youtube('2020-01-01T00:00:00.000Z'))
    bridge.refreshHealth.mockResolvedValueOnce(youtube('2999-01-01T00:00:00.000Z'))
    window.dispatchEvent(new Event('focus'))
    await pass()
    expect(bridge.startChat).toHaveBeenCalledExactlyOnceWith('youtube')
  })
})

test('controls that need a creator say so, unless they have words of their own', async () => {
  const { shell } = await mount(quietStatus())
  const group = document.createElement('div')
  // Four controls: one marked itself, two inside a marked paragraph, of which the second has its
  // own title, and one unmarked.
  group.innerHTML =
    '<button data-needs-pairing></button><p data-needs-pairing><input><button title="Mine"></button></p><button></button>'
  document.body.append(group)
  const controls = [...group.querySelectorAll<HTMLElement>('button, input')]
  const words = () => controls.map(({ title }) => title)
  // The group was added after the window had started, so a new status is needed for its controls
  // to be found.
  shell.status.applyStatusSnapshot(quietStatus())
  const reason = text('unpairedControlReason')
  expect(words()).toEqual([reason, reason, 'Mine', ''])
  shell.status.applyStatusSnapshot(paired)
  // Pairing takes back the titles that were lent and the reference to the reason, but leaves
  // `Mine` as it was.
  expect(words()).toEqual(['', '', 'Mine', ''])
  expect(controls.some((control) => control.hasAttribute('aria-describedby'))).toBe(false)
})
