/*
 * Drives the whole Connection Center in a page, with a fake window, a fake bridge and a hosted
 * page that only records scripts. mount builds these and returns push, which feeds a status to
 * everything mounted. The tests then press buttons by their visible label and read the cards'
 * text, so they depend on wording and page order rather than on internals. Most bridge answers
 * come through push as well, so a request changes the status just as news from outside would.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionCheck } from '../../../base/account/bridge.ts'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { mountLiveAttention } from '../../../evening/live-attention/window/index.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { mountStreamSession } from '../../../evening/stream-session/window/index.ts'
import { SetupRecord } from '../../first-setup/setup-record.ts'
import { mountConnections } from './index.ts'

const online: Partial<BridgeStatus> = {
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  connectedPlatforms: ['twitch', 'kick'],
  platformHealth: { twitch: { chat: 'ready' }, kick: { chat: 'ready' } },
}
/**
 * Holds nothing but the health, because mount has already pushed online and the tests lay this
 * over it.
 */
const revoked: Partial<BridgeStatus> = {
  platformHealth: { twitch: { chat: 'ready' }, kick: { chat: 'reconnect_needed', authorization: 'reconnect_needed' } },
}

/** The Connection Center with a control center's page that is there and does nothing. */
function mount() {
  // push takes only the fields that change and returns the resulting status, which is why the
  // bridge below can use it as its answer.
  const { shell, push } = openFakeWindow()
  // Keeps the code of each script sent to the hosted page; the tests look in it for the control
  // that should get the focus.
  const run = vi.fn(async (_code: string) => undefined)
  // A real EventTarget, so that a test can dispatch did-finish-load and wake the listener that
  // ConnectionControls adds.
  const view = Object.assign(new EventTarget(), { focus() {}, executeJavaScript: run })
  // Its fields can be changed by a test: moving remotePath away from the dashboard makes the page
  // count as not ready.
  const hostedPage = { view, remotePageReady: true, remotePath: '/dashboard/creators' }
  const hosted = {
    page: hostedPage,
    routeOpened: async () => {},
    applyRemoteArea: async () => {},
    focusProblem() {},
  } as unknown as HostedPages
  const bridge = {
    status: vi.fn(async () => push()),
    refreshHealth: vi.fn(async () => push()),
    startChat: vi.fn(async (platform: PlatformId) => push({ activePlatforms: [platform] })),
    stopChat: vi.fn(async () => push({ activePlatforms: [] })),
    runDiagnostics: vi.fn(
      async (): Promise<ConnectionCheck> => ({
        checkedAt: '',
        status: push(),
        remote: { error: 'Come back at nine.' },
      }),
    ),
    saveDiagnostics: vi.fn(async () => true),
    copyDiagnostics: vi.fn(async (_report: string): Promise<true> => true),
    reportAssistantActivity() {},
    changeStreamSession: async () => [],
  }
  const live = fakeLiveScreen(shell)
  const attention = mountLiveAttention(shell, live, memoryStorage())
  const stream = mountStreamSession(shell, bridge, { complete: true, deferred: false })
  // Comes after attention and stream, since both are handed to it.
  const connections = mountConnections(shell, bridge, { setup: new SetupRecord(), hosted, live, attention, stream })
  for (const route of ['command', 'connections']) shell.navigation.provide(route, { panel: 'controlPanel' })
  shell.navigation.openSidebarRoute('connections')
  // The status arrives once the page is open and the cards are mounted, so every test begins with
  // Twitch and Kick connected and healthy.
  push(online)
  return { shell, push, bridge, live, connections, attention, stream, run, hostedPage }
}

const card = () => document.getElementById('platformsCard')!
const summary = () => document.getElementById('diagnosticsSummary')!.textContent
/**
 * Leaves out buttons inside anything hidden, so the tests see only what a creator could press.
 */
const buttons = () => [...document.querySelectorAll('button')].filter((button) => !button.closest('[hidden]'))
/**
 * Also asserts that the button is there: without a visible one of that exact label, the click
 * throws and the test fails. With several, the first in page order is pressed.
 */
async function press(label: string) {
  buttons()
    .find(({ textContent }) => textContent === label)!
    .click()
  // Lets the promises that the click started run on before the test looks at the page.
  await wait(0)
}

// A record kept in the page's storage by one test would otherwise reach the next.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})

test('a sign-in on the way to a platform’s control isn’t the end of it', async () => {
  const { push, run, hostedPage } = mount()
  push(revoked)
  // On the sign-in page the control can't be focused, so open ends with Kick still remembered as
  // its aim.
  hostedPage.remotePath = '/signin'
  await press('Reconnect Kick')
  expect(run).not.toHaveBeenCalled()
  hostedPage.remotePath = '/dashboard/creators'
  // Stands for the page loading after the sign-in. The listener finds the remembered aim and a
  // ready page, and opens Kick's control without another press.
  hostedPage.view.dispatchEvent(new Event('did-finish-load'))
  await wait(0)
  expect(run.mock.lastCall?.[0]).toContain('#refreshKick')
})

