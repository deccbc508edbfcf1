/*
 * Checks the sentence that `broadcastEncoderStatus` gives for changes to one base state, and that
 * an encoder not on offer has no selection key. The table covers saved, unsaved, checking, failed
 * and unreadable setups.
 */
import { expect, test } from 'vitest'
import { broadcastEncoderSelectionKey, broadcastEncoderStatus, type EncoderStatusInput } from './encoder-status.ts'
import { BROADCAST_SOFTWARE_ENCODER_WARNING } from './encoders.ts'
import { defaultBroadcastVideoSettings } from './video-settings.ts'

/**
 * Selected and saved settings share this object, so in the base state their keys differ only if
 * the encoders do.
 */
const settings = defaultBroadcastVideoSettings()
const intel = {
  context: 'ada',
  selectedSettings: settings,
  savedSettings: settings,
  savedEncoder: 'h264_qsv',
  runtimeReady: true,
}
/**
 * The key comes from the function that the status itself uses, so an attempt counts when context
 * and encoder both match the page.
 */
const attempt = (context: string, encoder: string, state: 'checking' | 'failed') => ({
  context,
  profileKey: broadcastEncoderSelectionKey(encoder, settings),
  state,
})

/**
 * Three rows expect this: no attempt, a failed one from another context, and one that checks a
 * different encoder.
 */
const unverified =
  'Selected NVIDIA (NVENC) settings are not verified here. Last verified saved setup: Intel Quick Sync.'

// Revision 99 still reads as verified because the key sets every revision to 0. An fps of 0 fails
// validation, so there is no key and the creator is asked to choose supported settings.
test.each<[Partial<EncoderStatusInput>, string]>([
  [{ selectedEncoder: 'h264_qsv' }, 'Verified · Intel Quick Sync'],
  [{ selectedEncoder: 'h264_qsv', selectedSettings: { ...settings, revision: 99 } }, 'Verified · Intel Quick Sync'],
  [
    { selectedEncoder: 'h264_qsv', runtimeReady: false },
    'Saved Intel Quick Sync settings · checked automatically when you go live.',
  ],
  [{ selectedEncoder: 'h264_nvenc' }, unverified],
  [{ selectedEncoder: 'h264_nvenc', attempt: attempt('bea', 'h264_nvenc', 'failed') }, unverified],
  [{ selectedEncoder: 'h264_nvenc', attempt: attempt('ada', 'h264_amf', 'checking') }, unverified],
  [
    { selectedEncoder: 'h264_nvenc', attempt: attempt('ada', 'h264_nvenc', 'checking') },
    'Checking NVIDIA (NVENC)… Waiting for verification.',
  ],
  [
    { selectedEncoder: 'h264_nvenc', attempt: attempt('ada', 'h264_nvenc', 'failed') },
    'NVIDIA (NVENC) verification was not confirmed. Last verified saved setup: Intel Quick Sync.',
  ],
  [
    { selectedEncoder: 'h264_qsv', selectedSettings: { ...settings, fps: 0 } },
    'Choose supported video settings before checking your encoder.',
  ],
  [
    { selectedEncoder: 'h264_qsv', savedSettings: null },
    'Saved video settings could not be read. Your file is preserved; reopen settings to try again.',
  ],
  [
    { selectedEncoder: 'h264_mf', savedEncoder: 'h264_mf' },
    `Verified · Software encoder (uses your processor) ${BROADCAST_SOFTWARE_ENCODER_WARNING}`,
  ],
  [
    { selectedEncoder: 'auto', savedEncoder: undefined, savedSettings: undefined, runtimeReady: false },
    'Selected Automatic hardware detection settings are not verified here. No saved setup is currently verified.',
  ],
])('%o: %s', (change, sentence) => {
  // The row's change is spread last and wins, even where it sets a field to undefined; that is how
  // the last row removes the saved setup.
  expect(broadcastEncoderStatus({ ...intel, selectedEncoder: 'h264_qsv', ...change })).toBe(sentence)
})

test('knows no settings of an encoder that it does not offer', () => {
  // The encoder has no label, so the key is null before the settings are even validated.
  expect(broadcastEncoderSelectionKey('libx264', settings)).toBeNull()
})
