import type { BroadcastMediaAsset } from '../../../stream/overlay-projects/media-layer.ts'
import type { LocalAlertAsset, LocalAlertConfig } from '../../../support/alerts/local-alert-config.ts'

export function alertFile({ id, name, mimeType }: LocalAlertAsset): BroadcastMediaAsset | undefined {
  const [family] = mimeType.split('/')
  return family === 'audio' || family === 'video' ? { id, library: 'alert', name, kind: family } : undefined
}

/** The sounds and films among what a creator uses for alerts. Scenes may play them too. */
export function alertMedia({ assets }: Pick<LocalAlertConfig, 'assets'>): BroadcastMediaAsset[] {
  return assets.map(alertFile).filter((file) => file !== undefined)
}
