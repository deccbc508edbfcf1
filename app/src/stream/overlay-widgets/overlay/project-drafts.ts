import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { normalizeStudioState, type StudioState, showsAsset } from '../studio-state.ts'
import { createDrawnWidgets } from './drawn-widgets.ts'
import { hearPreview } from './hear-preview.ts'
import type { Stage } from './stage.ts'

/** The saved look with everything that the draft says; what it leaves out stays. */
function withDraft(saved: StudioState, draft: UnknownRecord, { format }: Stage): StudioState {
  const state = normalizeStudioState({ config: { ...saved, ...draft } })
  return {
    ...state,
    assets: state.assets.filter(showsAsset(format)),
    // As it is being typed: what lies above the target is only cut when it is saved.
    ...(typeof draft.goalCurrent === 'number' && { goalCurrent: draft.goalCurrent }),
  }
}

/**
 * On a page in an editor's preview: draws what the editor holds at this moment over what is saved, and tells the editor
 * what came out. Answers what takes the saved look.
 */
export function followDrafts(stage: Stage, draw: (state: StudioState) => void): (saved: StudioState) => void {
  const drawnWidgets = createDrawnWidgets(stage.canvas)
  let saved: StudioState | undefined
  let draft: UnknownRecord = {}

  function redraw(): void {
    if (!saved) return
    draw(withDraft(saved, draft, stage))
    drawnWidgets()
  }
  hearPreview('qiv-project-placements', ({ type, ...fields }) => {
    draft = { mediaActive: draft.mediaActive, ...fields }
    redraw()
  })
  hearPreview('qiv-scene-media-preview-active', ({ active }) => {
    draft = { ...draft, mediaActive: active === true }
    redraw()
  })
  return (next) => {
    saved = next
    redraw()
  }
}
