import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cancellable, createFakeShell, FakePage, FakeWindow } from './fake-shell.ts'
import { type AppWindow, openHiddenWindow, startAppWindow } from './index.ts'

let shell: ReturnType<typeof createFakeShell>
let appWindow: AppWindow

beforeEach(() => {
  shell = createFakeShell()
  vi.useFakeTimers()
  appWindow = startAppWindow(shell.core)
  shell.state.reopenWindow = appWindow.reopenWindowAfterCancelledQuit
  appWindow.open()
})
afterEach(() => vi.useRealTimers())

const mainWindow = () => shell.windows.at(-1)!

test('the window fits the screen and shows nothing before it has drawn itself', () => {
  expect(mainWindow().options).toMatchObject({ width: 1280, height: 728, show: false, minWidth: 760, minHeight: 680 })
  expect(mainWindow().shown).toBe(0)
  mainWindow().emit('ready-to-show')
  expect(mainWindow().shown).toBe(1)
})

test.each([
  ['booted', 0],
  ['true', 0],
  ['error', 1],
  [undefined, 1],
])('three seconds after a load, a page that says "%s" causes %i message', async (flag, messages) => {
  mainWindow().webContents.startFlag = flag
  await vi.advanceTimersByTimeAsync(2999)
  expect(shell.dialogs).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shell.dialogs).toHaveLength(messages)
})

test('a page that is loaded twice in a row is checked once', async () => {
  mainWindow().webContents.startFlag = undefined
  await vi.advanceTimersByTimeAsync(2000)
  mainWindow().webContents.emit('did-finish-load')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shell.dialogs).toHaveLength(1)
})

test('a crashed page comes back, a fourth crash is told, and nothing else is touched', async () => {
  const { webContents } = mainWindow()
  webContents.startFlag = undefined
  for (let crash = 0; crash < 4; crash += 1) webContents.emit('render-process-gone', {}, { reason: 'crashed' })
  expect(mainWindow().loads).toBe(4)
  expect(shell.core.status.detail).toContain('was reloaded')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shell.dialogs).toMatchObject([{ message: "Tavrin's window keeps stopping." }])
})

test('a hidden page that hangs for a moment goes on, and one that hangs for good is ended', async () => {
  const { core, windows } = shell
  openHiddenWindow(core, {
    session: core.desktop.session.defaultSession,
    size: { width: 64, height: 64 },
    mayShow: () => true,
  })
  const hidden = windows.at(-1)!
  const ended = vi.fn()
  hidden.webContents.on('render-process-gone', ended)
  hidden.emit('unresponsive')
  await vi.advanceTimersByTimeAsync(20_000)
  hidden.emit('responsive')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ended).not.toHaveBeenCalled()
  // The window is used again after that, and its next page may hang too.
  for (const times of [1, 2]) {
    hidden.emit('unresponsive')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(ended).toHaveBeenCalledTimes(times)
  }
})

test('links of the main page open in the browser; nothing else leaves it', async () => {
  const { webContents } = mainWindow()
  expect(webContents.follows(`${shell.core.appPageUrl}?a=b`)).toBe(0)
  expect(webContents.follows('file:///etc/passwd')).toBe(1)
  expect(webContents.follows('https://orvale.example/')).toBe(1)
  expect(webContents.asksToOpen('https://orvale.example/help')).toEqual({ action: 'deny' })
  expect(webContents.asksToOpen('about:blank', 'qiv-tool-poll')).toMatchObject({ action: 'allow' })
  expect(shell.opened).toEqual(['https://orvale.example/', 'https://orvale.example/help'])
})

test('a hidden page can’t refuse to be led on', () => {
  const { core, windows } = shell
  const session = core.desktop.session.defaultSession
  openHiddenWindow(core, { session, size: { width: 64, height: 64 }, mayShow: () => true })
  const event = cancellable()
  windows.at(-1)!.webContents.emit('will-prevent-unload', event)
  expect(event.cancelled).toBe(1)
})

test('a page that nobody sees opens no windows, and what it opened while it was shown leaves with it', () => {
  const { core, windows } = shell
  const session = core.desktop.session.defaultSession
  openHiddenWindow(core, { session, size: { width: 64, height: 64 }, mayShow: () => true, opensWindows: true })
  const hidden = windows.at(-1)!
  const ask = () => hidden.webContents.asksToOpen('https://orvale.example/signin')?.action
  expect(ask()).toBe('deny')
  hidden.show()
  // A script may ask for all of them before the first one is there.
  expect(Array.from({ length: 12 }, ask).filter((action) => action === 'allow')).toHaveLength(3)
  const popup = new FakeWindow({})
  hidden.webContents.emit('did-create-window', popup)
  hidden.hide()
  expect(popup.isDestroyed()).toBe(true)
})

test('a tool window goes nowhere: its links open in the browser', () => {
  const tool = new FakeWindow({})
  mainWindow().webContents.emit('did-create-window', tool)
  expect(tool.webContents.follows('https://orvale.example/')).toBe(1)
  expect(tool.webContents.asksToOpen('https://orvale.example/help')).toEqual({ action: 'deny' })
  expect(shell.opened).toEqual(['https://orvale.example/', 'https://orvale.example/help'])
})

test('closing the window keeps it on screen until the stream is saved, then ends the app', async () => {
  const saved = Promise.withResolvers<void>()
  let needed = true
  shell.core.quit.beforeQuitSave('reports', { needed: () => needed, save: () => saved.promise })
  mainWindow().close()
  mainWindow().close()
  await vi.advanceTimersByTimeAsync(0)
  expect(shell.core.quit.quitting).toBe(true)
  expect(mainWindow().isDestroyed()).toBe(false)
  needed = false
  saved.resolve()
  await vi.advanceTimersByTimeAsync(0)
  expect(shell.state.ended).toBe(true)
})

test('a page with something unsaved keeps its window, but not the app that quits', () => {
  const page = new FakePage('webview')
  shell.app.emit('web-contents-created', {}, page)
  const refuses = () => {
    const event = cancellable()
    page.emit('will-prevent-unload', event)
    return event.cancelled === 0
  }
  expect(refuses()).toBe(true)
  shell.app.quit()
  expect(refuses()).toBe(false)
})

test('a quit that was called off brings the window to the front, or back', async () => {
  shell.core.quit.beforeQuitClose('recording', {
    needed: () => true,
    close: () => Promise.reject(new Error('Still encoding.')),
  })
  shell.app.quit()
  await vi.advanceTimersByTimeAsync(0)
  expect(shell.dialogs).toMatchObject([{ title: 'Broadcast is still closing' }])
  expect(mainWindow().shown).toBe(1)

  mainWindow().destroy()
  shell.app.quit()
  await vi.advanceTimersByTimeAsync(0)
  expect(shell.windows).toHaveLength(2)
  expect(mainWindow().isDestroyed()).toBe(false)
})

test('an installed app shows its page under a protocol of its own, which reaches no other file', () => {
  const own = createFakeShell('/opt/tavrin', { packaged: true })
  startAppWindow(own.core).open()
  expect(own.windows[0]!.address).toMatch(/^qiv-app:\/\/app\/index\.html\?/)
  expect(own.served).toEqual({ 'qiv-app': '/opt/tavrin' })
})
