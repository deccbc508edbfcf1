/*
 * Turns the kinds of scene pieces into library entries. Names come from the scene's own piece
 * definitions, while the texts, tags and flags come from the table here. The order is that of
 * `sceneKitKinds`, not of the table, so moving an entry here changes nothing on screen.
 */
import { type SceneKitKind, sceneKitKinds, scenePieces } from '../scenes/scene-pieces.ts'
import type { LibraryEntry } from './library-entry.ts'

/**
 * `note` isn't among the texts that `matchesQuery` searches, so a word that should find the piece
 * belongs in its tags or sentence.
 */
export interface LibraryPiece extends LibraryEntry {
  id: SceneKitKind
  /** In a few words, what it does. */
  note: string
}

/**
 * The two flags are either true or left out; a piece without them gets false when the list is
 * built.
 */
type Words = Pick<LibraryPiece, 'category' | 'sentence' | 'note'> & { tags: string; reacts?: true; animated?: true }

/**
 * The chips of the pieces tab compare `category` with 'Frame' and 'Prop' exactly, and the key
 * 'text' with the id. Renaming one of these here would silently empty its chip.
 */
const words: Readonly<Record<SceneKitKind, Words>> = {
  lights: {
    category: 'Decoration',
    sentence: 'A string of colored bulbs that hangs across your scene.',
    note: 'Twinkles, answers subs',
    tags: 'bulbs garland fairy',
    reacts: true,
    animated: true,
  },
  border: {
    category: 'Frame',
    sentence: 'Pine, berries and small bulbs all around the picture.',
    note: 'Frames the picture',
    tags: 'edge pine wreath full screen',
    animated: true,
  },
  'camera-frame': {
    category: 'Frame',
    sentence: 'A festive frame to put around your camera.',
    note: 'Fits your camera',
    tags: 'webcam facecam edge',
    animated: true,
  },
  presents: {
    category: 'Prop',
    sentence: 'A pile of wrapped boxes for a corner.',
    note: 'Hops for gifts',
    tags: 'gifts boxes ribbon',
  },
  cocoa: {
    category: 'Prop',
    sentence: 'A mug of hot chocolate that steams.',
    note: 'Steams gently',
    tags: 'drink mug chocolate warm',
    animated: true,
  },
  cookies: {
    category: 'Prop',
    sentence: 'A plate of cookies, fresh from the oven.',
    note: 'Stays in place',
    tags: 'food snack plate gingerbread',
  },
  'candy-cane': {
    category: 'Prop',
    sentence: 'Striped candy canes with a bow.',
    note: 'Stays in place',
    tags: 'sweet peppermint food',
  },
  lantern: {
    category: 'Prop',
    sentence: 'A lantern whose candle flickers in a corner.',
    note: 'Glows, answers subs',
    tags: 'light candle lamp warm',
    reacts: true,
    animated: true,
  },
  penguin: {
    category: 'Prop',
    sentence: 'A small penguin in a scarf who keeps you company.',
    note: 'Stands by you',
    tags: 'animal bird cute',
  },
  text: {
    category: 'Words',
    sentence: 'Your own words as a title, in ice, gold or candy stripes, with lights on the letters.',
    note: 'Floats, answers subs',
    tags: 'letters heading banner name',
    reacts: true,
    animated: true,
  },
}

/** Everything that can be placed on a scene by hand. */
export const libraryPieces: readonly LibraryPiece[] = sceneKitKinds.map((id) => {
  // The defaults make `reacts` a definite boolean, as `LibraryEntry` requires. Taking the tags out
  // keeps the unsplit string from being spread with the rest.
  const { tags, reacts = false, animated = false, ...own } = words[id]
  // Each piece belongs to 'winter-lights', so a search for that theme's name finds them too, and
  // `themeMetaLine` counts them on that theme's card.
  return { id, name: scenePieces[id].name, design: 'winter-lights', ...own, tags: tags.split(' '), reacts, animated }
})
