/*
 * Covers how a voice is picked from several saved choices, how an id is matched to the catalog,
 * and when a creator hears that an old voice was replaced. The notice tests use a small storage in
 * memory and one that throws, each paired with a set that stands for the page session.
 */
import { expect, test } from 'vitest'
import { naturalVoiceCatalog, resolveNaturalVoice } from './natural-voice-catalog.ts'
import { effectiveNaturalVoice, takeVoiceMoveNotice } from './natural-voice-choice.ts'

// The choices sit in an inner array because each row is spread into arguments. In the last row the
// older voice comes first but is passed over.
test.each([
  [['native:Microsoft Zira Desktop'], 'natural:af_heart'],
  [['browser:Google US English', '', undefined, null, 7], 'natural:af_heart'],
  [['native:Old', 'natural:af_bella', 'natural:bm_george'], 'natural:af_bella'],
])('of %j %s speaks', (choices, voice) => {
  expect(effectiveNaturalVoice(...choices)).toBe(voice)
})

test.each([
  ['natural:qiv_robot', 'qiv_robot'],
  ['bm_george', 'bm_george'],
  ['natural:nobody', 'af_heart'],
  ['native:Microsoft Zira Desktop', 'af_heart'],
  [undefined, 'af_heart'],
])('%s is spoken by %s', (voiceId, id) => {
  expect(resolveNaturalVoice(voiceId)).toBe(id)
})

test('offers every voice once, three of them for fun', () => {
  expect(new Set(naturalVoiceCatalog.map(({ id }) => id)).size).toBe(27)
  expect(naturalVoiceCatalog.filter(({ recommended }) => recommended)).toHaveLength(13)
  expect(naturalVoiceCatalog.slice(0, 3).map(({ name }) => name)).toEqual(['Robot', 'Space Radio', 'Arcade'])
})

/**
 * Gives null for a missing key, as page storage does.
 */
function storage(): Pick<Storage, 'getItem' | 'setItem'> {
  const values = new Map<string, string>()
  return { getItem: (key) => values.get(key) ?? null, setItem: (key, value) => void values.set(key, value) }
}

const refusing: Pick<Storage, 'getItem' | 'setItem'> = {
  getItem: () => {
    throw new Error('The storage is closed.')
  },
  setItem() {},
}

test('tells a creator once that their voice was replaced', () => {
  const kept = storage()
  const shown = new Set<string>()
  const told = (creator: string, voice: unknown, session = shown) => takeVoiceMoveNotice(kept, creator, voice, session)
  // None of these calls may mark Nina as told, or the next line would fail.
  expect([told('nina', 'natural:af_heart'), told('nina', ''), told('', 'native:Zira')]).toEqual([false, false, false])
  expect([told('nina', 'native:Zira'), told('nina', 'native:Zira')]).toEqual([true, false])
  // A new set acts as a reloaded page: now only the storage keeps Nina from being told again. Omar
  // has a key of his own.
  expect([told('nina', 'native:Zira', new Set()), told('omar', 'browser:X')]).toEqual([false, true])
  expect(kept.getItem('qiv-voice-moved-to-natural:nina')).toBe('yes')

  const session = new Set<string>()
  // Reading throws, so the notice is still given, and the session's set alone stops the second
  // one.
  const again = () => takeVoiceMoveNotice(refusing, 'nina', 'native:Zira', session)
  expect([again(), again()]).toEqual([true, false])
})
