/*
 * Puts into words where one media asset is used, from its roles in the configuration and its
 * visible places in the projects. The roles and the open project's formats are joined into one
 * note; the other projects are searched only when both come up empty.
 */
import { capitalized } from '../../base/core/capitalized.ts'
import { shownMedia } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../overlay-projects/present-widgets.ts'
import { projectOf } from '../overlay-projects/project-layout.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { formatNames } from '../overlay-widgets/browser-source.ts'

/** What a picture is beside its places in projects. Whoever deletes it loses that as well. */
const roles = {
  creatorImageAssetId: 'your profile picture',
  wheelCenterImageAssetId: 'the center of your giveaway wheel',
  wheelTopImageAssetId: 'the logo above your giveaway wheel',
  winnerCardImageAssetId: 'your winner card',
} as const satisfies Partial<Record<keyof OverlayStudioConfig, string>>

/**
 * One id may fill several roles, and they are returned in the order of the table above, in lower
 * case.
 */
export function mediaRoles(config: OverlayStudioConfig, id: string): string[] {
  return Object.entries(roles).flatMap(([field, role]) => (config[field] === id ? [role] : []))
}

/**
 * The open project is left out. A project counts once, however many of its formats show the asset,
 * and hidden layers don't count.
 */
function projectsShowing({ scenes, activeScene }: OverlayStudioConfig, id: string): string[] {
  const others = scenes.filter((scene) => scene.id !== activeScene)
  const shows = ({ formatLayouts }: (typeof scenes)[number]) =>
    canvasFormats.some((format) => formatLayouts[format].layers.some((layer) => layer.id === id && layer.visible))
  return others.filter(shows).map(({ name }) => name)
}

/** The formats of the open project that show it. A sponsor is seen only where the place for sponsors is. */
function formatsShowing(config: OverlayStudioConfig, id: string): string[] {
  const { formatLayouts } = projectOf(config, config.activeScene)
  const isSponsor = (format: OverlayStudioCanvasFormat) =>
    formatLayouts[format].layers.some((layer) => layer.id === id && layer.sponsor)
  return canvasFormats
    .filter((format) => shownMedia(config, format).has(id))
    .map((format) => {
      // A sponsor's layer can be visible while the widget that holds sponsors isn't, so viewers
      // don't see it in that format.
      const isHidden = isSponsor(format) && !showsWidget(formatLayouts[format], 'sponsor')
      return isHidden ? `${formatNames[format]}, where the place for sponsors is hidden` : formatNames[format]
    })
}

/** Where viewers see a picture or a video: in the open project, else elsewhere. */
export function mediaNote(config: OverlayStudioConfig, id: string): string {
  const places = formatsShowing(config, id)
  const own = mediaRoles(config, id)
  const here = places.join(' and ')
  if (here || own.length > 0) return [...own.map(capitalized), ...(here ? [here] : [])].join(' · ')
  const elsewhere = projectsShowing(config, id)
  if (elsewhere.length === 0) return 'Not used'
  // Two names are joined, as in Live and Break, but three or more become a count, as in 3 others.
  return `Not in this project, but in ${elsewhere.length > 2 ? `${elsewhere.length} others` : elsewhere.join(' and ')}`
}
