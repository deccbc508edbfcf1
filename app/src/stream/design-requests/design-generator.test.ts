/*
 * Drives the generator with made-up providers and a made-up context, and looks at what a caller
 * gets back. A good answer becomes a review that can be read for as long as the context stays the
 * same and nobody cancels. Slow, overlong, broken and failing providers each end in a fixed
 * sentence, and what they began is closed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { CreatorDesignClarification } from './design-clarification.ts'
import {
  createOverlayDesignGenerator,
  type OverlayDesignContext,
  type OverlayDesignProvider,
} from './design-generator.ts'
import { answering, designContext, proposal } from './fake-designs.ts'

// A test that leaves fake timers behind would stall later ones that wait on real time.
afterEach(() => vi.useRealTimers())

const neon = proposal({ theme: 'neon' })
/**
 * The same context object is handed out on each call, so a review stays valid unless a test swaps
 * or edits it.
 */
const generator = (provider: OverlayDesignProvider, context = designContext()) =>
  createOverlayDesignGenerator({ current: () => context, provider })

/** Waits until it is released, and doesn't care whether anybody still listens. */
function patient(answer: unknown = neon) {
  // The Promise executor runs at once, so release is already the real resolver when it is
  // returned. Calling it lets the answer through, and later streams then no longer wait.
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  const stream = vi.fn(async function* () {
    await released
    yield* answering(answer).stream({} as never)
  })
  return { stream, release }
}

test('a provider hears the prompt and the layout, and its answer becomes a draft of its own', async () => {
  // A byte order mark in front must do no harm: TextDecoder drops it by default, whereas
  // JSON.parse would fail on it.
  const provider = answering(`\ufeff${JSON.stringify(neon)}`)
  const context = designContext()
  const result = await generator(provider, context).generate('  Softer neon  ')
  expect(Object.keys(provider.asked[0]!).sort()).toEqual(['prompt', 'request', 'signal'])
  expect(provider.asked[0]!.prompt).toBe('Softer neon')
  // These are words from the private parts of the context; none may reach a provider.
  expect(JSON.stringify(provider.asked[0]!.request)).not.toMatch(/ann|session|Private label|assets|layers/)
  const { scene } = result.read()
  expect(scene.theme).toBe('neon')
  // Spoils the copy that was read, to show that the next read hands out a fresh one.
  scene.creatorLabel = 'Changed'
  expect(result.read().scene.creatorLabel).toBe('Private label')
  expect(context).toEqual(designContext())
})

test('nobody waits longer than half a minute for a provider that hears no end', async () => {
  vi.useFakeTimers()
  const provider = patient()
  // The expectation is attached before the clock moves, so that the rejection finds a handler
  // waiting.
  const result = expect(generator(provider).generate('neon')).rejects.toThrow('took too long')
  // Exactly the generator's limit. The async variant also lets promises settle between timers.
  await vi.advanceTimersByTimeAsync(30_000)
  await result
  expect(provider.stream).toHaveBeenCalledOnce()
})

test('only the latest request counts', async () => {
  const first = patient()
  const provider = { stream: vi.fn(first.stream) }
  const own = generator(provider)
  const overtaken = expect(own.generate('glass')).rejects.toThrow('canceled')
  // From here on the provider answers at once, while the first request still hangs on its own
  // stream.
  provider.stream.mockImplementation(() => answering(neon).stream({} as never) as ReturnType<typeof first.stream>)
  const second = await own.generate('neon')
  first.release()
  await overtaken
  expect(second.read().themeChanged).toBe(true)
  // Cancelling also ends a review that is already finished, because each read checks the stop
  // signal again.
  own.cancel()
  expect(() => second.read()).toThrow('canceled')
})

test('a caller can give up before, during and after a request', async () => {
  const provider = answering(neon)
  await expect(generator(provider).generate('neon', AbortSignal.abort())).rejects.toThrow('canceled')
  expect(provider.asked).toEqual([])
  const during = new AbortController()
  const running = expect(generator(patient()).generate('neon', during.signal)).rejects.toThrow('canceled')
  during.abort()
  await running
  const after = new AbortController()
  const result = await generator(provider).generate('neon', after.signal)
  after.abort()
  expect(() => result.read()).toThrow('canceled')
})

async function* pieces(size: number, count: number) {
  for (let index = 0; index < count; index += 1) yield new Uint8Array(size)
}

// The first two go just past the limits: 24,577 bytes is one too many, and 1,025 empty pieces pass
// the count without adding a byte.
test.each<[what: string, stream: OverlayDesignProvider['stream'], sentence: string]>([
  ['too much', () => pieces(24_577, 1), 'unsupported response'],
  ['too many pieces', () => pieces(0, 1025), 'unsupported response'],
  [
    'half a character',
    async function* () {
      // This byte opens a character of three bytes. The decoder is strict, so the cut-off text
      // throws instead of getting a replacement mark.
      yield new Uint8Array([0xe2])
    },
    'unsupported response',
  ],
  ['orders of its own', answering(proposal({ commands: ['delete'] })).stream, 'unsupported response'],
  ['prose', answering('Sure, here is your design.').stream, 'unsupported response'],
  [
    'a secret in its failure',
    () => {
      throw new Error('token=abc')
    },
    'could not finish',
  ],
  [
    'a question',
    () => {
      // A question of the program's own keeps its words, while the plain Error above is swapped
      // for a general sentence.
      throw new CreatorDesignClarification('partial')
    },
    'only part of that request',
  ],
])('a provider that answers with %s', async (_, stream, sentence) => {
  // Catching the failure as a value allows two checks on it. Should generate succeed, the sentence
  // is absent and the test still fails.
  const error = await generator({ stream })
    .generate('neon')
    .catch((failure: Error) => failure)
  expect(String(error)).toContain(sentence)
  expect(String(error)).not.toContain('token')
})

test('closes what a provider began', async () => {
  const closed = vi.fn()
  async function* endless() {
    try {
      // 24 pieces of 1,024 bytes fill the 24,576 allowed, so the 25th breaks off the reading.
      while (true) yield new Uint8Array(1024)
    } finally {
      closed()
    }
  }
  await expect(generator({ stream: endless }).generate('neon')).rejects.toThrow('unsupported response')
  // The generator doesn't wait for a provider to close, so this has to be polled for.
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
})

test.each<[what: string, fields: Partial<OverlayDesignContext>]>([
  ['creator', { creatorId: 'other' }],
  ['session', { sessionId: 'next' }],
  ['access', { allowed: false }],
  ['project', { scene: { ...designContext().scene, creatorLabel: 'Edited' } }],
])('another %s meanwhile ends the request, and a review that was there', async (_, fields) => {
  let context = designContext()
  const provider = patient()
  const own = createOverlayDesignGenerator({ current: () => context, provider })
  const running = expect(own.generate('neon')).rejects.toThrow('Request a new design')
  // Swapped while the provider still holds its answer, so the check after the answer meets another
  // context. The edited project keeps its revision and is noticed all the same, since the whole
  // context is compared as text.
  context = designContext(fields)
  provider.release()
  await running
  // With the first context back, a new request works: the provider was released and answers at
  // once.
  context = designContext()
  const result = await own.generate('neon')
  context = designContext(fields)
  expect(() => result.read()).toThrow('Request a new design')
})
