import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { TestPlatform } from '../../tests/test-platform.ts'
import { FullBroadcast, makeFilm, testCapture } from '../full-broadcast.ts'
import { startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'
import { processorSeconds } from './processor-seconds.ts'

const ROUNDS = 3
const SECONDS = 8
/** A stream runs for hours: what its start leaves to compile and to collect is no part of the figure. */
const SETTLE = 5000

async function memoryOf(pid: number | undefined): Promise<number> {
  return Number(/VmRSS:\s+(\d+)/.exec(await readFile(`/proc/${pid}/status`, 'utf8'))![1])
}

/**
 * What the main process does while a full scene goes to six platforms, as a multiple of what it does for one, and its
 * memory after the last of such streams as a multiple of that after the first.
 */
export async function sixOutputs(): Promise<{ work: number; memory: number }> {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-six-outputs-'))
  const platform = await TestPlatform.open(folder)
  const app = await startRunningApp({ environment: testCapture })
  const { pid } = app.process
  const one: number[] = []
  const six: number[] = []
  const memory: number[] = []
  try {
    await app.pair()
    const broadcast = new FullBroadcast(app)
    await broadcast.arrange(await makeFilm(folder, true))
    const workFor = async (outputs: number) => {
      await broadcast.goLive('landscape', platform.server, outputs)
      await wait(SETTLE)
      const before = await processorSeconds(pid)
      await wait(SECONDS * 1000)
      const work = (await processorSeconds(pid)) - before
      await broadcast.ask('stopBroadcastLive')
      return work
    }
    for (let round = 0; round < ROUNDS; round += 1) one.push(await workFor(1))
    for (let round = 0; round < ROUNDS; round += 1) {
      six.push(await workFor(6))
      memory.push(await memoryOf(pid))
    }
  } finally {
    await app.close()
    await platform.kill()
    await rm(folder, { recursive: true, force: true })
  }
  return { work: middle(six) / middle(one), memory: memory.at(-1)! / memory[0]! }
}

if (process.argv[1] === import.meta.filename) console.log(await sixOutputs())
