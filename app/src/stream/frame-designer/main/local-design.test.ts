/*
 * Drives one design review from opening to saving, with a provider that each test writes for
 * itself. The bridge reads `saved` and `identity` through closures, so a test changes the project
 * or the account in the middle of a review by assigning to them; both are reset before each test.
 * Time is faked, so limits and expiry come about only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import type { LocalDesignPreview, LocalDesignResult } from '../bridge.ts'
import { localDesignConfig, localDesignScene, reviewLocalDesign } from '../frame-policy.ts'
import { createLocalDesignIntentBridge, type LocalDesignOptions } from './local-design.ts'
import type { LocalDesignInput, LocalDesignProvider } from './local-design-provider.ts'

const selector = { projectId: 'live', format: 'landscape', target: 'camera', revision: 3 } as const
const bytes = (text: string) => new TextEncoder().encode(text)
const moved = 'Your local design context changed. Reopen the selected frame.'

let saved: OverlayStudioConfig
let identity: { creatorId: string; session: unknown; eligible: boolean }

beforeEach(() => {
  vi.useFakeTimers()
  saved = normalizeOverlayStudioConfig({})
  identity = { creatorId: 'ann', session: {}, eligible: true }
})
afterEach(() => vi.useRealTimers())

type Answer = (input: LocalDesignInput) => AsyncIterable<Uint8Array>

async function opened(answer: Answer, options: Partial<LocalDesignOptions> = {}) {
  const asked: LocalDesignInput[] = []
  const provider: LocalDesignProvider = {
    source: 'injected-test-provider',
    stream(input) {
      asked.push(input)
      return answer(input)
    },
  }
  const design = createLocalDesignIntentBridge({
    identity: () => identity,
    // Each load gives a new copy, as reading from storage would, so the bridge has to compare
    // contents and can't rely on object identity.
    load: async () => structuredClone(saved),
    provider,
    ...options,
  })
  const { reviewId } = await design.open(selector)
  const ask = (prompt: string) => design.request({ reviewId, prompt })
  return { design, ask, reviewId, asked }
}

/** Answers each prompt by its entry. */
function answering(answers: Record<string, object>): Answer {
  // A prompt without an entry yields no bytes at all, because `JSON.stringify(undefined)` is
  // undefined and encodes as nothing.
  return async function* ({ prompt }) {
    yield bytes(JSON.stringify(answers[prompt]))
  }
}

/** A model that hears no end until the test lets it. */
function silent() {
  const end = Promise.withResolvers<IteratorResult<Uint8Array>>()
  const closed = vi.fn(async () => ({ done: true as const, value: undefined }))
  // `return` resolves at once but leaves the pending `next` alone. So an abort closes the iterator
  // while the read still hangs, which is the state that `draining` describes, until `end` is
  // called.
  const stream: Answer = () => ({ [Symbol.asyncIterator]: () => ({ next: () => end.promise, return: closed }) })
  return { stream, closed, end: () => end.resolve({ done: true, value: undefined }) }
}

function receiptOf(result: LocalDesignResult): LocalDesignPreview['receipt'] {
  return (result as LocalDesignPreview).receipt
}

/** What the creator saves after these patches. */
function reviewed(...patches: object[]): OverlayStudioConfig {
  // Each patch is applied to the scene that the one before it left, beginning with what is saved,
  // just as the turns of a review build on each other.
  const draft = patches.reduce<ReturnType<typeof localDesignScene>>(
    (scene, patch) => reviewLocalDesign(JSON.stringify(patch), scene, 'camera'),
    localDesignScene(saved, selector),
  )
  return localDesignConfig(saved, selector, draft)
}

