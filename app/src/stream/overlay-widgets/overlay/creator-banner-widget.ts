import './creator-banner-widget.css'
import { element } from '@qiv/events/element'
import { isBetweenGames } from '../../overlay-projects/overlay-project.ts'
import { studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import { sceneBannerVisible } from '../scene-banner.ts'
import { placedWidget } from './placed-widget.ts'
import { syncOverlayMedia } from './sync-overlay-media.ts'

/** More letters than this are written smaller, so that they are whole. */
const LONG = 45
/** Between games, so few stand in large ones: they are what the scene says. */
const SHORT = 20

/** A line of the creator's own, such as "Starting soon", and their picture. */
export const creatorBannerWidget = placedWidget({
  id: 'creator',
  module: 'banner',
  sampled: true,
  lettersAcross: 15,
  create({ panel, stage }) {
    const picture = element('img', { alt: '' })
    const words = element('p', { dir: 'auto' })
    panel.append(picture, words)
    return ({ state, module }) => {
      const { creatorLabel, creatorImageAssetId, activeScene } = state
      words.textContent = creatorLabel
      words.toggleAttribute('data-long', creatorLabel.length > LONG)
      words.toggleAttribute('data-greets', isBetweenGames(activeScene, state) && creatorLabel.length <= SHORT)
      syncOverlayMedia(picture, studioAssetAddress(creatorImageAssetId), creatorImageAssetId !== '')
      return sceneBannerVisible(state, module, stage.preview)
    }
  },
})
