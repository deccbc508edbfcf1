import { createField, element, setFlag, setText } from '../../page-tools/window/index.ts'
import type { GeneralAlertKind } from '../alert-kinds.ts'
import { generalRuleInput } from '../alert-kinds.ts'
import type { AlertRuleInput } from '../bridge.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertAsset, type LocalAlertConfig } from '../local-alert-config.ts'
import { createMediaField } from './alert-media-field.ts'
import { createSoundSample, createVisualSample } from './media-samples.ts'

export interface AlertSettingsOptions {
  overlayOrigin: string
  /** Saves some fields of the kind that is shown. */
  change(fields: AlertRuleInput): void
  add(kind: LocalAlertAsset['kind']): void
}

export interface AlertSettings {
  readonly root: HTMLElement
  update(config: LocalAlertConfig, kind: GeneralAlertKind): void
  enable(enabled: boolean): void
}

interface Slider {
  readonly root: HTMLElement
  readonly input: HTMLInputElement
  set(value: number): void
}

function createSlider(
  label: string,
  [min, max, step]: [number, number, number],
  unit: string,
  change: () => void,
  help?: string,
): Slider {
  const input = element('input', { type: 'range', min: String(min), max: String(max), step: String(step) })
  const shown = element('output')
  const write = () => {
    setText(shown, `${input.value} ${unit}`)
    input.setAttribute('aria-valuetext', shown.textContent)
  }
  input.addEventListener('input', write)
  input.addEventListener('change', change)
  const root = createField(label, input, help)
  root.classList.add('alertSlider')
  root.append(shown)
  return {
    root,
    input,
    set(value) {
      input.value = String(value)
      write()
    },
  }
}

/** What one kind of event plays: its sound and picture, how loud and how long. */
export function createAlertSettings({ overlayOrigin, change, add }: AlertSettingsOptions): AlertSettings {
  const title = element('h4')
  const help = element('p', { class: 'help' })
  const volume = createSlider('Volume', [0, 100, 5], '%', () => change({ volume: volume.input.valueAsNumber / 100 }))
  const length = createSlider(
    'Time on screen',
    [2, 60, 1],
    's',
    () => {
      const seconds = length.input.valueAsNumber
      change({ durationSeconds: seconds, audioDurationSeconds: seconds })
    },
    'With a short sound or video, the alert ends sooner.',
  )
  const sound = createMediaField({
    kind: 'sound',
    label: 'Sound',
    change: (soundAssetId) => change({ soundAssetId }),
    add: () => add('sound'),
    sample: createSoundSample(overlayOrigin, () => volume.input.valueAsNumber / 100),
  })
  const visual = createMediaField({
    kind: 'visual',
    label: 'Picture or video',
    change: (visualAssetId) => change({ visualAssetId }),
    add: () => add('visual'),
    sample: createVisualSample(overlayOrigin),
  })
  return {
    root: element(
      'div',
      { class: 'alertSettings', role: 'group', 'data-needs-pairing': '' },
      element('div', {}, title, help),
      sound.root,
      visual.root,
      volume.root,
      length.root,
    ),
    update(config, kind) {
      const rule = generalRuleInput(config, kind.family)
      const isDefault = kind.family === 'all'
      setText(title, kind.name)
      setText(help, kind.help)
      sound.update(config, rule.soundAssetId ?? '', isDefault ? 'No sound' : 'As in the default alert')
      visual.update(config, rule.visualAssetId ?? '', isDefault ? 'The viewer’s picture' : 'As in the default alert')
      volume.set(Math.round((rule.volume ?? DEFAULT_VOLUME) * 100))
      length.set(rule.durationSeconds ?? DEFAULT_SECONDS)
    },
    enable(enabled) {
      sound.enable(enabled)
      visual.enable(enabled)
      for (const { input } of [volume, length]) setFlag(input, 'disabled', !enabled)
    },
  }
}
