import { isRecord } from '../../../base/core/normalize.ts'
import { LARGEST_PROCESS_ID, type ProcessRun } from '../capture-kinds.ts'
import { MOST_DEVICES } from '../device-inventory.ts'
import { CaptureHelper, type CaptureHelperPlace, eachLine } from './capture-helper.ts'

/** A window of another program, with the run of that program. */
export interface NativeCaptureWindow extends ProcessRun {
  /** The system's number of it; "0" for none. */
  readonly window: string
}

const INVENTORY_LIMIT = 5000
const LARGEST_INVENTORY = 64 * 1024
const LONGEST_LINE = 8192

const isNumber = (value: unknown): value is string => typeof value === 'string' && /^\d{1,20}$/.test(value)

export function parseNativeWindow(value: unknown): NativeCaptureWindow {
  const { window, pid, created } = isRecord(value) ? value : {}
  const whole = Number.isInteger(pid) && (pid as number) >= 0 && (pid as number) <= LARGEST_PROCESS_ID
  if (isNumber(window) && isNumber(created) && whole) {
    const there = window !== '0'
    if (there === (pid !== 0) && there === (created !== '0')) return { window, pid: pid as number, created }
  }
  throw new Error('Windows capture returned an invalid target.')
}

/** Every window that can be seen. Nothing is captured. */
export async function nativeCaptureInventory(helper: CaptureHelperPlace): Promise<NativeCaptureWindow[]> {
  const { programs, executable, ownPid } = helper
  const limits = { limit: INVENTORY_LIMIT, most: LARGEST_INVENTORY }
  const entries: unknown = await programs
    .run(executable, ['inventory', String(ownPid)], limits)
    .then(JSON.parse)
    .catch(() => undefined)
  if (!Array.isArray(entries) || entries.length > MOST_DEVICES)
    throw new Error('Windows capture discovery is unavailable.')
  return entries.map(parseNativeWindow)
}

interface FullscreenWatch {
  /** Throws once whoever watches may no longer. */
  check(): void
  target(window: NativeCaptureWindow): void
  /** Told once; there is no further target then. */
  failure(): void
}

/** Tells which window fills a screen, at once and after every change. Answers how to end it. */
export function watchFullscreenCapture(
  helper: CaptureHelperPlace,
  { check, target, failure }: FullscreenWatch,
): () => void {
  const read = eachLine(LONGEST_LINE, (line) => {
    const window = parseNativeWindow(JSON.parse(line))
    if (window.pid === helper.ownPid) throw new Error('The app never captures itself.')
    target(window)
  })
  const run = new CaptureHelper({
    ...helper,
    command: 'watch',
    heard(chunk) {
      check()
      read(chunk)
    },
    gone: failure,
  })
  return () => run.stop()
}
