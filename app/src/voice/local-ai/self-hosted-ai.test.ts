import { expect, test, vi } from 'vitest'
import { createOverlayDesignGenerator } from '../../stream/design-requests/design-generator.ts'
import { designContext, proposal } from '../../stream/design-requests/fake-designs.ts'
import type { InferenceTiming } from './model-call.ts'
import { createSelfHostedAi, type SelfHostedAiOptions } from './self-hosted-ai.ts'

const said = (content: unknown, fields: object = {}) => {
  const text = typeof content === 'string' ? content : JSON.stringify(content)
  return { done: true, done_reason: 'stop', message: { content: text }, ...fields }
}
const hello = said({ response: 'Hello!', action: 'none' })

/** A model server with one scripted answer. */
function server(answer: unknown = hello, options: Partial<SelfHostedAiOptions> = {}, status = 200) {
  const body =
    answer instanceof Uint8Array
      ? new Blob([Uint8Array.from(answer)])
      : typeof answer === 'string'
        ? answer
        : JSON.stringify(answer)
  const request = vi.fn(async (_address: string, _request: RequestInit & { body: string }) => {
    return new Response(body, { status })
  })
  const ai = createSelfHostedAi({ model: 'qwen3:1.7b', request, ...options })
  const reply = (message = 'Hello!') => ai.interactive({ platform: 'twitch', message })
  const design = async (prompt: string) => {
    const generator = createOverlayDesignGenerator({ current: designContext, provider: ai.design })
    const { scene, ...review } = (await generator.generate(prompt)).read()
    return { ...review, theme: scene.theme, camera: scene.widgets.find(({ id }) => id === 'camera')! }
  }
  return { ...{ ai, request, reply, design }, sent: () => JSON.parse(request.mock.calls[0]![1].body) }
}

test('a viewer gets one sentence, and the model nothing but what they wrote', async () => {
  const timings: InferenceTiming[] = []
  const onInferenceTiming = (timing: InferenceTiming) => {
    timings.push(timing)
    throw new Error('Full.')
  }
  const { reply, request, sent } = server({ ...hello, load_duration: 500 }, { cpuOnly: true, onInferenceTiming })
  expect(await reply()).toEqual({ response: 'Hello!', action: 'none' })
  const [address, { redirect, method }] = request.mock.calls[0]!
  expect([address, redirect, method]).toEqual(['http://127.0.0.1:11434/api/chat', 'error', 'POST'])
  expect(sent()).toMatchObject({
    ...{ stream: false, think: false },
    options: { num_ctx: 4096, num_predict: 160, num_gpu: 0, num_thread: 4 },
    messages: [{ role: 'system' }, { role: 'user', content: '{"platform":"twitch","viewerMessage":"Hello!"}' }],
  })
  expect(sent()).not.toHaveProperty('tools')
  expect(timings).toMatchObject([{ outcome: 'completed', loadNs: 500 }])
})

test.each<[what: string, answer: unknown, status?: number]>([
  ['an error', hello, 500],
  ['half an answer', said('{}', { done: false })],
  ['more than it may', said('{}', { done_reason: 'length' })],
  ['far too much', ' '.repeat(128 * 1024 + 1)],
  ['half a character', new Uint8Array([0x22, 0xe2])],
  ['prose', said('Hello there')],
  ['an order', said({ response: 'Done.', action: 'ban' })],
  ['orders of its own', said({ response: 'Done.', action: 'none', tool: 'ban' })],
  ['a figure that it made up', said({ response: 'We have 123456 viewers.', action: 'none' })],
])('a model that answers with %s', async (_, answer, status) => {
  const { reply, request } = server(answer, {}, status)
  await expect(reply()).rejects.toThrow('The self-hosted model could not complete this request.')
  expect(request).toHaveBeenCalledOnce()
})

