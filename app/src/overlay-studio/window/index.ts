/*
 * Joins the creator's brand to the window and offers the brand kit as the controls of a context
 * bar. The brand and its controls share the open project that the caller passes in, and the bar's
 * `shown` callback loads that project's configuration.
 */
import type { HostedPages } from '../../hosted-pages/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { createBrandKit } from './brand-kit.ts'
import { type CreatorBrand, createCreatorBrand } from './creator-brand.ts'
import type { OpenProject, OverlayStudioBridge } from './open-project.ts'

export { createOpenProject, type OpenProject, type ProjectEdit } from './open-project.ts'
export { createSourceAddress } from './source-address.ts'
export type { CreatorBrand }

export interface CreatorBrandOptions {
  project: OpenProject
  hostedPages: Pick<HostedPages, 'provideContextBar'>
}

/**
 * The bridge is narrowed to choosing an asset, since the configuration is reached through
 * `project`.
 */
export function mountCreatorBrand(
  shell: Shell,
  bridge: Pick<OverlayStudioBridge, 'chooseOverlayStudioAsset'>,
  { project, hostedPages }: CreatorBrandOptions,
): CreatorBrand {
  const brand = createCreatorBrand(shell, bridge, project)
  hostedPages.provideContextBar('creatorAppearanceBar', {
    controls: createBrandKit(brand, project),
    // Without an answer the window keeps its colours.
    shown: () => void project.loadOverlayStudio().catch(() => {}),
  })
  return brand
}
