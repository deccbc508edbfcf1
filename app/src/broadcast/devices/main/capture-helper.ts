import type { ChildPrograms } from '../../../base/core/main/index.ts'

/** Where the program is that tells what only Windows knows, and which process it must leave alone: the app itself. */
export interface CaptureHelperPlace {
  readonly programs: Pick<ChildPrograms, 'start' | 'run'>
  readonly executable: string
  readonly ownPid: number
}

interface CaptureHelperOptions extends CaptureHelperPlace {
  command: 'watch' | 'audio' | 'performance'
  words?: readonly string[]
  /** What it throws ends the helper, like any other fault. */
  heard(chunk: Buffer): void
  /** It has ended, or something that it said was wrong. Told once, and not after `stop`. */
  gone(code: number | undefined): void
}

const PATIENCE = 1000

/** One run of the helper. It ends with whoever needs it. */
export class CaptureHelper {
  readonly #end: () => void
  #stopped = false

  constructor({ programs, executable, ownPid, command, words = [], heard, gone }: CaptureHelperOptions) {
    const all = [command, String(ownPid), ...words]
    const child = programs.start(executable, all, { pipes: ['reads', 'writes', 'writes'] })
    const [, output, errors] = child.pipes
    this.#end = () => void child.end({ words: 'q\n', patience: PATIENCE })
    const over = (code: number | undefined) => {
      if (this.#stopped) return
      this.stop()
      gone(code)
    }
    errors.resume()
    output.on('data', (chunk: Buffer) => {
      if (this.#stopped) return
      try {
        heard(chunk)
      } catch {
        over(undefined)
      }
    })
    void child.closed.then(({ code }) => over(code))
  }

  stop(): void {
    if (this.#stopped) return
    this.#stopped = true
    this.#end()
  }
}

/** Hands on whole lines. One that never ends is a fault. */
export function eachLine(longest: number, each: (line: string) => void): (chunk: Buffer) => void {
  let unfinished = ''
  return (chunk) => {
    unfinished += chunk.toString()
    if (unfinished.length > longest) throw new Error('The capture helper writes without an end.')
    const lines = unfinished.split('\n')
    unfinished = lines.pop()!
    for (const line of lines) each(line)
  }
}
