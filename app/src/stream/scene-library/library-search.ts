/*
 * Gathers the themes, pieces and effects into one catalogue and narrows a tab's entries for
 * display. A tab, a chip and the typed words come in; an entry has to pass both the chip and the
 * words to stay. The mapped types tie each tab to its own entry type, so a chip can test fields
 * that only its tab has, such as a theme's `look`.
 */
import { type LibraryEffect, libraryEffects } from './library-effects.ts'
import { type LibraryEntry, matchesQuery } from './library-entry.ts'
import { type LibraryPiece, libraryPieces } from './library-pieces.ts'
import { type LibraryTheme, libraryThemes } from './library-themes.ts'

/**
 * 'widgets' is a tab without entries in `Catalogue`, so `filterSceneLibrary` doesn't accept it.
 */
export const sceneLibraryTabs = { themes: 'Themes', pieces: 'Pieces', effects: 'Effects', widgets: 'Widgets' } as const

/** What a number of entries is called: one, and any other number. */
export const sceneLibraryNouns = {
  themes: ['theme', 'themes'],
  pieces: ['piece', 'pieces'],
  effects: ['effect', 'effects'],
  widgets: ['widget', 'widgets'],
  media: ['item', 'items'],
  all: ['result', 'results'],
} as const

/** A part of the library, or "all" for what a search finds in every part. */
export type LibraryView = keyof typeof sceneLibraryNouns

export interface Catalogue {
  themes: LibraryTheme
  pieces: LibraryPiece
  effects: LibraryEffect
}
export type CatalogueTab = keyof Catalogue

export const catalogue: { readonly [Tab in CatalogueTab]: readonly Catalogue[Tab][] } = {
  themes: libraryThemes,
  pieces: libraryPieces,
  effects: libraryEffects,
}

/**
 * The id 'all' is reserved: `filterSceneLibrary` skips the chip for it, so a chip of that name
 * would never be asked.
 */
export interface LibraryChip<Entry> {
  id: string
  label: string
  tip: string
  keeps(entry: Entry): boolean
}

/**
 * Reads only a field that each entry has, which lets all three tabs share it.
 */
const reacts: LibraryChip<LibraryEntry> = {
  id: 'reacts',
  label: 'Reacts',
  tip: 'Answers follows, subs, raids and other stream moments.',
  keeps: (entry) => entry.reacts,
}

export const sceneLibraryChips: { readonly [Tab in CatalogueTab]: readonly LibraryChip<Catalogue[Tab]>[] } = {
  themes: [
    {
      id: 'seasonal',
      label: 'Seasonal',
      tip: 'Dressed for a time of the year.',
      keeps: ({ category }) => category === 'Seasonal',
    },
    reacts,
    {
      id: 'colour',
      label: 'Colour looks',
      tip: 'A look for every day, in your colors.',
      keeps: ({ look }) => look === 'colour',
    },
  ],
  pieces: [
    reacts,
    { id: 'text', label: 'Words', tip: 'Write something of your own.', keeps: ({ id }) => id === 'text' },
    {
      id: 'frames',
      label: 'Frames',
      tip: 'Goes around your camera or the whole picture.',
      keeps: ({ category }) => category === 'Frame',
    },
    { id: 'props', label: 'Props', tip: 'Small things for a corner.', keeps: ({ category }) => category === 'Prop' },
  ],
  effects: [
    reacts,
    {
      id: 'calm',
      label: 'Always there',
      tip: 'Part of the scene the whole evening.',
      // The exact opposite of `reacts`, so each effect falls under one of these two chips.
      keeps: (effect) => !effect.reacts,
    },
  ],
}

/** What a tab shows of its entries. The chip "all" keeps every one, and an unknown chip none. */
export function filterSceneLibrary<Tab extends CatalogueTab>(
  entries: readonly Catalogue[Tab][],
  tab: Tab,
  query = '',
  chipId = 'all',
): Catalogue[Tab][] {
  // Finds nothing both for 'all' and for an unknown id; the next line tells the two apart.
  const chip = sceneLibraryChips[tab].find(({ id }) => id === chipId)
  // For an unknown id `chip?.keeps` is undefined, which drops the entry. On 'pieces' the chip
  // 'frames' leaves `border` and `camera-frame`, and the query then narrows these. The order of
  // the entries stays.
  return entries.filter((entry) => (chipId === 'all' || chip?.keeps(entry)) && matchesQuery(entry, query))
}