test('a frame is refined in turns, and one save may write exactly that', async () => {
  const gold = { border: { style: 'solid', width: 3, color: '#ffd700' } }
  const { design, ask, asked } = await opened(answering({ 'gold frame': gold, smaller: { widthPercent: 23 } }))
  const early = receiptOf(await ask('gold frame'))
  const preview = await ask('  smaller ')
  // The second request sees the gold border though nothing has been saved: the visual comes from
  // the draft, not from the stored project. The prompt arrives trimmed, and the provider is told
  // these three things and no more.
  expect(asked.map((input) => [Object.keys(input).sort(), input.prompt, input.visual])).toEqual([
    [['prompt', 'signal', 'visual'], 'gold frame', {}],
    [['prompt', 'signal', 'visual'], 'smaller', { borderColor: '#ffd700' }],
  ])
  const next = reviewed(gold, { widthPercent: 23 })
  // The three refusals leave the review in place, so the right save still succeeds after them. The
  // first receipt is outdated by the second preview, 'ben' doesn't own the review, and the other
  // theme lies outside the selected frame.
  await expect(design.consume(early, next, 'ann')).rejects.toThrow(moved)
  await expect(design.consume(receiptOf(preview), next, 'ben')).rejects.toThrow(moved)
  const more = { ...next, theme: 'neon' } as OverlayStudioConfig
  await expect(design.consume(receiptOf(preview), more, 'ann')).rejects.toThrow('Only the reviewed selected frame')
  expect(await design.consume(receiptOf(preview), next, 'ann')).toBe(JSON.stringify(saved))
  // The successful save used the review up, so the same receipt can't write twice.
  await expect(design.consume(receiptOf(preview), next, 'ann')).rejects.toThrow(moved)
})

test('an exact command asks no model', async () => {
  const { design, ask, asked } = await opened(answering({}))
  const preview = await ask('Set width to 25% and set border color to purple')
  expect(preview).toMatchObject({ source: 'supported-design-command' })
  // A command that is understood only in part changes nothing: the width stays at 25%, which is
  // why asking for 25% again finds no difference. Of the three requests one became a turn.
  expect(await ask('Set width to 30% and invent an effect')).toEqual({ clarification: 'partial' })
  await expect(ask('Set width to 25%')).rejects.toThrow('The preview already matches')
  expect([asked, design.retainedState().turns]).toEqual([[], 1])
  const next = reviewed({ widthPercent: 25, border: { color: '#800080' } })
  await design.consume(receiptOf(preview), next, 'ann')
})

test('a question is answered by a bare value, for two minutes', async () => {
  const { design, ask, reviewId } = await opened(answering({}))
  const question = { clarification: 'widthPercentage' }
  // 'a bit' is no value, so the same question is put again and stays open for '27%'.
  expect([await ask('Set width to bigger'), await ask('a bit')]).toEqual([question, question])
  expect(await ask('27%')).toMatchObject({ source: 'supported-design-command' })
  const nothing = { clarification: 'ambiguous' }
  // Every request takes the open question away. '27%' used it up, so '28%' no longer says what it
  // measures.
  expect(await ask('28%')).toEqual(nothing)
  await ask('Set width to bigger')
  design.cancel(reviewId)
  expect(await ask('29%')).toEqual(nothing)
  await ask('Set width to bigger')
  // No timer waits for the question, so its age has to be judged by the clock when the next
  // request comes.
  expect(vi.getTimerCount()).toBe(0)
  vi.advanceTimersByTime(120_000)
  expect(await ask('29%')).toEqual(nothing)
})

test('a model that never answers ends its request, and no other begins before it has stopped', async () => {
  const model = silent()
  const { design, ask, reviewId, asked } = await opened(model.stream, { timeoutMs: 10 })
  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // happens.
  const late = expect(ask('softer')).rejects.toThrow('Local design timed out. Your prior preview is kept.')
  await vi.advanceTimersByTimeAsync(10)
  await late
  // The request is over for its asker, but the model hasn't stopped, and until then even an exact
  // command is refused.
  expect([asked[0]!.signal.aborted, design.retainedState().draining]).toEqual([true, true])
  expect(model.closed).toHaveBeenCalled()
  for (const prompt of ['softer', 'Set width to 25%'])
    await expect(ask(prompt)).rejects.toThrow('Wait for the previous local request to stop.')
  // Dropping the review doesn't end the draining; only the model's own end does. Moving the clock
  // by 0 lets the waiting promise callbacks run.
  design.dispose(reviewId)
  model.end()
  await vi.advanceTimersByTimeAsync(0)
  expect(design.retainedState()).toEqual({ turns: 0, bytes: 2, working: false, draining: false })
  // The refused requests never reached the provider, and the time limit and the look for output
  // are both cleared.
  expect([asked.length, vi.getTimerCount()]).toEqual([1, 0])
})

