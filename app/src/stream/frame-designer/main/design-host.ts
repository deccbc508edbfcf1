import type { Readable } from 'node:stream'
import type { ChildProgram } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'

/** The confined program that runs the model once, and reports once. */
export type DesignHostProgram = ChildProgram<readonly ['reads', 'writes', 'writes']>

/** Says who holds the component: a run, or the setup program. */
export interface DesignClaimRecord {
  version: 1
  nonce: string
}

/** Its first line of input. A second line, or the end of its input, stops it. */
export interface DesignHostRequest extends DesignClaimRecord {
  stage: 'completion' | 'version'
  root: string
  prompt: string
  hostSha256: string
}

/** What the app reads of its one line of output. */
export interface DesignHostReceipt {
  version: number
  nonce: string
  /** It has taken back every change that it made to this computer. */
  cleanupConfirmed: boolean
  jobProcesses: number
  launchAttempted: boolean
  workerPid: number
  workerCreationTime: string
  appContainer: boolean
  capabilities: number
  exitCode: number
  /** Base64 of what the model's program wrote. */
  output: string
}

const LONGEST_OUTPUT = 65_536
/** After a request to stop, it ends the model within two seconds and cleans up. */
const STOPS_WITHIN = 15_000

/** Everything that the program wrote; nothing when that was too much. It is read to its end either way. */
async function outputOf(pipe: Readable): Promise<string | undefined> {
  const pieces: Buffer[] = []
  let length = 0
  for await (const piece of pipe) {
    length += (piece as Buffer).length
    if (length <= LONGEST_OUTPUT) pieces.push(piece as Buffer)
  }
  return length <= LONGEST_OUTPUT ? Buffer.concat(pieces).toString() : undefined
}

function receiptIn(output: string | undefined): Partial<DesignHostReceipt> {
  try {
    return record(JSON.parse(output ?? ''))
  } catch {
    return {}
  }
}

/**
 * One run of the host program. It ends only when the program has, since nothing else tells that the model has stopped.
 * An empty receipt says that nobody knows what became of it.
 */
export async function runDesignHost(
  host: DesignHostProgram,
  request: DesignHostRequest,
  signal: AbortSignal,
): Promise<Partial<DesignHostReceipt>> {
  const [input, output, errors] = host.pipes
  let patience: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    input.write('cancel\n')
    patience = setTimeout(() => host.kill(), STOPS_WITHIN)
  }
  errors.resume()
  input.write(`${JSON.stringify(request)}\n`)
  if (signal.aborted) stop()
  else signal.addEventListener('abort', stop, { once: true })
  try {
    const [written] = await Promise.all([outputOf(output).catch(() => undefined), host.closed])
    return receiptIn(written)
  } finally {
    signal.removeEventListener('abort', stop)
    clearTimeout(patience)
  }
}
