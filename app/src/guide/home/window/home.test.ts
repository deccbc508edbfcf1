/*
 * Mounts Home in a real shell on the markup of the app's own page and tests what a creator sees
 * and can press. Snapshots are applied by hand after the first one, and the calls that would reach
 * the service are mocks or fixed answers. Each test begins with empty storage, a fresh page and
 * the setup marked as complete for one creator, so the tests of the first setup have to clear that
 * mark.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { mountAccount } from '../../../base/account/window/index.ts'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import { byId } from '../../../base/page-tools/window/index.ts'
import { createShell } from '../../../base/window-shell/window/index.ts'
import { SetupRecord, setupCompleteKey } from '../../first-setup/setup-record.ts'
import { mountHome } from './index.ts'

/**
 * Reading the shipped page keeps the ids that these tests look up in step with the real markup.
 */
const page = readFileSync(join(import.meta.dirname, '../../../index.html'), 'utf8')
const online: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  accountDisplayName: 'Neon Nina',
  connectedPlatforms: ['twitch'],
}

beforeEach(() => {
  localStorage.clear()
  // Without this mark Home would lead with the setup, and its headline would hide the ones tested
  // here.
  localStorage.setItem(setupCompleteKey('nina'), 'yes')
  // Cuts out what stands between the two body tags. The opening tag has to be written without
  // attributes, or indexOf finds nothing and the cut starts in the wrong place.
  document.body.innerHTML = page.slice(page.indexOf('<body>') + '<body>'.length, page.indexOf('</body>'))
})

/**
 * Builds the shell, the account and Home around one first snapshot. The source never pushes
 * anything through onStatus, so later changes come from the test itself. Pairing and changing the
 * role are mocks that answer with the online snapshot until a test makes them fail.
 */
async function home(first: BridgeStatus = quietStatus()) {
  const source = { status: async () => first, refreshHealth: async () => first, onStatus() {} }
  const shell = createShell({ controlCenterOrigin: '', overlayOrigin: '' }, source)
  const bridge = { pairComputer: vi.fn(async () => online), setMode: vi.fn(async () => online) }
  const account = {
    ...bridge,
    syncBrowserAccount: async () => online,
    cancelBrowserAccount: async () => {},
    signOutDesktop: async () => first,
  }
  const setup = new SetupRecord()
  shell.status.draw((status) => void setup.follow(status), 'setup')
  mountHome(shell, mountAccount(shell, account), setup)
  shell.start()
  // The shell takes its first snapshot asynchronously. Going on earlier would test the page before
  // anything is drawn on it.
  await vi.waitFor(() => expect(shell.status.current).toBe(first))
  return { shell, bridge }
}

/**
 * Needs the exact label. A missing button is passed over in silence, so the failure shows in the
 * expectation that follows.
 */
const pressed = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click()

/**
 * Sends the form's own event instead of pressing its button, then gives the promises behind the
 * pairing a turn to settle before the test looks at the page.
 */
async function submit(code: string) {
  byId<HTMLInputElement>('code').value = code
  byId('pairingForm').dispatchEvent(new Event('submit', { cancelable: true }))
  await wait(0)
}

test('a snapshot that says nothing new changes nothing on the page', async () => {
  const { shell } = await home(online)
  const changes = new MutationObserver(() => {})
  changes.observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
  // The clone has equal contents but is another object, so the page has to compare values and not
  // references to stay still.
  shell.status.applyStatusSnapshot(structuredClone(online))
  expect(changes.takeRecords()).toEqual([])
  shell.status.applyStatusSnapshot({ ...online, serverOnline: false })
  // Proves that the observer would have noticed a change; without it the empty list above could
  // mean that nothing was watched. takeRecords hands over what is queued at once, so the callback
  // can stay empty.
  expect(changes.takeRecords()).not.toEqual([])
})

test('offers one road at first, and the code for who asks for it', async () => {
  const { bridge } = await home()
  expect(byId('pairingCard').hidden).toBe(true)
  pressed('Use a pairing code')
  expect([byId('pairingCard').hidden, document.activeElement]).toEqual([false, byId('code')])
  // Four digits are refused on the page itself, before the bridge is asked. Eight go through, and
  // the mock's answer is a paired snapshot, which swaps the cards and the headline.
  await submit('1234')
  expect(byId('pairingStatus').textContent).toBe('Enter all eight digits of the pairing code.')
  expect(bridge.pairComputer).not.toHaveBeenCalled()
  await submit('12345678')
  expect(bridge.pairComputer).toHaveBeenCalledWith('12345678', 'My streaming computer')
  expect([byId('pairingCard').hidden, byId('pairedCard').hidden]).toEqual([true, false])
  expect(byId('commandCenterHeadline').textContent).toBe('Ready for your next stream')
})

