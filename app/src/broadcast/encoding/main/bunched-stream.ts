import type { Readable } from 'node:stream'

/** Nobody who watches notices it, and a stream's packets come eighty times a second. */
const BUNCH_MS = 100

interface BunchListener {
  take(bytes: Buffer): void
  end(): void
}

/**
 * Passes on what a stream brings a few times a second. Every output wakes programs and connections for whatever it is
 * given, however little that is, so single packets would cost far more than their bytes.
 */
export function readInBunches(stream: Readable, { take, end }: BunchListener): void {
  let waiting: Buffer[] = []
  let timer: NodeJS.Timeout | undefined
  const pass = () => {
    clearTimeout(timer)
    const bunch = waiting
    waiting = []
    if (bunch.length > 0) take(Buffer.concat(bunch))
  }
  stream.on('data', (chunk: Buffer) => {
    if (waiting.push(chunk) === 1) timer = setTimeout(pass, BUNCH_MS)
  })
  stream.on('end', () => {
    pass()
    end()
  })
}
