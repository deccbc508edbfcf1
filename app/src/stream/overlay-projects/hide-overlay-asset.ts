import type { OverlayStudioConfig } from './overlay-studio-config.ts'

/** Hides a picture in every project. Each layout has a visibility of its own for it, beside the asset's. */
export function hideOverlayAssetEverywhere(config: OverlayStudioConfig, assetId: string): OverlayStudioConfig {
  const hide = <Item extends { id: string; visible: boolean }>(items: readonly Item[]) =>
    items.map((item) => (item.id === assetId ? { ...item, visible: false } : item))
  const scenes = config.scenes.map((scene) => {
    const { landscape, portrait } = scene.formatLayouts
    return {
      ...scene,
      layers: hide(scene.layers),
      formatLayouts: {
        landscape: { ...landscape, layers: hide(landscape.layers) },
        portrait: { ...portrait, layers: hide(portrait.layers) },
      },
    }
  })
  return { ...config, assets: hide(config.assets), scenes }
}
