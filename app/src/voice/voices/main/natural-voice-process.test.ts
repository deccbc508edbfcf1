/*
 * Checks NaturalVoiceProcess against a fake child whose events are emitted by hand, so each test
 * decides whether and when it spawns, fails or exits. Fake timers let the wait for an ending pass
 * at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FakeEngineProcess } from './fake-engine-process.ts'
import { NaturalVoiceProcess } from './natural-voice-process.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function started(prioritize = vi.fn()) {
  const child = new FakeEngineProcess()
  return { child, prioritize, engine: new NaturalVoiceProcess(child.asChild(), prioritize) }
}

const request = { id: 1, type: 'warm', specifier: '', transformersSpecifier: '', cacheDir: '' } as const

test('keeps its priority low once, and works on where the system refuses', () => {
  const { child, prioritize } = started(
    vi.fn(() => {
      // The refusal must not escape from the spawn listener, which runs for the first spawn only.
      throw new Error('EPERM')
    }),
  )
  child.emit('spawn')
  child.emit('spawn')
  expect(prioritize.mock.calls).toEqual([[4321]])
})

test('passes on that it failed, but nothing of the report', () => {
  const { child, engine } = started()
  const heard = vi.fn()
  engine.on('error', heard)
  child.emit('error', 'FatalError', 'v8', 'private report')
  expect(String(heard.mock.calls)).toMatch(/It restarts for the next message\.$/)
  expect(String(heard.mock.calls)).not.toContain('private')
})

test('is ended once, and takes nothing more', async () => {
  const { child, engine } = started()
  const endings = Promise.all([engine.terminate(), engine.terminate()])
  // Requests are refused as soon as the ending begins, before the process has exited.
  expect(() => engine.postMessage(request)).toThrow('not running')
  child.emit('exit', -36861)
  expect(await endings).toEqual([-36861, -36861])
  // After the exit the stored code is answered, without another kill.
  expect(await engine.terminate()).toBe(-36861)
  expect(child.kills).toBe(1)
  expect(vi.getTimerCount()).toBe(0)
})

test('is given up when it does not end', async () => {
  const { engine } = started()
  const ending = engine.terminate()
  // The child emits no exit here, so the timer settles the ending with -1.
  await vi.advanceTimersByTimeAsync(5000)
  expect(await ending).toBe(-1)
})
