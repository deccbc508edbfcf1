import { beforeEach, expect, test, vi } from 'vitest'
import { refusedExternalLinkMessage } from '../../core/external-links.ts'
import { cancellable, createFakeShell, FakePage, FakeWindow, serviceOrigin } from './fake-shell.ts'
import { guardWebContents, type NavigationRule } from './hosted-page-guard.ts'

const dashboard = `${serviceOrigin}/dashboard/creators`
const share = 'https://social.example/intent/post?text=Live%20now%20%26%20%23fun'

let shell: ReturnType<typeof createFakeShell>

/** Lets the shell announce a page, as it does for every new one. */
function announce(type: string, rules: NavigationRule[] = []): FakePage {
  guardWebContents(shell.core, () => rules)
  const page = new FakePage(type)
  shell.app.emit('web-contents-created', {}, page)
  return page
}

beforeEach(() => {
  shell = createFakeShell()
})

test('a window may only attach the control center, and gets no navigation rule from here', () => {
  const window = announce('window')
  const attach = (src: string) => {
    const event = cancellable()
    const preferences = { preload: '/tmp/evil.js' }
    window.emit('will-attach-webview', event, preferences, { src })
    expect(preferences).not.toHaveProperty('preload')
    return event.cancelled
  }
  expect(attach('https://attacker.example/')).toBe(1)
  expect(attach(dashboard)).toBe(0)
  expect(window.listenerCount('will-navigate')).toBe(0)
})

test('a hosted page stays on approved pages; its other links open in the browser, unchanged', async () => {
  const page = announce('webview')
  expect(page.follows(share)).toBe(1)
  expect(page.follows(dashboard)).toBe(0)
  expect(page.asksToOpen(share)).toEqual({ action: 'deny' })
  await vi.waitFor(() => expect(shell.opened).toEqual([share, share]))
})

test('a redirect never shows a foreign page in the window; a platform’s sign-in goes on', async () => {
  const page = announce('webview')
  expect(page.follows(share, 'will-redirect')).toBe(1)
  expect(page.follows('https://id.twitch.tv/oauth2/authorize', 'will-redirect')).toBe(0)
  await vi.waitFor(() => expect(shell.opened).toEqual([share]))
})

test('a page can not fill the browser with tabs, and its links work again a little later', async () => {
  vi.useFakeTimers()
  const page = announce('webview')
  for (let count = 0; count < 20; count += 1) page.asksToOpen(share)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shell.opened).toHaveLength(3)
  expect(shell.core.status.detail).toContain('has just opened three others')
  page.asksToOpen(share)
  await vi.advanceTimersByTimeAsync(0)
  expect(shell.opened).toHaveLength(4)
  vi.useRealTimers()
})

test.each([
  'file:///C:/Windows/System32/calc.exe',
  'ms-settings:privacy',
  'javascript:alert(1)',
  'http://kick.com/',
  'https://name:secret@social.example/',
  'not a url',
])('a hosted page can not send the creator to %s', async (address) => {
  const page = announce('webview')
  expect(page.follows(address)).toBe(1)
  expect(page.asksToOpen(address)).toEqual({ action: 'deny' })
  await vi.waitFor(() => expect(shell.core.status.detail).toBe(refusedExternalLinkMessage))
  expect(shell.opened).toEqual([])
})

test('a window that a hosted page opens is kept as the page is, without a bridge', () => {
  const page = announce('webview')
  const answer = page.asksToOpen('https://accounts.google.com/o/oauth2/v2/auth')
  expect(answer).toMatchObject({
    action: 'allow',
    overrideBrowserWindowOptions: { webPreferences: { sandbox: true, nodeIntegration: false } },
  })
  const popup = new FakePage()
  page.emit('did-create-window', Object.assign(new FakeWindow({}), { webContents: popup }))
  expect(popup.follows(share)).toBe(1)
  expect(popup.asksToOpen('https://attacker.example/')).toEqual({ action: 'deny' })
})

test('a hosted page opens a few windows, also by way of those, and they close with it', () => {
  const page = announce('webview')
  const opened: FakeWindow[] = []
  for (let count = 0; count < 12; count += 1) {
    const opener = opened.at(-1)?.webContents ?? page
    if (opener.asksToOpen(dashboard)?.action !== 'allow') continue
    opened.push(new FakeWindow({}))
    opener.emit('did-create-window', opened.at(-1))
  }
  expect(opened).toHaveLength(3)
  opened[0]!.close()
  expect(page.asksToOpen(dashboard)).toMatchObject({ action: 'allow' })
  page.emit('destroyed')
  expect(opened.every((window) => window.isDestroyed())).toBe(true)
})

test('the rules of other features come first, in their order', () => {
  const asked: string[] = []
  const rule =
    (name: string, claimed: string): NavigationRule =>
    (event, address) => {
      asked.push(name)
      if (address !== claimed) return false
      event.preventDefault()
      return true
    }
  const page = announce('webview', [rule('sign-in', `${serviceOrigin}/auth/twitch/start`), rule('guide', share)])
  expect(page.follows(`${serviceOrigin}/auth/twitch/start`)).toBe(1)
  expect(page.follows(share)).toBe(1)
  expect(asked).toEqual(['sign-in', 'sign-in', 'guide'])
  expect(shell.opened).toEqual([])
})
