/*
 * Builds the library's list of scene effects. The scene's own definitions come in two lists,
 * effects with a strength and parts that are only on or off; both are marked with `amount`,
 * joined, and given their texts from the table here by id. This happens once, when the module
 * loads, and search, chips and the design functions then read the same entries.
 */
import {
  type SceneEffect,
  type SceneEffectId,
  type ScenePart,
  sceneEffects,
  sceneParts,
} from '../scenes/scene-effects.ts'
import type { LibraryEntry } from './library-entry.ts'

/**
 * `amount` decides how the control is read and written: true means a number where 0 is off, false
 * means a plain boolean.
 */
export type LibraryEffect = LibraryEntry & (SceneEffect | ScenePart) & { id: SceneEffectId; amount: boolean }

/**
 * Tags are written as one string and split at single spaces, so a tag can't hold a space: 'winter
 * flakes cold' becomes three tags.
 */
type Words = Pick<LibraryEffect, 'category' | 'sentence' | 'reacts' | 'animated'> & { tags: string }

/**
 * The record type demands an entry for each effect id, which the lookup while joining relies on.
 * These fields are spread last, so they win over fields of the same name in the scene's
 * definitions.
 */
const words: Readonly<Record<SceneEffectId, Words>> = {
  snow: {
    category: 'Weather',
    sentence: 'Flakes drift down behind your widgets.',
    tags: 'winter flakes cold',
    reacts: false,
    animated: true,
  },
  'snow-burst': {
    category: 'Moment',
    sentence: 'A flurry bursts from your alerts.',
    tags: 'winter follow sub raid',
    reacts: true,
  },
  fireworks: {
    category: 'Moment',
    sentence: 'Rockets rise and burst in your colors.',
    tags: 'party celebrate rocket sub raid',
    reacts: true,
  },
  confetti: {
    category: 'Moment',
    sentence: 'Paper rains down when your community gives.',
    tags: 'party celebrate follow gift',
    reacts: true,
  },
  lights: {
    category: 'Decoration',
    sentence: 'Warm bulbs hang along the upper edge and answer your alerts.',
    tags: 'bulbs string fairy',
    reacts: true,
    animated: true,
  },
  ornaments: {
    category: 'Decoration',
    sentence: 'Glass baubles hang from the upper edge and sway.',
    tags: 'baubles glass christmas',
    reacts: false,
    animated: true,
  },
  frost: {
    category: 'Decoration',
    sentence: 'Ice grows into the corners of the picture.',
    tags: 'ice cold winter',
    reacts: false,
  },
  drift: {
    category: 'Decoration',
    sentence: 'A soft white bank lies along the lower edge.',
    tags: 'winter ground cold',
    reacts: false,
  },
  gears: {
    category: 'Decoration',
    sentence: 'Brass wheels turn in the corners until midnight.',
    tags: 'clock time steampunk',
    reacts: false,
    animated: true,
  },
  stars: {
    category: 'Decoration',
    sentence: 'Small stars twinkle in the upper half of the picture.',
    tags: 'sky night sparkle',
    reacts: false,
    animated: true,
  },
}

/** Every element of a seasonal scene that can be switched on by itself. */
export const libraryEffects: readonly LibraryEffect[] = [
  ...sceneEffects.map((effect) => ({ ...effect, amount: true })),
  ...sceneParts.map((part) => ({ ...part, amount: false })),
].map((effect) => ({ ...effect, ...words[effect.id], tags: words[effect.id].tags.split(' ') }))
