/*
 * Runs the code that talks to the capture helper against a real child process. A small Node script
 * is written to a temporary folder and plays the helper, answering by the command it is given. One
 * test then goes through listing, watching and hearing with the same game.
 */
import { chmod, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ChildPrograms } from '../../../base/core/main/index.ts'
import type { CaptureHelperPlace } from './capture-helper.ts'
import { nativeCaptureInventory, watchFullscreenCapture } from './native-windows.ts'
import { BroadcastProcessAudio } from './process-audio.ts'

/** Speaks as the capture helper does on Windows, with one game that is in front and hums. */
const script = `#!${process.execPath}
const [command, , pid] = process.argv.slice(2)
const game = { window: '42', pid: 42, created: '900' }
process.stdin.on('data', (words) => words.includes('q') && process.exit(0)).on('end', () => process.exit(0))
if (command === 'inventory') process.stdout.write(JSON.stringify([game]), () => process.exit(0))
if (command === 'watch') console.log(JSON.stringify(game))
if (command === 'audio' && pid !== '42') process.exit(3)
if (command === 'audio') {
  process.stdout.write('QIVA48000')
  setInterval(() => process.stdout.write(Buffer.from(new Float32Array(960).fill(0.5).buffer)), 10)
}
`

let folder: string
let helper: CaptureHelperPlace
const programs = new ChildPrograms()

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-capture-'))
  const executable = join(folder, 'capture')
  await writeFile(executable, script)
  // The script is started as a program through its first line, which needs the right to execute.
  await chmod(executable, 0o755)
  helper = { programs, executable, ownPid: 1 }
})
afterAll(async () => {
  // Ends the children that still run before their program is deleted.
  programs.killAll()
  await rm(folder, { recursive: true })
})

test('a game is found, followed and heard through a program of its own, which ends when it is asked to', async () => {
  const [game] = await nativeCaptureInventory(helper)
  const followed = Promise.withResolvers<unknown>()
  const stop = watchFullscreenCapture(helper, {
    check() {},
    target: followed.resolve,
    // If the watcher ends early, the wait below fails at once instead of running into the time
    // limit.
    failure: () => followed.reject(new Error('The watcher has ended.')),
  })
  expect(await followed.promise).toEqual(game)
  stop()

  const audio = new BroadcastProcessAudio({ helper, target: game!, check() {} })
  // The script writes 960 samples of 0.5 every 10 ms, but they arrive only once the process is up,
  // so read is asked repeatedly.
  await expect.poll(() => audio.read().length).toBeGreaterThan(0)
  audio.close()
  // For any pid but 42 the script exits with code 3. The exit is noticed some time later, so read
  // is tried until it throws.
  const gone = new BroadcastProcessAudio({ helper, target: { pid: 7, created: '1' }, check() {} })
  const refused = () => expect(() => gone.read()).toThrow('No desktop fallback was selected.')
  await vi.waitFor(refused, { timeout: 20_000 })
})
