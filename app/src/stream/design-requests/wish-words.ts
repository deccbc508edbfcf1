/*
 * Turns one clause of a wish into typed words: "cam top left pls" gives the item camera and the
 * area top-left, and nothing for "pls". The phrases are gathered into one map as the module loads.
 * `readWords` eats the clause from its start; each time, `next` tries numbers with a meaning, then
 * steps, a hex colour and at last the longest known phrase. One unknown word makes the whole
 * clause unreadable. The text has to come as `plain` in wish-clauses.ts writes it: lowercase,
 * without apostrophes or commas, with single spaces.
 */
import type { OverlayStudioTheme } from '../overlay-projects/layout-record.ts'
import type { DesignWidgetId } from '../overlay-projects/overlay-design-proposal.ts'
import { streamDesignCollections } from '../stream-design/design-collections.ts'
import type { Layout } from './arrangements.ts'
import { colourNames } from './colour-names.ts'
import type { Area, Look, Size } from './item-changes.ts'

export type Direction = 'left' | 'right' | 'up' | 'down'
/**
 * Seen from another item, not from the screen: "chat left of the camera" gives the relation `left`
 * between two items, while "chat left" gives the area `left`.
 */
export type Relation = 'above' | 'below' | 'left' | 'right' | 'beside'

/** What a word may give an item, or the whole project when no item is meant. */
export interface Style {
  /**
   * Speaks of the line, not of the item: `Clause.hidesItems` takes a style with a look for a
   * border, so hiding it hides no item.
   */
  look?: Look
  /**
   * A hex value such as `#ffd700`, or `accent` in place of one. To the compiler this is any
   * string, so a misspelt `accent` goes unnoticed.
   */
  colour?: string | 'accent'
  theme?: OverlayStudioTheme
}

/** What one phrase of a wish says. */
export type Word =
  | { is: 'item'; id: DesignWidgetId }
  | {
      /**
       * Kinds that need nothing beside their name. `keep` isn't in the phrasebook, where "keep"
       * and "leave" are fillers: `clausesOf` puts it in front of the names it has read.
       */
      is:
        | 'everything'
        | 'it'
        | 'project'
        | 'border'
        | 'show'
        | 'hide'
        | 'swap'
        | 'back'
        | 'full'
        | 'except'
        | 'across'
        | 'keep'
    }
  | { is: 'foreign'; name: string }
  | { is: 'collection'; name: string }
  | { is: 'area'; area: Area }
  | { is: 'nudge'; to: Direction }
  | { is: 'step'; to: Direction; percent: number }
  | { is: 'relation'; to: Relation }
  | { is: 'size'; size: Size }
  | { is: 'times'; share: number }
  | { is: 'amount'; share: number }
  | { is: 'style'; style: Style }
  | { is: 'thickness' | 'pixels'; pixels: number }
  | { is: 'fade'; by: number }
  | { is: 'layout'; layout: Layout }
  | { is: 'set'; what: 'width' | 'opacity' | 'x' | 'y'; percent: number }

/** Phrases for one meaning, separated by commas. */
type Phrases = readonly [words: string, word: Word][]

/** The editor's own name for each is among them. */
const items: Readonly<Record<DesignWidgetId, string>> = {
  camera: 'camera, cam, webcam, web cam, facecam, face cam, my face, camera feed, camera frame, face',
  chat: 'chat, live chat, chats, chat box, chatbox, chat window, chat widget, chat overlay, chat messages, messages',
  gameplay: 'gameplay, game, game capture, game window, game screen, game footage',
  creator:
    'creator, banner, name banner, scene banner, channel name, creator banner, name tag, creator name, stream title, title, stream name, my name',
  sponsor: 'sponsor, sponsors, sponsor banner, sponsor logo, sponsor box, ads, ad banner',
  alert: 'alert, alerts, alert popup, alert popups, alert box, alertbox, notifications, pop ups, popups',
  wheel: 'wheel, prize wheel, spin wheel, giveaway wheel, bonus wheel',
  entry: 'entry, giveaway entry, giveaway entry banner, giveaway box, giveaway, entry box',
  events:
    'events, event feed, event list, recent events, recent supporters, supporters, supporters list, supporter list, recent followers, activity feed, latest events',
  goal: 'goal, goals, goal bar, sub goal, follower goal, follow goal, community goal, progress bar',
  countdown: 'countdown, countdown timer, timer, clock, starting soon timer',
  watermark: 'watermark, qiv badge, qiv logo, badge, powered by badge, powered by qiv badge',
}

