/*
 * Drives the Live screen through a fake window and real button clicks, and reads the outcome from
 * the document. One chat feed has its home on the community page and is lent to the Live screen,
 * so its nearest ancestor with an id tells who holds it at the moment. The tests move it between
 * the full page, the compact panel beside the game and its home, also when resizing fails or
 * another page opens midway. The last two cover what belongs to one creator: the saved layout and
 * the answer to a speech button.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from './fake-live-screen.ts'

// Session storage outlives a single test in the same environment, so it is emptied before each
// one.
beforeEach(() => sessionStorage.clear())

/**
 * A press starts async work that the click doesn't wait for; one timer turn lets promises that are
 * already resolved run their callbacks before anything is expected.
 */
const settled = () => wait(0)

/** A window with a chat page, whose feed the Live screen borrows. */
function openLive() {
  const { shell, push } = openFakeWindow()
  const compactMode = vi.fn(async (_on: boolean) => {})
  // `read` answers undefined, so no creator starts with a saved layout, and `write` reports
  // success unless a test overrides it for one call.
  const storage = { read: vi.fn<(key: string) => unknown>(), write: vi.fn(() => true) }
  const live = fakeLiveScreen(shell, { bridge: { compactMode }, storage })
  for (const route of ['command', 'community', 'connections']) shell.navigation.provide(route, { panel: 'localPanel' })
  const feed = document.createElement('section')
  feed.id = 'feed'
  // The feed gets its home before the Live screen borrows it, so there is a place to give it back
  // to.
  shell.frame.place(feed, { panel: 'localPanel', routes: ['community'] })
  live.borrow('chat', feed)
  push({ paired: true, creatorId: 'ada' })
  const open = shell.navigation.openSidebarRoute
  // The search starts at the parent because the feed has an id of its own. The second word is the
  // feed's `data-task-excluded` value: 'localPanel false' means at home and part of the open page,
  // 'localPanel true' at home but left out of it. Without that attribute only the id remains.
  const where = () => `${feed.parentElement?.closest('[id]')?.id} ${feed.dataset.taskExcluded ?? ''}`.trim()
  const press = async (label: string) => {
    const buttons = [...document.querySelectorAll('button')]
    // Buttons that are hidden, or stand inside something hidden, are passed over, so a label is
    // only found where a creator could press it. A label that isn't there makes the test throw
    // here.
    buttons.find((button) => button.textContent === label && !button.closest('[hidden]'))!.click()
    await settled()
  }
  return { shell, push, live, compactMode, storage, open, where, press }
}

test('the chat is on the page that is open, and nowhere twice', async () => {
  const { live, open, where, press } = openLive()
  open('live')
  expect([where(), live.view]).toEqual(['liveConsoleChat', 'page'])
  open('community')
  expect([where(), live.view]).toEqual(['localPanel false', undefined])
  open('live')
  await press('Live Mode')
  expect([where(), live.view]).toEqual(['compactChat', 'compact'])
  await press('Full app ↗')
  expect([where(), live.view]).toEqual(['liveConsoleChat', 'page'])
})

test('a giveaway that viewers have earned is told beside the game as well', async () => {
  const { live, open, press } = openLive()
  const earned = document.createElement('p')
  live.place('earned-giveaways', earned)
  open('live')
  await press('Live Mode')
  expect(earned.closest('#compactLivePanel')).not.toBeNull()
  await press('Full app ↗')
  expect(earned.closest('#liveConsole')).not.toBeNull()
})

test('trouble is told beside the game as well', async () => {
  const { open, press, shell, push } = openLive()
  shell.provideTrouble(() => ({ sentence: 'Twitch chat is not being read.', loses: 'chat' }))
  open('live')
  await press('Live Mode')
  // The same state is pushed once more, now that the trouble is provided and the compact panel is
  // open, before the sentence is looked for.
  push({ paired: true, creatorId: 'ada' })
  expect(document.querySelector('#compactLivePanel #headerTrouble')?.textContent).toBe('Twitch chat is not being read.')
  await press('Full app ↗')
  expect(document.querySelector('#compactLivePanel #headerTrouble')).toBeNull()
})

test('Escape closes the tools beside the game also after a click on their words', async () => {
  const { open, press } = openLive()
  open('live')
  await press('Live Mode')
  await press('Tools')
  const tools = document.getElementById('compactTools')!
  expect(tools.hidden).toBe(false)
  // Takes the focus off the tools, as a click on plain text would. The key then goes to the body,
  // where a listener on the tools themselves would not hear it.
  const { activeElement } = document
  if (activeElement instanceof HTMLElement) activeElement.blur()
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(tools.hidden).toBe(true)
  await press('Full app ↗')
})

