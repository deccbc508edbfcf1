import {
  createButton,
  createOfferedField,
  element,
  optionsOf,
  type SettingsField,
  setFlag,
} from '../../../base/page-tools/window/index.ts'
import type { LocalAlertAsset, LocalAlertConfig } from '../local-alert-config.ts'

export interface MediaFieldOptions {
  kind: LocalAlertAsset['kind']
  label: string
  /** Lets the creator add a file of their own. */
  add(): void
  /** Lets them hear or see the chosen one, beside the buttons. */
  sample: { readonly root: HTMLElement; show(asset: LocalAlertAsset | undefined): void }
}

export interface MediaField extends SettingsField<string> {
  /** `none` says what happens without a file; `special` are choices that are no files. */
  offer(config: LocalAlertConfig, none: string, special?: readonly { id: string; name: string }[]): void
}

/** A choice among the creator's own sounds, or their pictures and videos. */
export function createMediaField({ kind, label, add, sample }: MediaFieldOptions): MediaField {
  const field = createOfferedField(label)
  const addFile = createButton('Add a file…', 'secondary', add, { 'aria-label': `Add a file: ${label}` })
  field.root.append(element('div', { class: 'actions' }, addFile, sample.root))
  let files: LocalAlertAsset[] = []
  const showSample = () => sample.show(files.find(({ id }) => id === field.read()))
  field.root.addEventListener('change', showSample)
  return {
    ...field,
    write(value) {
      field.write(value)
      showSample()
    },
    offer({ assets }, none, special = []) {
      files = assets.filter((asset) => asset.kind === kind)
      const choices = [{ id: '', name: none }, ...special, ...files]
      const entries = optionsOf(choices)
      field.offer(entries, 'Media unavailable on this computer')
      showSample()
    },
    enable(enabled) {
      field.enable(enabled)
      setFlag(addFile, 'disabled', !enabled)
    },
  }
}
