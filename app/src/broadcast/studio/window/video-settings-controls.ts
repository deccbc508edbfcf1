/*
 * Builds the form for the stream's video settings and returns an object to fill, read and disable
 * it. Settings are validated on the way in and on the way out, so what leaves `read` has passed
 * the same check as what `set` accepts. Between the two, the last accepted settings are remembered
 * beside the fields.
 */
import { createChoiceField, createNumberField, element } from '../../../base/page-tools/window/index.ts'
import type { BroadcastQuality } from '../../encoding/encoders.ts'
import {
  type BroadcastVideoSettings,
  broadcastAudioRates,
  defaultBroadcastVideoSettings,
  LEAST_VIDEO_KBPS,
  MOST_VIDEO_KBPS,
  validateBroadcastVideoSettings,
} from '../../encoding/video-settings.ts'

export interface VideoSettingsControls {
  readonly root: HTMLElement
  /** Throws for settings that aren't valid, and leaves the fields as they are. */
  set(settings: BroadcastVideoSettings): void
  /** Throws when a field holds what can't be used. */
  read(): BroadcastVideoSettings
  disable(disabled: boolean): void
}

const help =
  'CBR · 2-second keyframes. Saved designs scale proportionately. All stream outputs share the frame rate, quality and one audio mix. Higher frame rates and quality require more GPU capacity, or more processor capacity with the software encoder.'

/**
 * Both canvases have the same limits, so the two bitrate fields share one object.
 */
const bitrate = { least: LEAST_VIDEO_KBPS, most: MOST_VIDEO_KBPS }

export function createBroadcastVideoSettingsControls(): VideoSettingsControls {
  const fields = {
    resolution: createChoiceField<BroadcastVideoSettings['resolution']>('Stream resolution', [
      { value: 720, label: '720p' },
      { value: 1080, label: '1080p' },
    ]),
    fps: createChoiceField<BroadcastVideoSettings['fps']>('Frame rate', [
      { value: 30, label: '30 fps' },
      { value: 60, label: '60 fps' },
    ]),
    landscapeKbps: createNumberField('Landscape video bitrate (Kbps)', bitrate),
    portraitKbps: createNumberField('Portrait video bitrate (Kbps)', bitrate),
    quality: createChoiceField<BroadcastQuality>('Quality preset', [
      { value: 'speed', label: 'Prioritize speed' },
      { value: 'balanced', label: 'Balance speed and quality' },
      { value: 'quality', label: 'Prioritize quality' },
    ]),
    audioKbps: createChoiceField(
      'Shared audio bitrate',
      broadcastAudioRates.map((value) => ({ value, label: `${value} Kbps` })),
    ),
  }
  // Holds the last settings that `set` accepted, not what is typed. After setting 60 fps and
  // choosing 30 in the form, `read` gives 30 while this still says 60.
  let kept = defaultBroadcastVideoSettings()

  function set(settings: BroadcastVideoSettings): void {
    // Validation comes before the first write. If it throws, neither `kept` nor any field has
    // changed.
    kept = validateBroadcastVideoSettings(settings)
    fields.resolution.write(kept.resolution)
    fields.fps.write(kept.fps)
    fields.landscapeKbps.write(kept.landscapeKbps)
    fields.portraitKbps.write(kept.portraitKbps)
    fields.quality.write(kept.quality)
    fields.audioKbps.write(kept.audioKbps)
  }
  // Fills the new fields with the defaults, so that `read` works before a caller has set anything.
  set(kept)

  const all = Object.values(fields)
  return {
    root: element(
      'div',
      { class: 'broadcastSettingsPart' },
      element('div', { class: 'fieldRow' }, ...all.map(({ root }) => root)),
      element('p', { class: 'help', text: help }),
    ),
    set,
    read: () =>
      validateBroadcastVideoSettings({
        ...kept,
        resolution: fields.resolution.read(),
        fps: fields.fps.read(),
        landscapeKbps: fields.landscapeKbps.read(),
        portraitKbps: fields.portraitKbps.read(),
        quality: fields.quality.read(),
        audioKbps: fields.audioKbps.read(),
      }),
    disable(disabled) {
      // Takes in a field added to `fields` without further work, as the list is made from that
      // object.
      for (const field of all) field.enable(!disabled)
    },
  }
}
