/*
 * Builds the form fields that layers share and moves values between them and a layer object. Place
 * and size stay percentages on both sides, while opacity is a share that is turned into percent
 * and back. Redraws may hand over the same layer again and again; it is written only when it
 * differs from the last one, so half-typed text survives.
 */
import {
  createNumberField,
  createTextField,
  createToggleField,
  element,
  type SettingsField,
  type SettingsFields,
} from '../../../base/page-tools/window/index.ts'
import type { LayerBox } from '../../../stream/overlay-projects/layer-rules.ts'

/** What every layer has, as its form shows it. */
export interface LayerFields extends LayerBox {
  name: string
  visible: boolean
  locked: boolean
}

/** A share from 0 to 1, which people read in percent. */
export function createPercentField(label: string): SettingsField<number> {
  const field = createNumberField(label, { least: 0, most: 100 })
  // A share of 0.256 shows as 26, and reading it back gives 0.26.
  return { ...field, read: () => field.read() / 100, write: (share) => field.write(Math.round(share * 100)) }
}

export function createLayerFields(): SettingsFields<LayerFields> {
  const percent = (label: string) => createNumberField(label, { least: 0, most: 100, step: 'any' })
  return {
    name: createTextField('Name', { maxLength: 60 }),
    xPercent: percent('Across, %'),
    yPercent: percent('Down, %'),
    widthPercent: percent('Width, %'),
    heightPercent: percent('Height, %'),
    opacity: createPercentField('Opacity, %'),
    visible: createToggleField('Visible'),
    locked: createToggleField('Locked in place'),
  }
}

export function createPlaceRow(fields: Pick<SettingsFields<LayerFields>, keyof LayerBox>): HTMLElement {
  const { xPercent, yPercent, widthPercent, heightPercent, opacity } = fields
  const places = [xPercent, yPercent, widthPercent, heightPercent, opacity]
  return element('div', { class: 'layerPlace' }, ...places.map(({ root }) => root))
}

/** Shows a layer in its fields, and leaves alone what is being written while the layer stays as it is. */
export class ShownLayer<Fields extends LayerFields> {
  readonly #fields: SettingsFields<Fields>
  #shown = ''

  constructor(fields: SettingsFields<Fields>) {
    this.#fields = fields
  }

  write(layer: Fields | undefined): void {
    // No layer gives undefined, which is remembered as well: the fields keep their old values, and
    // the same layer is written afresh when it returns.
    const shown = JSON.stringify(layer)
    if (shown === this.#shown) return
    this.#shown = shown
    if (layer) for (const name of this.#names) this.#fields[name].write(layer[name])
  }

  read(): Fields {
    return Object.fromEntries(this.#names.map((name) => [name, this.#fields[name].read()])) as object as Fields
  }

  get #names(): (keyof Fields)[] {
    // The fields decide what is read, so anything without a field, such as an id, is missing from
    // the result and must be merged in by the caller.
    return Object.keys(this.#fields) as (keyof Fields)[]
  }
}