/** Widgets that can only be arranged by hand. */
const foreign =
  'poll, polls, queue, game queue, viewer game queue, subathon, subathon timer, ticker, bottom ticker, charity, fundraiser, credits, ending credits, leaderboard, monthly points standings, monthly standings, standings, viewer tavrins, tavrins, crowd, donors, donor scrolling text, donation bar'

/** Whole designs, which are chosen elsewhere. "Neon pulse" is a border here. */
const collections: readonly [words: string, name: string][] = [
  ...streamDesignCollections
    .filter(({ id }) => id !== 'neon-pulse')
    .map(({ name }): [string, string] => [name.toLowerCase().replace(' & ', ' '), name]),
  ['halloween, spooky', 'Midnight Halloween'],
  ['christmas, xmas, winter, festive', 'Winter Holidays'],
  ['autumn, fall', 'Autumn Glow'],
]

/**
 * Phrases are spelt as `plain` leaves a wish, so "can't see" stands here as "cant see". A
 * complaint is filed under its remedy: "too low" moves up, "too small" makes larger. How much is a
 * word of its own: "a bit bigger" gives an amount of 0.5, then the size `larger`. Shares and fades
 * are fractions, while `set` counts in percent.
 */
const changes: Phrases = [
  ['top left, topleft, upper left, left top, top left hand', { is: 'area', area: 'top-left' }],
  ['top right, topright, upper right, right top, top right hand', { is: 'area', area: 'top-right' }],
  ['bottom left, bottomleft, lower left, left bottom, down left', { is: 'area', area: 'bottom-left' }],
  ['bottom right, bottomright, lower right, right bottom, down right', { is: 'area', area: 'bottom-right' }],
  [
    'left, left hand, far left, left edge, left side of the screen, left of the screen, left side of the stream',
    { is: 'area', area: 'left' },
  ],
  [
    'right, right hand, far right, right edge, right side of the screen, right of the screen, right side of the stream',
    { is: 'area', area: 'right' },
  ],
  ['top, up top, very top, top edge, upper', { is: 'area', area: 'top' }],
  ['bottom, very bottom, bottom edge, lower part', { is: 'area', area: 'bottom' }],
  ['center, centre, middle, centered, centred, dead center', { is: 'area', area: 'center' }],
  ['up, raise, higher, higher up, further up, upwards, too low', { is: 'nudge', to: 'up' }],
  ['down, lower, lower down, further down, downwards, too high', { is: 'nudge', to: 'down' }],
  [
    'more left, further left, more to the left, further to the left, leftwards, too far right, too far to the right',
    { is: 'nudge', to: 'left' },
  ],
  [
    'more right, further right, more to the right, further to the right, rightwards, too far left, too far to the left',
    { is: 'nudge', to: 'right' },
  ],
  ['under, below, beneath, underneath', { is: 'relation', to: 'below' }],
  ['above, on top of, over the top of', { is: 'relation', to: 'above' }],
  ['left of, to the left of, on the left of, left side of', { is: 'relation', to: 'left' }],
  ['right of, to the right of, on the right of, right side of', { is: 'relation', to: 'right' }],
  ['next to, beside, right next to', { is: 'relation', to: 'beside' }],
  [
    'bigger, larger, wider, grow, enlarge, increase, increase the size, bump up, scale up, blow up, more space, more room, take up more space, too small, too small to read, hard to read, too tiny, too narrow',
    { is: 'size', size: 'larger' },
  ],
  [
    'smaller, narrower, shrink, reduce, reduce the size, scale down, tinier, less space, take up less space, too big, too large, too wide, too huge',
    { is: 'size', size: 'smaller' },
  ],
  ['small, tiny, little', { is: 'size', size: 'small' }],
  ['medium, normal size, normal sized, medium sized, regular size', { is: 'size', size: 'medium' }],
  ['large, big, huge, massive', { is: 'size', size: 'large' }],
  [
    'twice as big, 2x, 2x bigger, 2x larger, 2x as big, twice the size, double the size, double',
    { is: 'times', share: 2 },
  ],
  ['half as big, half the size, half size', { is: 'times', share: 0.5 }],
  [
    'a bit, a lil, a little, a little bit, a tad, slightly, a touch, bit, tiny bit, a tiny bit, nudge',
    { is: 'amount', share: 0.5 },
  ],
  ['a lot, much, way, far, lots, a whole lot, much much', { is: 'amount', share: 2 }],
  [
    'see through, transparent, more see through, more transparent, turn down, fade, faded, dim, translucent, less visible, less opacity, lower opacity, lower the opacity, reduce opacity, reduce the opacity',
    { is: 'fade', by: -0.25 },
  ],
  ['turn up, less see through, less transparent, more visible, more opaque, less faded', { is: 'fade', by: 0.25 }],
  ['fully visible, opaque, fully opaque, not transparent, completely visible', { is: 'fade', by: 1 }],
  ['full width, the whole width, as wide as the screen', { is: 'set', what: 'width', percent: 100 }],
  ['thin, thinner, thin line', { is: 'thickness', pixels: 2 }],
  ['thick, thicker, chunky, fat', { is: 'thickness', pixels: 8 }],
  ['border, borders, border style, frame, outline, edge, line', { is: 'border' }],
  [
    'show, see, have, want a, need a, bring up, pull up, put up, start showing, showing, add, display, enable, turn on, switch on, bring back, unhide, bring in, include, put back in, is gone, are gone, disappeared, missing, visible, cant see',
    { is: 'show' },
  ],
  [
    'hide, remove, delete, kill, clear, take down, disable, turn off, switch off, get rid of, take away, stop, stop showing, take off, off, drop, lose, gone, off the screen, off the stream, off screen, dont want to see, dont wanna see, dont want the, dont want a, dont want my, dont want any, dont need the, dont need a, dont need my, dont need any, no more, no, without, hidden, invisible, disappear, vanish',
    { is: 'hide' },
  ],
  ['except, except for, but, besides, apart from, other than', { is: 'except' }],
  ['other side, opposite side, other side of the screen', { is: 'across' }],
  [
    'swap, flip, switch places, switch the places, switch positions, switch the positions, trade places, exchange',
    { is: 'swap' },
  ],
  ['reset, default, original place, usual place, back to normal, default place', { is: 'back' }],
  [
    'fullscreen, full screen, fill the screen, full size, whole screen, take up the whole screen, as big as possible',
    { is: 'full' },
  ],
  ['it, that, this, them, they, those, its, these', { is: 'it' }],
  [
    'everything, all, all items, all widgets, every widget, all of it, all of them, every item, every, each, everywhere',
    { is: 'everything' },
  ],
  [
    'overlay, theme, look, style, design, stream, whole thing, layout, whole stream, whole overlay, setup, scene, vibe, colors, colours, mode, themes, vibes',
    { is: 'project' },
  ],
]

