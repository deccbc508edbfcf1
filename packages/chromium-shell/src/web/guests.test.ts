/*
 * Runs whole apps in the shell to check webview elements and the guest pages inside them: loading,
 * input, focus, copying, the main process's say, and storage. The first text gives a main script
 * its local site, window and helpers, the second gives the window's page a view and a log of its
 * events. The steps of a test run inside the app, which reports with tell; the test then expects
 * those values in the order in which they were told.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

/** A site for guests, and a window whose page embeds one: `run` runs there, `inside` in the guest. */
const SITE = `
  import { createServer } from 'node:http'
  import { readFileSync, writeFileSync } from 'node:fs'
  const PAGE = '<style>* { margin: 0; font: 20px monospace }</style><button id="button" style="width: 100px; height: 50px">Press</button><br><input id="input"><a id="out" href="/out">'
  const site = createServer((request, response) => {
    const status = request.url === '/missing' ? 404 : 200
    response.writeHead(status, { 'content-type': 'text/html', 'set-cookie': 'visited=yes; Max-Age=9999' }).end(PAGE)
  })
  // The next start finds its storage again only under the same address.
  const port = folder + '/data/port'
  const known = () => { try { return Number(readFileSync(port, 'utf8')) } catch { return 0 } }
  async function openWindow() {
    await new Promise((resolve) => site.listen(known(), '127.0.0.1', resolve))
    writeFileSync(port, String(site.address().port))
    await app.whenReady()
    const window = new BrowserWindow({ webPreferences: { webviewTag: true } })
    await window.loadFile(folder + '/page.html')
    const run = (code) => window.webContents.executeJavaScript(code)
    const inside = (code) => run('view.executeJavaScript(' + JSON.stringify(code) + ')')
    const until = async (look) => { while (!(await look())) await new Promise((next) => setTimeout(next, 10)) }
    const send = (command, event) => window.webContents.tell((page) => page.tell('Input.dispatch' + command, event))
    return { window, run, inside, until, send, origin: 'http://127.0.0.1:' + site.address().port }
  }`

/**
 * Without margins the view fills 0, 0 to 400, 300, so window coordinates in the tests are guest
 * coordinates too, as long as neither page is scrolled. The log drops empty parts, so an event
 * without url or code leaves just its name. Its listeners also call preventDefault, and the loads
 * go through regardless. The show function listens before it sets src, so that it cannot miss the
 * end of the load. The second div is a place to move the view to or to put something after it.
 */
const PAGE = `<style>body { margin: 0 } webview { width: 400px; height: 300px }</style>
  <div id="first"><webview partition="persist:site"></webview></div><div id="second"></div><script>
  const view = document.querySelector('webview')
  const events = []
  for (const name of ['did-start-navigation', 'did-fail-load', 'did-frame-navigate', 'did-finish-load', 'will-navigate']) {
    view.addEventListener(name, (event) => {
      event.preventDefault()
      const path = event.url && new URL(event.url).pathname
      events.push([name, path, event.httpResponseCode].filter(Boolean).join(' '))
    })
  }
  const heard = (name) => new Promise((resolve) => view.addEventListener(name, resolve, { once: true }))
  const show = (url) => { const loaded = heard('did-finish-load'); view.src = url; return loaded }
</script>`

