/*
 * Builds the shell once and starts small apps in it, each from a temporary folder with its own
 * data. The main script speaks to the test through standard output: lines that begin with told
 * carry JSON, which either answers a waiting request or is queued for the next one. An app can
 * also be started with a control socket, to which a client is then connected. Folders and
 * processes are cleared when a test ends, and once more after the whole test file.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { build } from 'esbuild'
import { afterAll, onTestFinished } from 'vitest'
import { standInBundles } from '../../../../scripts/bundles.ts'
import { connectShell, type ShellClient } from '../control-client.ts'

export interface Fixture {
  /** The main script's text. `tell` in it speaks to the test, `folder` is where the app lies. */
  main: string
  /**
   * The preload file is written even when this is left out, but the main script must name it for a
   * window itself.
   */
  preload?: string
  page?: string
}

interface FixtureRun {
  shell: ShellClient
  /** The next thing that the main script told. */
  told(): Promise<unknown>
  /** The exit code. */
  ended: Promise<number>
}

interface FixtureApp {
  run(environment?: Record<string, string>): Promise<FixtureRun>
  /** Runs with nobody at the controls. */
  runAlone(environment?: Record<string, string>): Omit<FixtureRun, 'shell'>
}

/**
 * Shares one module scope with the main script, which therefore cannot declare these names again.
 * The data folder is set before the script's own statements run, and an undefined value is told as
 * null.
 */
const PRELUDE = `import * as electron from 'electron'
const { app, BrowserWindow, dialog, ipcMain, safeStorage, session, utilityProcess } = electron
const tell = (value) => console.log('told ' + JSON.stringify(value ?? null))
const folder = import.meta.dirname
app.setPath('userData', folder + '/data')
`

/**
 * Keeps the promise rather than its result, so fixtures created at the same time share one build.
 */
let shell: Promise<string> | undefined

/** What remains when a test runs out of time, too. */
const leftovers: (() => unknown)[] = []
afterAll(() => Promise.all(leftovers.map((remove) => remove())))

/** Builds the shell as a start does, once for each test file. */
async function buildShell(): Promise<string> {
  const outdir = await mkdtemp(join(tmpdir(), 'qiv-shell-'))
  const [options] = await standInBundles()
  await build({ ...options, entryPoints: [join(import.meta.dirname, '../start.ts')], outdir })
  leftovers.push(() => rm(outdir, { recursive: true, force: true }))
  return join(outdir, 'start.js')
}

function listen(child: ChildProcess): FixtureRun['told'] {
  const values: unknown[] = []
  const waiting: PromiseWithResolvers<unknown>[] = []
  let complaints = ''
  child.stderr?.on('data', (text) => {
    complaints += text
  })
  // Unlike exit, close comes after the output streams have ended, so the complaints are complete.
  child.on('close', () => {
    for (const { reject } of waiting) reject(new Error(`The app ended without a word. ${complaints}`))
  })
  createInterface({ input: child.stdout! }).on('line', (line) => {
    if (!line.startsWith('told ')) return
    const value = JSON.parse(line.slice('told '.length))
    const first = waiting.shift()
    if (first) first.resolve(value)
    else values.push(value)
  })
  // Values come out in the order told. A request waits only when the queue is empty, so values and
  // waiting are not both filled.
  return () => {
    if (values.length > 0) return Promise.resolve(values.shift())
    const next = Promise.withResolvers<unknown>()
    waiting.push(next)
    return next.promise
  }
}

/** A small app in a folder of its own, which keeps its data from run to run until the test ends. */
export async function createFixture({ main, preload = '', page = '' }: Fixture): Promise<FixtureApp> {
  shell ??= buildShell()
  const program = await shell
  const folder = await mkdtemp(join(tmpdir(), 'qiv-fixture-'))
  const running: ChildProcess[] = []
  await mkdir(join(folder, 'data'))
  await writeFile(join(folder, 'package.json'), '{ "name": "fixture", "type": "module", "main": "main.js" }')
  await writeFile(join(folder, 'main.js'), PRELUDE + main)
  await writeFile(join(folder, 'preload.cjs'), preload)
  await writeFile(join(folder, 'page.html'), `<!doctype html><title>Fixture</title>${page}`)
  onTestFinished(async () => {
    // The folder goes only after its apps have ended, since a running one could still write into
    // it.
    for (const child of running.filter(({ exitCode }) => exitCode === null)) {
      child.kill()
      await once(child, 'exit')
    }
    await rm(folder, { recursive: true, force: true, maxRetries: 3 })
  })

  function runAlone(environment: Record<string, string> = {}): Omit<FixtureRun, 'shell'> {
    // Keeps the app off the display of whoever runs the tests. A test can still name one, as its
    // own environment is laid over this.
    const { DISPLAY: _display, WAYLAND_DISPLAY: _wayland, ...inherited } = process.env
    const env = { ...inherited, ...environment }
    const child = spawn(process.execPath, [program, folder], { env, stdio: ['ignore', 'pipe', 'pipe'] })
    running.push(child)
    // For an app that has already ended, this does nothing.
    leftovers.push(() => child.kill('SIGKILL'))
    return { told: listen(child), ended: once(child, 'exit').then(([code]) => code as number) }
  }

  return {
    runAlone,
    async run(environment = {}) {
      // Read before the new child is added: the first run gets control-0, the next control-1, so
      // runs in one folder do not share a socket.
      const socket = join(folder, `control-${running.length}`)
      const run = runAlone({ ...environment, QIV_SHELL_CONTROL: socket })
      return { ...run, shell: await connectShell(socket) }
    },
  }
}
