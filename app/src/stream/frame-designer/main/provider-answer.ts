import { LONGEST_LOCAL_ANSWER } from '../completion-protocol.ts'

const MOST_CHUNKS = 1024

/**
 * All that a provider answers, as text. It ends only when the provider has, which may be long after `stop`: until then the
 * model still runs.
 */
export async function readProviderAnswer(answer: AsyncIterable<Uint8Array>, stop: AbortController): Promise<string> {
  const chunks = answer[Symbol.asyncIterator]()
  let closed: Promise<unknown> | undefined
  const close = () => {
    closed = chunks.return?.().catch(() => {})
  }
  stop.signal.addEventListener('abort', close, { once: true })
  try {
    const text = await joined(chunks, stop.signal)
    stop.signal.removeEventListener('abort', close)
    return text
  } catch (error) {
    stop.abort(error)
    await closed
    throw error
  }
}

async function joined(chunks: AsyncIterator<Uint8Array>, signal: AbortSignal): Promise<string> {
  const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })
  let [text, size] = ['', 0]
  for (let count = 0; ; count += 1) {
    const { done, value } = await chunks.next()
    signal.throwIfAborted()
    if (done) return text + decoder.decode()
    size += value instanceof Uint8Array && count < MOST_CHUNKS ? value.byteLength : Infinity
    if (size > LONGEST_LOCAL_ANSWER) throw new Error('Unsupported local design response.')
    text += decoder.decode(value, { stream: true })
  }
}
