/*
 * Runs small apps, written as strings, in the development shell and compares what they tell, in
 * order, with what is expected. One test sends message ports both ways between the main process
 * and hidden windows; the other lists capture sources and captures one from a page.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

// The steps form a chain: the answer from window one triggers its reload, the reload closes the
// port, and the close makes window two give a port of its own. If one step fails, the later values
// never come.
test('hidden windows get message ports of their own, and give some, until their page goes', async () => {
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const open = async (name) => {
        const window = new BrowserWindow({ show: false, webPreferences: { preload: folder + '/preload.cjs' } })
        await window.loadFile(folder + '/page.html', { query: { name } })
        return window
      }
      const [one, two] = [await open('one'), await open('two')]
      ipcMain.on('port', ({ sender, ports: [port] }, name) => {
        port.on('message', ({ data }) => tell([name, BrowserWindow.fromWebContents(sender) === (name === 'one' ? one : two), data]))
        port.start()
      })
      const { port1, port2 } = new electron.MessageChannelMain()
      port1.postMessage('sent before the page had the port')
      one.webContents.postMessage('port', 'nonce', [port2])
      port1.on('message', ({ data }) => {
        tell([data.constructor.name, ...data])
        one.webContents.reload()
      })
      port1.on('close', async () => {
        tell('closed')
        await two.webContents.executeJavaScript('give()')
      })
      port1.start()
    })`,
    preload: `
      const { contextBridge, ipcRenderer } = require('electron')
      ipcRenderer.on('port', ({ ports }, nonce) => window.postMessage(nonce, '*', ports))
      contextBridge.exposeInMainWorld('give', () => {
        const { port1, port2 } = new MessageChannel()
        ipcRenderer.postMessage('port', new URLSearchParams(location.search).get('name'), [port2])
        port1.postMessage({ of: 'the page' })
      })`,
    page: `<script>addEventListener('message', ({ data, ports: [port] }) => {
      port.onmessage = ({ data: first }) => port.postMessage(new Float32Array([first.length, data.length]))
    })</script>`,
  })
  const { told } = app.runAlone()
  // The text posted before the page had the port is 33 characters long and 'nonce' has 5. The
  // constructor's name shows that a typed array arrives as one, not as a plain object.
  expect(await told()).toEqual(['Float32Array', 33, 5])
  // Nobody closes the port by hand; the reload takes the page's end away, and the app's end hears
  // of it.
  expect(await told()).toBe('closed')
  // The true says that the event's sender was window two, so the port came from the page that gave
  // it.
  expect(await told()).toEqual(['two', true, { of: 'the page' }])
})

test('an app sees what a page could capture, and a page captures it', async () => {
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow()
      await window.loadFile(folder + '/page.html')
      const sources = await electron.desktopCapturer.getSources({ types: ['screen', 'window'], thumbnailSize: { width: 0, height: 0 } })
      tell(sources.map(({ id, name }) => [id, name]))
      tell(await window.webContents.executeJavaScript('capture("' + sources[0].id + '")'))
    })`,
    page: `<script>
      const capture = async (chromeMediaSourceId) => {
        const video = { mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId } }
        const [track] = (await navigator.mediaDevices.getUserMedia({ video })).getVideoTracks()
        return track.getSettings().displaySurface
      }
    </script>`,
  })
  // The fake UI accepts the capture request without a prompt, which nobody could answer in a test
  // run.
  const flags = '--use-fake-ui-for-media-stream --use-fake-device-for-media-stream'
  const { told } = app.runAlone({ QIV_CHROMIUM_FLAGS: flags })
  // The order matters, because the app passes the first source to the page.
  expect(await told()).toEqual([
    ['screen:1:0', 'Entire screen'],
    ['window:1:0', 'Fixture'],
  ])
  // A captured screen reports its surface as 'monitor', so this shows that the id of the screen
  // was honoured.
  expect(await told()).toBe('monitor')
})