// Empty pieces add no bytes, so they are stopped by their count: the 1025th has index 1024, which
// is no longer below the 1024 allowed. Text fails the type check, whatever its length.
test.each<[what: string, chunks: () => Iterable<unknown>]>([
  ['too much', () => [new Uint8Array(24_577)]],
  ['too many pieces', () => Array.from({ length: 1025 }, () => new Uint8Array())],
  ['text in place of bytes', () => ['{}']],
])('%s is refused', async (_, chunks) => {
  const closed = vi.fn()
  const { design, ask, asked } = await opened(async function* () {
    try {
      yield* chunks() as Iterable<Uint8Array>
    } finally {
      closed()
    }
  })
  await expect(ask('softer')).rejects.toThrow('Unsupported local design response.')
  await vi.advanceTimersByTimeAsync(0)
  expect([asked[0]!.signal.aborted, closed.mock.calls.length]).toEqual([true, 1])
  expect(design.retainedState()).toMatchObject({ turns: 0, working: false, draining: false })
})

test('the model makes room for a stream, and exact commands go on', async () => {
  const model = silent()
  let output = false
  const { ask } = await opened(model.stream, { modelAllowed: () => !output })
  const softer = ask('softer')
  // The model must have begun before the output does; otherwise the request would be answered as
  // busy without starting it.
  await vi.advanceTimersByTimeAsync(0)
  output = true
  // The bridge looks for output every 250 milliseconds, so this is the first look that finds it.
  await vi.advanceTimersByTimeAsync(250)
  expect(await softer).toEqual({ clarification: 'busy' })
  // While the first read is still draining, the next request would throw instead of answering
  // busy.
  model.end()
  await vi.advanceTimersByTimeAsync(0)
  expect(await ask('softer')).toEqual({ clarification: 'busy' })
  expect(await ask('Set border width to 5 pixels')).toMatchObject({ source: 'supported-design-command' })
})

test('a review ends with its project, its account, and the next one', async () => {
  const { design, ask, reviewId } = await opened(answering({ softer: { opacity: 0.7 } }))
  // The theme isn't part of the frame, yet the review compares the whole saved project, so any
  // change to it counts.
  saved = { ...saved, theme: 'neon' }
  await expect(ask('softer')).rejects.toThrow(moved)
  const { reviewId: second } = await design.open(selector)
  await expect(ask('softer')).rejects.toThrow(moved)
  expect(await design.request({ reviewId: second, prompt: 'softer' })).toMatchObject({ proposal: expect.anything() })
  // The creator is the same, but a new session object is enough to end the review.
  identity = { ...identity, session: {} }
  await expect(design.request({ reviewId: second, prompt: 'softer' })).rejects.toThrow(moved)
  identity = { ...identity, eligible: false }
  await expect(design.open(selector)).rejects.toThrow('On-device design is unavailable.')
  expect([design.status().available, reviewId === second]).toEqual([false, false])
})

test('an account that changes while the model answers gets nothing of it', async () => {
  const { ask } = await opened(async function* () {
    // The account changes before a valid answer is yielded, so it is the check after reading that
    // has to refuse it.
    identity = { ...identity, creatorId: 'ben' }
    yield bytes('{"opacity":0.7}')
  })
  await expect(ask('softer')).rejects.toThrow(moved)
})
