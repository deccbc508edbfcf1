import { record } from '../../base/core/normalize.ts'
import { isAsset, type LayoutItem } from './layout-items.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** What stands on the picture itself has no panel, whose letters and colors could be others. */
const withoutPanel: readonly OverlayStudioWidgetId[] = ['tavrins', 'gameplay', 'camera']

/** Which settings of an item change what viewers see: no form offers others. All items can have a border. */
export function usedSettings(item: LayoutItem): { place: boolean; letters: boolean } {
  if (!isAsset(item)) return { place: true, letters: !withoutPanel.includes(item.id) }
  // Sponsors take turns in one place. Only a banner has words.
  return { place: !item.sponsor, letters: item.sponsor && record(item.sponsorBanner).composed === true }
}
