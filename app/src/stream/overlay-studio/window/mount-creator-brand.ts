/*
 * Creates the creator's brand and gives its controls to the hosted pages as a context bar. The
 * controls and the caller share the same brand object.
 */
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import { createBrandKit } from './brand-kit.ts'
import { type CreatorBrand, createCreatorBrand } from './creator-brand.ts'

export interface CreatorBrandOptions {
  editing: Editing
  hostedPages: Pick<HostedPages, 'provideContextBar'>
}

export function mountCreatorBrand(
  shell: Shell,
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>,
  { editing, hostedPages }: CreatorBrandOptions,
): CreatorBrand {
  const brand = createCreatorBrand(shell, bridge, editing)
  hostedPages.provideContextBar('creatorAppearanceBar', {
    controls: createBrandKit(brand, editing),
    // The configuration is loaded whenever the bar is shown, without waiting for the answer, so
    // the controls don't depend on a studio page having been opened.
    shown: () => void editing.load(),
  })
  return brand
}
