import { createButton, createField, createSelect, element, setFlag } from '../../page-tools/window/index.ts'
import type { LocalAlertAsset, LocalAlertConfig } from '../local-alert-config.ts'

export interface MediaFieldOptions {
  kind: LocalAlertAsset['kind']
  label: string
  change(assetId: string): void
  /** Lets the creator add a file of their own. */
  add(): void
  /** Lets them hear or see the chosen one, beside the buttons. */
  sample: { readonly root: HTMLElement; show(asset: LocalAlertAsset | undefined): void }
}

export interface MediaField {
  readonly root: HTMLElement
  /** `none` says what happens without a file. */
  update(config: LocalAlertConfig, assetId: string, none: string): void
  enable(enabled: boolean): void
}

/** A choice among the creator's own sounds, or their pictures and videos. */
export function createMediaField({ kind, label, change, add, sample }: MediaFieldOptions): MediaField {
  const select = createSelect([], change)
  const addFile = createButton('Add a file…', 'secondary', add, { 'aria-label': `Add a file: ${label}` })
  const root = createField(label, select)
  root.append(element('div', { class: 'actions' }, addFile, sample.root))
  return {
    root,
    update({ assets }, assetId, none) {
      const files = assets.filter((asset) => asset.kind === kind)
      const chosen = files.find(({ id }) => id === assetId)
      const choices = [{ id: '', name: none }, ...files]
      if (assetId && !chosen) choices.push({ id: assetId, name: 'Missing file' })
      select.replaceChildren(...choices.map(({ id, name }) => element('option', { value: id, text: name })))
      select.value = assetId
      sample.show(chosen)
    },
    enable(enabled) {
      for (const control of [select, addFile]) setFlag(control, 'disabled', !enabled)
    },
  }
}
