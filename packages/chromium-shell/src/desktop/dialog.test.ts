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
  await shell.answer({ button: 0 })
  expect(await told()).toBe(0)
  await shell.answer({ files: ['/elsewhere/report.txt'] })
  expect(await told()).toEqual({ canceled: false, filePath: '/elsewhere/report.txt' })
  expect(await shell.dialogs()).toMatchObject([
    { kind: 'message', message: 'Reset it?', buttons: ['Reset', 'Keep'] },
    { kind: 'save', title: 'Save report', defaultPath: 'report.txt' },
  ])
})

test('with nobody there to answer, dialogs are dismissed', async () => {
  const app = await createFixture({ main: ASK })
  const { told } = app.runAlone()
  expect(await told()).toBe(1)
  expect(await told()).toEqual({ canceled: true, filePath: '' })
})
