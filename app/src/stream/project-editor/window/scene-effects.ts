import type { SceneEffect } from '../../scenes/scene-effects.ts'
import { designWithControl, designWithEffect, sceneEffectsOff, sceneEffectsOn } from '../scene-look.ts'
import type { EditorTools } from './editor-tools.ts'
import { designOf } from './open-design.ts'

/** The effect that is selected, as long as it is on. */
export function selectedEffect(editor: Pick<EditorTools, 'editing' | 'selection'>): SceneEffect | undefined {
  return sceneEffectsOn(designOf(editor)).find(({ id }) => editor.selection.key === `effect:${id}`)
}

/** Takes an effect out of the scene. Everything else about it is kept. */
export function removeEffect(editor: Pick<EditorTools, 'editing'>, key: string): void {
  const design = designOf(editor)
  const effect = sceneEffectsOn(design).find(({ id }) => key === `effect:${id}`)
  if (!design || !effect) return
  const words = `${effect.name} removed from your scene. Undo puts it back.`
  editor.editing.change(() => ({ design: designWithControl(design, effect.control, 0) }), words)
}

/** Brings one into the scene that its theme has. */
export function addEffect(editor: Pick<EditorTools, 'editing'>, key: string): void {
  const design = designOf(editor)
  const effect = sceneEffectsOff(design).find(({ id }) => key === `effect:${id}`)
  if (!design || !effect) return
  editor.editing.change(() => ({ design: designWithEffect(design, effect) }), `${effect.name} added · saving…`)
}
