import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { overlayStudioBridge } from '../bridge.ts'
import { Editing, type EditingStore } from '../editing.ts'
import { createBrandKit } from './brand-kit.ts'
import { type CreatorBrand, createCreatorBrand } from './creator-brand.ts'

export { createFeatureSwitch, type FeatureSwitch } from './feature-switch.ts'
export { createInspectorPanel, type InspectorPanel } from './inspector-panel.ts'
export { createItemForm } from './item-form.ts'
export { createEditingForm, createLayoutForm, type LayoutFormOptions } from './layout-form.ts'
export { createLayoutPicture } from './layout-picture.ts'
export { mountStudio, type Studio } from './mount-studio.ts'
export { type Look, type LookPreview, previewOverlayTheme } from './preview/overlay-theme-preview.ts'
export { createPreviewFrame, type PreviewedProject, type PreviewFrame } from './preview/preview-frame.ts'
export { createProjectPreview, type ProjectPreview, type ProjectPreviewOptions } from './preview/project-preview.ts'
export { createSaveControl } from './save-control.ts'
export { createSourceAddress } from './source-address.ts'
export type { StudioCard, StudioTools } from './studio-card.ts'
export { type StudioWidget, StudioWidgets, type WidgetInspector, type WidgetTest } from './studio-widgets.ts'
export type { CreatorBrand, Editing }

export type OverlayStudioBridge = BridgeOf<typeof overlayStudioBridge>

/** The one place in the window where the creator's overlay projects are changed. It follows who is connected. */
export function createEditing({ status }: Pick<Shell, 'status'>, store: EditingStore): Editing {
  const editing = new Editing(store)
  status.arrive((_, { creator }) => editing.creatorChanged(creator))
  if (status.current) editing.creatorChanged(status.creator)
  return editing
}

/** Whoever closes the app right after a change keeps it. */
export function saveBeforeQuit(
  editing: Editing,
  bridge: Pick<OverlayStudioBridge, 'overlayEditsOpen' | 'onSaveOverlayEdits'>,
): void {
  let open: boolean | undefined
  function tell(): void {
    const { dirty, restoredDraft } = editing.state
    const now = dirty && !restoredDraft
    if (now !== open) bridge.overlayEditsOpen(now)
    open = now
  }
  editing.onChange(tell)
  tell()
  bridge.onSaveOverlayEdits(async () => {
    await editing.save()
    // Also when they could not be saved: the app doesn't wait any longer.
    open = false
    bridge.overlayEditsOpen(open)
  })
}

export interface CreatorBrandOptions {
  editing: Editing
  hostedPages: Pick<HostedPages, 'provideContextBar'>
}

export function mountCreatorBrand(
  shell: Shell,
  bridge: Pick<OverlayStudioBridge, 'chooseOverlayStudioAsset'>,
  { editing, hostedPages }: CreatorBrandOptions,
): CreatorBrand {
  const brand = createCreatorBrand(shell, bridge, editing)
  hostedPages.provideContextBar('creatorAppearanceBar', {
    controls: createBrandKit(brand, editing),
    shown: () => void editing.load(),
  })
  return brand
}