/**
 * Each key is a list too, taken apart in the phrasebook: "aqua" and "light blue" both give
 * `#00ffff`. A name that `colourNames` also holds takes its colour from there, because those
 * entries come later.
 */
const moreColours: Readonly<Record<string, string>> = {
  'gold, golden': '#ffd700',
  'silver, gray, grey': '#c0c0c0',
  'cyan, aqua, light blue': '#00ffff',
  'teal, turquoise': '#008080',
  magenta: '#ff00ff',
}

/**
 * "Purple" brings a theme along with its colour. The plain colour names stand at the end, and the
 * last entry for a phrase wins, so `purple` is left out of them; otherwise its theme would be
 * lost.
 */
const styles: readonly [words: string, style: Style][] = [
  ['neon, glowing, glow, glowy', { look: 'neon', theme: 'neon' }],
  ['solid, plain, simple', { look: 'solid' }],
  ['pulsing, pulse, pulsating, animated', { look: 'pulse' }],
  ['glass, glassy, frosted glass', { theme: 'glass' }],
  ['clean, minimal, clean dark, dark, minimalist, clean and minimal, darker, dark mode', { theme: 'clean-dark' }],
  ['bold broadcast, bold, broadcast, esports, sports', { theme: 'bold-broadcast' }],
  ['soft gradient, gradient, soft, pastel', { theme: 'soft-gradient' }],
  ['qiv purple', { theme: 'qiv-purple' }],
  [
    'brand match, my brand, match my brand, match my logo, brand colors, brand colours, brand color, brand colour, my brand color, my brand colors',
    { colour: 'accent', theme: 'brand-match' },
  ],
  ['my color, my colour, accent color, accent colour, accent, my accent color, own color', { colour: 'accent' }],
  ['purple, violet', { colour: colourNames.purple, theme: 'qiv-purple' }],
  ...Object.entries(moreColours).map(([names, colour]): [string, Style] => [names, { colour }]),
  ...Object.entries(colourNames).flatMap(([name, colour]): [string, Style][] =>
    name === 'purple' ? [] : [[name, { colour }]],
  ),
]

/**
 * Some of these begin with an item's name: "gameplay" alone is the item, and "gameplay layout" is
 * an arrangement only because longer phrases are tried first.
 */
