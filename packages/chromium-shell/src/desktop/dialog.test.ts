/*
 * Runs small apps in the real shell and checks how their dialogs end. The apps report values
 * through `tell`, which the tests read in the same order with `told`, while `shell.answer` plays
 * the person. The last test runs the app with nobody to answer.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

const ASK = `
  app.whenReady().then(async () => {
    const { response } = await dialog.showMessageBox({ title: 'Reset', message: 'Reset it?', buttons: ['Reset', 'Keep'], cancelId: 1 })
    tell(response)
    tell(await dialog.showSaveDialog({ title: 'Save report', defaultPath: 'report.txt' }))
  })`

test('a test answers dialogs, before or after they are asked', async () => {
  const app = await createFixture({ main: ASK })
  const { told, shell } = await app.run()
  // Nothing waits for the dialog to be open, so this answer may arrive ahead of its question.
  await shell.answer({ button: 0 })
  expect(await told()).toBe(0)
  await shell.answer({ files: ['/elsewhere/report.txt'] })
  expect(await told()).toEqual({ canceled: false, filePath: '/elsewhere/report.txt' })
  expect(await shell.dialogs()).toMatchObject([
    { kind: 'message', message: 'Reset it?', buttons: ['Reset', 'Keep'] },
    { kind: 'save', title: 'Save report', defaultPath: 'report.txt' },
  ])
})

test('a page’s own questions are answered like the app’s, and the app decides whether a page may hold on', async () => {
  // The page holds on in both attempts to leave. At first no listener objects, so the load ends
  // with `ERR_ABORTED`. Then `will-prevent-unload` is prevented, which overrules the page, and the
  // load succeeds.
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow()
      const { webContents } = window
      await window.loadFile(folder + '/page.html')
      tell(await webContents.executeJavaScript("confirm('Delete it?')"))
      await webContents.executeJavaScript("addEventListener('beforeunload', (event) => event.preventDefault())")
      const leave = async () => {
        // Chromium only listens to a page that a person has touched.
        await webContents.executeJavaScript('0', true)
        return window.loadFile(folder + '/page.html', { query: { next: '' } }).then(() => 'left', ({ code }) => code)
      }
      tell(await leave())
      webContents.on('will-prevent-unload', (event) => event.preventDefault())
      tell(await leave())
    })`,
  })
  const { told, shell } = await app.run()
  // Button 0 is OK, which `confirm` gives to the page as true.
  await shell.answer({ button: 0 })
  expect([await told(), await told(), await told()]).toEqual([true, 'ERR_ABORTED', 'left'])
})

test('with nobody there to answer, dialogs are dismissed', async () => {
  const app = await createFixture({ main: ASK })
  const { told } = app.runAlone()
  // The `cancelId` of the question, not the first button.
  expect(await told()).toBe(1)
  expect(await told()).toEqual({ canceled: true, filePath: '' })
})
