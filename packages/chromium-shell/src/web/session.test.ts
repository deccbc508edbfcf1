/*
 * Runs an app with its own HTTP server and a partition called rules, and checks from inside the
 * page what the app's handlers, cookies and network rules bring about. The main script reports
 * through tell and the test takes the reports in the same order, so a new tell needs its
 * expectation at the same place.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

test('a session carries its cookies, answers for permissions and has a say in every request', async () => {
  const app = await createFixture({
    main: `
      import { createServer } from 'node:http'
      const server = createServer(({ url, headers }, response) => {
        response.setHeader('content-type', 'text/html')
        response.end(url === '/headers' ? JSON.stringify([headers.cookie, headers['x-run'], headers['x-qiv-token']]) : 'page')
      }).listen(0, '127.0.0.1', async () => {
        await app.whenReady()
        const url = 'http://127.0.0.1:' + server.address().port + '/'
        const partition = session.fromPartition('rules')
        const allowed = (permission) => permission === 'clipboard-sanitized-write'
        partition.setPermissionCheckHandler((_contents, permission) => allowed(permission))
        partition.setPermissionRequestHandler((_contents, permission, answer) => answer(allowed(permission)))
        partition.webRequest.onBeforeRequest({ urls: ['*/private'] }, (_details, answer) => answer({ cancel: true }))
        partition.webRequest.onBeforeSendHeaders((details, answer) => {
          answer({ requestHeaders: { ...details.requestHeaders, 'x-run': '7' } })
        })
        partition.setDisplayMediaRequestHandler(({ securityOrigin }, answer) => answer(securityOrigin + '/' === url ? {} : { video: {} }))
        await partition.cookies.set({ url, name: 'session', value: 'of-today' })
        await partition.cookies.set({ url, name: 'old', value: 'gone' })
        await partition.cookies.remove(url, 'old')

        const { webContents } = new BrowserWindow({ webPreferences: { partition: 'rules' } })
        await webContents.loadURL(url)
        const state = (name) => webContents.executeJavaScript(\`navigator.permissions.query({ name: '\${name}' }).then(({ state }) => state)\`)
        tell([await state('clipboard-write'), await state('camera')])
        tell(await webContents.executeJavaScript("fetch('/headers').then((answer) => answer.json())"))
        tell(await webContents.executeJavaScript("fetch('/private').then(() => 'answered', () => 'refused')"))
        tell(await webContents.executeJavaScript("navigator.mediaDevices.getDisplayMedia().then(() => 'shown', ({ name }) => name)"))
        await webContents.loadURL(url + 'headers', { extraHeaders: 'x-qiv-token: secret\\n' })
        tell(await webContents.executeJavaScript('document.body.textContent'))
        await webContents.loadFile(import.meta.filename)
        tell(await state('camera'))
      })`,
  })
  const { told } = app.runAlone()
  // The page's clipboard-write is put to the app as clipboard-sanitized-write, the one permission
  // that its handlers allow; camera is put to it as media.
  expect(await told()).toEqual(['granted', 'denied'])
  // The removed cookie is missing from the header. The token is null because a plain fetch carries
  // no extra headers, and JSON writes undefined in an array as null.
  expect(await told()).toEqual(['session=of-today', '7', null])
  expect(await told()).toBe('refused')
  // For this origin the handler answers with an empty object. Without a video stream that counts
  // as a refusal.
  expect(await told()).toBe('NotAllowedError')
  // The same address loaded as a document does carry the extra header, next to the one from the
  // app's rule.
  expect(await told()).toBe('["session=of-today","7","secret"]')
  expect(await told()).toBe('denied')
})
