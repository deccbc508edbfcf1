/*
 * Plays a sound that never ends through the real loudspeaker and output, then takes its device
 * away without a device event. The loudspeaker's regular check has to find the loss, and the
 * output's change then stops the playing.
 */
import { expect, test, vi } from 'vitest'
import { createLoudspeaker } from './loudspeaker.ts'
import { createSpeechOutput } from './speech-output.ts'

/**
 * No event is ever fired, so playing can't end on its own.
 */
class EndlessSound {
  sinkId = ''
  async setSinkId(deviceId: string) {
    this.sinkId = deviceId
  }
  async play() {}
  pause() {}
  load() {}
  removeAttribute() {}
}

test('a device that is lost in the middle of a message is missed, also when nobody tells of it', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('Audio', EndlessSound)
  URL.createObjectURL = () => 'blob:sound'
  URL.revokeObjectURL = () => {}
  let plugged = [{ kind: 'audiooutput', deviceId: 'headphones' }]
  const output = createSpeechOutput({ enumerateDevices: async () => plugged, addEventListener() {} } as never)
  output.choose({ mode: 'separate', deviceId: 'headphones' })

  const stop = new AbortController()
  output.changed.add(() => stop.abort())
  const played = createLoudspeaker(output)(new Uint8Array(1), () => {}, stop.signal)
  // Long enough for the check, due every 1000 ms, to run with the device present.
  await vi.advanceTimersByTimeAsync(2000)
  expect(output.blocked).toBe('')
  plugged = []
  await vi.advanceTimersByTimeAsync(2000)
  expect(output.blocked).toMatch(/^Your TTS listening output disconnected/)
  await played
  // Neither the check nor a timer of the playing may outlive the sound.
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
