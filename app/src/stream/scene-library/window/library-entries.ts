import { sceneWidgets } from '../../../guide/feature-library/library-cards.ts'
import { canvasBoxOf } from '../../../guide/feature-library/library-item.ts'
import { shownMedia } from '../../overlay-projects/layout-items.ts'
import { matchesQuery } from '../library-entry.ts'
import { catalogue, filterSceneLibrary, sceneLibraryTabs } from '../library-search.ts'
import type { LibraryCard } from './library-card.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { effectCard, mediaCards, pieceCard, widgetCard } from './scene-cards.ts'
import { themeCard } from './theme-cards.ts'

export const tabNames = { ...sceneLibraryTabs, media: 'Media' } as const
export type LibraryTab = keyof typeof tabNames

/**
 * What a part of the library has for these words. Each entry makes its card; `recolour` hears of a theme that is to be
 * seen in other colours.
 */
export function libraryEntries(
  options: SceneLibraryOptions,
  tab: LibraryTab,
  recolour: (card: LibraryCard) => void,
  words = '',
  chip = 'all',
): (() => LibraryCard)[] {
  switch (tab) {
    case 'themes':
      return filterSceneLibrary(catalogue.themes, tab, words, chip).map((theme) => () => {
        const card: LibraryCard = themeCard(theme, options, () => recolour(card))
        return card
      })
    case 'pieces':
      return filterSceneLibrary(catalogue.pieces, tab, words, chip).map((piece) => () => pieceCard(piece, options))
    case 'effects':
      return filterSceneLibrary(catalogue.effects, tab, words, chip).map((effect) => () => effectCard(effect, options))
    case 'widgets':
      return sceneWidgets(words)
        .filter((item) => options.widgets.find(canvasBoxOf(item)!))
        .map((item) => () => widgetCard(item, options))
    case 'media':
      return missingMedia(options, words).map((card) => () => card)
  }
}

/** The creator's own pictures and videos that the open layout doesn't show, and the way to add more. */
function missingMedia(options: SceneLibraryOptions, words: string): LibraryCard[] {
  const { config } = options.editing
  const placed = shownMedia(config, config.canvasFormat)
  const missing = config.assets.filter(({ id, sponsor }) => !sponsor && !placed.has(id))
  const entry = { category: '', tags: [], reacts: false }
  return mediaCards(missing, options).filter((card) => matchesQuery({ ...card, ...entry }, words))
}
