/*
 * Runs the page script for dialogs inside a real window and operates its box by script, once by
 * button and once by dismissal. Afterwards it checks that page and history are as before.
 */
import { expect, test } from 'vitest'
import script from '../page/on-screen.ts?script'
import { createFixture } from '../testing/fixture-app.ts'

const QUESTION = { title: 'Save', message: 'Save it as:', detail: '', buttons: ['Save', 'Cancel'], cancelId: 1 }

/**
 * The box is awaited only at the end: `act` has to press something while the promise in `answer`
 * is still open.
 */
const show = (box: object, act: string) => `
  ${script}
  const answer = hosted.showBox(${JSON.stringify(box)})
  const box = document.documentElement.lastElementChild.shadowRoot
  ${act}
  answer`

/**
 * A policy that forbids the page to load anything, to show that the box appears all the same.
 */
const PAGE = '<meta http-equiv="Content-Security-Policy" content="default-src \'none\'">'

test('a window shows a dialog above its page and gives back what was pressed and written', async () => {
  const presses = [
    show(
      { ...QUESTION, text: 'a.txt' },
      `box.querySelector('input').value = 'b.txt'; box.querySelector('button').click()`,
    ),
    show(QUESTION, `box.querySelector('dialog').requestClose()`),
  ]
  // The braces around each press give its constants a scope of their own, so the second press can
  // declare them again.
  const app = await createFixture({
    page: PAGE,
    main: `
      app.whenReady().then(async () => {
        const window = new BrowserWindow()
        await window.loadFile(folder + '/page.html')
        for (const press of ${JSON.stringify(presses)}) tell(await window.webContents.executeJavaScript('{' + press + '}'))
        tell(await window.webContents.executeJavaScript('[document.documentElement.children.length, history.length]'))
      })`,
  })
  const { told } = await app.run()
  expect(await told()).toEqual({ button: 0, text: 'b.txt' })
  expect(await told()).toMatchObject({ button: 1 })
  // Nothing of it stays in the page, and no page lies behind the app's.
  expect(await told()).toEqual([2, 1])
})