const arrangements: readonly [words: string, layout: Layout][] = [
  [
    'just chatting, conversation, talk show, interview, podcast, chatting layout, talking layout, camera focus, big camera layout, conversation layout, chatting',
    'conversation',
  ],
  [
    'gameplay layout, game layout, gaming layout, gaming, gaming setup, focus on the game, game mode, gaming mode, gameplay focus, game focused, big game layout',
    'gameplay',
  ],
  ['sidebar, side bar, sidebar layout, side column', 'sidebar'],
]

/** Says nothing by itself. */
const fillers =
  'all the way, make sure, cant read, over on, over to, a, an, the, my, our, your, please, pls, plz, can, could, would, you, u, i, id, im, ill, we, want, wanna, need, needs, like, me, let, lets, just, now, also, too, then, make, making, set, put, move, place, position, change, turn, get, give, go, be, is, are, should, will, take, to, in, into, at, on, onto, of, with, by, for, from, some, so, hey, hi, ok, okay, thanks, thank, tavrin, side, corner, area, hand, widget, screen, use, switch, try, again, instead, color, colour, bring, stick, slide, throw, slap, push, pull, bump, scoot, start, apply, do, love, yo, something, both, today, tonight, drag, shift, around, size, sized, more, canvas, maybe, actually, even, still, gimme, positions, places, different, another, new, random, thx, ty, lol, haha, bro, dude, man, da, goes, keep, leave, line up, align, stack'

const split = (words: string) => words.split(',').map((phrase) => phrase.trim())

/**
 * A filler is a key with the value `undefined`: known, but saying nothing. A phrase that is no key
 * at all is unknown, and that difference decides whether a clause can be read. Where two lists
 * hold the same phrase, the later one wins, so fillers give way to all other lists.
 */
function phrasebook(): ReadonlyMap<string, Word | undefined> {
  const entries: [words: string, word: Word | undefined][] = [
    [fillers, undefined],
    ...changes,
    ...styles.map(([words, style]): [string, Word] => [words, { is: 'style', style }]),
    ...arrangements.map(([words, layout]): [string, Word] => [words, { is: 'layout', layout }]),
    ...Object.entries(items).map(([id, words]): [string, Word] => [words, { is: 'item', id: id as DesignWidgetId }]),
  ]
  const book = new Map(entries.flatMap(([words, word]) => split(words).map((phrase) => [phrase, word] as const)))
  for (const name of split(foreign)) book.set(name, { is: 'foreign', name })
  // Set last, so a collection's name wins over the same phrase in any other list. That is why
  // `neon-pulse` is filtered out above: "neon pulse" is then read as two styles, "neon" and
  // "pulse".
  for (const [words, name] of collections) for (const word of split(words)) book.set(word, { is: 'collection', name })
  return book
}

/**
 * Shared by all wishes. `next` hands out the very objects stored here, so a word that was read
 * must not be written to.
 */
const book = phrasebook()
/**
 * Counted in words and taken from the book itself, so a longer phrase added to a list is found
 * without a change here.
 */
const LONGEST_PHRASE = Math.max(...[...book.keys()].map((phrase) => phrase.split(' ').length))

/**
 * A percentage such as "12.5%" or "40 percent". It goes into larger patterns as text, hence the
 * doubled backslashes, and its only capturing group is the number.
 */
const N = '(\\d+(?:\\.\\d+)?) ?(?:%|percent)'
/**
 * Each form is bound to the start of the text, and the first that matches wins. Its first group is
 * the number for the function; "half transparent" has none and needs none. With the bare pixel
 * form before the "thick" one, "3 px thick" would give 3 pixels and then a thickness of 8. "Size
 * 20% bigger" is refused as a width, so "size" is skipped as a filler and "20% bigger" gives a
 * share of 1.2. "30% transparent" becomes an opacity of 70.
 */
