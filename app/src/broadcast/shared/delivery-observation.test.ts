/*
 * Checks that a delivery record is either copied whole and frozen or refused whole. One valid
 * observation serves as the base, and each bad case changes it in one respect, such as an extra
 * key, a getter or a proxy that throws. Refusal must come as null, not as an exception.
 */
import { expect, test } from 'vitest'
import { broadcastDeliveryObservation, readBroadcastDelivery } from './delivery-observation.ts'

const transport = { stage: 'opening', cause: 'tls-certificate', atMs: 42 }
const observation = {
  version: 1,
  targetAgreement: 'matched',
  scheme: 'rtmps',
  portClass: 'default',
  processSpawned: true,
  muxProgress: 'observed',
  publicationEvidence: 'unknown',
  transport,
}

test('copies a record whole, and hands out nothing that can still change', () => {
  const copy = broadcastDeliveryObservation(observation)
  expect(copy).toEqual(observation)
  expect(copy).not.toBe(observation)
  // `Object.freeze` is shallow, so the nested transport record is checked separately.
  expect([Object.isFrozen(copy), Object.isFrozen(copy?.transport)]).toEqual([true, true])
  expect(readBroadcastDelivery({ delivery: observation })).toEqual(observation)
})

class Foreign {}
/**
 * Typed `unknown` so that the next line can make the record its own transport.
 */
const circular = { ...observation, transport: {} as unknown }
circular.transport = circular
/**
 * Once revoked, even looking up a property of the proxy throws.
 */
const { proxy: revoked, revoke } = Proxy.revocable({}, {})
revoke()
const fails = () => {
  throw new Error('private')
}
/**
 * The getter throws when read, so a null result instead of an error shows that the failure doesn't
 * escape. Placing this object in the table below doesn't run it.
 */
const computed = Object.defineProperty({ ...transport }, 'cause', { enumerable: true, get: fails })

test.each<[string, unknown]>([
  ['a private field', { ...observation, key: 'live_123' }],
  ['a hidden key', { ...observation, [Symbol('key')]: 'live_123' }],
  ['a missing field', { ...observation, scheme: undefined, version: undefined }],
  ['an object of a class', Object.assign(new Foreign(), observation)],
  ['a record that holds itself', circular],
  ['a field that is computed', { ...observation, transport: computed }],
  ['an object that throws', new Proxy(observation, { ownKeys: fails })],
  ['a revoked object', revoked],
  ['a claim that a platform shows it', { ...observation, publicationEvidence: 'published' }],
  ['a word with more behind it', { ...observation, targetAgreement: 'matched rtmp://host' }],
  ['a time that is none', { ...observation, transport: { ...transport, atMs: Number.NaN } }],
  ['a field that can not be seen', Object.defineProperty({ ...observation }, 'scheme', { enumerable: false })],
  ['a list', [observation]],
])('drops %s whole', (_, value) => {
  expect(broadcastDeliveryObservation(value)).toBeNull()
  // None of these values has a `delivery` field of its own, which already gives null; for the
  // revoked proxy the lookup throws and is caught.
  expect(readBroadcastDelivery(value)).toBeNull()
})
