/**
 * A widget's middle, its width, and how high it comes out at most, in percent of the picture. Lists that would fill more
 * have a box of its own height.
 */
export type Home = readonly [x: number, y: number, wide: number, high: number, box?: number | undefined]

/**
 * How one kind of picture is composed. What an evening shows together stands side by side here. A timer, a poll and a queue
 * share one home, since few evenings have all three.
 */
export interface Sheet<Id extends string = string> {
  /** The game and whoever plays it: others may stand before them, but not on a face. */
  behind: Partial<Record<Id, Home>>
  /** What viewers see all evening. */
  lasts: Partial<Record<Id, Home>>
  /** What comes for some minutes, and takes room then. */
  passes: Partial<Record<Id, Home>>
  /** What lies over all others for a moment. */
  covers: Partial<Record<Id, Home>>
  /** Where somebody stands whose home is taken: the first one that is free and large enough. */
  spare: readonly (readonly [x: number, y: number, widest: number, highest: number])[]
}

/*
 *  ┌────────────────────────────────────────────────────┬──────────────┐
 *  │ ticker                                             │ goal         │
 *  ├────────────────┐  ┌──────────────────────────────┐ ├──────────────┤
 *  │ creator        │  │ fundraiser                   │ │              │
 *  ├─────────────┬──┘  │                              │ │    camera    │
 *  │ timer, poll │     └──────────────────────────────┘ │              │
 *  │ or queue    │                                      ├──────────────┤
 *  │             │                  +                   │ supporters   │
 *  ├─────────────┴──┐                                   │              │
 *  │ chat           │  ┌──────────────────────────────┐ ├──────────────┤
 *  │                │  │ countdown, or donors         │ │ month's best │
 *  └───────┬────────┴──┴───────────────┬──────────────┘ │              │
 *          │ sponsor                   ├────────────────┴──────────────┤
 *          │ and their goal            │ crowd                         │
 *          └───────────────────────────┴───────────────────────────────┘
 */
// biome-ignore format: a drawing
export const landscape = {
  behind: {
    gameplay:         [38,   46,   68, 68],
    camera:           [85,   32,   25, 33],
  },
  lasts: {
    ticker:           [36,    4,   70,  6],
    goal:             [85,    8.6, 26, 12],
    creator:          [20,   13,   30,  8],
    charity:          [53.8, 20,   34, 24],
    subathon:         [18,   34,   24, 20],
    events:           [85,   58.4, 26, 18.6],
    chat:             [20,   63.3, 30, 36, 24.4],
    monthly:          [85,   78.1, 22, 20.6],
    'donor-scroller': [53.8, 72.8, 34,  7],
    sponsor:          [38,   92,   46, 23],
    tavrins:          [80,   94.2, 36, 11],
    watermark:        [ 8,   92,   12,  7],
    queue:            [18,   34,   24, 35],
  },
  passes: {
    poll:             [18,   34,   26, 29],
    countdown:        [53.8, 71.5, 24,  9],
  },
  covers: {
    alert:            [50,   25,   42, 40],
    wheel:            [50,   50,   45, 80],
    entry:            [50,   88,   42, 12],
    credits:          [50,   50,   80, 80],
  },
  spare: [
    // Down the sides,
    [85, 94, 26, 11], [85, 78.1, 26, 22], [85, 68, 26, 38], [85, 26, 26, 30],
    [18, 56, 26, 22], [18, 34.5, 26, 36], [14, 34, 20, 32], [16, 64.5, 26, 26],
    // then above the game's middle, and below.
    [54, 22, 34, 29], [59, 20, 24, 36], [53.8, 66.5, 34, 24],
  ],
} as const satisfies Sheet

/*
 *  ┌─────────────────────────────┐
 *  │ ticker                      │
 *  │ creator                     │
 *  │ crowd                       │
 *  ├─────────────┬─┬─────────────┤
 *  │ fundraiser  │ │ timer, poll │
 *  │             │+│ or queue    │   the game
 *  ├──────────┬──┴─┴────────┬────┤
 *  │ sponsor and their goal │    │
 *  ├────────┬─┴──────┬──────┴────┤
 *  │ goal   │  face  │ month's   │
 *  │        │        │ best      │   the camera
 *  ├────────┴─────┬──┴───────────┤
 *  │ chat         │ supporters   │
 *  ├──────────────┴──────────────┤
 *  │ here, telephones lay their  │
 *  │ own things over the picture │
 *  └─────────────────────────────┘
 */
// biome-ignore format: a drawing
export const portrait = {
  behind: {
    gameplay:         [50,   30,   92, 29],
    camera:           [50,   64,   64, 27],
  },
  lasts: {
    ticker:           [50,    2.2, 100, 4],
    creator:          [50,    6.8, 66,  5.5],
    tavrins:          [50,   15.1, 96,  9.6],
    subathon:         [76,   29,   44, 11.6],
    charity:          [24,   29.6, 46, 18.2],
    sponsor:          [46,   46.8, 72, 14.6],
    goal:             [18,   61,   30, 13.4],
    monthly:          [80.5, 60.9, 33, 15.6],
    chat:             [27.8, 74,   50, 30, 12],
    events:           [75.8, 74,   43, 14, 12],
    'donor-scroller': [50,   35,   88,  5],
    watermark:        [50,   52,   64,  5],
    queue:            [76,   29.8, 42, 19.4],
  },
  passes: {
    poll:             [76,   29.8, 44, 19.4],
    countdown:        [24,   24.5, 44,  8],
  },
  covers: {
    alert:            [50,   23,   88, 20],
    wheel:            [50,   50,   88, 50],
    entry:            [50,   72.5, 88,  9],
    credits:          [50,   50,   90, 80, 80],
  },
  spare: [[76, 29.8, 44, 20], [24, 29.8, 44, 20], [80.5, 60.9, 33, 16], [75.8, 74, 43, 12], [27.8, 74, 50, 12]],
} as const satisfies Sheet

/** Between games, the creator's words are all that there is to see, and beneath them how long it takes. */
// biome-ignore format: a drawing
export const betweenGames = {
  landscape: {
    creator:          [50,   34,   44, 12],
    countdown:        [50,   53,   24, 10],
    chat:             [18.5, 72,   27, 36, 28],
    events:           [81.5, 72,   27, 28],
  },
  portrait: {
    creator:          [50,   20,   90, 10],
    countdown:        [50,   36,   62, 10],
    chat:             [25.5, 62,   45, 30, 30],
    events:           [74.5, 67.8, 45, 19],
  },
} as const
