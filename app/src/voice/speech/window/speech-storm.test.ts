/*
 * Throws random deeds at the speech and checks after each that nothing removed is said and that
 * voices never overlap. A storm is 150 moments of one deed and some passing time, followed by a
 * calm in which speech has to work again. All chance comes from the seeded dice, so the storm
 * number in a failed expectation is enough to repeat it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { createFakeSpeech, type FakeSpeech, type SoundFault, type VoiceFault } from './fake-speech.ts'

/** More of them: QIV_STORMS=500 npx vitest run --project page storm */
const STORMS = Number(process.env.QIV_STORMS ?? 40)
const MOMENTS = 150

/**
 * Repeated entries are weights: a pick gives 'none' in 3 of 7 cases here and in 3 of 5 below, so
 * that much speech still succeeds between the faults.
 */
const voiceFaults: VoiceFault[] = ['none', 'none', 'none', 'late', 'hangs', 'fails', 'empty']
const soundFaults: SoundFault[] = ['none', 'none', 'none', 'breaks off', 'no output']

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

/** Everything that can happen to speech, at any moment and in any order. */
function troubles(fake: FakeSpeech, roll: () => number) {
  const { speech, output, faults } = fake
  const written: TavrinChatMessage[] = []
  const removed = new Set<string>()
  // An empty list gives undefined in spite of the type, which is why the removal below returns
  // early while nothing has been written.
  const pick = <Value>(values: readonly Value[]): Value => values[Math.floor(roll() * values.length)]!
  let count = 0

  const deeds: (() => void)[] = [
    () => {
      const message = fake.chat(`word${count++} and more. A second sentence follows the first one here.`)
      written.push(message)
      speech.queueChatSpeech(message)
    },
    () => speech.queueWelcomeSpeech(`Welcome ${count++}!`, { profile: {} }),
    () => speech.queueTavrinSpeech(`Reply ${count++}.`, {}, roll() < 0.5 ? 'guide' : 'reply'),
    () => {
      const message = pick(written)
      if (!message) return
      // The first word, such as word12, stands for the message when the heard texts are searched.
      // The checks add a space to it, so that word1 isn't found in word12.
      removed.add(message.message.split(' ')[0]!)
      const { id, platform } = message
      const occurredAt = new Date().toISOString()
      speech.removeModeratedChat({ id: `removal-${id}`, platform, kind: 'message', messageId: id, occurredAt })
    },
    () => void speech.skipCurrentSpeechForTeam(),
    () => void speech.skipSpeech(),
    () => void speech.stopGuideSpeech(),
    () => roll() < 0.3 && void speech.stopQueuedSpeech(),
    () => speech.pauseSpeech(!speech.speechPaused),
    () => {
      const until = roll() < 0.5 ? 0 : Date.now() + 3000
      fake.update({ teamSpeechPausedUntil: until })
      speech.syncTeamSpeechPause(until)
    },
    () => output.choose({ mode: 'default', deviceId: '' }),
    () => Object.assign(faults, { voice: pick(voiceFaults), sound: pick(soundFaults), stopHangs: roll() < 0.2 }),
  ]
  return { deed: () => pick(deeds)(), removed }
}

test('whatever happens: never two voices, never a removed message, never silence for good', async () => {
  for (let seed = 1; seed <= STORMS; seed += 1) {
    localStorage.clear()
    const roll = dice(seed)
    const fake = createFakeSpeech()
    const { speech, output, sounding, heard } = fake
    const { deed, removed } = troubles(fake, roll)
    const wereRemoved = (words: Iterable<string>) =>
      [...words].filter((text) => [...removed].some((word) => text.includes(`${word} `)))

    for (let moment = 0; moment < MOMENTS; moment += 1) {
      deed()
      expect(wereRemoved(sounding), `storm ${seed}`).toEqual([])
      // What was heard before this moment may have been removed since then, so only the lines
      // added from here on are checked.
      const before = heard.length
      await vi.advanceTimersByTimeAsync(roll() < 0.8 ? roll() * 700 : roll() * 30_000)
      expect(wereRemoved(heard.slice(before)), `storm ${seed}`).toEqual([])
    }
    expect(fake.mostVoicesAtOnce, `storm ${seed}`).toBeLessThanOrEqual(1)

    Object.assign(fake.faults, { voice: 'none', sound: 'none', stopHangs: false })
    // An output that failed during the storm stays blocked until one is chosen, so ending the
    // faults alone would not bring the voice back.
    output.choose({ mode: 'default', deviceId: '' })
    await vi.advanceTimersByTimeAsync(200_000)
    speech.queueSpeech({ text: 'All is calm.', profile: {} })
    await vi.advanceTimersByTimeAsync(2000)
    expect([heard.at(-1), speech.activeSpeech], `storm ${seed}`).toEqual(['All is calm.', undefined])
    // A timer left over here would mean that something still waits although all speech has ended.
    expect(vi.getTimerCount(), `storm ${seed}`).toBe(0)
  }
})
