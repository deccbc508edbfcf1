import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

/** A site for guests, and a page of the app's that embeds it and notes what its element hears. */
const SITE = `
  import { createServer } from 'node:http'
  import { readFileSync, writeFileSync } from 'node:fs'
  const site = createServer((request, response) => {
    const status = request.url === '/missing' ? 404 : 200
    response.writeHead(status, { 'content-type': 'text/html', 'set-cookie': 'visited=yes; Max-Age=9999' })
    response.end('<style>* { margin: 0; font: 20px monospace }</style><button id="button" style="width: 100px; height: 50px">Press</button><br><input id="input"><a id="out" href="/out">')
  })
  const port = folder + '/data/port'
  const listening = new Promise((resolve) => {
    let known = 0
    try { known = Number(readFileSync(port, 'utf8')) } catch {}
    site.listen(known, '127.0.0.1', () => {
      writeFileSync(port, String(site.address().port))
      resolve('http://127.0.0.1:' + site.address().port)
    })
  })
  async function openWindow(webPreferences = { webviewTag: true }) {
    const origin = await listening
    await app.whenReady()
    const window = new BrowserWindow({ webPreferences })
    await window.loadFile(folder + '/page.html')
    const run = (code) => window.webContents.executeJavaScript(code)
    return { window, run, origin }
  }`

const PAGE = `<style>body { margin: 0 } webview { width: 400px; height: 300px }</style>
  <div id="first"><webview id="view" partition="persist:site"></webview></div><div id="second"></div><script>
  const view = document.querySelector('webview')
  const events = []
  for (const name of ['did-start-navigation', 'did-fail-load', 'did-frame-navigate', 'did-finish-load', 'will-navigate']) {
    view.addEventListener(name, (event) => {
      event.preventDefault()
      events.push([name, event.url ? new URL(event.url).pathname : undefined, event.httpResponseCode].filter(Boolean).join(' '))
    })
  }
  const heard = (name) => new Promise((resolve) => view.addEventListener(name, resolve, { once: true }))
  const show = (url) => { const loaded = heard('did-finish-load'); view.src = url; return loaded }
  const inside = (code) => view.executeJavaScript(code)
</script>`

test('an embedded page tells its element what it loads and hears the pointer and the keys', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ window, run, origin }) => {
        const send = (command, event) => window.webContents.tell((page) => page.tell('Input.dispatch' + command, event))
        const click = (x, y) => {
          for (const type of ['mousePressed', 'mouseReleased']) send('MouseEvent', { type, x, y, button: 'left', clickCount: 1 })
        }
        await run(\`show('\${origin}/missing')\`)
        await run("inside('new Promise((resolve) => { globalThis.pressed = new Promise((press) => button.addEventListener(\\"click\\", press)); resolve() })')")
        click(50, 25)
        await run("inside('pressed.then(() => input.focus())')")
        for (const key of 'héy') {
          send('KeyEvent', { type: 'keyDown', key, text: key })
          send('KeyEvent', { type: 'keyUp', key })
        }
        await run("inside('new Promise((done) => { const look = () => (input.value.length === 3 ? done() : setTimeout(look, 5)); look() })')")
        tell(await run("inside('[input.value, innerWidth, innerHeight]')"))
        tell(await run('events'))
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  expect(await told()).toEqual(['héy', 400, 300])
  expect(await told()).toEqual(['did-start-navigation /missing', 'did-frame-navigate /missing 404', 'did-finish-load'])
})

test('the main process alone decides what an embedded page may be and where it goes', async () => {
  const app = await createFixture({
    main: `${SITE}
      app.on('web-contents-created', (_event, contents) => {
        contents.on('will-attach-webview', (event, preferences, { src }) => {
          if (src.endsWith('/refused')) event.preventDefault()
          tell([preferences.partition, preferences.nodeIntegration])
        })
        if (contents.getType() === 'webview') contents.on('will-navigate', (event, url) => url.endsWith('/out') && event.preventDefault())
      })
      openWindow().then(async ({ run, origin }) => {
        await run(\`view.setAttribute('webpreferences', 'nodeIntegration=yes'); show('\${origin}/')\`)
        await run("{ const asked = heard('will-navigate'); inside('void out.click()'); asked }")
        tell(await run('[new URL(view.getURL()).pathname, events.at(-1)]'))
        await run(\`view.remove(); view.src = '\${origin}/refused'; second.append(view)\`)
        tell(await run("try { view.getURL() } catch (error) { error.message }"))
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  expect(await told()).toEqual(['persist:site', true])
  expect(await told()).toEqual(['/', 'will-navigate /out'])
  expect(await told()).toEqual(['persist:site', true])
  expect(await told()).toContain('must be attached to the DOM')
})

test('an element that moves gets a new guest on the same storage, which outlives the app and is nobody else’s', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ run, origin }) => {
        await run(\`show('\${origin}/')\`)
        const visits = "inside('localStorage.visits = Number(localStorage.visits ?? 0) + 1')"
        const before = await run('view.getWebContentsId()')
        tell([await run(visits), await run("inside('globalThis.here = true')")])
        await run("{ const loaded = heard('did-finish-load'); second.append(view); loaded }")
        tell([await run(visits), await run("inside('typeof here')"), before !== (await run('view.getWebContentsId()'))])
        const names = async (partition) => (await session.fromPartition(partition).cookies.get({ url: origin })).map(({ name }) => name)
        tell([await names('persist:site'), await names('')])
        app.quit()
      })`,
    page: PAGE,
  })
  const first = app.runAlone()
  expect(await first.told()).toEqual([1, true])
  expect(await first.told()).toEqual([2, 'undefined', true])
  expect(await first.told()).toEqual([['visited'], []])
  await first.ended
  const second = app.runAlone()
  expect(await second.told()).toEqual([3, true])
})
