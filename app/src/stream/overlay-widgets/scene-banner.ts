import type { WidgetModulePreference } from '../../base/core/service-contract.ts'
import type { ProjectLayout } from '../overlay-projects/layout-record.ts'

type Banner = Partial<Pick<ProjectLayout, 'creatorBannerEnabled' | 'creatorLabel'>> & { creatorImageAssetId?: string }

/** A private sample shows the banner also while its feature is off; nothing shows one that says nothing. */
export function sceneBannerVisible(
  { creatorBannerEnabled, creatorLabel = '', creatorImageAssetId = '' }: Banner,
  preference: Pick<WidgetModulePreference, 'enabled'> | undefined,
  privateSample = false,
): boolean {
  const allowed = privateSample || preference?.enabled === true
  return creatorBannerEnabled !== false && allowed && (creatorLabel.trim() !== '' || creatorImageAssetId !== '')
}
