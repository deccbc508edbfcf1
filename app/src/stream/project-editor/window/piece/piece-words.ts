/*
 * Builds the settings for the words of a text, what follows them and how the letters look. The
 * form reads the piece's text, or a fresh one where it has none, and lays edits over it in a fixed
 * order. A ready-made style comes first and single choices follow, so that they win over it.
 * Decorations are kept out of these settings.
 */
import {
  createChoiceField,
  createColourField,
  createSegmentsField,
  createSliderField,
  createTextField,
  element,
} from '../../../../base/page-tools/window/index.ts'
import {
  applySceneKitTextStyle,
  createSceneKitText,
  type SceneKitText,
  type SceneTextFontId,
  sceneKitTextMaxLength,
  sceneKitWords,
} from '../../../scenes/scene-text.ts'
import type { EditorTools } from '../editor-tools.ts'
import { createPieceForm, type PiecePart } from './piece-form.ts'
import { createTextStyleField } from './text-style-field.ts'

/**
 * `none` is added for the form, since a text with nothing after it has no `detail`.
 */
type WordSettings = Omit<SceneKitText, 'deco' | 'detail'> & { detail: 'none' | 'goal' | 'countdown' }

const fonts: readonly { value: SceneTextFontId; label: string }[] = [
  { value: 'rounded', label: 'Rounded' },
  { value: 'classic', label: 'Classic' },
  { value: 'strong', label: 'Strong' },
  { value: 'narrow', label: 'Narrow' },
]

/** What a text says, and how its letters look. */
export function createPieceWords(editor: EditorTools): PiecePart {
  const percent = { least: 0, most: 100, step: 1, unit: '%' }
  const fields = {
    words: createTextField('Words', { id: 'sceneKitWords', maxLength: sceneKitTextMaxLength }),
    detail: createSegmentsField<WordSettings['detail']>('Followed by', [
      { value: 'none', label: 'Nothing' },
      { value: 'goal', label: 'Goal' },
      { value: 'countdown', label: 'Countdown' },
    ]),
    style: createTextStyleField(),
    font: createChoiceField('Font', fonts),
    fill: createColourField('Letters'),
    accent: createColourField('Outline and stripes'),
    size: createSliderField('Size', { least: 16, most: 160, step: 1, unit: String }),
    outline: createSliderField('Outline', percent),
    glow: createSliderField('Glow', percent),
  }
  const updateFields = createPieceForm<WordSettings>(editor, {
    fields,
    read({ text = createSceneKitText() }) {
      const { deco: _, detail = 'none', ...own } = text
      return { ...own, detail }
    },
    write(piece, { style, detail, words, ...look }) {
      // `detail` is split off here and put back only if something follows. Spreading `none` or
      // nothing over the old value could not remove it.
      const { detail: before, ...text } = piece.text ?? createSceneKitText()
      // An edit that does not touch `detail` keeps the earlier one: with a goal before and only
      // the size edited, `follows` is still `goal`.
      const follows = detail ?? before
      const styled = style ? applySceneKitTextStyle(text, style) : text
      // Letters of other colours or another font are the creator's own.
      const own = look.font || look.fill || look.accent ? { style: 'custom' as const } : {}
      // The order matters: `own` comes last so that `custom` replaces the name of the style. Words
      // are tested against undefined, because emptying the field is an edit too.
      return {
        ...piece,
        text: {
          ...{ ...styled, ...look, ...own },
          ...(words !== undefined && { words: sceneKitWords(words) }),
          ...(follows && follows !== 'none' && { detail: follows }),
        },
      }
    },
  })
  return {
    root: element('div', { class: 'inspectorPart' }, ...Object.values(fields).map(({ root }) => root)),
    update: updateFields,
  }
}
