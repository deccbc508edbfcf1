/*
 * Checks the boundaries of a running app: what its pages can reach, what its overlay server
 * answers to odd requests, and where its secrets end up. The app is started with a file that
 * records the messages between it and its pages. The last test collects four secrets while the app
 * is signed in, uses the app, signs out and quits, and then searches files, page and messages for
 * them. It has to come last, because it leaves the app closed.
 */
import { once } from 'node:events'
import { readdir, readFile, rm } from 'node:fs/promises'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { SESSION_COOKIE } from '../app/src/base/core/service-contract.ts'
import { safeStorage } from '../packages/chromium-shell/src/desktop/safe-storage.ts'
import { paths } from '../packages/chromium-shell/src/paths.ts'
import { end } from '../scripts/launch.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let folder: string
/** Takes every message between the app and its pages. */
const letters = join(tmpdir(), `qiv-letters-${process.pid}`)

beforeAll(async () => {
  app = await startRunningApp({ environment: { QIV_SHELL_LETTERS: letters } })
  folder = join(app.data, 'app', 'QIV Tavrin Bridge')
})
afterAll(async () => {
  await app.close()
  await rm(letters)
})

async function statusOf(path: string, headers: Record<string, string>): Promise<number> {
  const { hostname, port } = new URL(app.overlayOrigin)
  // The plain request sends the path as written, whereas fetch would resolve
  // "/asset/../../bridge.json" before sending it. A connection of its own keeps one case from
  // affecting the next.
  const [answer] = await once(request({ hostname, port, path, headers, agent: false }).end(), 'response')
  // The body is discarded unread; left alone, it would hold the connection open.
  answer.resume()
  return answer.statusCode
}

test('no page reaches Node.js, and only the app’s own page has the bridge', async () => {
  // Asking for the type of an undeclared name gives "undefined" instead of throwing, so one
  // expression works in both kinds of page.
  const reach = '[typeof qivBridge, typeof require, typeof process, typeof module].join()'
  expect(await app.window.evaluate(reach)).toBe('object,undefined,undefined,undefined')
  await app.openPage('connections')
  await vi.waitFor(async () => expect(await app.inHostedPage('document.readyState')).toBe('complete'), {
    timeout: 60_000,
  })
  expect(await app.inHostedPage(reach)).toBe('undefined,undefined,undefined,undefined')

  const refused = app.window.evaluate(() => {
    const refusals: string[] = []
    document.addEventListener('securitypolicyviolation', (event) => refusals.push(event.effectiveDirective))
    for (const name of ['script', 'iframe'] as const) {
      document.body.append(Object.assign(document.createElement(name), { src: 'https://orvale.example/' }))
    }
    // Violations are reported as events after the elements are added, so half a second is left for
    // them to arrive.
    return new Promise<string[]>((resolve) => setTimeout(() => resolve(refusals), 500))
  })
  expect(await refused).toEqual(['script-src-elem', 'frame-src'])
})

// A foreign host is answered with 421, a foreign origin with 403, and a path that leads out of its
// folder with 404. In "..%2f" the slash is encoded, so the step upwards appears only once the
// server decodes the path.
test.each([
  ['/events', { host: 'attacker.example:17841' }, 421],
  ['/events', { origin: 'https://attacker.example' }, 403],
  ['/asset/../../bridge.json', {}, 404],
  ['/asset/..%2f..%2fbridge.json', {}, 404],
  ['/studio-asset/..%2f..%2fbridge.json', {}, 404],
  ['/page/..%2findex.html', {}, 404],
  ['/page/%2e%2e%2f%2e%2e%2fpackage.json', {}, 404],
  ['//etc/passwd', {}, 404],
  ['http://attacker.example/events', { host: 'attacker.example' }, 421],
])('the overlay server gives nothing away at %s to %o', async (path, headers, status) => {
  expect(await statusOf(path, headers)).toBe(status)
})

