import {
  createButton,
  createOfferedField,
  element,
  type SettingsField,
  setFlag,
} from '../../page-tools/window/index.ts'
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
  /** `none` says what happens without a file. */
  offer(config: LocalAlertConfig, chosen: string, none: string): void
}

/** A choice among the creator's own sounds, or their pictures and videos. */
export function createMediaField({ kind, label, add, sample }: MediaFieldOptions): MediaField {
  const field = createOfferedField(label)
  const addFile = createButton('Add a file…', 'secondary', add, { 'aria-label': `Add a file: ${label}` })
  field.root.append(element('div', { class: 'actions' }, addFile, sample.root))
  return {
    ...field,
    offer({ assets }, chosen, none) {
      const files = assets.filter((asset) => asset.kind === kind)
      const choices = [{ id: '', name: none }, ...files]
      if (!choices.some(({ id }) => id === chosen)) choices.push({ id: chosen, name: 'Missing file' })
      field.offer(choices.map(({ id, name }) => element('option', { value: id, text: name })))
      sample.show(files.find(({ id }) => id === chosen))
    },
    enable(enabled) {
      field.enable(enabled)
      setFlag(addFile, 'disabled', !enabled)
    },
  }
}
