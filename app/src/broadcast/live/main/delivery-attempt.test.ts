/*
 * Follows one output through two runs. The first is noted up to its close, the second has to start
 * blank, and invalidating the attempt silences the observer already handed out as well as the
 * lookup.
 */
import { expect, test } from 'vitest'
import { broadcastDeliveryObservation } from '../../shared/delivery-observation.ts'
import { BroadcastDeliveryAttempt } from './delivery-attempt.ts'

const destination = { server: 'rtmps://h:443/app', key: 'secret' }
const refused = { stage: 'opening', cause: 'connect-refused', atMs: 42 } as const

test('an output’s way is told in fixed words, and only of the run that is under way', () => {
  const attempt = new BroadcastDeliveryAttempt([{ id: 'one', destination }])
  const observer = attempt.observerFor('one')!
  expect(observer.snapshot(1)).toBeNull()
  observer.begin(1)
  observer.compareSpawnTarget(1, 'rtmps://h:443/app/secret')
  observer.spawned(1)
  observer.transport(1, refused)
  // A null report yields no observation, so the refusal noted just before stays in the record.
  observer.transport(1, null)
  observer.closed(1)
  const told = observer.snapshot(1)
  expect(told).toEqual({
    version: 1,
    targetAgreement: 'matched',
    scheme: 'rtmps',
    portClass: 'explicit',
    processSpawned: true,
    muxProgress: 'absent',
    publicationEvidence: 'unknown',
    transport: refused,
  })
  expect(broadcastDeliveryObservation(told)).toEqual(told)

  observer.begin(2)
  // Run 1 is over once run 2 has begun. Its late progress is dropped, which is why muxProgress is
  // still unknown below.
  observer.progress(1)
  observer.compareSpawnTarget(2, 'rtmp://elsewhere/app/secret')
  expect(observer.snapshot(2)).toMatchObject({ targetAgreement: 'mismatched', muxProgress: 'unknown', transport: null })
  attempt.invalidate()
  expect([observer.snapshot(2), attempt.observerFor('one')]).toEqual([null, null])
})
