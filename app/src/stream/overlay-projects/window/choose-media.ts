import type { OverlayProjectsBridge } from '../bridge.ts'
import type { Editing } from '../editing.ts'
import { hideOverlayAssetEverywhere } from '../hide-overlay-asset.ts'
import type { OverlayStudioAsset } from '../overlay-studio-asset.ts'

/** In which formats of the open project a new picture or video shows. */
export interface ShownFormats {
  showLandscape: boolean
  showPortrait: boolean
}

/**
 * Copies a file that the creator chooses into their library and puts it on the open project. Nothing when they chose none,
 * or when the project couldn't be saved before. Undo takes it off, with all that is changed with the answer as its gesture.
 */
export async function chooseMedia(
  editing: Editing,
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>,
  formats: ShownFormats,
): Promise<OverlayStudioAsset | undefined> {
  const { creator } = editing
  if (!(await editing.save())) return undefined
  const asset = await bridge.chooseOverlayStudioAsset(formats)
  if (asset && (await editing.load())) editing.addStep((config) => hideOverlayAssetEverywhere(config, asset.id), asset)
  return creator === editing.creator ? asset : undefined
}
