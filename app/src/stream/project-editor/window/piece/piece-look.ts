/*
 * Builds the settings for how a drawn piece looks, with extra fields for lights. The drawing style
 * belongs to the whole kit and the rest to the selected piece, so one form writes through two
 * paths, `writeKit` and `write`. Updating first shows the fields that suit the kind of piece, then
 * fills them in.
 */
import { createSegmentsField, createSliderField, element, show } from '../../../../base/page-tools/window/index.ts'
import { type SceneKit, type SceneKitTwinkle, sceneKitTwinkleKinds } from '../../../scenes/scene-kit.ts'
import type { EditorTools } from '../editor-tools.ts'
import { createBulbColours } from './bulb-colours.ts'
import { createPieceForm, type PiecePart } from './piece-form.ts'

/**
 * `gentle` exists only in the form. In the piece it is the absence of `twinkle`.
 */
interface LookSettings {
  style: SceneKit['style']
  twinkle: SceneKitTwinkle | 'gentle'
  colors: string[]
  count: number
  sag: number
}

/** How a drawn piece looks, and the string and the bulbs of lights. */
export function createPieceLook(editor: EditorTools): PiecePart {
  const fields = {
    style: createSegmentsField<SceneKit['style']>('Drawn', [
      { value: 'polished', label: 'Polished' },
      { value: 'cartoon', label: 'Cartoon' },
    ]),
    twinkle: createSegmentsField<SceneKitTwinkle | 'gentle'>('Lights', [
      { value: 'gentle', label: 'Gentle' },
      { value: 'steady', label: 'Steady' },
      { value: 'sparkle', label: 'Sparkle' },
    ]),
    colors: createBulbColours(),
    count: createSliderField('Bulbs', { least: 8, most: 40, step: 1, unit: String }),
    sag: createSliderField('Droop', { least: 0, most: 100, step: 1, unit: '%' }),
  }
  const updateFields = createPieceForm<LookSettings>(editor, {
    fields,
    // Bulbs and droop that were never set read as 22 and 40. The style comes from the kit, the
    // second argument.
    read: ({ twinkle, colors = [], count = 22, sag = 40 }, { style }) => ({
      ...{ style, twinkle: twinkle ?? 'gentle', colors, count, sag },
    }),
    // `style` is taken out so that it never lands on the piece.
    write(piece, { style: _, twinkle, ...lights }) {
      const { twinkle: before, ...others } = piece
      // Gentle is stored by dropping the key, so reading finds nothing and answers `gentle` again.
      if (twinkle === 'gentle') return others
      // An edit of the bulb count alone has no `twinkle`; the piece then keeps the one it had.
      return { ...piece, ...lights, ...(twinkle && { twinkle }) }
    },
    // This runs for each edit, so one without a style must hand back the style the kit has.
    writeKit: (kit, { style = kit.style }) => ({ ...kit, style }),
  })
  const all = element('p', { class: 'help', text: 'All pieces of the scene are drawn alike.' })
  const { style, ...others } = fields
  return {
    root: element('div', { class: 'inspectorPart' }, style.root, all, ...Object.values(others).map(({ root }) => root)),
    update(selected) {
      const { kind } = selected.piece
      show(fields.twinkle.root, sceneKitTwinkleKinds.includes(kind))
      for (const name of ['colors', 'count', 'sag'] as const) show(fields[name].root, kind === 'lights')
      updateFields(selected)
    },
  }
}
