import { recordRecapEvent } from '../../app/src/evening/stream-reports/main/recap-events.ts'
import { RecapFile } from '../../app/src/evening/stream-reports/main/recap-file.ts'
import { finishStreamRecap, startStreamRecap } from '../../app/src/evening/stream-reports/recap-session.ts'
import { observeStream } from '../../app/src/evening/stream-reports/stream-readings.ts'
import type { StreamRecap } from '../../app/src/evening/stream-reports/stream-recap.ts'
import { middle } from './middle.ts'

const HOURS = 12
const LINES = 100_000
const VIEWERS = 12_000
const START = Date.parse('2026-10-18T12:00:00.000Z')
const EVENINGS = 100
const PLATFORMS = ['twitch', 'kick', 'youtube'] as const

interface StreamReportFigures {
  /** To count one more line at the end, in milliseconds, in the middle. */
  line: number
  /** What the report takes in its file. */
  megabytes: number
  /** The longest time for which nobody else is answered while many of them are read, as a share of the whole time. */
  heldUp: number
}

async function longestTurn(recap: StreamRecap): Promise<number> {
  const ended = finishStreamRecap(recap)
  const history = Array.from({ length: EVENINGS }, (_, index) => ({ ...ended, id: `${index}` }))
  const body = Buffer.concat(new RecapFile().write({ log: 1, history }))
  const began = performance.now()
  let [last, longest] = [began, 0]
  const turn = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }
  const timer = setInterval(turn, 0)
  await new RecapFile().read(body)
  clearInterval(timer)
  turn()
  return longest / (last - began)
}

/** A report of a stream of 12 hours with 100,000 lines of chat, read once a minute on every platform. */
export async function streamReportFigures(): Promise<StreamReportFigures> {
  let recap = startStreamRecap({ creatorId: 'ada', now: new Date(START).toISOString() })
  const times: number[] = []
  for (let line = 0; line < LINES; line += 1) {
    const now = new Date(START + (line * HOURS * 3_600_000) / LINES).toISOString()
    const platform = PLATFORMS[line % PLATFORMS.length]!
    const event = {
      type: 'chat',
      platform,
      referenceId: `line-${line}`,
      authorId: `${(line * 7919) % VIEWERS}`,
    } as const
    const began = performance.now()
    recap = recordRecapEvent(recap, event, now)
    if (line >= LINES * 0.9) times.push(performance.now() - began)
  }
  for (let minute = 0; minute < HOURS * 60; minute += 1) {
    const checkedAt = new Date(START + minute * 60_000).toISOString()
    const live = { status: 'live', checkedAt, streamId: 'stream', viewers: minute, title: 'Twelve hours of everything' }
    recap = observeStream(
      recap,
      PLATFORMS.map((platform) => ({ platform, ...live })),
      checkedAt,
    )
  }
  const megabytes = JSON.stringify(recap).length / 1_000_000
  return { line: middle(times), megabytes, heldUp: await longestTurn(recap) }
}
