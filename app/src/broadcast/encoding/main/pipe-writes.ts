import type { Writable } from 'node:stream'

/** How long one step with a pipe may take, and what is said when it doesn't come to its end. */
export interface PipeStep {
  limit: number
  signal?: AbortSignal | undefined
  late(): Error
  /** For a stop that brings no reason of its own. */
  stopped: string
  failed: string
}

type Done = (error?: Error | null) => void

/** A limit passes in so many parts. Whatever a computer sleeps through is one of them, so that its programs can catch up. */
const PARTS = 10

export function stopReason(signal: AbortSignal, sentence: string): Error {
  return signal.reason instanceof Error ? signal.reason : new Error(sentence)
}

function takeStep({ limit, signal, late, stopped, failed }: PipeStep, step: (done: Done) => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const settle = (error?: unknown) => {
      clearInterval(timer)
      signal?.removeEventListener('abort', stop)
      if (error === undefined || error === null) resolve()
      else reject(error instanceof Error ? error : new Error(failed))
    }
    const stop = () => settle(stopReason(signal!, stopped))
    let left = PARTS
    const timer = setInterval(() => {
      left -= 1
      if (left === 0) settle(late())
    }, limit / PARTS)
    signal?.addEventListener('abort', stop, { once: true })
    try {
      if (signal?.aborted) stop()
      else step(settle)
    } catch (error) {
      settle(error ?? new Error(failed))
    }
  })
}

/** Resolves once the pipe has taken the bytes. */
export function writeWithin(pipe: Writable, bytes: Uint8Array, step: PipeStep): Promise<void> {
  return takeStep(step, (done) => pipe.write(bytes, done))
}

/** Resolves once the pipe has taken everything and is closed for more. */
export function endWithin(pipe: Writable, step: PipeStep): Promise<void> {
  return takeStep(step, (done) => pipe.end(done))
}

/** Hears of a pipe's faults until it has closed: a broken one may say so after its last write was taken. */
export function watchPipe(pipe: Writable, onFault: (error: Error) => void): void {
  pipe.on('error', onFault)
  pipe.once('close', () => pipe.off('error', onFault))
}

/** A pause that ends at once, as a failure, when the work is stopped. */
export function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer)
      reject(stopReason(signal, 'Recording stopped.'))
    }
    const timer = setTimeout(
      () => {
        signal.removeEventListener('abort', stop)
        resolve()
      },
      Math.max(0, milliseconds),
    )
    signal.addEventListener('abort', stop, { once: true })
    if (signal.aborted) stop()
  })
}