// The click at 50, 25 hits the middle of a button of 100 by 50 pixels, whose handler focuses the
// input. The keys wait for that focus, since they would otherwise go to another element. Input is
// sent without awaiting it, so the script polls the guest for the effect.
test('an embedded page is seen, tells its element what it loads, and hears the pointer and the keys', async () => {
  // The pixel at 399, 299 is the last one inside the view, so its colour shows that the guest is
  // drawn up to its far corner. The guest's rgb(10 20 30) reads as 30,20,10,255 because bitmaps
  // put blue first.
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ window, run, inside, until, send, origin }) => {
        await run('show("' + origin + '/missing")')
        await inside('void button.addEventListener("click", () => input.focus())')
        for (const type of ['mousePressed', 'mouseReleased']) send('MouseEvent', { type, x: 50, y: 25, button: 'left', clickCount: 1 })
        await until(() => inside('document.activeElement === input'))
        for (const key of 'héy') {
          send('KeyEvent', { type: 'keyDown', key, text: key })
          send('KeyEvent', { type: 'keyUp', key })
        }
        await until(() => inside('input.value === "héy"'))
        tell(await inside('[innerWidth, innerHeight]'))
        tell(await run('events'))
        await inside('void (document.documentElement.style.background = "rgb(10 20 30)")')
        await until(async () => {
          const picture = electron.nativeImage.createFromBuffer(await window.webContents.picture())
          return picture.crop({ x: 399, y: 299, width: 1, height: 1 }).toBitmap().join() === '30,20,10,255'
        })
        tell('seen')
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  // The guest's viewport is the size that the style gives the element.
  expect(await told()).toEqual([400, 300])
  // A 404 with a body is still a page that loads: the code comes with did-frame-navigate, and
  // did-fail-load stays out.
  expect(await told()).toEqual(['did-start-navigation /missing', 'did-frame-navigate /missing 404', 'did-finish-load'])
  expect(await told()).toBe('seen')
})

// The guest's body is 360 pixels high in a view of 300, so it can scroll by 60, while the page
// around it has 3000 pixels. The script waits for the cursor to show on the view after the pointer
// has moved there, and only then turns the wheel.
test('the wheel scrolls an embedded page, and the page around it once that is at its end', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ run, inside, until, send, origin }) => {
        const mouse = (event) => send('MouseEvent', { x: 200, y: 200, ...event })
        const wheel = () => mouse({ type: 'mouseWheel', deltaX: 0, deltaY: 120 })
        await run('document.body.style.height = "3000px"; show("' + origin + '/")')
        await inside('void (document.body.style.height = "360px")')
        mouse({ type: 'mouseMoved' })
        await until(() => run('getComputedStyle(view.firstChild).cursor === "default"'))
        wheel()
        await until(() => inside('scrollY === 60'))
        tell(await run('scrollY'))
        await until(async () => {
          wheel()
          return run('scrollY > 0')
        })
        tell(await inside('scrollY'))
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  // The first turn asks for 120 and the guest uses 60; the rest of that turn must not move the
  // outer page.
  expect(await told()).toBe(0)
  // Later turns are repeated until the outer page moves, and the guest must still stand at its
  // end.
  expect(await told()).toBe(60)
})

// A place is written as the outer page's focused element, then the id of the guest's:
// webview,input means that the view has the focus outside and the input inside. In after, the
// second part is empty because the guest has let go. The script waits for each place before the
// next key, as a Tab sent too early would start from the wrong one.
test('the Tab key goes through an embedded page and on to what follows it, and back', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ run, inside, until, send, origin }) => {
        await run('show("' + origin + '/")')
        const tab = (modifiers = 0) => send('KeyEvent', { type: 'rawKeyDown', key: 'Tab', code: 'Tab', windowsVirtualKeyCode: 9, modifiers })
        const focused = async () => [await run('document.activeElement.id || document.activeElement.localName'), await inside('document.activeElement.id')].join()
        await run('second.innerHTML = "<button id=after>After</button>"; view.focus()')
        const places = ['webview,button', 'webview,input', 'webview,out', 'after,']
        for (const place of places) {
          tab()
          await until(async () => (await focused()) === place)
        }
        tell('through')
        tab(8)
        await until(async () => (await focused()) === 'webview,')
        for (const place of ['webview,out', 'webview,input']) {
          tab(8)
          await until(async () => (await focused()) === place)
        }
        tell('back')
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  expect(await told()).toBe('through')
  // Modifier 8 is Shift. The way back has a stop of its own: from the button after the view, focus
  // first returns to the view with no element with an id focused inside, then goes to the link and
  // the input.
  expect(await told()).toBe('back')
})