test('lost access is the one thing to press, and leads to the platform’s own control', async () => {
  const { push, run } = mount()
  // With both platforms healthy nothing is emphasized, so the single primary button further on
  // comes from the lost access.
  expect(card().querySelector('.primary')).toBeNull()
  push(revoked)
  // Comparing the whole list proves there is exactly one, and that healthy Twitch gets none.
  expect([...card().querySelectorAll('.primary')].map(({ textContent }) => textContent)).toEqual(['Reconnect Kick'])
  await press('Reconnect Kick')
  expect(run.mock.lastCall?.[0]).toContain('#refreshKick')
})

test('leads to a platform’s own control from the window beside the game, too', async () => {
  const { shell, live, connections, run } = mount()
  shell.navigation.openSidebarRoute('live')
  await press('Live Mode')
  // Makes sure the test really starts in the small window; otherwise the check for undefined at
  // the end would prove nothing.
  expect(live.view).toBe('compact')
  connections.openConnectionControl('kick')
  await wait(0)
  // An undefined view is the full app, which must be back before the hosted page can be led to a
  // control.
  expect([live.view, shell.navigation.route]).toEqual([undefined, 'connections'])
  expect(run.mock.lastCall?.[0]).toContain('#refreshKick')
})

test('what is told of one chat isn’t mended by a sign-in to another platform', () => {
  const { shell, push, connections } = mount()
  connections.provideTikTok({ open() {}, mend: () => ({ action: 'Sign in to TikTok', mend() {} }) })
  const asks = () => buttons().some(({ textContent }) => textContent === 'Sign in to TikTok')
  const held = { state: 'unavailable', detail: 'Sign in to TikTok.', lastMessageAt: '' } as const
  // TikTok is the only chat wanted here, so its sign-in does mend what is told.
  push({ wantedPlatforms: ['tiktok'], activePlatforms: ['tiktok'], readerHealth: { tiktok: held } })
  shell.navigation.openSidebarRoute('command')
  expect(asks()).toBe(true)
  const off = { state: 'off', detail: 'It rests.', lastMessageAt: '' } as const
  // Now Kick is off as well. TikTok's sign-in wouldn't bring Kick back, so the button must go
  // although TikTok itself is held as before.
  push({ wantedPlatforms: ['kick', 'tiktok'], readerHealth: { kick: off, tiktok: held } })
  expect(asks()).toBe(false)
})

test('offers to connect what isn’t connected, and TikTok only where it can be read', () => {
  const { push } = mount()
  // Takes the name from labels of exactly two words, so “Reconnect Kick” isn't counted as an
  // offer.
  const offered = () => buttons().flatMap(({ textContent }) => /^Connect (\w+)$/.exec(textContent)?.[1] ?? [])
  expect(offered()).toEqual(['YouTube', 'Rumble'])
  // That directTikTok is present is enough for the offer, even with connected false. TikTok then
  // takes its place between YouTube and Rumble.
  push({ directTikTok: { connected: false, state: 'off', handle: '' } })
  expect(offered()).toEqual(['YouTube', 'TikTok', 'Rumble'])
})

test('a reader starts and stops from its row, and says why when it can’t', async () => {
  const { bridge } = mount()
  // Both Twitch and Kick can be started; the press takes the first row, which is Twitch.
  await press('Start reading')
  expect(bridge.startChat).toHaveBeenCalledWith('twitch')
  // Fails once only, so the next press of the same button reaches the working fake and stops the
  // reader.
  bridge.stopChat.mockRejectedValueOnce(new TypeError('fetch failed'))
  await press('Stop reading')
  expect(document.getElementById('platformsStatus')!.textContent).toBe('Chat reader failed.')
  await press('Stop reading')
  expect(buttons().filter(({ textContent }) => textContent === 'Stop reading')).toEqual([])
})

test('the inbox hears of trouble during a session, but not of readers that are just being started', async () => {
  const { push, bridge, attention, stream } = mount()
  // Starts below any possible count. Ending at 0 therefore proves two things: startChat was
  // called, and the inbox was empty at each call.
  let seen = -1
  bridge.startChat.mockImplementation(async (platform) => {
    seen = Math.max(seen, attention.liveAttentionItems.length)
    const health = { state: 'waiting', detail: '', lastMessageAt: '' } as const
    // An empty push changes nothing and serves to read the current status, so that earlier readers
    // are kept when the next is added.
    const { activePlatforms, readerHealth } = push()
    return push({
      activePlatforms: [...activePlatforms, platform],
      readerHealth: { ...readerHealth, [platform]: health },
    })
  })
  stream.followBroadcast('nina', true, async () => true)
  // Waits for both: a reader was started, and the session has finished starting.
  await vi.waitFor(() => expect([seen, stream.starting]).toEqual([0, false]))
  expect([seen, attention.liveAttentionItems]).toEqual([0, []])
  // The counterpart: the inbox isn't simply silent, as a real outage during the session does reach
  // it.
  push({ serverOnline: false })
  expect(attention.liveAttentionItems).toMatchObject([{ title: 'QIV service connection interrupted' }])
})

