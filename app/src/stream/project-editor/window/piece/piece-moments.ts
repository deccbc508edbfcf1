/*
 * Builds the settings for how a piece moves by itself and how it reacts to moments on the stream,
 * with a button to try each reaction in the private preview. The fields for all moments are made
 * once; an update then hides the options and leaves out the rows that the selected kind has no use
 * for. Edits go through the shared piece form, whereas a test only sends a message to the preview.
 * Both the form and the tests bring a stored rule down to a plain reaction with
 * `sceneKitReaction`.
 */
import {
  allowUnless,
  createButton,
  createChoiceField,
  createSliderField,
  createStatusLine,
  element,
  placeChildren,
  type SettingsField,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { ProjectPreview } from '../../../overlay-widgets/window/index.ts'
import { type SceneKitMotion, sceneKitMotionLabels, sceneKitMotionsFor } from '../../../scenes/scene-kit.ts'
import { type SceneKitKind, sceneKitKinds } from '../../../scenes/scene-pieces.ts'
import {
  type SceneKitMoment,
  type SceneKitReaction,
  sceneKitMoments,
  sceneKitMomentsFor,
  sceneKitReaction,
  sceneKitReactionLabels,
  sceneKitReactionsFor,
} from '../../../scenes/scene-reactions.ts'
import type { EditorTools } from '../editor-tools.ts'
import { selectedPiece } from '../kit-deeds.ts'
import { createPieceForm, type PiecePart } from './piece-form.ts'

/**
 * One flat record: a key for each moment beside the three of the motion. `write` has to split them
 * again.
 */
type MomentSettings = Record<SceneKitMoment, SceneKitReaction> & {
  mode: SceneKitMotion
  speed: number
  brightness: number
}

function choices<Value extends string>(values: readonly Value[], labels: Readonly<Record<Value, string>>) {
  return values.map((value) => ({ value, label: labels[value] }))
}

/** Offers a kind only what it can do. */
function offer({ control }: SettingsField<string>, values: readonly string[]): void {
  // Options are hidden, not removed, so the same control can serve another kind later.
  for (const option of control.querySelectorAll('option')) show(option, values.includes(option.value))
}

/** How a piece moves on its own, and how it answers what happens on the stream. */
export function createPieceMoments(editor: EditorTools, preview: Pick<ProjectPreview, 'tell'>): PiecePart {
  const status = createStatusLine()
  const motions = Object.keys(sceneKitMotionLabels) as SceneKitMotion[]
  const reactions = Object.keys(sceneKitReactionLabels) as SceneKitReaction[]
  const percent = { least: 0, most: 100, step: 1, unit: '%' }
  const own = {
    mode: createChoiceField('Moves', choices(motions, sceneKitMotionLabels)),
    speed: createSliderField('Speed', percent),
    brightness: createSliderField('Brightness', percent),
  }
  // Each row keeps its field, button and root together, so that an update can place the row,
  // narrow its options and block its button.
  const rows = sceneKitMoments.map(({ id, label }) => {
    const field = createChoiceField(label, choices(reactions, sceneKitReactionLabels))
    const play = createButton('Test', 'secondary', () => test(id, label), { 'aria-label': `Test: ${label}` })
    return { id, field, play, root: element('div', { class: 'pieceMoment' }, field.root, play) }
  })
  // `Object.fromEntries` loses the names of its keys, so the cast restores which field belongs to
  // which setting.
  const fields = { ...own, ...Object.fromEntries(rows.map(({ id, field }) => [id, field])) } as {
    [Name in keyof MomentSettings]: SettingsField<MomentSettings[Name]>
  }

  // Looks up the selected piece at the time of the click, as the selection may have changed since
  // the button was made. Without a piece or a reaction it neither plays nor says anything.
  function test(moment: SceneKitMoment, label: string): void {
    const piece = selectedPiece(editor)?.piece
    const reaction = sceneKitReaction(piece?.reactions[moment])
    if (!piece || reaction === 'none') return
    preview.tell({ type: 'qiv-scene-kit-test', pieceId: piece.id, moment })
    const what = `${sceneKitReactionLabels[reaction]} for ${label.toLowerCase()}`
    status.say(`${what} is playing in the private preview. Nothing is sent to your stream.`)
  }

  const updateFields = createPieceForm<MomentSettings>(editor, {
    fields,
    // A moment without a rule still needs a value for its field, so each one goes through
    // `sceneKitReaction`.
    read({ motion, reactions: rules }) {
      const chosen = sceneKitMoments.map(({ id }) => [id, sceneKitReaction(rules[id])])
      return { ...motion, ...(Object.fromEntries(chosen) as Record<SceneKitMoment, SceneKitReaction>) }
    },
    // With the three motion settings taken out, what remains in `edits` is keyed by moment.
    write(piece, { mode, speed, brightness, ...edits }) {
      const { motion } = piece
      // A copy, because the loop deletes and sets keys and the piece itself must not change.
      const rules = { ...piece.reactions }
      for (const [moment, reaction] of Object.entries(edits) as [SceneKitMoment, SceneKitReaction][]) {
        const before = rules[moment]
        // No reaction is stored as no key at all. A rule that is an object keeps its other
        // properties and changes only its `reaction`; a plain one is replaced.
        if (reaction === 'none') delete rules[moment]
        else rules[moment] = typeof before === 'object' ? { ...before, reaction } : reaction
      }
      // `??` and not `||`, because 0 is a valid speed and brightness. An edit of the speed alone
      // keeps the other two.
      const moves = {
        mode: mode ?? motion.mode,
        speed: speed ?? motion.speed,
        brightness: brightness ?? motion.brightness,
      }
      return { ...piece, motion: moves, reactions: rules }
    },
  })
  const moments = element('div', { class: 'inspectorPart' })
  // The kind that the options and rows were last arranged for.
  let built: SceneKitKind | undefined

  return {
    root: element(
      'div',
      { class: 'inspectorPart' },
      ...Object.values(own).map(({ root }) => root),
      element('h4', { text: 'When something happens' }),
      moments,
      status.root,
    ),
    update(selected) {
      const { kind, motion, reactions: rules } = selected.piece
      // Options and rows depend on the kind alone, so they are left in place while it stays the
      // same. A kind that is not in the list changes nothing here.
      if (kind !== built && sceneKitKinds.includes(kind)) {
        built = kind
        offer(own.mode, sceneKitMotionsFor(kind))
        for (const { field } of rows) offer(field, sceneKitReactionsFor(kind))
        const has = sceneKitMomentsFor(kind)
        placeChildren(
          moments,
          rows.filter(({ id }) => has.includes(id)).map(({ root }) => root),
        )
        // The last message may speak of a test on a piece of another kind.
        status.say('')
      }
      // Speed and brightness matter only to lights that are not off. Steady lights keep their
      // brightness but have no speed: `steady` shows one slider, `off` none.
      const isLit = kind === 'lights' && motion.mode !== 'off'
      show(own.speed.root, isLit && motion.mode !== 'steady')
      show(own.brightness.root, isLit)
      updateFields(selected)
      // Also of a locked piece: a test changes nothing.
      for (const { id, play } of rows) {
        // The same check as in `test`, so a button that is allowed has something to play.
        const silent = sceneKitReaction(rules[id]) === 'none'
        allowUnless(play, silent ? 'Choose a reaction first.' : '')
      }
    },
  }
}