// Two presses with click counts 1 and 2 make the double click. In letters of 60 pixels the point
// 50, 30 lies within the first word. The copy, with modifier 2 for Ctrl, waits until something is
// selected, since there would be nothing to copy before.
test('a double click chooses a word of an embedded page, and the keyboard copies it for everybody', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ run, inside, until, send, origin }) => {
        await run('show("' + origin + '/")')
        await inside('void (document.body.innerHTML = "<p style=\\'font-size: 60px\\'>One two</p>")')
        for (const clickCount of [1, 2]) for (const type of ['mousePressed', 'mouseReleased'])
          send('MouseEvent', { type, clickCount, button: 'left', x: 50, y: 30 })
        await until(() => inside('String(getSelection()).length > 0'))
        send('KeyEvent', { type: 'rawKeyDown', key: 'c', code: 'KeyC', windowsVirtualKeyCode: 67, modifiers: 2 })
        await until(() => electron.clipboard.readText())
        tell(await electron.clipboard.readText())
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  // Read through the main process's clipboard, so the text has left the guest, and it is the word
  // alone without its neighbour.
  expect(await told()).toBe('One')
})

// The handlers are set before the window opens, so they also see the first guest. The page asks
// for nodeIntegration in an attribute, and the main process finds that wish in the preferences
// before the guest is attached. It then refuses one navigation, and later a whole guest, by
// calling preventDefault.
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
      openWindow().then(async ({ run, inside, until, origin }) => {
        await run('view.setAttribute("webpreferences", "nodeIntegration=yes"); show("' + origin + '/")')
        await inside('void out.click()')
        await until(() => run('events.at(-1) === "will-navigate /out" && !view.isLoading()'))
        tell(await run('new URL(view.getURL()).pathname'))
        await run('view.remove(); view.src = "' + origin + '/refused"; second.append(view)')
        tell(await run('try { view.getURL() } catch (error) { error.message }'))
      })`,
    page: PAGE,
  })
  const { told } = app.runAlone()
  expect(await told()).toEqual(['persist:site', true])
  // The page heard will-navigate for /out, yet the view stays at the address it had, because the
  // main process refused.
  expect(await told()).toBe('/')
  // Taking the view out and putting it back attaches it anew, so the handler tells the preferences
  // a second time, now for the refused address.
  expect(await told()).toEqual(['persist:site', true])
  // After the refusal the element stands in the page without a guest, and its methods throw as
  // they do for one outside the document.
  expect(await told()).toContain('must be attached to the DOM')
})

// The counter in localStorage belongs to the partition, the variable here to a single document.
// Together they tell whether a guest is new and whether its storage is the old one.
test('an element that moves gets a new guest on the same storage, which outlives the app and is nobody else’s', async () => {
  const app = await createFixture({
    main: `${SITE}
      openWindow().then(async ({ run, inside, origin }) => {
        const visit = () => inside('localStorage.visits = Number(localStorage.visits ?? 0) + 1')
        await run('show("' + origin + '/")')
        const guest = await run('view.getWebContentsId()')
        tell([await visit(), await inside('globalThis.here = true')])
        await run('{ const loaded = heard("did-finish-load"); second.append(view); loaded }')
        tell([await visit(), await inside('typeof here'), guest !== (await run('view.getWebContentsId()'))])
        const names = async (partition) => (await session.fromPartition(partition).cookies.get({ url: origin })).map(({ name }) => name)
        tell([await names('persist:site'), await names('')])
        app.quit()
      })`,
    page: PAGE,
  })
  const first = app.runAlone()
  expect(await first.told()).toEqual([1, true])
  // After the move the count goes on from 1 to 2, while the variable is gone and the id has
  // changed: a new guest on the old storage.
  expect(await first.told()).toEqual([2, 'undefined', true])
  // The site's cookie is found in the view's partition, and the default one, named by an empty
  // string, has none.
  expect(await first.told()).toEqual([['visited'], []])
  // The second run needs the data folder and the port of the first, so the first must have ended.
  await first.ended
  const second = app.runAlone()
  // The count of 3 can only come from disk, since this is another process; the variable is set
  // afresh.
  expect(await second.told()).toEqual([3, true])
})
