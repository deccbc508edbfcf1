/*
 * Lists the library's themes and writes the line under each card's name. Two small builders fill
 * in what follows from their arguments: one for themes backed by a design collection, one for
 * those only announced. The list is built when the module loads, so each collection named here
 * must exist by then. The card line later looks up the pieces that share the theme's design, which
 * is why the pieces are needed here.
 */
import { type DesignCollectionId, designCollection } from '../stream-design/design-collections.ts'
import type { LibraryEntry } from './library-entry.ts'
import { libraryPieces } from './library-pieces.ts'

/**
 * The keys steer the code, such as the 'colour' chip and `reacts`; the values are only what the
 * card shows.
 */
const looks = { full: 'Full theme', animated: 'Animated', colour: 'Colour look' } as const

/**
 * The theme's `id` names the library entry and `design` the collection behind it. They can differ:
 * 'winter-holidays' wears 'winter-lights'. Code that applies or compares designs needs the latter.
 */
export interface LibraryTheme extends LibraryEntry {
  /** What it brings: a season with a scene of its own, figures that move, or a look alone. */
  look: keyof typeof looks
}

/**
 * All three are strings, so the compiler won't notice if two are swapped; the labels show the
 * order. Tags are separated by single spaces.
 */
type Words = readonly [category: string, sentence: string, tags: string]

/**
 * The name is taken from the collection, so it can't drift from what the design is called
 * elsewhere. An id without a collection would throw here and stop the module from loading.
 * `reacts` follows from the look: 'full' and 'animated' themes react, 'colour' ones don't, so
 * changing a look also moves the theme in or out of the "Reacts" chip.
 */
const theme = (
  id: string,
  design: DesignCollectionId,
  look: LibraryTheme['look'],
  [category, sentence, tags]: Words,
): LibraryTheme & { design: DesignCollectionId } => ({
  ...{ id, design, look, category, sentence },
  name: designCollection(design)!.name,
  tags: tags.split(' '),
  reacts: look !== 'colour',
})

/**
 * Without a collection there is no `design`, so the name has to be given and `themeNameOf` falls
 * back to 'Theme'. `look` is required by the type, but the card line returns before showing it.
 * With `reacts` false the "Reacts" chip leaves these out, while a search still finds them by their
 * words.
 */
const soon = (id: string, name: string, [category, sentence, tags]: Words): LibraryTheme => ({
  ...{ id, name, look: 'animated', category, sentence },
  tags: tags.split(' '),
  reacts: false,
  soon: true,
})

/** One theme for each collection of designs, and what is still being drawn. */
export const libraryThemes: readonly LibraryTheme[] = [
  theme('winter-holidays', 'winter-lights', 'full', [
    'Seasonal',
    'Warm bulbs, falling snow and ornaments turn your stream into an evening in December.',
    'christmas xmas cozy december',
  ]),
  theme('new-year', 'new-year', 'full', [
    'Seasonal',
    'Black lacquer and thin brass, with fireworks that answer your community.',
    'party midnight gold fireworks deco',
  ]),
  theme('spooky-nights', 'midnight-halloween', 'animated', [
    'Seasonal',
    'Paper cut-outs before a low moon, with pumpkins and bats that stir.',
    'halloween october pumpkin bats scary',
  ]),
  theme('autumn-harvest', 'autumn-glow', 'animated', [
    'Seasonal',
    'Torn kraft paper in evening sun, and leaves that fall when somebody gives.',
    'fall leaves maple october november cozy',
  ]),
  theme('extra-life', 'extra-life', 'animated', [
    'Charity',
    'A clean, kind look for charity streams, with a heart line that beats for each gift.',
    'hospital fundraiser kids donate',
  ]),
  theme('neon-pulse', 'neon-pulse', 'colour', [
    'Light',
    'Bent glass tubes glow before a dark wall.',
    'cyberpunk night arcade glow',
  ]),
  theme('aurora', 'aurora', 'colour', [
    'Nature',
    'A slow curtain of northern lights behind smoked glass.',
    'calm night sky green',
  ]),
  theme('chrome', 'chrome', 'colour', [
    'Material',
    'Polished metal with a horizon in it and one hard glint.',
    'racing cars silver shiny',
  ]),
  theme('fire-ice', 'fire-ice', 'colour', [
    'Material',
    'Basalt and ice meet in a jagged seam across every card.',
    'versus battle cold hot',
  ]),
  theme('ember-forge', 'ember-forge', 'colour', [
    'Material',
    'Hammered iron plates that glow from below.',
    'fantasy medieval metal rpg smith',
  ]),
  theme('arctic-glass', 'arctic-glass', 'colour', [
    'Material',
    'A thick slab of clear ice with bubbles inside.',
    'cold blue clean frozen',
  ]),
  theme('letterpress', 'letterpress', 'colour', [
    'Paper',
    'Black ink pressed into cream paper, bright and classical.',
    'newspaper book print light serif',
  ]),
  theme('comic-burst', 'comic-burst', 'colour', [
    'Paper',
    'Thick ink, flat colors and the dots of a cheap print.',
    'cartoon superhero pop fun',
  ]),
  theme('sunset-drive', 'sunset-drive', 'colour', [
    'Light',
    'A low striped sun over a grid that runs away from you.',
    'synthwave retro eighties vapor pink',
  ]),
  theme('amber-terminal', 'amber-terminal', 'colour', [
    'Light',
    'An old monitor types in amber on brown-black.',
    'retro computer hacker code coding',
  ]),
  theme('tide-pool', 'tide-pool', 'colour', [
    'Nature',
    'Light wanders over wet pebbles under shallow water.',
    'ocean sea calm soft beach',
  ]),
  theme('blossom', 'blossom', 'colour', [
    'Nature',
    'Ink branches on warm white, with a few slow petals.',
    'spring cherry sakura flower cozy',
  ]),
  theme('blueprint', 'blueprint', 'colour', [
    'Paper',
    'White lines and measures on drafting paper.',
    'technical building maker engineer',
  ]),
  soon('fire', 'Fire', ['Elements', 'Flames that climb when chat gets loud.', 'hot burn']),
  soon('lightning', 'Lightning', ['Elements', 'A storm that gathers, and strikes with a raid.', 'thunder electric']),
  soon('birthday', 'Birthday', ['Celebration', 'Balloons, cake and candles for the birthday stream.', 'party']),
]

/** What a theme's card says under its name. */
export function themeMetaLine({ category, look, design, soon: isSoon }: LibraryTheme): string {
  // Fire, for example, reads 'Elements · Coming soon', with neither look nor pieces.
  if (isSoon) return `${category} · Coming soon`
  // Compares with the collection's id, not the theme's own: 'winter-holidays' gets its count
  // through 'winter-lights'.
  const pieces = libraryPieces.filter((piece) => piece.design === design).length
  // A count of zero adds no element at all, so no separator is left dangling: `aurora` reads
  // 'Nature · Colour look'.
  return [category, looks[look], ...(pieces > 0 ? [`${pieces} pieces`] : [])].join(' · ')
}
