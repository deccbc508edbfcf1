/*
 * Builds the group of four fields for an item's border and turns them into one border value and
 * back. Any input in the group bubbles to the root, where all fields are read together, normalized
 * and handed to `change`. Which fields show is decided in `write` alone, so a caller has to write
 * the new border back for the group to follow a choice.
 */
import {
  createChoiceField,
  createColourField,
  createSliderField,
  element,
  type SettingsFields,
  show,
} from '../../../base/page-tools/window/index.ts'
import { normalizeOverlayBorder, type OverlayBorder, overlayBorderStyles } from '../overlay-item-style.ts'
import { widgetLimits } from '../widget-limits.ts'

const styleNames: Readonly<Record<OverlayBorder['borderStyle'], string>> = {
  off: 'None',
  solid: 'Solid',
  neon: 'Neon',
  pulse: 'Pulse',
}

export interface BorderFields {
  readonly root: HTMLElement
  read(): OverlayBorder
  write(border: OverlayBorder): void
}

/** The line around an item. What a choice makes pointless isn't shown. */
export function createBorderFields(change: (border: OverlayBorder) => void): BorderFields {
  const fields: SettingsFields<OverlayBorder> = {
    borderStyle: createChoiceField(
      'Border',
      overlayBorderStyles.map((value) => ({ value, label: styleNames[value] })),
    ),
    borderWidth: createSliderField('Border width', { ...widgetLimits.border, step: 1, unit: 'px' }),
    borderUseAccent: createChoiceField('Border color', [
      { value: true, label: 'Your accent color' },
      { value: false, label: 'Its own' },
    ]),
    borderColor: createColourField('Own border color'),
  }
  // The keys' order is the order on the page, and `read` goes through the same names.
  const names = Object.keys(fields) as (keyof OverlayBorder)[]
  const root = element('div', { class: 'borderFields' }, ...names.map((name) => fields[name].root))

  // Hidden fields are read as well, so the width and color under a border that is off still reach
  // the normalizer.
  const read = () => normalizeOverlayBorder(Object.fromEntries(names.map((name) => [name, fields[name].read()])))
  function write(border: OverlayBorder): void {
    const { borderStyle, borderWidth, borderUseAccent, borderColor } = border
    fields.borderStyle.write(borderStyle)
    fields.borderWidth.write(borderWidth)
    fields.borderUseAccent.write(borderUseAccent)
    fields.borderColor.write(borderColor)
    const bordered = borderStyle !== 'off'
    show(fields.borderWidth.root, bordered)
    show(fields.borderUseAccent.root, bordered)
    // A solid border in the accent color shows the width and the color choice, but not the own
    // color; that appears once `borderUseAccent` is false.
    show(fields.borderColor.root, bordered && !borderUseAccent)
  }
  root.addEventListener('input', () => change(read()))
  return { root, read, write }
}
