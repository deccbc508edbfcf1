import type { HostedPages } from '../../hosted-pages/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { createBrandKit } from './brand-kit.ts'
import { type CreatorBrand, createCreatorBrand, type OverlayStudioBridge } from './creator-brand.ts'

export { createSourceAddress } from './source-address.ts'
export type { CreatorBrand }

export function mountCreatorBrand(
  shell: Shell,
  bridge: OverlayStudioBridge,
  hostedPages: Pick<HostedPages, 'fillContextBar'>,
): CreatorBrand {
  const brand = createCreatorBrand(shell, bridge)
  // A brand that didn't load leaves the window in its usual colours; the next visit asks again.
  const load = () => void brand.loadOverlayStudio().catch(() => {})
  hostedPages.fillContextBar('creatorAppearanceBar', { controls: createBrandKit(brand), shown: load })
  shell.status.arrive('overlay-projects', (_, { creatorChanged }) => {
    if (creatorChanged) load()
  })
  load()
  return brand
}