async function deviceKey(): Promise<string> {
  // Set before decrypting, so that this test process works with the app's data folder and not one
  // of its own.
  paths.set('userData', folder)
  const { encryptedToken } = JSON.parse(await readFile(join(folder, 'bridge.json'), 'utf8'))
  return safeStorage.decryptString(Buffer.from(encryptedToken, 'base64'))
}

/** The sign-in of the embedded pages, from the browser that keeps it. */
async function sessionCookie(): Promise<string> {
  const profile = join(folder, 'browser-session', 'Partitions', 'qiv-control-center')
  // Chromium writes its debugging port on the first line of this file.
  const [port] = (await readFile(join(profile, 'DevToolsActivePort'), 'utf8')).split('\n')
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const cookies = await browser.contexts()[0]!.cookies()
  // On a browser reached this way, closing ends the connection and leaves the browser running.
  await browser.close()
  return cookies.find(({ name }) => name === SESSION_COOKIE)?.value ?? ''
}

/** The files in which a text stands, as it is or in the usual disguises. */
async function filesWith(secret: string): Promise<string[]> {
  // Plain bytes, two-byte characters and Base64. The padding is cut off, so "ab" is sought as
  // "YWI" and not "YWI=".
  const forms = [Buffer.from(secret), Buffer.from(secret, 'utf16le'), Buffer.from(btoa(secret).replace(/=+$/, ''))]
  const files = await readdir(app.data, { recursive: true, withFileTypes: true })
  const found = files.map(async (file) => {
    const content = file.isFile() ? await readFile(join(file.parentPath, file.name)) : Buffer.of()
    return forms.some((form) => content.includes(form)) ? [file.name] : []
  })
  return (await Promise.all(found)).flat()
}

test('no secret is written, said or shown in the clear', async () => {
  const { code } = await app.hand({ do: 'pair' })
  await app.window.evaluate(`qivBridge.pairComputer('${code}', 'My desk').then(() => {})`)
  const firstKey = await deviceKey()
  // Not awaited yet: the call finishes only after the approval below, and waiting here would block
  // the test.
  const approved = app.window.evaluate('qivBridge.syncBrowserAccount().then(() => {})')
  await expect.poll(() => app.shell.handed()).toHaveLength(1)
  await app.hand({ do: 'pair', approve: true })
  await approved
  const secrets = [String(code), firstKey, await deviceKey(), await sessionCookie()]
  // Empty values are dropped before counting, so four means that each secret was really obtained
  // and that the device key changed with the approval.
  expect(new Set(secrets.filter(Boolean)).size).toBe(4)

  await app.readChats('twitch')
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'Hello!' })
  // The report is saved inside the app's data, where the later search also covers it.
  await app.shell.answer({ files: [join(folder, 'report.txt')] })
  await app.window.evaluate('qivBridge.runDiagnostics().then(() => qivBridge.saveDiagnostics())')
  const page = await app.window.evaluate(
    () => document.documentElement.outerHTML + JSON.stringify([localStorage, sessionStorage]),
  )
  await app.signOut()
  // Read while the app still runs, because the cookie comes from its live browser.
  await expect.poll(sessionCookie).toBe('')
  await app.shell.quit()
  await end(app.process)

  // A text known to be on the disk must be found first; otherwise an empty result below would
  // prove nothing.
  expect(await filesWith('"creatorId"')).toContain('bridge.json')
  // What the app writes to its terminal lies among the files, and so does what Chromium keeps.
  expect((await Promise.all(secrets.map(filesWith))).flat()).toEqual([])
  expect(secrets.filter((secret) => page.includes(secret))).toEqual([])
  const told = (await readFile(letters, 'utf8')).split('\n')
  const telling = told.filter((letter) => secrets.some((secret) => letter.includes(secret)))
  // The one message allowed to carry a secret is the pairing call itself, which has to pass on the
  // code.
  expect(telling).toEqual([expect.stringContaining(`"input":["${code}","My desk"]`)])
})
