/*
 * Checks which voice and rate a message gets from its platform, the profile it was queued with and
 * the creator's present choices. Every row is asked against the same `platformVoices`, so only
 * platform, shared voice and profile differ.
 */
import { expect, test } from 'vitest'
import type { Profile } from '../../base/core/service-contract.ts'
import { speechVoiceFor } from './speech-voice.ts'

const voice = (voiceName: string, voiceRate = 1) => ({ voiceName, voiceRate, voicePitch: 1 })
const platformVoices = { twitch: voice('natural:af_bella', 1.2), kick: voice('native:Zira', 1.5) }

// For kick the assigned rate of 1.5 is passed over together with its voice. A rate of 0 becomes 1.
// In the last row the profile's empty `platformVoices` still goes before the present choices, so
// twitch finds no voice there.
test.each<[string, string | undefined, string, Partial<Profile>, string, number]>([
  ['its platform’s own', 'twitch', 'natural:bm_george', { voiceRate: 0.9 }, 'natural:af_bella', 1.2],
  ['the shared one for a Windows voice', 'kick', 'natural:bm_george', {}, 'natural:bm_george', 1],
  [
    'the shared one where no platform speaks',
    undefined,
    'natural:bm_george',
    { voiceRate: 1.1 },
    'natural:bm_george',
    1.1,
  ],
  ['the one it was queued with', undefined, '', voice('natural:am_puck', 0), 'natural:am_puck', 1],
  ['the default', 'youtube', 'browser:X', voice('native:David'), 'natural:af_heart', 1],
  ['no voice that was taken away since', 'twitch', '', { platformVoices: {} }, 'natural:af_heart', 1],
])('a message gets %s', (_, platform, sharedVoice, profile, expected, rate) => {
  expect(speechVoiceFor({ platform, profile }, { sharedVoice, platformVoices })).toEqual({ voice: expected, rate })
})
