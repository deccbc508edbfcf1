/*
 * Checks that the changes to an embedded page depend on the mark on the root element and are made
 * once, however often they are asked for. The second test prepares the same page twice and then
 * reads the document and the console lines that serve as requests to the window.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { consolidateDesktopChatSettings, installTwitchBrowserNote, prepareEmbeddedPage } from './embedded-page.ts'

// The class has to go, because its presence both permits the chat change and makes the marking
// step return early.
beforeEach(() => {
  document.documentElement.className = ''
  document.body.innerHTML = `
    <p id="twitchConnectionStatus"></p>
    <label>Length <input id="chatMaxLength"></label>
    <div class="qivServiceMessages"></div>`
})

const label = () => document.querySelector('label')!

test('a page outside the app keeps its own message length', () => {
  consolidateDesktopChatSettings()
  expect([label().hidden, document.querySelector('button')]).toEqual([false, null])
})

test('a page inside the app gets its changes once, however often they are made', () => {
  const info = vi.spyOn(console, 'info').mockImplementation(() => {})
  // An empty accent sets no colour; the second call brings one, so the later value is what counts.
  prepareEmbeddedPage('purple', false, {}, '')
  prepareEmbeddedPage('midnight', false, {}, '#00aa55')
  installTwitchBrowserNote()
  expect(label().hidden).toBe(true)
  expect(label().nextElementSibling?.id).toBe('qivOpenChatLength')
  expect(document.querySelectorAll('button')).toHaveLength(1)
  expect(document.querySelectorAll('#twitchConnectionStatus + #desktopTwitchBrowserNote')).toHaveLength(1)
  expect(document.documentElement.dataset.appAppearance).toBe('midnight')
  expect(document.documentElement.style.getPropertyValue('--creator-accent')).toBe('#00aa55')
  expect(getComputedStyle(document.querySelector('.qivServiceMessages')!).display).toBe('none')
  document.querySelector('button')!.click()
  // One line for one key press shows that preparing twice added a single listener.
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'k', ctrlKey: true }))
  expect(info.mock.calls).toEqual([['QIV_OPEN_CHAT_LENGTH'], ['QIV_OPEN_SEARCH']])
})
