/*
 * Brings the app into trouble on purpose, from killed processes and a failing service to a taken
 * port and a full disk, and checks that saved things survive and that the creator is told in
 * words. The tests run at the same time, so each one uses processes it started itself and
 * registers its own cleanup. `noteConnection` and `hasSaid` belong together: the first records
 * inside the window what the header says, the second waits for an entry in that record.
 */
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { describe, type TestContext, test } from 'vitest'
import { dice } from '../app/src/base/core/fake-dice.ts'
import { end, freePort, launchApp } from '../scripts/launch.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

async function start({ onTestFinished }: TestContext, environment?: Record<string, string>): Promise<RunningApp> {
  const app = await startRunningApp({ environment })
  // Registered right after the start, so the app is closed even when the test fails halfway.
  onTestFinished(() => app.close())
  return app
}

/** Waits until the window's header says these words. */
const tells = ({ window }: RunningApp, words: string) => window.locator('header', { hasText: words }).first().waitFor()

/**
 * Asks for a check-in now instead of waiting for the regular one. The empty `then` drops the
 * result, so nothing has to be carried out of the window.
 */
const checkIn = ({ window }: RunningApp) => window.evaluate('qivBridge.refreshHealth().then(() => {})')

async function connection({ window }: RunningApp): Promise<string> {
  const words = ['headerComputerStatus', 'headerServiceStatus'].map((id) => window.locator(`#${id}`).textContent())
  return (await Promise.all(words)).join(', ')
}

/** From now on, `said` holds what the header says of the connection: the next regular check-in may change it at once. */
function noteConnection(): void {
  // Runs inside the window and can use only what is in its own body. `said` is shared as a global,
  // where `hasSaid` reads and shortens it.
  const said: string[] = []
  Object.assign(globalThis, { said })
  const look = () => {
    const parts = ['headerComputerStatus', 'headerServiceStatus'].map((id) => document.getElementById(id)!.textContent)
    // The observer also reports header changes that leave these two texts alone; only a differing
    // pair makes a new entry.
    if (parts.join(', ') !== said.at(-1)) said.push(parts.join(', '))
  }
  // Notes the present state first, so `said` is never empty when the waiting begins.
  look()
  const header = document.querySelector('header')!
  new MutationObserver(look).observe(header, { subtree: true, childList: true, characterData: true })
}

/** Waits until the header has said so, after what was waited for before. */
const hasSaid = ({ window }: RunningApp, words: string) =>
  window.waitForFunction((wanted) => {
    const { said } = globalThis as unknown as { said: string[] }
    const at = said.indexOf(wanted)
    // Drops what came before the match but keeps the match itself as the first entry. After
    // "Online", "Unavailable", "Online", waiting for "Unavailable" leaves the last two, so the
    // next wait for "Online" finds the later one and not the old.
    if (at > 0) said.splice(0, at)
    return at >= 0
  }, words)

/** A control center that nobody runs. */
const nowhere = { origin: 'https://127.0.0.1:9' }

/** Whether an overlay server listens here. */
const answers = (port: number) =>
  fetch(`http://127.0.0.1:${port}/`).then(
    () => true,
    () => false,
  )

/**
 * Makes each record large: turn 12 becomes 40,000 characters. A record that was only partly
 * written wouldn't match its own turn.
 */
const LENGTH = 20_000

/** Saves one record after the other and says which one is safe. */
const savesForEver = (path: string) => `
  import { JsonFiles } from '${pathToFileURL(join(import.meta.dirname, '../app/src/base/core/main/json-files.ts'))}'
  const path = ${JSON.stringify(path)}
  const files = new JsonFiles()
  const { value } = await files.read(path)
  for (let turn = (value?.turn ?? 0) + 1; ; turn += 1) {
    await files.write(path, { turn, words: String(turn).repeat(${LENGTH}) })
    console.log(turn)
  }`

/** Answers the last record that was said to be safe when the process was killed. */
async function killWhileSaving(path: string, moment: number): Promise<number> {
  // The program is handed over as text and run as a module, which lets it import and await at its
  // top level.
  const words = ['--disable-warning=ExperimentalWarning', '--input-type=module', '-e', savesForEver(path)]
  const child = spawn(process.execPath, words, { stdio: ['ignore', 'pipe', 'inherit'] })
  let said = ''
  child.stdout.on('data', (text) => {
    said += text
  })
  // The first output means that at least one record is safe, so there is a number to answer with
  // however short `moment` is. The listener above was added earlier and has already stored this
  // piece.
  await once(child.stdout, 'data')
  await wait(moment)
  child.kill('SIGKILL')
  // "close" comes after the output has ended as well, so `said` holds all that the process managed
  // to print; "exit" may come sooner.
  await once(child, 'close')
  return Number(said.trim().split('\n').at(-1))
}

