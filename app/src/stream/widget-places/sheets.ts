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
    ticker:           [36,    3.2, 70,  5.2],
    goal:             [85,    9.6, 26, 14],
    creator:          [20,   13,   30,  8],
    charity:          [56.3, 66.4, 30, 24],
    subathon:         [18,   34,   24, 20],
    events:           [85,   58.4, 26, 18.6],
    chat:             [20,   63.3, 30, 36, 24.4],
    monthly:          [85,   78.2, 22, 21.6],
    'donor-scroller': [53.8, 11,   34,  7],
    sponsor:          [38,   92,   46, 22.5],
    tavrins:          [80,   94.2, 36, 11],
    watermark:        [ 7,   92,   12,  7],
    queue:            [18,   34,   24, 35],
  },
  passes: {
    poll:             [18,   34,   24, 34],
    countdown:        [53.8, 20,   24,  9],
  },
  covers: {
    alert:            [50,   22,   33, 38],
    wheel:            [50,   50,   45, 80],
    entry:            [50,   88,   42, 12],
    credits:          [50,   50,   80, 80],
  },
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
    camera:           [50,   66.2, 64,  27],
  },
  lasts: {
    ticker:           [50,    2.2, 100, 4],
    creator:          [50,    6.8, 66,  5.5],
    tavrins:          [50,   14.8, 96,  9.6],
    subathon:         [77,   29,   42, 11.6],
    charity:          [21.5, 32,   40, 18.2],
    sponsor:          [34,   49.2, 62, 14.6],
    goal:             [18,   62.3, 30, 11.4],
    monthly:          [81,   60.4, 32, 15.8],
    chat:             [27.8, 74,   50, 30, 12],
    events:           [75.8, 74,   43, 14, 12],
    'donor-scroller': [50,   12.4, 88,  5],
    watermark:        [81.5, 47,   32,  4],
    queue:            [77,   32.3, 42, 19],
  },
  passes: {
    poll:             [77,   32.3, 42, 19],
    countdown:        [23,   28,   42,  8],
  },
  covers: {
    alert:            [50,   14,   62, 18],
    wheel:            [50,   50,   88, 50],
    entry:            [50,   73.6, 88,  9],
    credits:          [50,   50,   90, 80, 80],
  },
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
