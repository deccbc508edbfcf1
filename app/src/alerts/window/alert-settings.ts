/*
 * Builds the form for what one kind of alert plays. `update` keeps the kind, reads its rule from
 * the config, offers the media files and hands the form its values in the units the sliders show.
 * Edits travel the other way through `ruleFields`, which turns them into the units of a rule
 * before they are saved. Saving and the "saved" text both read the shared `kind`, so `update` has
 * to run before either.
 */
import {
  createSettingsForm,
  createSliderField,
  element,
  type SettingsForm,
  setText,
} from '../../page-tools/window/index.ts'
import type { GeneralAlertKind } from '../alert-kinds.ts'
import { generalRuleInput } from '../alert-kinds.ts'
import type { AlertRuleInput } from '../bridge.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertAsset, type LocalAlertConfig } from '../local-alert-config.ts'
import { createMediaField } from './alert-media-field.ts'
import { createSoundSample, createVisualSample } from './media-samples.ts'

export interface AlertSettingsOptions {
  overlayOrigin: string
  /** Saves some fields of a kind. */
  save(kind: GeneralAlertKind, fields: AlertRuleInput): Promise<void>
  add(kind: LocalAlertAsset['kind']): void
}

export interface AlertSettingsShown {
  config: LocalAlertConfig
  kind: GeneralAlertKind
  creator: string
  enabled: boolean
}

export interface AlertSettings extends Pick<SettingsForm<unknown>, 'foot' | 'say'> {
  readonly root: HTMLElement
  update(shown: AlertSettingsShown): void
}

interface AlertChoices {
  soundAssetId: string
  visualAssetId: string
  /** In percent. */
  volume: number
  seconds: number
}

/**
 * Takes only the fields that were edited; a missing one adds no key to the result. Volume 50
 * becomes 0.5, and volume 0 still counts because the check is against undefined. Seconds 12 sets
 * both the duration on screen and that of the sound to 12.
 */
function ruleFields({ volume, seconds, ...media }: Partial<AlertChoices>): AlertRuleInput {
  return {
    ...media,
    ...(volume !== undefined && { volume: volume / 100 }),
    ...(seconds !== undefined && { durationSeconds: seconds, audioDurationSeconds: seconds }),
  }
}

/** What one kind of event plays: its sound and picture, how loud and how long. */
export function createAlertSettings({ overlayOrigin, save, add }: AlertSettingsOptions): AlertSettings {
  let kind: GeneralAlertKind
  const title = element('h4')
  const help = element('p', { class: 'help' })
  // Made ahead of the other fields because the sound sample reads it, so a sample can follow the
  // slider before anything is saved.
  const volume = createSliderField('Volume', { least: 0, most: 100, step: 5, unit: '%' })
  const fields = {
    soundAssetId: createMediaField({
      kind: 'sound',
      label: 'Sound',
      add: () => add('sound'),
      sample: createSoundSample(overlayOrigin, () => volume.read() / 100),
    }),
    visualAssetId: createMediaField({
      kind: 'visual',
      label: 'Picture or video',
      add: () => add('visual'),
      sample: createVisualSample(overlayOrigin),
    }),
    volume,
    seconds: createSliderField('At most on screen', {
      least: 2,
      most: 60,
      step: 1,
      unit: 's',
      help: 'With a short sound or video, the alert ends sooner.',
    }),
  }
  const form = createSettingsForm<AlertChoices>({
    fields,
    texts: {
      loading: '',
      saved: () => `${kind.name}: saved.`,
      notSaved: 'Could not save this alert. Try again.',
    },
    // `kind` is read when the form calls this, so the edits go to the kind that `update` set last.
    save: (_settings, _creator, edits) => save(kind, ruleFields(edits)),
  })

  return {
    root: element(
      'div',
      { class: 'alertSettings', role: 'group', 'data-needs-pairing': '' },
      element('div', {}, title, help),
      ...Object.values(fields).map(({ root }) => root),
    ),
    foot: form.foot,
    say: form.say,
    update({ config, creator, enabled, ...shown }) {
      kind = shown.kind
      const rule = generalRuleInput(config, kind.family)
      // A rule without a file gets the empty id, which is the value of the first option in each
      // media field.
      const { soundAssetId = '', visualAssetId = '' } = rule
      // The family `all` holds the default alert. For any other family, choosing no file means
      // falling back to that one, so the empty option is worded differently.
      const isDefault = kind.family === 'all'
      setText(title, kind.name)
      setText(help, kind.help)
      fields.soundAssetId.offer(config, soundAssetId, isDefault ? 'No sound' : 'As in the default alert')
      fields.visualAssetId.offer(config, visualAssetId, isDefault ? 'The viewer’s picture' : 'As in the default alert')
      // Runs after the files are offered, because a select can show only a value it has an option
      // for. A stored volume of 0.55 gives 55.00000000000001 when multiplied, hence the rounding;
      // a stored 0 stays 0, as `??` replaces only a missing value.
      form.update({
        creator,
        subject: kind.family,
        settings: {
          soundAssetId,
          visualAssetId,
          volume: Math.round((rule.volume ?? DEFAULT_VOLUME) * 100),
          seconds: rule.durationSeconds ?? DEFAULT_SECONDS,
        },
        locked: enabled ? [] : ['soundAssetId', 'visualAssetId', 'volume', 'seconds'],
      })
    },
  }
}
