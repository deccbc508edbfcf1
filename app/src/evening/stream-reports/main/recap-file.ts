import { setImmediate } from 'node:timers/promises'
import { record } from '../../../base/core/normalize.ts'
import { normalizeStoredRecaps, parseRecap } from '../stored-recaps.ts'
import type { StoredRecaps, StreamRecap } from '../stream-recap.ts'

export interface RecapFileContent extends StoredRecaps {
  /** The log that goes on from the file. */
  log: number
}

const HISTORY = '"history":[\n'
const END = '\n]}\n'
const SEPARATOR = Buffer.from(',\n')
/** Chat and browser sources wait no longer than this takes. */
const TURN_BYTES = 256 * 1024

/**
 * The form of `stream-recaps.json`. Each ended report has a line of its own: a month of long streams is more than a
 * hundred megabytes, and the process that reads and writes them answers the stream as well.
 */
export class RecapFile {
  /** Ended reports hardly ever change, so their lines are kept for the next save. */
  readonly #lines = new WeakMap<StreamRecap, Buffer>()

  write({ log, active, history }: RecapFileContent): Buffer[] {
    const open = active ? `"active":${JSON.stringify(active)},\n` : ''
    const lines = history.flatMap((recap, index) => [...(index > 0 ? [SEPARATOR] : []), this.#lineOf(recap)])
    return [Buffer.from(`{"log":${log},\n${open}${HISTORY}`), ...lines, Buffer.from(END)]
  }

  /** Fails where the file is no JSON. */
  async read(body: Buffer): Promise<RecapFileContent> {
    const start = body.indexOf(HISTORY)
    const end = body.lastIndexOf(END)
    const inLines = start >= 0 && end >= start && end + END.length === body.length
    const head = record(JSON.parse(inLines ? `${body.toString('utf8', 0, start)}"history":[]}` : body.toString()))
    const content = { ...normalizeStoredRecaps(head), log: Number(head.log) || 0 }
    if (!inLines) return content

    let turn = 0
    for (let from = start + HISTORY.length; from < end; ) {
      const next = body.indexOf(SEPARATOR, from)
      const to = next < 0 ? end : next
      const recap = parseRecap(JSON.parse(body.toString('utf8', from, to)))
      if (recap) {
        content.history.push(recap)
        this.#lines.set(recap, body.subarray(from, to))
      }
      turn += to - from
      from = to + SEPARATOR.length
      if (turn < TURN_BYTES) continue
      turn = 0
      await setImmediate()
    }
    return content
  }

  #lineOf(recap: StreamRecap): Buffer {
    const line = this.#lines.get(recap) ?? Buffer.from(JSON.stringify(recap))
    this.#lines.set(recap, line)
    return line
  }
}
