/*
 * Shows the settings of the selected scene effect and writes each change back as a whole new
 * design. The form reads its values from the open design and passes edits to the editing state, so
 * the panel keeps no copy of its own. It hides while no effect is selected.
 */
import { createButton, createCard, createSliderField, setText, show } from '../../../base/page-tools/window/index.ts'
import { createEditingForm } from '../../overlay-projects/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { controlsOf, type SceneEffect } from '../../scenes/scene-effects.ts'
import {
  designWithControl,
  designWithShowIn,
  type EffectField,
  effectFields,
  effectShowIn,
  type ShowIn,
  sceneEffectWord,
} from '../scene-look.ts'
import type { EditorTools } from './editor-tools.ts'
import { designOf } from './open-design.ts'
import { removeEffect, selectedEffect } from './scene-effects.ts'
import { createShowInField } from './show-in-field.ts'

type EffectSettings = Record<EffectField, number> & { showIn: ShowIn }

/** How much of an effect there is, how it moves and where it shows. */
export function createSceneEffectPanel(editor: EditorTools): StudioCard {
  const { editing, selection } = editor
  // The amount is stored under a control name that each effect brings along; the other fields are
  // stored under their own names.
  const controlOf = (field: EffectField, effect: SceneEffect) => (field === 'amount' ? effect.control : field)
  const slider = ({ key, label, least }: (typeof effectFields)[number]) =>
    createSliderField(label, {
      least,
      most: 100,
      step: 1,
      // The effect is looked up when the word is needed, as the one panel serves whichever effect
      // is selected.
      unit: (value) => sceneEffectWord(key, value, selectedEffect(editor)?.id ?? ''),
    })
  // Goes by position: effectFields has to keep the order amount, speed, flake, wind, or sliders
  // end up under the wrong names.
  const [amount, speed, flake, wind] = effectFields
  const sliders = { amount: slider(amount), speed: slider(speed), flake: slider(flake), wind: slider(wind) }
  const fields = { ...sliders, showIn: createShowInField() }
  const updateFields = createEditingForm<EffectSettings>(editing, {
    fields,
    read() {
      const design = designOf(editor)
      const effect = selectedEffect(editor)
      const controls = design ? controlsOf(design) : {}
      // A control that the design doesn't hold, or holds as something other than a number, shows
      // its usual value. Reading writes nothing, so that value enters the design only by an edit.
      const values = effectFields.map(({ key, usual }) => {
        const value = effect && controls[controlOf(key, effect)]
        return [key, typeof value === 'number' ? value : usual]
      })
      return { ...Object.fromEntries(values), showIn: design && effect ? effectShowIn(design, effect) : 'both' }
    },
    edit({ showIn, ...edits }, gesture) {
      const design = designOf(editor)
      const effect = selectedEffect(editor)
      if (!design || !effect) return
      // One edit changes one thing. The first control among the edits is taken, and showIn counts
      // only if there is none.
      const [changed] = Object.entries(edits) as [EffectField, number][]
      const next = changed
        ? designWithControl(design, controlOf(changed[0], effect), changed[1])
        : designWithShowIn(design, showIn ?? 'both', effect)
      // Both designs are compared as text, so an edit that leaves the design as it was makes no
      // change and no message.
      if (JSON.stringify(next) === JSON.stringify(design)) return
      editing.change(() => ({ design: next }), `${effect.name} changed · saving…`, gesture)
    },
  })
  const remove = createButton('Remove from scene', 'secondary', () => removeEffect(editor, selection.key ?? ''), {
    id: 'sceneEffectRemove',
  })
  const root = createCard({ title: 'Effect' }, ...Object.values(fields).map((field) => field.root), remove)
  root.classList.add('scenePane')
  const title = root.querySelector('h3')!

  function update(): void {
    const effect = selectedEffect(editor)
    show(root, effect !== undefined)
    if (!effect) return
    setText(title, effect.name)
    // These three matter to snow alone; other effects keep just the amount and where it shows.
    for (const name of ['speed', 'flake', 'wind'] as const) show(sliders[name].root, effect.id === 'snow')
    updateFields()
  }

  // Selecting changes no project data, so the panel has to listen for it besides being updated by
  // the page.
  selection.onChange(update)
  return { root, update }
}
