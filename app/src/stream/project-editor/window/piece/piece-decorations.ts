/*
 * Builds the settings that put decorations on a text: a switch for each one and, where the
 * decoration has an amount, a slider. The form works on one flat record, in which `snow` holds the
 * switch and `snowAmount` the slider, while the piece keeps both together under `text.deco`.
 * Reading flattens that shape and writing folds edits back into it. Each update first words a note
 * on what the performance level cuts down, then refreshes the fields.
 */
import { createSliderField, createToggleField, element, setText } from '../../../../base/page-tools/window/index.ts'
import { sceneLevelNames, sceneLevelOf } from '../../../scenes/left-out-pieces.ts'
import { planSceneKitBudget, type SceneLimit } from '../../../scenes/scene-budget.ts'
import { createSceneKitText, type SceneTextDecorationId, sceneTextDecorations } from '../../../scenes/scene-text.ts'
import type { EditorTools } from '../editor-tools.ts'
import { createPieceForm, type PiecePart } from './piece-form.ts'

type Decorations = Record<SceneTextDecorationId | `${SceneTextDecorationId}Amount`, boolean | number>

const names: Readonly<Record<SceneTextDecorationId, string>> = {
  snow: 'Snow on the letters',
  lights: 'String of lights',
  sparkles: 'Sparkles',
  icicles: 'Icicles',
  garland: 'Garland',
  hat: 'Hat',
}

/**
 * Not each limit concerns letters, so the table is partial. A limit without an entry here drops
 * out of the note.
 */
const limits: Partial<Record<SceneLimit, string>> = {
  snow: 'snow',
  'text lights': 'lights',
  sparkles: 'sparkles',
  icicles: 'icicles',
}

/** What lies on the letters of a text, and hangs from them. */
export function createPieceDecorations(editor: EditorTools): PiecePart {
  const { editing } = editor
  const rows = sceneTextDecorations.map(({ id, amount }) => {
    const on = createToggleField(names[id])
    const much = createSliderField(`How much: ${names[id].toLowerCase()}`, { least: 0, most: 100, step: 1, unit: '%' })
    much.root.classList.add('bareLabel')
    return { id, on, much, amount }
  })
  // A decoration without `amount` gets a slider in its row too, but that slider enters neither the
  // form nor the page.
  const fields = Object.fromEntries(
    rows.flatMap(({ id, on, much, amount }) => [[id, on], ...(amount ? [[`${id}Amount`, much]] : [])]),
  )
  const updateFields = createPieceForm<Decorations>(editor, {
    fields,
    // A piece without a text reads as a fresh one, and an amount that was never stored reads as
    // 50.
    read({ text = createSceneKitText() }) {
      const entries = Object.entries(text.deco)
      return Object.fromEntries(
        entries.flatMap(([id, { on, amount = 50 }]) => [
          [id, on],
          [`${id}Amount`, amount],
        ]),
      ) as Decorations
    },
    write(piece, edits) {
      const text = piece.text ?? createSceneKitText()
      const deco = { ...text.deco }
      // The type of the value tells switch from slider. `{ snowAmount: 70 }` gives the id `snow`
      // and a number, so `amount` becomes 70 and `on` stays as it was.
      for (const [name, value] of Object.entries(edits)) {
        const id = name.replace('Amount', '') as SceneTextDecorationId
        deco[id] = { ...deco[id], ...(typeof value === 'boolean' ? { on: value } : { amount: value }) }
      }
      return { ...piece, text: { ...text, deco } }
    },
    // A slider can be used only while its decoration is on. The switches stay open.
    isOpen(name, { text }) {
      return !name.endsWith('Amount') || text?.deco[name.replace('Amount', '') as SceneTextDecorationId].on === true
    },
  })
  const note = element('p', { class: 'help' })
  return {
    root: element(
      'div',
      { class: 'inspectorPart' },
      ...rows.map(({ on, much, amount }) => element('div', {}, on.root, amount && much.root)),
      note,
    ),
    update(selected) {
      const level = sceneLevelOf(editing.layout.design)
      const { limited } = planSceneKitBudget(selected.kit.pieces, level, editing.config.canvasFormat)
      // If this comes out empty although something else is limited, the note is blanked, because
      // "draws everything" would then be untrue.
      const less = limited.flatMap((name) => limits[name] ?? [])
      const drawn = less.length
        ? `draws less ${less.join(' and ')} than you chose, to keep your stream smooth. Your choices are kept.`
        : 'draws everything you chose.'
      // What else is left out is said of the pieces that it is about.
      setText(note, less.length || !limited.length ? `Your ${sceneLevelNames[level]} performance level ${drawn}` : '')
      updateFields(selected)
    },
  }
}