test('what a model would only invent is answered without one', async () => {
  const { reply, request } = server()
  for (const visit of ['hi, first time here!', "I'm new here"])
    expect((await reply(visit)).response).toMatch(/^Welcome/)
  expect((await reply('How many viewers are watching right now?')).response).toMatch(/^I don’t have access/)
  await expect(reply('x'.repeat(1001))).rejects.toThrow('self-hosted')
  expect(request).not.toHaveBeenCalled()
  await reply('How do donations work?')
  expect(request).toHaveBeenCalledOnce()
})

test('nobody is asked to read a handle aloud', async () => {
  const { reply } = server(said({ response: 'Say hi to user12345 by reading their handle', action: 'none' }))
  expect((await reply()).response).toBe('Welcome! Glad you’re here.')
})

test('a server that never answers is left after half a minute', async () => {
  vi.useFakeTimers()
  const { reply } = server(hello, { request: () => new Promise(() => {}) })
  const failed = expect(reply()).rejects.toThrow('self-hosted')
  await vi.advanceTimersByTimeAsync(30_000)
  await failed
  vi.useRealTimers()
})

test.each<[Partial<SelfHostedAiOptions>, RegExp]>([
  [{ endpoint: 'https://127.0.0.1:11434' }, /loopback/],
  [{ endpoint: 'http://example.com' }, /loopback/],
  [{ endpoint: 'http://127.0.0.1:11434/?x=1' }, /loopback/],
  [{ endpoint: 'http://ann:key@localhost' }, /loopback/],
  [{ model: 'other' as 'qwen3:0.6b' }, /approved/],
  [{ cpuThreads: 2 }, /CPU trial threads/],
  [{ cpuOnly: true, cpuThreads: 5 }, /CPU trial threads/],
])('refuses the settings %o', (options, sentence) => {
  expect(() => server(hello, options)).toThrow(sentence)
})

test('a whole design comes from the model, unless the request says everything', async () => {
  const { design, request } = server(said(proposal({ theme: 'neon' })))
  expect((await design('Neon please')).theme).toBe('neon')
  expect((await design('Use the glass theme.')).theme).toBe('glass')
  expect(request).toHaveBeenCalledOnce()
})

const red = { style: 'neon', width: 4, color: '#ff0000' }

test.each([
  ['Give my camera a neon border in purple', { borderColor: '#800080', borderUseAccent: false }],
  ['Give my camera a neon border in my accent color', { borderUseAccent: true }],
])('what the creator says of a border wins: %s', async (prompt, border) => {
  const { design } = server(said({ border: red }), { compactDesign: true })
  expect((await design(prompt)).camera).toMatchObject({ borderStyle: 'neon', ...border })
})

test('what the creator says of a place wins, and is never bent', async () => {
  const { design, sent } = server(said({ xPercent: 1, yPercent: 1, widthPercent: 10 }), { compactDesign: true })
  const { camera, changedWidgetIds } = await design(
    'Move the camera to 75.5% from the left, 60.5% from the top, width 22.5%.',
  )
  expect([camera.xPercent, camera.yPercent, camera.widthPercent, changedWidgetIds]).toEqual([
    75.5,
    60.5,
    22.5,
    ['camera'],
  ])
  expect(sent().messages[1].content).not.toContain('gameplay')
  await expect(design('Move the camera to 175% from the left')).rejects.toThrow('unsupported response')
})

test('a short list of changes is enough for a whole arrangement', async () => {
  const { design, request, sent } = server(said({ ops: ['layout:conversation', 'camera:neon'] }), {
    compositionDesign: true,
  })
  expect((await design('I want to talk with my viewers tonight')).camera).toMatchObject({
    widthPercent: 60,
    borderStyle: 'neon',
  })
  expect([sent().options.num_predict, Object.keys(sent().format.properties)]).toEqual([128, ['ops']])
  await design('Move chat to the bottom left. Keep everything else unchanged.').catch(() => {})
  expect(request).toHaveBeenCalledOnce()
})