test('the check says what it found and prepares the report, for the creator who asked', async () => {
  const { bridge, push } = mount()
  await press('Check connections')
  expect(summary()).toBe('Not everything is ready yet.')
  expect(document.getElementById('diagnosticsCard')!.textContent).toContain('Come back at nine.')
  await press('Copy safe support report')
  // The s flag lets the dot cross line breaks, so service=waiting may stand on any later line of
  // the report.
  expect(bridge.copyDiagnostics.mock.lastCall?.[0]).toMatch(/^QIV connection snapshot\n.*service=waiting/s)
  const copied = () => buttons().some(({ textContent }) => textContent === 'Copied safely')
  expect(copied()).toBe(true)
  // Another creator must see neither the first one's findings nor the mark that a report was
  // copied.
  push({ creatorId: 'ben' })
  expect([copied(), summary()]).toEqual([false, ''])
})

test('what was mended since the check asks for nobody any more', async () => {
  const { push } = mount()
  push(revoked)
  await press('Check connections')
  const found = () => document.getElementById('diagnosticsCard')!.textContent
  expect([summary(), found()]).toEqual(['One thing needs you.', expect.stringContaining('Kick: Needs attention.')])
  // No second check is run: the new status alone has to update both the row and the headline.
  push(online)
  expect([summary(), found()]).toEqual(['Not everything is ready yet.', expect.not.stringContaining('Needs attention')])
})

test('what the service refused before an outage is no finding after it', async () => {
  const { push } = mount()
  await press('Check connections')
  const found = () => document.getElementById('diagnosticsCard')!.textContent
  expect(found()).toContain('Come back at nine.')
  // The outage drops the refusal that the check brought back, so the return to online must show
  // the service as answering.
  push({ ...online, serverOnline: false })
  push(online)
  expect(found()).toContain('It answers this computer.')
})

test('an overlay that the streaming software shows is in order, whatever the service knows of it', async () => {
  const { push } = mount()
  const found = () => document.getElementById('diagnosticsCard')!.textContent
  await press('Check connections')
  expect(found()).toContain('doesn’t show it')
  push({ openOutputs: [{ kind: 'foreground', project: 'p1', format: 'landscape' }] })
  // Runs the check anew with the overlay open; the fake answers with the status as last pushed.
  await press('Check connections')
  expect(found()).toContain('Your streaming software shows it.')
})

test.each([
  ['Check connections', 'runDiagnostics', 'The connection check could not be completed. Try again in a moment.'],
  ['Save support report', 'saveDiagnostics', 'Could not save the report. Try another location or copy it instead.'],
] as const)('%s: a failure is told, and the button works again', async (label, request, sentence) => {
  const { bridge } = mount()
  // The raw ENOENT text must not reach the page; the expected sentence is the card's own.
  bridge[request].mockRejectedValue(new Error('ENOENT: no such file or directory'))
  await press(label)
  expect(summary()).toBe(sentence)
  expect(buttons().find(({ textContent }) => textContent === label)?.disabled).toBe(false)
})

test('a cancelled save and a failed copy are no success', async () => {
  const { bridge } = mount()
  // A false answer means the creator closed the dialog, which is told apart from a rejected save.
  bridge.saveDiagnostics.mockResolvedValue(false)
  await press('Save support report')
  expect(summary()).toBe('Save cancelled. Your report is still available to copy.')
  bridge.copyDiagnostics.mockRejectedValue(new Error('Nothing was copied.'))
  await press('Copy connection diagnostics')
  // After the failure the label itself offers the retry, and pressing it must ask the bridge a
  // second time.
  await press('Could not copy — try again')
  expect(bridge.copyDiagnostics).toHaveBeenCalledTimes(2)
})

test('the microphone is tested once it can listen', async () => {
  const { connections } = mount()
  // The markup in the answer shows that speech is put on the page as text: the summary must hold
  // the tags as plain characters.
  const listen = vi.fn(async () => 'Hello <b>Tavrin</b>')
  connections.provideMicrophone(listen)
  await press('Check connections')
  await press('Test microphone')
  expect(summary()).toBe('✓ Microphone heard: “Hello <b>Tavrin</b>”')
  // Testing the microphone redraws the findings, and what the service said in the check must
  // survive that.
  expect(document.getElementById('diagnosticsCard')!.textContent).toContain('Come back at nine.')
  listen.mockRejectedValue(new Error('No microphone was found.'))
  await press('Test microphone')
  expect(summary()).toBe('No microphone was found.')
})

test('a snapshot that says nothing new changes nothing on the page', () => {
  const { push } = mount()
  push(revoked)
  const changes = new MutationObserver(() => {})
  changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
  // Equal in content but a new object, so a comparison by identity would redraw and be caught.
  push(structuredClone(revoked))
  // takeRecords hands over the changes noted so far at once, without waiting for the observer's
  // callback.
  expect(changes.takeRecords()).toEqual([])
  push(quietStatus())
  expect(card().hidden).toBe(true)
})
