/**
 * Holds the catalogue of collections a creator can choose from, each with its colour pairs, and
 * looks one up by its id. The list is the single source: the union of valid ids is derived from
 * it, and the lookup searches it in order. Elsewhere the first palette of a collection counts as
 * its own colours, so the order of palettes carries meaning and not just the order of display.
 */
export interface DesignPalette {
  name: string
  primary: string
  secondary: string
}

/**
 * A collection needs at least one palette: the tuple type makes an empty list a compile error, so
 * code can take the first entry without checking for undefined.
 */
export interface StreamDesignCollection {
  id: string
  name: string
  /** The first is the collection's own. */
  palettes: readonly [DesignPalette, ...DesignPalette[]]
  /** The creator can describe a look in their own words. */
  describeLook?: 'halloween'
}

/**
 * Returns the declared palette type, so names and colours are plain strings in the list's type,
 * while the ids beside them stay literal.
 */
const palette = (name: string, primary: string, secondary: string): DesignPalette => ({ name, primary, secondary })

/**
 * The const assertion keeps each id as a literal type, and satisfies checks the shape without
 * widening it; a plain type annotation would turn the id union below into string. The first
 * palette of 'fire-ice' is also compared exactly with a design's colours to decide whether its
 * picture frame fits, so editing those two values changes which designs get the picture.
 */
export const streamDesignCollections = [
  {
    id: 'neon-pulse',
    name: 'Neon Pulse',
    palettes: [
      palette('Violet night', '#a855f7', '#22d3ee'),
      palette('Hot pink', '#ff3d9a', '#7c4dff'),
      palette('Lime', '#a3ff3d', '#16c2a3'),
    ],
  },
  {
    id: 'aurora',
    name: 'Aurora',
    palettes: [palette('Northern lights', '#34e0a1', '#6a7bff'), palette('Polar dusk', '#8fd3ff', '#c77dff')],
  },
  {
    id: 'chrome',
    name: 'Chrome',
    palettes: [palette('Silver', '#d7dee8', '#6f7c91'), palette('Graphite', '#9aa4b5', '#2f3745')],
  },
  {
    id: 'fire-ice',
    name: 'Fire & Ice',
    palettes: [palette('Flame and frost', '#ff6a2b', '#4cc9ff'), palette('Lava and glacier', '#ff3b2f', '#a8e6ff')],
  },
  {
    id: 'ember-forge',
    name: 'Ember Forge',
    palettes: [palette('Embers', '#ff8a2a', '#8a2a12'), palette('Molten gold', '#ffc24a', '#a8480f')],
  },
  {
    id: 'arctic-glass',
    name: 'Arctic Glass',
    palettes: [palette('Clear ice', '#bfeaff', '#4f9fd8'), palette('Deep freeze', '#8fc7ff', '#2b4f9e')],
  },
  {
    id: 'extra-life',
    name: 'Extra Life',
    palettes: [palette('Game day', '#2589a2', '#d9af43'), palette('Bright', '#3fb5d1', '#f4cf6a')],
  },
  {
    id: 'midnight-halloween',
    name: 'Midnight Halloween',
    palettes: [palette('Pumpkin', '#ff7a1a', '#7b3ff2'), palette('Witch light', '#8be04e', '#5b2a86')],
    describeLook: 'halloween',
  },
  {
    id: 'winter-lights',
    name: 'Winter Holidays',
    palettes: [palette('Warm lights', '#ffcf5a', '#c8202f'), palette('Frost', '#a8dcff', '#2f6db5')],
  },
  {
    id: 'autumn-glow',
    name: 'Autumn Glow',
    palettes: [palette('Maple', '#e8772e', '#8c3b1b'), palette('Harvest', '#e6b23c', '#6b7a2c')],
  },
  {
    id: 'new-year',
    name: 'New Year',
    palettes: [palette('Midnight gold', '#f4c95d', '#27336b'), palette('Champagne', '#f2dfb0', '#8a6f3a')],
  },
  {
    id: 'letterpress',
    name: 'Letterpress',
    palettes: [palette('Black and red', '#b3261e', '#1d1a16'), palette('Navy and gold', '#1f3a68', '#9a6b1f')],
  },
  {
    id: 'comic-burst',
    name: 'Comic Burst',
    palettes: [palette('Front page', '#ffd21f', '#e5322d'), palette('Bubblegum', '#ff7ac0', '#2aa7df')],
  },
  {
    id: 'sunset-drive',
    name: 'Sunset Drive',
    palettes: [palette('Coast road', '#ff4f9a', '#ffb43c'), palette('Late summer', '#ff7e5f', '#8a5bff')],
  },
  {
    id: 'amber-terminal',
    name: 'Amber Terminal',
    palettes: [palette('Amber', '#ffb000', '#b86a00'), palette('Green screen', '#4dff88', '#138a44')],
  },
  {
    id: 'tide-pool',
    name: 'Tide Pool',
    palettes: [palette('Lagoon', '#5fe3d0', '#ff9d7a'), palette('Moon jelly', '#a9b8ff', '#f2a7d8')],
  },
  {
    id: 'blossom',
    name: 'Blossom',
    palettes: [palette('Cherry', '#f08fb0', '#4a2b3a'), palette('Plum night', '#d9a7ff', '#f6c2cf')],
  },
  {
    id: 'blueprint',
    name: 'Blueprint',
    palettes: [palette('Draft', '#8fd0ff', '#ffd27a'), palette('White print', '#ffffff', '#ff8a7a')],
  },
] as const satisfies readonly StreamDesignCollection[]

/**
 * Grows and shrinks with the list, so removing an entry makes code that still names its id fail to
 * compile.
 */
export type DesignCollectionId = (typeof streamDesignCollections)[number]['id']

/**
 * Takes unknown so that a saved value can be passed unchecked: a value that strictly equals no id,
 * whatever its type, gives undefined. The wider return type lets callers read the optional
 * describeLook on whichever entry is found.
 */
export function designCollection(id: unknown): (StreamDesignCollection & { id: DesignCollectionId }) | undefined {
  return streamDesignCollections.find((collection) => collection.id === id)
}
