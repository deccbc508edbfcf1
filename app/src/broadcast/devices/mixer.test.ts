/*
 * Checks the mixer settings as plain data: what validation keeps or refuses, how decibels become a
 * gain, and when one sound may take another's place. The reconnect cases share a mix and an
 * inventory in which `old` is selected but absent, `mic` is selected and present, and `new` is
 * present but not selected.
 */
import { expect, test } from 'vitest'
import { inventoryOf } from './fake-projects.ts'
import { emptyBroadcastMixer, mixerGain, reconnectBroadcastSound, validateBroadcastMixer } from './mixer.ts'

const channel = (id: string, db = 0, muted = false) => ({ id, name: id, db, muted })
const numbered = (count: number) => Array.from({ length: count }, (_, id) => `${id}`)

test('a mix keeps only what belongs to it', () => {
  const state = { ...emptyBroadcastMixer(), channels: [{ ...channel('mix'), device: 'secret' }], path: '/home' }
  expect(validateBroadcastMixer(state)).toEqual({ ...emptyBroadcastMixer(), channels: [channel('mix')] })
  // Exactly at both limits, 4 selected and 64 channels, which still passes; the table below goes
  // one beyond each.
  const full = { ...emptyBroadcastMixer(), selectedIds: numbered(4), channels: numbered(64).map((id) => channel(id)) }
  expect(validateBroadcastMixer(full)).toEqual(full)
})

test.each([
  { revision: -1 },
  { version: 2 },
  { selectedIds: ['mix'] },
  { selectedIds: ['a', 'a'] },
  { selectedIds: numbered(5) },
  { channels: numbered(65).map((id) => channel(id)) },
  { channels: [channel('a'), channel('a')] },
  { channels: [channel('a', Number.POSITIVE_INFINITY)] },
  { channels: [channel('a', 7)] },
  { channels: [channel('x'.repeat(129))] },
  { channels: [{ ...channel('a'), muted: 'yes' }] },
  { channels: [null] },
])('no mix has %j', (fields) => {
  expect(() => validateBroadcastMixer({ ...emptyBroadcastMixer(), ...fields })).toThrow('Invalid Audio Mixer settings.')
})

test('decibels become a factor', () => {
  expect(mixerGain()).toBe(1)
  expect(mixerGain({ db: -6, muted: false })).toBeCloseTo(0.501187)
  expect(mixerGain({ db: 6, muted: true })).toBe(0)
})

const mix = {
  ...emptyBroadcastMixer(),
  revision: 4,
  selectedIds: ['old', 'mic'],
  channels: [channel('old', -12, true), channel('mic', -6), channel('mix', -3)],
}
const devices = inventoryOf(
  { id: 'new', kind: 'audio-input' },
  { id: 'mic', kind: 'audio-input' },
  { id: 'video', kind: 'display' },
)

test('a game that was opened anew gets the controls of the one that was closed, unless it has its own', () => {
  const { selectedIds, channels, revision } = reconnectBroadcastSound(mix, 'old', 'new', devices)
  expect({ selectedIds, revision }).toEqual({ selectedIds: ['new', 'mic'], revision: 4 })
  // Only the id changes: level, mute and name stay those of `old`, in the same place.
  expect(channels[0]).toEqual({ ...channel('old', -12, true), id: 'new' })
  // `new` already has a channel here. Renaming `old` too would give two channels one id, which
  // validation refuses, so the list stays as it was.
  const known = { ...mix, channels: [...mix.channels, channel('new', -20)] }
  expect(reconnectBroadcastSound(known, 'old', 'new', devices).channels).toEqual(known.channels)
})

// In turn: a display, an absent device, one already selected, an old id that isn't selected, and
// one that is still present.
test.each([
  ['old', 'video'],
  ['old', 'gone'],
  ['old', 'mic'],
  ['new', 'old'],
  ['mic', 'new'],
])('%s is not replaced by %s', (from, to) => {
  expect(() => reconnectBroadcastSound(mix, from, to, devices)).toThrow('Choose an available audio input')
})
