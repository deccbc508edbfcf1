/*
 * Drives the initialization with a fake lock, fake checks and a fake staged encoder. The checks
 * end only when a test settles their promise, so a test can act while they are still open. What
 * counts is the answer, how often the mocks were called, and that the lock is given back.
 */
import { expect, test, vi } from 'vitest'
import { defaultBroadcastVideoSettings } from '../video-settings.ts'
import { BroadcastRuntimeInitialization } from './runtime-initialization.ts'

const identity = { creatorId: 'ada', sessionId: 'tonight', senderId: 1 }
const request = { requestId: '0f0e0d0c-0b0a-4908-8706-050403020100', expectedSettingsRevision: 4 }
/**
 * Still a valid UUID, so it is turned away for being another request and not for its form.
 */
const other = { ...request, requestId: request.requestId.replace('0f', '1f') }

function start() {
  const checks = Promise.withResolvers<string>()
  const release = vi.fn()
  const staged = { commit: vi.fn(), rollback: vi.fn() }
  const setup = new AbortController()
  const options = {
    authorized: vi.fn(() => true),
    blocked: () => false,
    claim: () => ({ signal: setup.signal, release }),
    // The same revision as in the request. A test that wants them to differ changes the request.
    read: async () => ({ settings: { ...defaultBroadcastVideoSettings(), revision: 4 }, value: 'manifest' }),
    verify: vi.fn((_value: string, _signal: AbortSignal) => checks.promise),
    stage: vi.fn(async () => staged),
  }
  return { options, checks, release, staged, setup, initialization: new BroadcastRuntimeInitialization(options) }
}

test('makes the saved encoder ready, once for everybody who asks with the same intent', async () => {
  const { initialization, checks, options, release, staged } = start()
  // The first call notes its run before it awaits anything, so the second finds it and shares its
  // result.
  const both = [initialization.ensure(identity, request), initialization.ensure(identity, request)]
  expect(await initialization.ensure(identity, other)).toEqual({ ready: false, issue: 'busy' })
  checks.resolve('verified')
  expect(await Promise.all(both)).toEqual([{ ready: true }, { ready: true }])
  expect([options.verify, staged.commit, release].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1])
})

type Started = ReturnType<typeof start>

test.each<[string, (started: Started) => unknown]>([
  ['the creator', ({ initialization }) => initialization.cancel(identity, request)],
  ['another device key', ({ initialization }) => initialization.invalidate()],
  ['a page that was left', ({ initialization }) => initialization.invalidateSender(1)],
  ['the end of the app', ({ setup }) => setup.abort()],
  [
    'another creator',
    ({ initialization, options }) => {
      // Access has to be gone first: enforceAccess() asks again for the running identity, and ends
      // the run only on a no.
      options.authorized.mockReturnValue(false)
      initialization.enforceAccess()
    },
  ],
])('what %s calls off is never taken over, however its checks end', async (_, callOff) => {
  // Checks that succeed are stopped by the guard behind them; checks that fail land in the catch,
  // where the aborted signal makes the answer "cancelled" and not "unavailable".
  for (const end of ['resolve', 'reject'] as const) {
    const started = start()
    const { initialization, checks, options, release } = started
    const result = initialization.ensure(identity, request)
    // The saved settings are read first. Calling off before that is done would end the run without
    // any check.
    await vi.waitFor(() => expect(options.verify).toHaveBeenCalled())
    // Names another request, so it matches nothing and the run goes on until callOff.
    initialization.cancel(identity, other)
    callOff(started)
    expect(options.verify.mock.calls[0]![1].aborted).toBe(true)
    checks[end]('/home/ada/key')
    expect(await result).toEqual({ ready: false, issue: 'cancelled' })
    // Nothing was staged, and the lock was released exactly once.
    expect([options.stage.mock.calls.length, release.mock.calls.length]).toEqual([0, 1])
  }
})

test('says only that it is unavailable when a check fails, or when nobody takes the encoder over', async () => {
  const failing = start()
  failing.checks.reject(new Error('/home/ada/key'))
  expect(await failing.initialization.ensure(identity, request)).toEqual({ ready: false, issue: 'unavailable' })
  const untaken = start()
  untaken.checks.resolve('verified')
  // A commit that throws must be followed by a rollback, and its message must not show in the
  // answer.
  untaken.staged.commit.mockImplementation(() => {
    throw new Error('private')
  })
  expect(await untaken.initialization.ensure(identity, request)).toEqual({ ready: false, issue: 'unavailable' })
  expect(untaken.staged.rollback).toHaveBeenCalledTimes(1)
})

// Each row spoils one thing, in the options or in the request. The first four are refused before
// the settings are read, the last one only after: it expects revision 3 where 4 is saved.
test.each<[string, Partial<Started['options']>, object]>([
  ['not-authorized', { authorized: vi.fn(() => false) }, {}],
  ['invalid-request', {}, { requestId: 'now' }],
  ['blocked', { blocked: () => true }, {}],
  ['busy', { claim: () => undefined as never }, {}],
  ['settings-changed', {}, { expectedSettingsRevision: 3 }],
])('answers "%s" without checking anything', async (issue, changes, asked) => {
  const { options } = start()
  const initialization = new BroadcastRuntimeInitialization({ ...options, ...changes })
  expect(await initialization.ensure(identity, { ...request, ...asked })).toEqual({ ready: false, issue })
  expect(options.verify).not.toHaveBeenCalled()
})
