import { PassThrough } from 'node:stream'
import type { ChildPrograms, ProgramExit } from '../../../base/core/main/index.ts'

/** A program as a test plays it. */
export interface FakeProgram {
  readonly program: string
  readonly words: readonly string[]
  /** What the app writes is read here, and the other way round. */
  readonly pipes: readonly PassThrough[]
  /** How the app asked it to end. */
  readonly ends: { patience?: number }[]
  /** Tells progress as an FFmpeg does. */
  report(progress: Record<string, string | number>): void
  /** It ends, whether it was asked to or not. */
  exit(code?: number, fault?: Error): void
}

interface FakeProgramsOptions {
  /** A program that never ends leaves it unconfirmed whether it runs. */
  endsWhenAsked?: boolean
}

/** Stands in for the programs that the broadcaster starts. Each waits in `started` for its test. */
export function fakePrograms({ endsWhenAsked = true }: FakeProgramsOptions = {}) {
  const started: FakeProgram[] = []
  const start = (program: string, words: readonly string[], { pipes: uses }: { pipes: readonly string[] }) => {
    const pipes = uses.map(() => new PassThrough({ highWaterMark: 2 ** 26 }))
    const { promise: exited, resolve } = Promise.withResolvers<ProgramExit>()
    const fake: FakeProgram = {
      program,
      words,
      pipes,
      ends: [],
      report(progress) {
        const lines = Object.entries(progress).map(([key, value]) => `${key}=${value}\n`)
        pipes[1]!.write(lines.join(''))
      },
      exit(code, fault) {
        for (const [index, use] of uses.entries()) if (use === 'writes') pipes[index]!.end()
        resolve({ code, ...(fault && { fault }) })
      },
    }
    started.push(fake)
    for (const [index, use] of uses.entries()) if (use === 'reads') pipes[index]!.resume()
    return {
      pid: started.length,
      pipes,
      exited,
      closed: exited,
      hurry() {},
      kill: () => fake.exit(),
      async end(goodbye = {}) {
        fake.ends.push(goodbye)
        if (!endsWhenAsked) return 'unconfirmed'
        fake.exit(0)
        return 'finished'
      },
    }
  }
  return { started, programs: { start } as unknown as Pick<ChildPrograms, 'start'> }
}
