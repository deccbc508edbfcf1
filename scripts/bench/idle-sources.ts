import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { pollFeeds, readText } from '../../app/src/overlay-server/overlay/poll-feeds.ts'
import { startRunningApp } from '../running-app.ts'

const SOURCES = 50
const SETTLE = 4000
const SECONDS = 10
/** How Linux counts a process's time on the processor. */
const TICKS_PER_SECOND = 100

async function processorSeconds(pid: number): Promise<number> {
  const fields = (await readFile(`/proc/${pid}/stat`, 'utf8')).split(') ')[1]!.split(' ')
  return (Number(fields[11]) + Number(fields[12])) / TICKS_PER_SECOND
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

/** The share of one core that the main process needs for many sources that have nothing to show. */
export async function idleSources(): Promise<number> {
  const app = await startRunningApp()
  const stops: (() => void)[] = []
  try {
    await app.pair()
    for (let source = 0; source < SOURCES; source += 1) stops.push(pollLikeAPage(app.overlayOrigin))
    await wait(SETTLE)
    const before = await processorSeconds(app.process.pid!)
    await wait(SECONDS * 1000)
    return ((await processorSeconds(app.process.pid!)) - before) / SECONDS
  } finally {
    for (const stop of stops) stop()
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log(`${((await idleSources()) * 100).toFixed(1)} %`)
