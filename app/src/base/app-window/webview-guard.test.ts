/*
 * Puts each address through `hardenWebviewAttach` with the same preferences and checks two
 * results: the answer, which depends on the address, and the preferences, which come out the same
 * for every row.
 */
import { expect, test } from 'vitest'
import { hardenWebviewAttach } from './webview-guard.ts'

test.each([
  ['https://control.example/dashboard/creators', true],
  ['http://control.example/dashboard/creators', false],
  ['https://attacker.example/', false],
  ['file:///etc/passwd', false],
  ['data:text/html,hello', false],
  ['', false],
  [undefined, false],
])('a web view on %s attaches: %s, and is hardened either way', (src, allowed) => {
  // Made anew for each row, because the function changes the object in place; a shared one would
  // reach the second row already hardened.
  const asked = {
    preload: '/tmp/evil.js',
    preloadURL: 'file:///tmp/evil.js',
    nodeIntegration: true,
    nodeIntegrationInSubFrames: true,
    nodeIntegrationInWorker: true,
    sandbox: false,
    contextIsolation: false,
    webSecurity: false,
    allowRunningInsecureContent: true,
  }
  expect(hardenWebviewAttach(asked, { src }, 'https://control.example')).toBe(allowed)
  expect(asked).toEqual({
    nodeIntegration: false,
    nodeIntegrationInSubFrames: false,
    nodeIntegrationInWorker: false,
    sandbox: true,
    contextIsolation: true,
    webSecurity: true,
    allowRunningInsecureContent: false,
  })
})
