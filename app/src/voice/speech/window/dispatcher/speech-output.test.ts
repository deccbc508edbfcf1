/*
 * Checks the speech output against a fake device list that a test can empty, as if headphones were
 * pulled out. The first test follows a block from the device event to the creator's next choice,
 * the second lets routing run into its time limit.
 */
import { expect, test, vi } from 'vitest'
import { createSpeechOutput } from './speech-output.ts'

/** A computer whose headphones can be pulled out. */
function computer() {
  const plugged = { devices: [{ kind: 'audiooutput', deviceId: 'headphones' }] }
  const devices = Object.assign(new EventTarget(), { enumerateDevices: async () => plugged.devices })
  const output = createSpeechOutput(devices as unknown as MediaDevices)
  const changed = vi.fn()
  output.changed.add(changed)
  return { plugged, devices, output, changed }
}

test('speech is blocked in the moment in which its device is unplugged', async () => {
  const { plugged, devices, output, changed } = computer()
  output.choose({ mode: 'separate', deviceId: 'headphones' })
  devices.dispatchEvent(new Event('devicechange'))
  await vi.waitFor(() => expect(output.blocked).toBe(''))
  plugged.devices = []
  devices.dispatchEvent(new Event('devicechange'))
  await vi.waitFor(() => expect(output.blocked).toMatch(/^Your TTS listening output disconnected/))
  // One call came from the choice and one from the disconnection. The first device event still
  // found the headphones, so it told nobody.
  expect(changed).toHaveBeenCalledTimes(2)
  output.choose({ mode: 'default', deviceId: '' })
  expect(output.blocked).toBe('')
})

test('a device that never answers fails like one that refuses', async () => {
  vi.useFakeTimers()
  const { output } = computer()
  output.choose({ mode: 'separate', deviceId: 'headphones' })
  const audio = { pause() {}, setSinkId: () => new Promise(() => {}) } as unknown as HTMLAudioElement
  // The expectation is attached before the clock moves, so the rejection at 5000 ms already has a
  // handler.
  const routed = expect(output.route(audio, new AbortController().signal)).rejects.toThrow('could not use the selected')
  await vi.advanceTimersByTimeAsync(5000)
  await routed
  vi.useRealTimers()
})
