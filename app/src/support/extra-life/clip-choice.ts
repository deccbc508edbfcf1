import { layoutItem, withItemFields, withMediaShown } from '../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { projectOf } from '../../stream/overlay-projects/project-layout.ts'
import { charityFields, charitySettings } from '../charity/charity-settings.ts'
import { withCharity } from '../charity/charity-sharing.ts'
import type { ExtraLifeClip } from './extra-life-media.ts'

/** The project whose donations are thanked with a clip. Whether they are stays the creator's choice. */
export function withDonationClip(
  config: OverlayStudioConfig,
  assetId: string,
  { durationSeconds, hasAudio }: ExtraLifeClip,
): Partial<OverlayStudioConfig> {
  const project = projectOf(config, config.activeScene)
  const settings = charitySettings(project)
  const chosen = { alertImage: assetId, alertSeconds: Math.ceil(durationSeconds) }
  const silent = hasAudio ? {} : { alertVideoSound: false }
  return withCharity(config, charityFields({ ...settings, ...chosen, ...silent }))
}

/** The open format with a clip or banner on it. One that is there already comes back where it was. */
export function withClipShown(config: OverlayStudioConfig, assetId: string): Partial<OverlayStudioConfig> {
  const { canvasFormat, formatLayouts } = projectOf(config, config.activeScene)
  const isKnown = formatLayouts[canvasFormat].layers.some(({ id }) => id === assetId)
  if (isKnown) return withMediaShown(config, assetId, canvasFormat, true)
  const key = `asset:${assetId}`
  const item = layoutItem(config, key)
  if (!item) return {}
  return withItemFields(config, key, {
    xPercent: 50,
    yPercent: 50,
    widthPercent: canvasFormat === 'portrait' ? 90 : 64,
    visible: true,
    showLandscape: canvasFormat === 'landscape',
    showPortrait: canvasFormat === 'portrait',
  })
}
