/*
 * Supplies what a design review needs from the studio: a picture of any draft, the names of items,
 * and a recovery copy. Drafts are laid over the editor's config for display only, and nothing here
 * writes them back. `keepForRecovery` stands apart from the picture and turns every outcome of the
 * bridge call into true or false.
 */
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { designFieldsOf, layoutFieldsOf } from '../../overlay-projects/project-fields.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import type { ProjectDraft } from '../../overlay-widgets/preview-messages.ts'
import { studioState } from '../../overlay-widgets/studio-state.ts'
import { createPreviewFrame, createPreviewState } from '../../overlay-widgets/window/index.ts'
import type { OverlayDesignContext } from '../design-generator.ts'

/** Draws drafts of the open project in private; `state` says how the picture stands, `nameOf` what the studio calls an item. */
export function createDesignPreview({ editing, shell, widgets }: Pick<StudioTools, 'editing' | 'shell' | 'widgets'>) {
  // `frame` is declared on the next line, so the retry callback may run only after both exist.
  const state = createPreviewState(() => frame.retry())
  const frame = createPreviewFrame(shell.settings.overlayOrigin, state.say)

  function drawn(scene: OverlayStudioScene): ProjectDraft {
    const { config } = editing
    const { id, canvasFormat } = scene
    // Spreads into a new object, the draft's fields last, so they win over the editor's own
    // values.
    const shown = { ...config, ...withLayoutFields(config, id, canvasFormat, designFieldsOf(scene)) }
    const project = studioState(shown, id, canvasFormat)
    return { ...layoutFieldsOf(project), ...project }
  }

  return {
    state: state.root,
    nameOf: (id: OverlayStudioWidgetId): string => widgets.find(id)?.label ?? id,
    render(scene: OverlayStudioScene): HTMLElement {
      // `draft` is a function, so the editor's config is read when the frame asks for it and not
      // when `render` is called. Each call returns the same root element.
      frame.show({ project: scene.id, format: scene.canvasFormat, draft: () => drawn(scene) })
      return frame.root
    },
  }
}

/** Keeps the saved project as it is before a design takes its place. Answers true once that is sure. */
export async function keepForRecovery(
  bridge: Pick<OverlayProjectsBridge, 'overlayRestorePoint'>,
  { creatorId, scene }: Pick<OverlayDesignContext, 'creatorId' | 'scene'>,
): Promise<boolean> {
  // Without a creator the expected id is an empty string, since null has no place in the request.
  const kept = bridge.overlayRestorePoint({
    ...{ action: 'save', kind: 'starter' },
    projectId: scene.id,
    expectedCreatorId: creatorId ?? '',
  })
  // A missing point and a rejected call both give false, so a caller needs no catch of its own and
  // can go by the answer alone.
  return kept.then(
    (point) => point !== undefined,
    () => false,
  )
}
