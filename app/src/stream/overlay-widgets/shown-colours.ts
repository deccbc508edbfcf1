import { colour, record } from '../../base/core/normalize.ts'
import type { OverlayStudioTheme, ProjectLayout } from '../overlay-projects/layout-record.ts'
import type { ItemColours } from '../overlay-projects/overlay-item-style.ts'
import { defaultAccent } from '../overlay-projects/suggested-accent.ts'
import { designColours } from '../stream-design/apply-stream-design.ts'
import { widgetDesign } from '../stream-design/widget-design.ts'

/** Words and ground of each theme, as `overlay/project-look.css` paints them. */
export const themeColours: Readonly<Record<OverlayStudioTheme, { text: string; ground: string }>> = {
  'brand-match': { text: '#ffffff', ground: '#201d2b' },
  'qiv-purple': { text: '#ffffff', ground: '#130b26' },
  'clean-dark': { text: '#c6ccd9', ground: '#0d0e12' },
  neon: { text: '#e9f6ff', ground: '#040612' },
  glass: { text: '#ffffff', ground: '#150f20' },
  'bold-broadcast': { text: '#ffffff', ground: '#08080c' },
  'soft-gradient': { text: '#ffffff', ground: '#251b3d' },
}

/** A widget, or a picture with a sponsor's banner. */
interface ColouredItem {
  id?: string
  sponsorBanner?: unknown
}

/** What an item wears as long as it has no colors of its own, which begin with these. */
export function shownColours(layout: ProjectLayout, accentColor: string, item: ColouredItem = {}): ItemColours {
  const { id, sponsorBanner } = item
  const accent = colour(record(sponsorBanner).accent, defaultAccent)
  const design = widgetDesign(layout, id)
  const { text, ground } = themeColours[layout.theme]
  return {
    ...(design ? designColours(design) : { textColor: text, panelColor: ground, accentColor }),
    ...(accent !== defaultAccent && { accentColor: accent }),
  }
}
