/*
 * Mounts the feature in a fake window and uses it as a creator would, by clicks, focus and changes
 * of creator, then reads the page's text. `mount` supplies a bridge that behaves like a small OBS:
 * it remembers the current scene and reports each switch to the listener. As answers arrive
 * asynchronously, a test has to let them settle before it looks at the page.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../live-screen/window/fake-live-screen.ts'
import type { ClipAnswer, ObsConnection } from '../bridge.ts'
import { mountStreamingSoftware } from './index.ts'

const connected: ObsConnection = { host: 'localhost', port: 4455, passwordSaved: true }
/**
 * Electron wraps an error from the main process in such a prefix. The tests expect the bare
 * sentence on the page, so the prefix has to be taken off on the way.
 */
const refusal = (sentence: string) => new Error(`Error invoking remote method 'obs:test': Error: ${sentence}`)

/**
 * Opens the setup page for a paired creator and waits until the first load is drawn. Without an
 * argument OBS counts as set up.
 */
async function mount(connection: ObsConnection = connected) {
  const { shell, push } = openFakeWindow()
  let currentScene = 'Game'
  let hear = () => {}
  const bridge = {
    obsSettings: vi.fn(async () => connection),
    saveObsSettings: vi.fn(async (_settings: object) => connected),
    testObs: vi.fn(async () => ({ version: '32.0.1' })),
    obsScenes: vi.fn(async () => ({ currentScene, scenes: ['Game', 'Pause'] })),
    setObsScene: vi.fn(async (scene: string) => {
      // The scene has to change before `hear` runs, because the listener reads the scenes again
      // and would otherwise find the old one.
      currentScene = scene
      hear()
      return { message: `OBS switched to ${scene}.` }
    }),
    onObsScene: (listener: () => void) => (hear = listener),
    clipSettings: async () => ({ program: '', hotkey: '' }),
    saveClipSettings: async () => ({ program: '', hotkey: '' }),
    createClip: vi.fn(async (): Promise<ClipAnswer> => ({ results: [], message: '' })),
  }
  mountStreamingSoftware(shell, bridge, { live: fakeLiveScreen(shell) })
  push({ paired: true, creatorId: 'nina' })
  shell.navigation.openSidebarRoute('studio-controls')
  // A timer of 0 ms fires only after the promises that are already resolved have run their
  // handlers.
  const settled = () => wait(0)
  await settled()
  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!
  const press = async (selector: string) => {
    find(selector).click()
    await settled()
  }
  return { bridge, push, find, press, settled }
}

test('switches a scene only once that is confirmed, and shows what OBS then says', async () => {
  const { bridge, find, press } = await mount()
  // The text runs together: each row gives its name, then its button's label.
  expect(find('#obsScenes').textContent).toBe('Game · LIVE SCENECurrentPauseSwitch')
  await press('#obsScenes li:nth-child(2) button')
  // The secondary button of the question declines, so OBS must not have been asked.
  await press('#desktopConfirmation .secondary')
  expect(bridge.setObsScene).not.toHaveBeenCalled()
  await press('#obsScenes li:nth-child(2) button')
  await press('#desktopConfirmation .primary')
  expect(find('#obsScenes').textContent).toBe('GameSwitchPause · LIVE SCENECurrent')
})

test('follows what was done elsewhere, and keeps the scenes when it is closed', async () => {
  const { bridge, find, settled } = await mount()
  // Fails only the next read, so the reload on focus meets a refusal while the two rows from
  // before stay.
  bridge.obsScenes.mockRejectedValueOnce(refusal('Could not connect to OBS.'))
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect([find('#obsStatus').textContent, find('#obsScenes').children.length]).toEqual(['Could not connect to OBS.', 2])
  // As the voice does.
  await bridge.setObsScene('Pause')
  await settled()
  expect(find('#obsScenes').textContent).toBe('GameSwitchPause · LIVE SCENECurrent')
})

test('a clip that was saved anywhere can be opened, with what went wrong elsewhere said beside it', async () => {
  const { bridge, push, find, press, settled } = await mount()
  const failed = { target: 'Lumen', ok: false, message: 'Studio clip command failed.' }
  bridge.createClip.mockResolvedValueOnce({ results: [failed], message: '' })
  await press('#saveClipButton')
  expect(find('#clipStatus').textContent).toBe(
    'No clip command was confirmed successful. Check your destinations before retrying. Needs attention: Lumen: Studio clip command failed.',
  )
  const done = { target: 'Twitch', ok: true, message: 'Clip created.', url: 'https://clips.example/1' }
  // This answer stays in force, so it also serves the click made just before the creator changes.
  bridge.createClip.mockResolvedValue({ results: [done, failed], message: '' })
  await press('#saveClipButton')
  expect(find('#clipStatus').textContent).toBe(
    '✓ Clip created. Needs attention: Lumen: Studio clip command failed. Open the clip',
  )
  expect(find<HTMLAnchorElement>('#clipStatus a').href).toBe('https://clips.example/1')

  // The creator changes before the answer is handled. Nina's result, link included, must not
  // appear for Omar.
  find('#saveClipButton').click()
  push({ creatorId: 'omar' })
  await settled()
  expect(find('#clipStatus').textContent).toBe('')
})

test('the next moment can be saved while Twitch hasn’t answered for the last one', async () => {
  const { bridge, press } = await mount()
  // A promise that never settles keeps the first clip open for the whole test, so a button locked
  // until the answer would swallow the second press.
  bridge.createClip.mockImplementation(() => new Promise(() => {}))
  await press('#saveClipButton')
  await press('#saveClipButton')
  expect(bridge.createClip).toHaveBeenCalledTimes(2)
})

test('a double click saves one clip', async () => {
  const { bridge, find, settled } = await mount()
  // The browser counts quick clicks in `detail`, so the second of a double click carries 2. The
  // first clip has already finished by then, which shows that the count, not a clip in progress,
  // holds the second one back.
  for (const detail of [1, 2]) {
    find('#saveClipButton').dispatchEvent(new MouseEvent('click', { detail }))
    await settled()
  }
  expect(bridge.createClip).toHaveBeenCalledTimes(1)
})

test('a connection that is saved stays so when OBS refuses, and its password leaves the page', async () => {
  // Without a host OBS isn't set up, so opening the page must not ask for scenes.
  const { bridge, find, press } = await mount({ passwordSaved: false })
  expect(bridge.obsScenes).not.toHaveBeenCalled()
  const password = find<HTMLInputElement>('#obsCard [type=password]')
  password.value = 'secret'
  bridge.testObs.mockRejectedValueOnce(refusal('OBS authentication failed. Check the WebSocket password.'))
  await press('#obsCard .primary')
  // The stored connection had neither host nor port; the form sent its usual values.
  expect(bridge.saveObsSettings).toHaveBeenCalledWith({ host: '127.0.0.1', port: 4455, password: 'secret' })
  expect([password.value, password.placeholder]).toEqual(['', 'Password saved securely · leave blank to keep it'])
  expect(find('#obsCard .statusLine').textContent).toContain('OBS authentication failed.')
  // The second press sends an empty password, and the test now succeeds because the refusal was
  // for one call only.
  await press('#obsCard .primary')
  expect(find('#obsCard .statusLine').textContent).toBe('✓ OBS 32.0.1 is connected securely on this computer.')
})
