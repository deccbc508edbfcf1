import { withFewMarks } from './few-marks.ts'

/** Something that a page asks its server for, again and again. */
export interface Feed {
  everyMs: number
  /** Reads once. While reads fail, the page asks less and less often. */
  read(): Promise<void>
}

/** How long a page that has lost its server may need to notice that it is back. */
const LONGEST_PAUSE = 5000
const ANSWER_LIMIT = 10_000

/** Many sources start in the same moment; they shall not go on asking in the same moment. */
function spread(pause: number): number {
  return pause * (0.9 + Math.random() * 0.2)
}

/** Reads the feeds in one loop until it is stopped. */
export function pollFeeds(feeds: readonly Feed[]): () => void {
  const round = Math.min(...feeds.map(({ everyMs }) => everyMs))
  const readAt = new Map<Feed, number>()
  let failures = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let stopped = false

  async function readDue(): Promise<void> {
    const now = performance.now()
    // Half a round of leeway, so that a feed isn't a whole round late for a few milliseconds.
    const due = feeds.filter((feed) => now - (readAt.get(feed) ?? Number.NEGATIVE_INFINITY) >= feed.everyMs - round / 2)
    for (const feed of due) readAt.set(feed, now)
    const reads = await Promise.allSettled(due.map((feed) => feed.read()))
    failures = reads.some(({ status }) => status === 'rejected') ? failures + 1 : 0
    if (!stopped) timer = setTimeout(readDue, spread(Math.min(round * 2 ** failures, LONGEST_PAUSE)))
  }

  void readDue()
  return () => {
    stopped = true
    clearTimeout(timer)
  }
}

/** The server answers, and gives the page nothing. */
export class RefusedAnswer extends Error {
  readonly status: number

  constructor(status: number) {
    super(`The overlay server answered ${status}.`)
    this.status = status
  }
}

/** The answer's text, fit to be drawn; a refusal and a silent server are failures. */
export async function readText(address: string, headers: Record<string, string> = {}): Promise<string> {
  const answer = await fetch(address, { headers, cache: 'no-store', signal: AbortSignal.timeout(ANSWER_LIMIT) })
  if (!answer.ok) throw new RefusedAnswer(answer.status)
  return withFewMarks(await answer.text())
}
