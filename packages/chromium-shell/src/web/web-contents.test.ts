/*
 * Tests pages from both ends: a main script, and where needed a preload script and a page, are
 * handed to the fixture as text, run in the shell, and report back through tell. The topics are
 * messages between page and main process, long bytes, navigation and its events, competing loads,
 * windows opened by scripts, and crashes. Expectations take the reports in the order in which the
 * main script makes them, so the two must be changed together. Most of the checks happen inside
 * the page or the main script, and the test itself compares plain values.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

test('a page reaches the main process through what its preload script exposes, and through nothing else', async () => {
  // The page builds its report itself, because only there can it be seen what arrives through the
  // bridge. It subscribes to the news while it loads, so both messages sent after loadFile find a
  // listener, and the first one unsubscribes it.
  const app = await createFixture({
    main: `
      ipcMain.handle('sum', (_event, a, b) => a + b)
      ipcMain.handle('same', (_event, value) => value)
      ipcMain.handle('fail', () => { throw new TypeError('Choose a picture.') })
      ipcMain.handle('who', (event) => event.senderFrame === event.sender.mainFrame && event.senderFrame.url.endsWith('page.html'))
      app.whenReady().then(async () => {
        const window = new BrowserWindow({ webPreferences: { preload: folder + '/preload.cjs' } })
        await window.loadFile(folder + '/page.html')
        window.webContents.send('news', 'first')
        window.webContents.send('news', 'second')
        tell(await window.webContents.executeJavaScript('report()'))
      })`,
    preload: `
      const { contextBridge, ipcRenderer } = require('electron')
      globalThis.secret = 'of the preload script'
      contextBridge.exposeInMainWorld('bridge', {
        ask: (channel, ...input) => ipcRenderer.invoke(channel, ...input),
        onNews: (listener) => {
          const heard = (_event, news) => listener(news)
          ipcRenderer.on('news', heard)
          return () => ipcRenderer.removeListener('news', heard)
        },
      })`,
    page: `<script>
      const news = new Promise((resolve) => {
        const stop = bridge.onNews((first) => { stop(); resolve(first) })
      })
      const failure = (channel, ...input) => bridge.ask(channel, ...input).then(() => 'answered', (error) => error.message)
      const report = async () => ({
        sum: await bridge.ask('sum', 1, 2),
        bytes: await bridge.ask('same', new Uint16Array([7, 300])).then((bytes) => [bytes.constructor.name, ...bytes]),
        gaps: await bridge.ask('same', { none: undefined, empty: null }).then((gaps) => ['none' in gaps, gaps.none === undefined, gaps.empty]),
        who: await bridge.ask('who'),
        news: await news,
        fail: await failure('fail'),
        unknown: await failure('unknown'),
        uncloneable: await failure('same', document.body.click),
        leaks: ['require', 'process', 'secret', 'hosted', 'qivToMain'].filter((name) => name in window),
      })
    </script>`,
  })
  const { told } = await app.run()
  // The values are picked to tell a structured clone from JSON: a typed array keeps its type and
  // 300, which no single byte holds, and a property set to undefined still exists. A function
  // can't be cloned, so that call is rejected. A handler's error arrives as a message with its
  // class name and text inside. The secret is set on the preload script's own global object, and
  // an empty leaks list shows that the page's window has neither that nor the shell's names.
  expect(await told()).toEqual({
    sum: 3,
    bytes: ['Uint16Array', 7, 300],
    gaps: [true, true, null],
    who: true,
    news: 'first',
    fail: "Error invoking remote method 'fail': TypeError: Choose a picture.",
    unknown: "Error invoking remote method 'unknown': Error: No handler registered for 'unknown'",
    uncloneable: 'An object could not be cloned.',
    leaks: [],
  })
})

test('long bytes reach a page that may not ask for anything, and overtake nobody', async () => {
  // The policy forbids the page to fetch anything and leaves it only inline scripts, so long bytes
  // must arrive without a request of its own. Short and long messages alternate, since a short one
  // could overtake a long one that travels as a file. In the page, push returns the new count, so
  // the promise resolves with the fifth message.
  const app = await createFixture({
    main: `
      ipcMain.handle('sound', (_event, length) => new Uint8Array(length).fill(7))
      app.whenReady().then(async () => {
        const window = new BrowserWindow({ webPreferences: { preload: folder + '/preload.cjs' } })
        await window.loadFile(folder + '/page.html')
        const { webContents } = window
        tell(await webContents.executeJavaScript('bridge.sound(300000).then((sound) => [sound.length, sound.at(-1)])'))
        for (const length of [1, 300000, 2, 200000, 3]) webContents.send('news', new Uint8Array(length))
        tell(await webContents.executeJavaScript('heard'))
      })`,
    preload: `
      const { contextBridge, ipcRenderer } = require('electron')
      contextBridge.exposeInMainWorld('bridge', {
        sound: (length) => ipcRenderer.invoke('sound', length),
        onNews: (listener) => ipcRenderer.on('news', (_event, news) => listener(news)),
      })`,
    page: `
      <meta http-equiv="Content-Security-Policy" content="default-src 'none'; script-src 'unsafe-inline'">
      <script>
        const lengths = []
        const heard = new Promise((resolve) => {
          bridge.onNews(({ length }) => lengths.push(length) === 5 && resolve(lengths))
        })
      </script>`,
  })
  const { told } = await app.run()
  // The last byte is checked as well as the length, because an array of the right size could still
  // be unfilled.
  expect(await told()).toEqual([300_000, 7])
  expect(await told()).toEqual([1, 300_000, 2, 200_000, 3])
})

test('the main process decides where a page goes, but is not asked about its own orders', async () => {
  // The link leads to /away, which redirects to /elsewhere. A click counts as over when loading
  // has stopped after the navigation started, also when the app prevented it. Events are noted
  // with their first two details, without the origin, whose port differs from run to run. Before
  // the last load the open connections are closed too, since a kept one could still serve the
  // request.
  const app = await createFixture({
    main: `
      import { createServer } from 'node:http'
      const server = createServer((request, response) => {
        if (request.url === '/away') response.writeHead(302, { location: '/elsewhere' }).end()
        else response.writeHead(request.url === '/missing' ? 404 : 200, { 'content-type': 'text/html' }).end('<a id="link" href="/away">')
      }).listen(0, '127.0.0.1', async () => {
        await app.whenReady()
        const origin = 'http://127.0.0.1:' + server.address().port
        const { webContents } = new BrowserWindow()
        const events = []
        for (const name of ['will-navigate', 'will-redirect', 'did-navigate', 'did-fail-load']) {
          webContents.on(name, (event, ...details) => events.push([name, ...details.slice(0, 2).map((detail) => String(detail).replace(origin, ''))]))
        }
        const click = () => new Promise((resolve) => {
          webContents.once('did-start-navigation', () => webContents.once('did-stop-loading', resolve))
          webContents.executeJavaScript('link.click()')
        })
        const missing = () => webContents.loadURL(origin + '/missing')
        await Promise.all([missing(), missing()])
        webContents.once('will-navigate', (event) => event.preventDefault())
        await click()
        webContents.once('will-redirect', (event) => event.preventDefault())
        await click()
        server.close()
        server.closeAllConnections()
        await webContents.loadURL(origin + '/gone').catch((error) => events.push([error.code, error.errno]))
        tell(events)
        tell(webContents.getURL().replace(origin, ''))
      })`,
  })
  const { told } = await app.run()
  // Two simultaneous loads of /missing leave one did-navigate, with status 404, and no
  // will-navigate, because the app ordered them. The first click ends at will-navigate. The second
  // passes it and ends at will-redirect, so neither commits a page. The refused load is reported
  // twice, as an event and as the rejection of loadURL.
  expect(await told()).toEqual([
    ['did-navigate', '/missing', '404'],
    ['will-navigate', '/away', 'false'],
    ['will-navigate', '/away', 'false'],
    ['will-redirect', '/elsewhere', 'false'],
    ['did-fail-load', '-102', 'ERR_CONNECTION_REFUSED'],
    ['ERR_CONNECTION_REFUSED', -102],
  ])
  // A failed load still changes the address: the page stands at the one it could not reach.
  expect(await told()).toBe('/gone')
})

test('of two orders for one page the first is taken back, and loading comes to an end', async () => {
  // The listener for did-stop-loading is added before the first await, or the event could pass
  // unheard and the script would wait forever. A fulfilled load has no reason and is reported as
  // loaded.
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow()
      const orders = [window.loadFile(folder + '/page.html'), window.loadFile(folder + '/page.html')]
      const stopped = new Promise((resolve) => window.webContents.once('did-stop-loading', resolve))
      const outcomes = await Promise.allSettled(orders)
      await stopped
      tell([outcomes.map(({ reason }) => reason?.code ?? 'loaded'), window.webContents.isLoading()])
    })`,
    page: 'Hello',
  })
  const { told } = await app.run()
  expect(await told()).toEqual([['ERR_ABORTED', 'loaded'], false])
})

test('a script gets the window that the main process allows, or none', async () => {
  // The handler allows a window only if it is both blank and named tool, so the calls in the page
  // can each fail on a different condition.
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow({ webPreferences: { preload: folder + '/preload.cjs' } })
      window.webContents.setWindowOpenHandler(({ url, frameName }) => {
        if (url !== 'about:blank' || frameName !== 'tool') return { action: 'deny' }
        return { action: 'allow', overrideBrowserWindowOptions: { width: 320, height: 200 } }
      })
      const created = new Promise((resolve) => window.webContents.once('did-create-window', resolve))
      await window.loadFile(folder + '/page.html')
      tell(await window.webContents.executeJavaScript('openTools()'))
      tell((await created).getBounds().width)
      tell(await window.webContents.executeJavaScript("window.open('about:blank', 'tool') === tool"))
      tell(BrowserWindow.getAllWindows().length)
    })`,
    preload: `require('electron').contextBridge.exposeInMainWorld('bridge', {})`,
    page: `<p id="panel">Queue</p><script>
      let tool
      function openTools() {
        tool = window.open('about:blank', 'tool')
        tool.document.body.append(panel)
        return [tool.document.body.textContent, typeof tool.bridge, window.open('about:blank', 'other'), window.open('page.html', 'tool2')]
      }
    </script>`,
  })
  const { told } = await app.run()
  // Appending the panel moves it between the documents, so the text Queue shows that the opener
  // reaches straight into the new window. The opener's bridge is not exposed there. A blank window
  // called other has the wrong name, and page.html as tool2 has the wrong address too, so both
  // calls return null.
  expect(await told()).toEqual(['Queue', 'undefined', null, null])
  // The width comes from overrideBrowserWindowOptions in the handler's answer.
  expect(await told()).toBe(320)
  // Opening the same name again gives back the window that already bears it.
  expect(await told()).toBe(true)
  // The opener and the tool window: neither the refused calls nor the repeated one left another
  // behind.
  expect(await told()).toBe(2)
})

test('a crashed page is reported and can be loaded again', async () => {
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow()
      await window.loadFile(folder + '/page.html')
      window.webContents.once('render-process-gone', async (_event, details) => {
        tell(details.reason)
        await window.loadFile(folder + '/page.html')
        tell(await window.webContents.executeJavaScript('document.title'))
      })
      tell('ready')
    })`,
  })
  const { told, shell } = await app.run()
  // Waits for ready, so that the page is loaded and somebody listens before the crash.
  await told()
  const [window] = await shell.windows()
  await shell.crash(window!.id)
  expect(await told()).toBe('crashed')
  // The same window is loaded again from within the crash handler, and a script that runs there
  // proves that the page lives again.
  expect(await told()).toBe('Fixture')
})