test('leads a new creator into the setup, and says nothing else', async () => {
  // Removes the mark that beforeEach has set, so this creator counts as new.
  localStorage.clear()
  const { shell } = await home(online)
  const lead = byId('commandSetupLead')
  const buttons = () => [...byId('readiness').querySelectorAll('button')].filter(({ hidden }) => !hidden)
  expect(buttons().map(({ textContent }) => textContent)).toEqual(['Start setup', 'Run pre-stream check'])
  expect(byId('commandSessionStatus').textContent).toBe('Next: Where do you stream?')
  // TikTok, once set up, waits for the first stream.
  shell.status.applyStatusSnapshot({ ...online, activePlatforms: ['tiktok'] })
  // TikTok is active but nobody is live and no assistant was asked for, which counts as waiting,
  // so the setup keeps the lead.
  expect(lead.hidden).toBe(false)
  shell.status.applyStatusSnapshot(online)
  // Asking for the assistant ends that waiting although no platform is live, and the setup gives
  // way to the usual headline.
  shell.session.requestStreamAssistant(true)
  expect([lead.hidden, byId('commandCenterHeadline').textContent]).toEqual([true, 'Ready for your next stream'])
})

test('whoever streams on TikTok alone is ready between two streams', async () => {
  await home({ ...online, connectedPlatforms: [], directTikTok: { ...online.directTikTok, handle: 'nina.live' } })
  // The headline and the copy are neighbouring elements, and textContent joins them without a
  // space.
  expect(byId('readiness').textContent).toContain('Ready for your next streamTikTok is connected.')
  expect(byId('tiktokStatus').textContent).toBe('Set up')
})

test('whoever streams from the app itself isn’t told that platforms see no stream', async () => {
  const { shell } = await home(online)
  const live = byId('creatorLiveStatus')
  expect(live.hidden).toBe(false)
  // Broadcasting hides the line while it could only say that no stream is seen. Once a platform
  // does see one, it comes back even though the app still broadcasts.
  shell.session.setBroadcasting(true)
  expect(live.hidden).toBe(true)
  shell.status.applyStatusSnapshot({ ...online, livePlatforms: ['twitch'] })
  expect(live.hidden).toBe(false)
})

test('takes a code as pages show it', async () => {
  await home()
  const code = byId<HTMLInputElement>('code')
  const clipboardData = new DataTransfer()
  // The blanks before, between and after the digits all have to go. The page can do that only by
  // stopping the browser's own paste, which is why defaultPrevented is checked too.
  clipboardData.setData('text', ' 1234 5678 ')
  const paste = new ClipboardEvent('paste', { clipboardData, cancelable: true })
  code.dispatchEvent(paste)
  expect([paste.defaultPrevented, code.value, byId('pair').className]).toEqual([true, '12345678', 'primary'])
})

test('a refused code keeps the card and says why', async () => {
  const { bridge } = await home()
  // Electron puts such a prefix before an error that crosses from the main process. The creator is
  // to read only the sentence at its end.
  const refusal =
    "Error invoking remote method 'tavrin:pair-computer': Error: That pairing code is wrong or has expired."
  bridge.pairComputer.mockRejectedValue(new Error(refusal))
  pressed('Use a pairing code')
  await submit('12345678')
  expect(byId('pairingStatus').textContent).toBe('That pairing code is wrong or has expired.')
  // The button has to be usable again, so that another code can be tried at once.
  expect([byId('pairingCard').hidden, byId<HTMLButtonElement>('pair').disabled]).toEqual([false, false])
})

test('leads to the tools that are there', async () => {
  const { shell } = await home()
  // The chat section leads to this route. The other shortcuts stay away because no page has been
  // provided for theirs. The route is offered before the snapshot is applied, as shortcuts are
  // filtered when Home draws.
  shell.navigation.provide('community', { panel: 'localPanel' })
  shell.status.applyStatusSnapshot(online)
  const shortcuts = [...byId('commandHeroActions').querySelectorAll('button')]
  expect(shortcuts.map(({ textContent }) => textContent)).toEqual(['Open chat'])
  shortcuts[0]?.click()
  expect(shell.navigation.route).toBe('community')
})

test('a role that could not be changed shows the one in force', async () => {
  const { bridge } = await home(online)
  bridge.setMode.mockRejectedValue(new Error('Choose a valid operating mode.'))
  const mode = byId<HTMLSelectElement>('mode')
  // Sets the list as a creator's choice would, so it shows the new role before the answer comes.
  // After the refusal it has to go back to the role of the snapshot.
  mode.value = 'bridge'
  mode.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(byId('roleStatus').hidden).toBe(false))
  expect([byId('roleStatus').textContent, mode.value]).toEqual(['Choose a valid operating mode.', 'tavrin'])
})
