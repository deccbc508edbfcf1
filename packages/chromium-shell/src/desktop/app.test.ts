/*
 * Runs small apps, given as source text, and checks the values they pass to tell, in order, and
 * mostly also the exit code. Between them the tests cover quitting, the single instance lock, a
 * browser that fails to start, protected storage and utility processes.
 */
import { expect, test } from 'vitest'
import { createFixture } from '../testing/fixture-app.ts'

test('a quit can be refused by the app and by a window, and ends the app when nobody minds', async () => {
  const app = await createFixture({
    main: `
      const refuseOnce = (emitter, name) => emitter.once(name, (event) => { event.preventDefault(); tell(name) })
      app.on('will-quit', () => tell('will-quit'))
      app.whenReady().then(() => {
        refuseOnce(app, 'before-quit')
        refuseOnce(new BrowserWindow(), 'close')
        tell('ready')
      })`,
  })
  const { told, shell, ended } = await app.run()
  expect(await told()).toBe('ready')
  // Each refusal is registered with once and stops a single quit, so each of the three quits gets
  // one step further: to before-quit, to the window's close, to will-quit.
  await shell.quit()
  expect(await told()).toBe('before-quit')
  await shell.quit()
  expect(await told()).toBe('close')
  expect(await shell.windows()).toHaveLength(1)
  // This also shows that a window's refusal ends the quit under way; otherwise quit() would return
  // at once here.
  await shell.quit()
  expect(await told()).toBe('will-quit')
  expect(await ended).toBe(0)
})

test('a second start on the same data hands its words to the first and ends', async () => {
  const app = await createFixture({
    main: `
      app.on('second-instance', (_event, words) => tell(words.at(-1) === folder))
      if (app.requestSingleInstanceLock()) tell('first')
      else app.quit()`,
  })
  const first = app.runAlone()
  // Waiting for this word makes sure that the first start holds the lock before the second one
  // asks for it.
  expect(await first.told()).toBe('first')
  const second = app.runAlone()
  expect(await second.ended).toBe(0)
  expect(await first.told()).toBe(true)
})

test('without a Chromium that runs, the app ends instead of waiting for windows', async () => {
  const app = await createFixture({ main: 'app.whenReady().then(() => new BrowserWindow())' })
  // Node itself takes the browser's place: a program that can be run, but does not speak the
  // debugging protocol.
  const { ended } = app.runAlone({ QIV_CHROMIUM: process.execPath })
  expect(await ended).toBe(1)
})

test('what protected storage sealed is opened by the next start, and by none without it', async () => {
  const app = await createFixture({
    main: `
      import { existsSync, readFileSync, writeFileSync } from 'node:fs'
      const file = folder + '/data/secret'
      app.whenReady().then(() => {
        if (!safeStorage.isEncryptionAvailable()) tell('unavailable')
        else if (existsSync(file)) tell(safeStorage.decryptString(readFileSync(file)))
        else {
          const sealed = safeStorage.encryptString('stream key')
          writeFileSync(file, sealed)
          tell(sealed.includes('stream key'))
        }
        app.quit()
      })`,
  })
  const run = async (environment?: Record<string, string>) => {
    const { told, ended } = app.runAlone(environment)
    const value = await told()
    // The runs share one data folder, so each must have ended before the next begins.
    await ended
    return value
  }
  // The first run finds no file, seals the text and tells whether the sealed bytes still contain
  // it. The second finds the file and opens it.
  expect(await run()).toBe(false)
  expect(await run()).toBe('stream key')
  expect(await run({ QIV_SHELL_SAFE_STORAGE: 'off' })).toBe('unavailable')
})

test('a utility process speaks with the app through its parent port', async () => {
  const app = await createFixture({
    main: `
      import { writeFileSync } from 'node:fs'
      const script = "process.parentPort.on('message', ({ data }) => { process.parentPort.postMessage(data * 2); process.exit(3) })"
      writeFileSync(folder + '/worker.js', script)
      const worker = utilityProcess.fork(folder + '/worker.js')
      worker.on('message', tell)
      worker.on('exit', tell)
      worker.postMessage(21)`,
  })
  const { told } = app.runAlone()
  // The worker doubles 21 and exits with 3 right afterwards; its message must still arrive, and
  // before the exit code.
  expect(await told()).toBe(42)
  expect(await told()).toBe(3)
})
