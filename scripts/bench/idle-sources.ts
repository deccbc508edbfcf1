import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { pollFeeds, readText } from '../../app/src/base/overlay-server/overlay/poll-feeds.ts'
import { startRunningApp } from '../running-app.ts'
import { processorSeconds } from './processor-seconds.ts'

const SOURCES = 50
const SETTLE = 15_000
const SECONDS = 10

interface IdleSourcesFigures {
  /** The share of one core that the main process needs. */
  app: number
  /** The same for a bare Node.js server under the same requests: on a busy machine, both need more. */
  bare: number
}

/** Reads what an alerts page reads while nothing happens, as often as it does. */
function pollLikeAPage(origin: string): () => void {
  let cursors = 'after=0&testAfter=0&directAfter=-1&initialize=1'
  async function readEvents(): Promise<void> {
    const answer = JSON.parse(await readText(`${origin}/events?${cursors}`))
    cursors = `after=${answer.nextAfter}&testAfter=${answer.testAfter}&directAfter=${answer.directAfter}`
  }
  async function readProject(): Promise<void> {
    await readText(`${origin}/studio-state?project=live&format=landscape`)
  }
  return pollFeeds([
    { everyMs: 1000, read: readEvents },
    { everyMs: 2000, read: readProject },
  ])
}

/** What many sources cost that have nothing to show. */
export async function idleSources(): Promise<IdleSourcesFigures> {
  const app = await startRunningApp()
  const bare = spawn(process.execPath, [join(import.meta.dirname, 'bare-server.ts')], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const stops: (() => void)[] = []
  try {
    const [port] = await once(bare.stdout, 'data')
    await app.pair()
    const origins = [app.overlayOrigin, `http://127.0.0.1:${String(port).trim()}`]
    for (let source = 0; source < SOURCES; source += 1) stops.push(...origins.map(pollLikeAPage))
    await wait(SETTLE)
    const spent = () => Promise.all([app.process.pid, bare.pid].map(processorSeconds))
    const before = await spent()
    await wait(SECONDS * 1000)
    const [ours = 0, theirs = 0] = (await spent()).map((seconds, index) => (seconds - before[index]!) / SECONDS)
    return { app: ours, bare: theirs }
  } finally {
    for (const stop of stops) stop()
    bare.kill()
    await app.close()
  }
}

export function idleSourcesText({ app, bare }: IdleSourcesFigures): string {
  return `${(app * 100).toFixed(1)} %, a bare Node.js server ${(bare * 100).toFixed(1)} %`
}

if (process.argv[1] === import.meta.filename) console.log(idleSourcesText(await idleSources()))
