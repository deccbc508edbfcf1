import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { type RunningApp, startRunningApp } from '../running-app.ts'
import { PLATFORMS, raid } from './chat-feed.ts'

const SECONDS = 20

interface MainThreadFigures {
  /** The longest that it worked in one go, in milliseconds. Chat, alerts and browser sources all waited for so long. */
  longest: number
  /** How often in a second somebody waited for more than a frame. */
  late: number
}

const FRAME = 16

/** What the app's main process does in one go while something runs, such as a broadcast. */
export async function mainThreadDuring(
  prepare: (app: RunningApp) => Promise<unknown>,
  work: (app: RunningApp) => Promise<unknown>,
): Promise<MainThreadFigures> {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-work-'))
  const notes = join(folder, 'work')
  const module = pathToFileURL(join(import.meta.dirname, 'note-work.ts')).href
  const app = await startRunningApp({ environment: { NODE_OPTIONS: `--import=${module}`, QIV_WORK_NOTES: notes } })
  const { pid } = app.process
  let [from, until] = [0, 0]
  try {
    await prepare(app)
    from = Date.now()
    await work(app)
    until = Date.now()
  } finally {
    await app.close()
  }
  const noted = JSON.parse(await readFile(`${notes}-${pid}.json`, 'utf8')) as [at: number, milliseconds: number][]
  await rm(folder, { recursive: true })
  const times = noted.filter(([at]) => at > from && at <= until).map(([, milliseconds]) => milliseconds)
  return {
    longest: Math.max(0, ...times),
    late: times.filter((time) => time > FRAME).length / ((until - from) / 1000),
  }
}

/** While three chats bring 100 lines a second. */
export function mainThreadInRaid(): Promise<MainThreadFigures> {
  async function readChats(app: RunningApp): Promise<void> {
    await app.pair()
    await app.readChats(...PLATFORMS)
  }
  return mainThreadDuring(readChats, (app) => raid(app, SECONDS))
}

export function mainThreadText({ longest, late }: MainThreadFigures): string {
  return `${longest.toFixed(0)} ms, and ${late.toFixed(1)} times a second more than a frame`
}

if (process.argv[1] === import.meta.filename) console.log(mainThreadText(await mainThreadInRaid()))