const measures: readonly [form: RegExp, word: (amount: number) => Word][] = [
  [new RegExp(`^${N} from (?:the )?left\\b`), (percent) => ({ is: 'set', what: 'x', percent })],
  [new RegExp(`^${N} from (?:the )?top\\b`), (percent) => ({ is: 'set', what: 'y', percent })],
  [new RegExp(`^${N} (?:opacity|opaque|visible)\\b`), (percent) => ({ is: 'set', what: 'opacity', percent })],
  [new RegExp(`^opacity (?:to |of |at )?${N}`), (percent) => ({ is: 'set', what: 'opacity', percent })],
  [
    new RegExp(`^${N} (?:transparent|see through|transparency)\\b`),
    (percent) => ({ is: 'set', what: 'opacity', percent: 100 - percent }),
  ],
  [
    new RegExp(`^${N} (?:wide|width|of (?:the )?(?:screen|canvas|width|picture))\\b`),
    (percent) => ({ is: 'set', what: 'width', percent }),
  ],
  [
    new RegExp(`^(?:width|size) (?:to |of |at )?${N}(?! (?:bigger|larger|wider|smaller|narrower))`),
    (percent) => ({ is: 'set', what: 'width', percent }),
  ],
  [new RegExp(`^${N} (?:bigger|larger|wider)\\b`), (percent) => ({ is: 'times', share: 1 + percent / 100 })],
  [new RegExp(`^${N} (?:smaller|narrower)\\b`), (percent) => ({ is: 'times', share: 1 - percent / 100 })],
  [/^half (?:transparent|see through)\b/, () => ({ is: 'set', what: 'opacity', percent: 50 })],
  [
    /^border (?:width|thickness) (?:to |of |at )?(\d{1,2})(?: ?(?:px|pixels?))?(?= |$)(?! ?(?:%|percent))/,
    (pixels) => ({ is: 'thickness', pixels }),
  ],
  [/^(\d+) ?(?:px|pixels?) thick\b/, (pixels) => ({ is: 'thickness', pixels })],
  [/^(\d+) ?(?:px|pixels?)(?: wide)?\b/, (pixels) => ({ is: 'pixels', pixels })],
]

/**
 * The direction may stand before or after the number. The end turns away percentages that mean
 * something else: in "left 20% bigger" no step is read, so "left" becomes an area and "20% bigger"
 * a share of 1.2. A bare "10%" does match, and is turned down in `readStep`.
 */
const STEP =
  /^(?:(?<first>left|right|up|down) )?(?:by )?(?<percent>\d+(?:\.\d+)?) ?(?:%|percent)(?: (?:more )?(?:to the )?(?<then>left|right|up|down|higher|lower))?(?= |$)(?! (?:opacity|opaque|visible|transparent|see|wide|width|of|from|bigger|larger|wider|smaller|narrower))/

/** "10% up", or "up by 10%". */
function readStep(text: string): { word: Word; length: number } | undefined {
  const { 0: whole = '', groups: { first, percent, then } = {} } = STEP.exec(text) ?? {}
  const to = first ?? then
  // Without a direction there is no step. With two, the first is a thought of its own: "left 10%
  // up" is read as the area `left`, then as a step up by 10.
  if (!to || (first && then)) return undefined
  const direction = { higher: 'up', lower: 'down' }[to] ?? to
  return { word: { is: 'step', to: direction as Direction, percent: Number(percent) }, length: whole.length }
}

/** The next thing that a wish says, and how much of it that was. */
function next(text: string): { word: Word | undefined; length: number } | undefined {
  // Measures go before single phrases: the phrasebook would take "border" from "border width 3"
  // and then fail at "width", which its lists don't hold alone.
  for (const [form, word] of measures) {
    const [whole = '', amount] = form.exec(text) ?? []
    if (whole) return { word: word(Number(amount)), length: whole.length }
  }
  const step = readStep(text)
  if (step) return step
  // Exactly six digits: "#fff" isn't read, and makes the clause unreadable.
  const colour = /^#[0-9a-f]{6}\b/.exec(text)?.[0]
  if (colour) return { word: { is: 'style', style: { colour } }, length: colour.length }
  const words = text.split(' ')
  // The longest phrase goes first. "Too small" has to give `larger`; word by word, "too" would be
  // skipped as a filler and "small" would ask for a small item.
  for (let count = Math.min(LONGEST_PHRASE, words.length); count > 0; count -= 1) {
    const phrase = words.slice(0, count).join(' ')
    // `has` decides, not the value: a filler is found as well, and its length is needed to step
    // over it.
    if (book.has(phrase)) return { word: book.get(phrase), length: phrase.length }
  }
  return undefined
}

/** What a clause says; nothing when a word of it isn't known. */
export function readWords(clause: string): Word[] | undefined {
  const found: Word[] = []
  let rest = clause
  while (rest) {
    const read = next(rest)
    // Drops what was found so far: "hide the sparkly chat" gives nothing, though "hide" and "chat"
    // are known.
    if (!read) return undefined
    if (read.word) found.push(read.word)
    // Each read covers at least one character of `rest`, so the loop ends. Trimming takes off the
    // space before the next phrase, which `next` expects at the very start.
    rest = rest.slice(read.length).trim()
  }
  // Empty when the clause is empty or holds fillers alone. That isn't the same as `undefined`, but
  // `clausesOf` makes no clause from either.
  return found
}
