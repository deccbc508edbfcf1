/*
 * Checks that any saved credits become usable settings, and when a feature switch and the last
 * press let names roll.
 */
import { expect, test } from 'vitest'
import { type CreditPlayback, creditsPresentation, normalizeCredits } from './credits-settings.ts'

test('credits are off until somebody wants them, and every length is bearable', () => {
  // 10,000 seconds are cut to the longest roll, 300. `chat` is no category and falls out, and the
  // rest follow the order of the known categories, not the order given.
  expect(normalizeCredits({ seconds: 10_000, categories: ['raids', 'chat', 'followers'], closing: '' })).toEqual({
    enabled: false,
    seconds: 300,
    closing: '',
    categories: ['followers', 'raids'],
  })
  expect(normalizeCredits(undefined)).toMatchObject({ seconds: 60, categories: { length: 5 } })
})

/**
 * Without a `changedAt` the switch was never touched, and then no Play is needed.
 */
const never = { id: 'credits', enabled: true, revision: 'r1', changedAt: null } as const
const switched = { ...never, changedAt: '2026-10-18T12:00:00.000Z' }
/**
 * The first argument is the switch under which Play was pressed. `r0` is older than the module's
 * `r1`, so that press no longer counts.
 */
const pressed = (moduleRevision: string, stopped = false): CreditPlayback => {
  return { creatorId: 'ann', moduleRevision, revision: 1, stopped }
}

test.each([
  ['was never switched', never, undefined, [true, false]],
  ['was switched, and nobody pressed Play since', switched, undefined, [true, true]],
  ['was switched after Play', switched, pressed('r0'), [true, true]],
  ['was switched before Play', switched, pressed('r1'), [true, false]],
  ['was stopped', switched, pressed('r1', true), [true, true]],
  ['is off', { ...never, enabled: false }, undefined, [false, false]],
  ['is unknown', undefined, undefined, [false, false]],
])('the feature %s', (_, module, playback, [enabled, stopped]) => {
  expect(creditsPresentation({ enabled: true }, module, playback)).toMatchObject({ enabled, stopped })
  expect(creditsPresentation({ enabled: false }, module, playback).enabled).toBe(false)
  // A preview rolls whatever the switches and presses say.
  expect(creditsPresentation({ enabled: false }, module, playback, true)).toMatchObject({
    enabled: true,
    stopped: false,
  })
})