describe.concurrent('nothing is lost and the creator is told', () => {
  test('when the process is killed in the middle of a save', async ({ expect, onTestFinished }) => {
    const folder = await mkdtemp(join(tmpdir(), 'qiv-killed-'))
    onTestFinished(() => rm(folder, { recursive: true }))
    const roll = dice(7)
    const rounds = ['a', 'b', 'c', 'd'].map(async (name) => {
      const path = join(folder, `${name}.json`)
      // Each round goes on with the file that the last kill left, because the child continues from
      // the turn it reads there.
      for (let round = 0; round < 12; round += 1) {
        const safe = await killWhileSaving(path, roll() * 12)
        const { turn, words } = JSON.parse(await readFile(path, 'utf8'))
        expect(words).toBe(String(turn).repeat(LENGTH))
        // The file may be ahead of the last printed turn, when the kill fell between the write and
        // the message. It must never be behind.
        expect(turn).toBeGreaterThanOrEqual(safe)
      }
    })
    await Promise.all(rounds)
  })

  test('when the service refuses, sends something else or is silent', async (context) => {
    const { expect } = context
    const app = await start(context)
    // `rest` comes last, so a caller's `times: 1` replaces the 99.
    const fault = (path: string, kind: string, rest = {}) => app.hand({ do: 'fault', path, kind, times: 99, ...rest })
    const noFaults = () => app.hand({ do: 'reset' })

    await app.window.click('text="Use a pairing code"')
    for (const [kind, words] of [
      ['answer', 'The QIV service is temporarily unavailable.'],
      ['text', 'The QIV service gave an incomplete answer, so nothing was changed.'],
      ['empty', 'The QIV service gave an incomplete answer, so nothing was changed.'],
      ['cut', 'This computer could not be connected.'],
    ] as const) {
      // Each attempt gets a code of its own, and the fault spoils one request, so no round depends
      // on the one before.
      const { code } = await app.hand({ do: 'pair' })
      await fault('/api/bridge/pair', kind, { times: 1 })
      await app.window.fill('#code', String(code))
      await app.window.click('#pair')
      await app.window.locator('#pairingStatus', { hasText: words }).waitFor()
    }
    // After four failed attempts the app must not count as connected, not even in part.
    expect(await connection(app)).toBe('Not connected, Connect this computer')
    await app.pair()

    await app.window.evaluate(noteConnection)
    for (const [kind, words] of [
      ['cut', 'QIV cannot be reached.'],
      ['text', 'QIV cannot be reached.'],
    ] as const) {
      await fault('/', kind)
      await checkIn(app)
      // This also clears older entries from the record, so the "Unavailable" awaited below has to
      // be one that followed. Two check-ins fail before that message is expected.
      await hasSaid(app, 'Connected, Online')
      await checkIn(app)
      await tells(app, words)
      await hasSaid(app, 'Connected, Unavailable')
      await noFaults()
      await checkIn(app)
      await hasSaid(app, 'Connected, Online')
    }

    // One refusal of the key costs the creator nothing that they were doing.
    await app.openPage('community')
    const answer = app.window.getByLabel('Message to your chats')
    await answer.fill('Thanks for being here!')
    // One 401 disconnects the app, and the next check-in connects it again. The half-written
    // message must still stand in its field afterwards.
    await fault('/api/bridge/heartbeat', 'answer', { times: 1, status: 401 })
    await checkIn(app)
    await hasSaid(app, 'Not connected, Online')
    await checkIn(app)
    await hasSaid(app, 'Connected, Online')
    expect(await answer.inputValue()).toBe('Thanks for being here!')

    await fault('/api/bridge/heartbeat', 'silent')
    await app.restart()
    await app.window.getByText('Your connection is kept. The app tries again by itself.').waitFor()
    await noFaults()
    // Each poll makes a check-in of its own before it reads the header, so the test doesn't hang
    // on the timing of a single one.
    const reconnect = () => checkIn(app).then(() => connection(app))
    await expect.poll(reconnect).toBe('Connected, Online')

    // Signing out has to come to an end although this request gets no answer.
    await fault('logout', 'silent')
    await app.signOut()
  })

  test('when everything is killed just after something was kept in the window', async (context) => {
    const { expect } = context
    const app = await start(context)
    await app.pair()
    await app.window.evaluate(() => localStorage.setItem('qiv-kept', 'a rule for a name'))
    // Gives an empty text while the file isn't there yet, so the poll goes on instead of failing.
    const kept = async () => {
      const names = await readdir(app.data, { recursive: true })
      const file = names.find((name) => name.endsWith('page-storage.json'))
      return file ? readFile(join(app.data, file), 'utf8') : ''
    }
    await expect.poll(kept).toContain('a rule for a name')
    // Chromium would write it if it heard that the app is gone.
    for (const pid of execFileSync('pgrep', ['-f', `user-data-dir=${app.data}`], { encoding: 'utf8' }).split('\n')) {
      // The output of `pgrep` ends with a line break, so the last piece is empty. `Number('')` is
      // 0, and a kill of process 0 would hit the test's own process group.
      if (pid) process.kill(Number(pid), 'SIGKILL')
    }
    app.process.kill('SIGKILL')
    await app.restart()
    expect(await app.window.evaluate(() => localStorage.getItem('qiv-kept'))).toBe('a rule for a name')
  })

  test('when the window crashes and when it hangs', async (context) => {
    const { expect } = context
    const app = await start(context)
    await app.pair()
    await tells(app, 'natural voice is ready')
    for (const misfortune of ['crash', 'hang'] as const) {
      // The wait is set up before the misfortune, or the event could pass unheard. The hanging
      // window is expected to end in a crash event too, and the reload follows from there.
      const ended = app.window.waitForEvent('crash', { timeout: 60_000 })
      const [window] = await app.shell.windows()
      await app.shell[misfortune](window!.id, 120_000)
      await ended
      // A crashed page answers no more requests, so the app has to be joined anew before its
      // header can be read.
      await app.rejoin()
      await tells(app, "Tavrin's window stopped responding and was reloaded.")
      await expect.poll(() => connection(app)).toBe('Connected, Online')
    }
  })

  test('when another program has the port of the overlays', async (context) => {
    // Port 0 lets the system choose a free one, which stays taken until `other` closes.
    const other = createServer().listen(0, '127.0.0.1')
    await once(other, 'listening')
    const { port } = other.address() as AddressInfo
    const app = await start(context, { QIV_OVERLAY_PORT: String(port) })
    await tells(app, `another program uses port ${port}. Close that program, and they come back by themselves.`)
    other.close()
    // Nothing restarts the app here: the overlays must take the port by themselves once it is
    // free.
    await context.expect.poll(() => answers(port)).toBe(true)
  })

  test.runIf(process.platform === 'linux')('when the disk is full', async (context) => {
    const { expect } = context
    const app = await start(context)
    await app.pair()
    // From here on, the main process can't write a single byte to any file.
    execFileSync('prlimit', ['--pid', String(app.process.pid), '--fsize=0:unlimited'])
    await app.window.selectOption('#mode', 'combined')
    await app.window.locator('#roleStatus', { hasText: "This computer's disk is full" }).waitFor()
    // The limit was set for the old process alone, so the new one can write again. The mode is the
    // former one, since the change to "combined" never reached the disk.
    await app.restart()
    await tells(app, 'Online')
    expect(await app.window.inputValue('#mode')).toBe('tavrin')
  })

  test.for([
    { trouble: 'its folder cannot be written', center: nowhere, sentence: "can't save anything in its folder" },
    {
      trouble: 'its service is not secure',
      center: { origin: 'http://127.0.0.1:9' },
      sentence: 'by its https address',
    },
  ])('when $trouble', async ({ center, sentence }, { expect }) => {
    // This test file stands in the place of the app's folder, and nothing can be created beneath a
    // plain file. That holds for both cases, yet the second must complain about its address.
    const app = launchApp({ center, appData: import.meta.filename, output: 'pipe' })
    // Both waits begin together, so an exit that comes while the output is still being read isn't
    // missed.
    const [said, [code]] = await Promise.all([text(app.stdout!), once(app, 'exit')])
    expect(said).toContain(sentence)
    expect(code).toBe(1)
  })

  test('when it is started twice at once', async ({ expect, onTestFinished }) => {
    const appData = await mkdtemp(join(tmpdir(), 'qiv-twice-'))
    const overlayPort = await freePort()
    // The same folder and the same port for both, so they really get in each other's way.
    const apps = [1, 2].map(() => launchApp({ center: nowhere, appData, overlayPort, output: 'ignore' }))
    onTestFinished(async () => {
      for (const app of apps) await end(app)
      await rm(appData, { recursive: true, force: true, maxRetries: 3 })
    })
    // Either of the two may be the one that gives way; it has to leave with code 0, as this is no
    // failure.
    const [code] = await Promise.race(apps.map((app) => once(app, 'exit')))
    expect(code).toBe(0)
    await expect.poll(() => answers(overlayPort)).toBe(true)
    // An exit code of null means that the process hasn't ended by itself: exactly one is left.
    expect(apps.filter(({ exitCode }) => exitCode === null)).toHaveLength(1)
  })
})
