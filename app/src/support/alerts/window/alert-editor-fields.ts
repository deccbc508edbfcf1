/*
 * Builds the input fields of the alert form, with their labels, limits and units. The keys of the
 * returned object are those of the draft that the editor reads, compares and saves. Sound and
 * picture fields get a sample beside them, and their add buttons lead back to the editor through
 * `addFile`.
 */
import {
  createNumberField,
  createOfferedField,
  createSliderField,
  createToggleField,
  element,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import { namedAlertEvents } from '../alert-cards.ts'
import { eventKey } from '../alert-draft.ts'
import type { LocalAlertAsset } from '../local-alert-config.ts'
import { createAlertDecorationField } from './alert-decoration-field.ts'
import { createMediaField } from './alert-media-field.ts'
import { createSoundSample, createVisualSample } from './media-samples.ts'

interface FieldOptions {
  overlayOrigin: string
  /** For the name of an alert that the creator added. */
  name: GiftField
  addFile(kind: LocalAlertAsset['kind']): void
}

/**
 * Derived from the returned object, so a field that is added or renamed there changes this type
 * too. The editor passes the object to a form of `QuickDraft` and locks fields by these keys.
 */
export type AlertFields = ReturnType<typeof createAlertFields>

/** All that can be chosen for an alert. */
export function createAlertFields({ overlayOrigin, name, addFile }: FieldOptions) {
  // Counts in percent, while the sound sample takes a fraction: 35 becomes 0.35. The sample gets a
  // function, so it can ask for the volume at the moment it plays.
  const volume = createSliderField('Volume', { least: 0, most: 100, step: 5, unit: '%' })
  const event = createOfferedField('For')
  // Each option carries the key of platform and event together, which the editor turns back with
  // `eventOf`. The platform's label is repeated in the text because a closed list doesn't show the
  // group of the chosen option.
  event.offer(
    namedAlertEvents().map(({ platform, label, events }) =>
      element(
        'optgroup',
        { label },
        ...events.map((choice) =>
          element('option', { value: eventKey({ platform, ...choice }), text: `${label}: ${choice.label}` }),
        ),
      ),
    ),
  )
  return {
    soundAssetId: createMediaField({
      kind: 'sound',
      label: 'Sound',
      add: () => addFile('sound'),
      sample: createSoundSample(overlayOrigin, () => volume.read() / 100),
    }),
    visualAssetId: createMediaField({
      kind: 'visual',
      label: 'Picture or video',
      add: () => addFile('visual'),
      sample: createVisualSample(overlayOrigin),
    }),
    volume,
    durationSeconds: createSliderField('At most on screen', { least: 2, most: 60, step: 1, unit: 's' }),
    videoSoundEnabled: createToggleField('Play the video’s own sound', {
      help: 'It takes the place of any other sound.',
    }),
    audioStartSeconds: createNumberField('Start the sound at second', { least: 0, most: 600, step: 'any' }),
    event,
    detail: name,
    decoration: createAlertDecorationField(),
  }
}