test('a window that can’t be resized keeps everything where it is', async () => {
  const { live, compactMode, open, where, press, shell } = openLive()
  open('live')
  // Only the next call is refused; its message has to turn up in `#detail` below.
  compactMode.mockRejectedValueOnce(new Error('Open the Tavrin window first.'))
  await press('Live Mode')
  expect([where(), live.view, document.body.className]).toEqual([
    'liveConsoleChat',
    'page',
    expect.not.stringContaining('compactLive'),
  ])
  expect(document.querySelector('#detail')?.textContent).toBe('Open the Tavrin window first.')
  expect(shell.navigation.route).toBe('live')
})

test('a page that opens beside the game brings the full app back', async () => {
  const { open, press, where, live, compactMode, shell } = openLive()
  open('live')
  await press('Live Mode')
  open('connections')
  // Leaving compact mode goes through the async `compactMode(false)`, so its result is read a turn
  // later.
  await settled()
  // The feed's home serves only the community route, so on 'connections' it is back in its panel
  // but excluded.
  expect([shell.navigation.route, where(), live.view]).toEqual(['connections', 'localPanel true', undefined])
  expect(compactMode.mock.calls).toEqual([[true], [false]])
})

test('a page that opens while the full app comes back stays open', async () => {
  const { open, press, shell, live, compactMode } = openLive()
  open('live')
  await press('Live Mode')
  // Makes the way back to the full app last one timer turn, which leaves room for another page to
  // open in between.
  compactMode.mockImplementationOnce(async () => void (await settled()))
  // Not awaited on purpose: `press` clicks before its first `await`, so the next line runs while
  // the window is still changing.
  void press('Full app ↗')
  open('connections')
  await vi.waitFor(() => expect(live.view).not.toBe('compact'))
  // One more turn after compact mode has ended, so that a late jump back to 'live' would show in
  // the route.
  await settled()
  expect(shell.navigation.route).toBe('connections')
})

test('settings that open beside the game are asked for again once the full app is back, where they can be scrolled to', async () => {
  const { open, press, live, shell } = openLive()
  const seen: unknown[] = []
  shell.navigation.provide('overlay-editor', {
    panel: 'localPanel',
    // Counts only openings outside compact mode. The first one, beside the game, leaves `seen`
    // empty, so 'giveaways' can only get there by being asked for a second time.
    opened: (asked) => void (live.view !== 'compact' && seen.push(asked)),
  })
  open('live')
  await press('Live Mode')
  open('giveaways')
  await settled()
  expect(seen).toEqual(['giveaways'])
})

test('each creator has their own layout, and nothing is kept for nobody', () => {
  const { push, storage, open } = openLive()
  open('live')
  const console = document.querySelector<HTMLElement>('#liveConsole')!
  const select = console.querySelector('select')!
  select.value = 'stacked'
  // Setting `value` from a script fires no event, so the change is sent by hand.
  select.dispatchEvent(new Event('change'))
  expect(storage.write).toHaveBeenCalledWith('qiv-live-layout-v1:ada', 'stacked')
  push({ creatorId: 'ben' })
  expect(console.dataset.layout).toBe('balanced')
  // The screen takes on the layout before it tries to save, so a refused write still leaves
  // 'stacked' in force and only changes the sentence.
  storage.write.mockReturnValueOnce(false)
  select.value = 'stacked'
  select.dispatchEvent(new Event('change'))
  expect([console.dataset.layout, console.textContent]).toEqual([
    'stacked',
    expect.stringContaining('Layout changed, but could not be saved on this computer.'),
  ])
  push({ paired: false, creatorId: '' })
  expect(select.disabled).toBe(true)
})

test('what came of a press isn’t told to the next creator', async () => {
  const { live, push, open, press } = openLive()
  // A promise the test finishes itself, so the creator can change while the action is still
  // running.
  const done = Promise.withResolvers<void>()
  live.provideSpeechAction({ label: 'Skip speech', done: 'Skipped.', run: () => done.promise })
  open('live')
  await press('Skip speech')
  const feedback = document.querySelector('#liveConsoleFeedback')!
  expect(feedback.textContent).toBe('Updating speech…')
  // The change empties the line and raises the console's revision. When `run` finishes afterwards,
  // the press still holds the older revision and 'Skipped.' is dropped.
  push({ creatorId: 'ben' })
  done.resolve()
  await settled()
  expect(feedback.textContent).toBe('')
})
