/*
 * Keeps the latest load figure that a capture helper reports and hands it out on request. The
 * first read starts the helper, whose output is cut into lines, parsed and stored with the time of
 * arrival. Reads never wait for a sample: they answer null until one has come. Once closed, a
 * reader stays closed.
 */
import { plainRecord } from '../../shared/plain-record.ts'
import { CaptureHelper, type CaptureHelperPlace, eachLine } from './capture-helper.ts'

const LONGEST_SAMPLE = 256
const LONGEST_UNFINISHED = 4096
const GOOD_FOR = 3500

/** How busy the busiest part of the graphics card is, in percent; null where nobody knows. */
export function parseBroadcastGpuPerformance(text: string): number | null {
  // Text that is too long or no JSON leaves both values undefined, which fails the checks below. A
  // null load is valid and means unknown: 0, 100 and null pass, 101 throws.
  const { gpuPercent, basis } = readSample(text) ?? {}
  const busy = gpuPercent as number
  const known = gpuPercent === null || (Number.isFinite(gpuPercent) && busy >= 0 && busy <= 100)
  if (basis !== 'busiest-engine' || !known) throw new Error('Invalid GPU performance sample.')
  return busy
}

function readSample(text: string) {
  try {
    return text.length > LONGEST_SAMPLE ? undefined : plainRecord(JSON.parse(text), ['gpuPercent', 'basis'])
  } catch {
    return undefined
  }
}

/** Reads the graphics card's load while an output runs. Whatever goes wrong only means that it isn't known. */
export class BroadcastGpuPerformance {
  readonly #place: CaptureHelperPlace
  readonly #check: () => void
  #helper: CaptureHelper | undefined
  #closed = false
  #sample: { at: number; percent: number | null } | undefined

  constructor(place: CaptureHelperPlace, check: () => void) {
    this.#place = place
    this.#check = check
  }

  read(): number | null {
    if (this.#closed) return null
    try {
      this.#check()
      this.#helper ??= this.#start()
    } catch {
      // A failed check or start ends this reader for good; later reads answer null without trying
      // again.
      this.close()
    }
    // A figure counts for 3500 ms. If the helper falls silent, the old load turns into null
    // instead of standing for ever.
    const fresh = this.#sample && performance.now() - this.#sample.at <= GOOD_FOR
    return fresh ? this.#sample!.percent : null
  }

  close(): void {
    this.#closed = true
    this.#sample = undefined
    this.#helper?.stop()
  }

  #start(): CaptureHelper {
    const read = eachLine(LONGEST_UNFINISHED, (line) => {
      this.#sample = { at: performance.now(), percent: parseBroadcastGpuPerformance(line) }
    })
    return new CaptureHelper({
      ...this.#place,
      command: 'performance',
      heard: (chunk) => {
        this.#check()
        read(chunk)
      },
      gone: () => this.close(),
    })
  }
}
