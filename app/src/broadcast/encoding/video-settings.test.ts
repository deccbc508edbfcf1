/*
 * Checks which settings are accepted, what size of picture they give, how they are written to the
 * file and read back, and what an encoder is tried with. Every case starts from the defaults and
 * changes a few fields.
 */
import { expect, test } from 'vitest'
import {
  broadcastEncoderProbeSettings,
  broadcastVideoProfile,
  defaultBroadcastVideoSettings,
  readStoredBroadcastVideoSettings,
  storedBroadcastVideoSettings,
  unsupportedVideoSettings,
  validateBroadcastVideoSettings,
} from './video-settings.ts'

const settings = defaultBroadcastVideoSettings()

// The rates are tried at both limits and one beyond each. The unknown field extra is added every
// time: it must not cause a refusal, but has to be gone from the result.
test.each<[object, boolean]>([
  [{ landscapeKbps: 500 }, true],
  [{ portraitKbps: 50_000 }, true],
  [{ portraitKbps: 499 }, false],
  [{ landscapeKbps: 50_001 }, false],
  [{ landscapeKbps: 6000.5 }, false],
  [{ resolution: '720' }, false],
  [{ audioKbps: 100 }, false],
  [{ encoder: 'libx264' }, false],
  [{ encoder: '' }, false],
  [{ revision: -1 }, false],
])('%o is supported: %s', (change, supported) => {
  const validate = () => validateBroadcastVideoSettings({ ...settings, ...change, extra: 1 })
  if (supported) expect(validate()).toEqual({ ...settings, ...change })
  else expect(validate).toThrow(unsupportedVideoSettings)
})

test('turns the picture upright for the portrait canvas', () => {
  expect(broadcastVideoProfile({ ...settings, resolution: 720 }, 'landscape')).toMatchObject({
    width: 1280,
    height: 720,
  })
  // The defaults have 1080 as the shorter side, which becomes the width here.
  expect(broadcastVideoProfile(settings, 'portrait')).toMatchObject({ width: 1080, height: 1920 })
})

test('keeps the software encoder where an older release reads automatic detection', () => {
  const software = { ...settings, encoder: 'h264_mf' } as const
  const stored = storedBroadcastVideoSettings(software)
  // The field encoder must be absent and not merely undefined in meaning: its absence is what
  // stands for automatic detection.
  expect(stored).toEqual({ ...settings, softwareEncoder: 'h264_mf' })
  expect(readStoredBroadcastVideoSettings(stored)).toEqual(software)
  expect(() => readStoredBroadcastVideoSettings({ ...stored, softwareEncoder: 'libx264' })).toThrow()
  // A file that names both a hardware and a software encoder contradicts itself, and is refused
  // rather than read one way or the other.
  expect(() => readStoredBroadcastVideoSettings({ ...stored, encoder: 'h264_amf' })).toThrow()
})

test('lowers what only the processor can encode, unless the creator chose it', () => {
  const demanding = { ...settings, fps: 60, landscapeKbps: 4500 } as const
  // Only size and frame rate are lowered; the 4500 Kbps stay as they were.
  const lowered = broadcastEncoderProbeSettings(demanding, 'h264_mf', 'auto')
  expect(lowered).toMatchObject({ encoder: 'h264_mf', resolution: 720, fps: 30, landscapeKbps: 4500 })
  expect(broadcastEncoderProbeSettings(demanding, 'h264_mf', 'explicit')).toMatchObject({ resolution: 1080, fps: 60 })
})
