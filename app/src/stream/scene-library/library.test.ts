/*
 * Holds the catalogue, its search, the designs made from themes and effects, and the placing of
 * scene pieces to their rules. The tests run on the real catalogue and collections instead of
 * samples, so a new entry, chip or palette can change what they expect. The first half looks
 * entries up by id and compares the designs that come out. The second half builds kits with
 * `withNewPiece`, feeds it made-up answers about what is hidden, and reads the result back through
 * `sceneKitPlacement`.
 */
import { describe, expect, test } from 'vitest'
import { type CanvasArea, hidesWidget } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioSceneLayer } from '../overlay-projects/overlay-studio-asset.ts'
import { readProjects } from '../overlay-projects/placed-projects.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { sceneKitMaxPieces, sceneKitPlacement, withNewPiece } from '../scenes/scene-kit.ts'
import { sceneKitKinds } from '../scenes/scene-pieces.ts'
import { streamDesignCollections } from '../stream-design/design-collections.ts'
import { normalizeStreamDesign, streamDesignForCollection } from '../stream-design/stream-design.ts'
import { designFields, designWithEffect, designWithTheme, effectOn } from './library-designs.ts'
import { libraryEffects } from './library-effects.ts'
import type { LibraryEntry } from './library-entry.ts'
import { type CatalogueTab, catalogue, filterSceneLibrary, sceneLibraryChips } from './library-search.ts'
import { libraryThemes, themeMetaLine } from './library-themes.ts'

const idsOf = (entries: readonly { id: string }[]) => entries.map(({ id }) => id)
/**
 * Reduces a search to ids in the order found. The tests compare whole arrays, so the ranking
 * counts as much as the matches.
 */
const find = (tab: CatalogueTab, query: string, chip?: string) =>
  idsOf(filterSceneLibrary<CatalogueTab>(catalogue[tab], tab, query, chip))
const effect = (wanted: string) => libraryEffects.find(({ id }) => id === wanted)!

test('every entry is found once, and says in one sentence what it is', () => {
  for (const entries of Object.values(catalogue) as (readonly LibraryEntry[])[]) {
    // A set drops repeats, so the sizes differ once an id stands twice in the same tab. Two tabs
    // may share an id.
    expect(new Set(idsOf(entries)).size).toBe(entries.length)
    // A capital, 10 to 140 characters and a closing full stop, so 12 to 142 in all. The lookahead
    // refuses a full stop, exclamation or question mark followed by a space, which would begin a
    // second sentence; "1.5" passes.
    for (const { sentence } of entries) expect(sentence).toMatch(/^[A-Z](?!.*[.!?]\s).{10,140}\.$/)
  }
  const designs = libraryThemes.flatMap(({ design }) => design ?? [])
  // Both sides are sorted, so order is free, but each collection has to belong to exactly one
  // theme. Themes without a design add nothing to the left side.
  expect([...designs].sort()).toEqual(idsOf(streamDesignCollections).sort())
  expect(idsOf(libraryThemes.filter(({ soon }) => soon))).toEqual(['fire', 'lightning', 'birthday'])
  expect(themeMetaLine(libraryThemes[0]!)).toBe('Seasonal · Full theme · 10 pieces')
})

// Each row is a tab, a query, a chip and the ids expected, in order. A blank query filters
// nothing, case doesn't matter, and an unknown chip finds nothing instead of falling back to
// everything.
test.each<[CatalogueTab, string, string | undefined, string[]]>([
  ['pieces', 'light', undefined, ['lights', 'lantern', 'text']],
  ['pieces', 'title', undefined, ['text']],
  ['pieces', 'text', undefined, ['text']],
  ['pieces', 'webcam', undefined, ['camera-frame']],
  ['pieces', 'winter holidays', undefined, idsOf(catalogue.pieces)],
  ['pieces', 'penguin cocoa', undefined, []],
  ['pieces', '   ', 'all', idsOf(catalogue.pieces)],
  ['pieces', 'light', 'reacts', ['lights', 'lantern', 'text']],
  ['pieces', '', 'text', ['text']],
  ['pieces', '', 'frames', ['border', 'camera-frame']],
  ['pieces', '', 'unheard-of', []],
  ['themes', 'birthday', undefined, ['birthday']],
  ['effects', 'SNOW', undefined, ['snow', 'snow-burst', 'drift']],
])('among %s, "%s" with the chip %s finds %j', (tab, query, chip, found) => {
  expect(find(tab, query, chip)).toEqual(found)
})

test('every chip keeps something, and leaves something out', () => {
  for (const tab of Object.keys(catalogue) as CatalogueTab[]) {
    for (const { id } of sceneLibraryChips[tab]) {
      expect(find(tab, '', id).length).toBeGreaterThan(0)
      // Strictly fewer, so a chip that lets the whole tab through, as "all" does for pieces, can't
      // be listed here.
      expect(find(tab, '', id).length).toBeLessThan(catalogue[tab].length)
    }
  }
})

describe('a theme', () => {
  // Font, text color and main color are set by hand, so that the tests can tell which of them
  // survive a change of theme.
  const own = normalizeStreamDesign({
    collection: 'aurora',
    font: 'georgia',
    textColor: '#eeeeee',
    primary: '#123456',
  })!
  // Taken by position: the collection at index 1 has to be aurora, whose palettes the next test
  // expects by number.
  const [northern, dusk] = streamDesignCollections[1].palettes

  test.each([
    [0, northern],
    [1, dusk],
  ])('that is in use takes colourway %d and keeps the creator’s choices', (palette, { primary, secondary }) => {
    // Just the two palette colors are replaced, so "#123456" goes, while Georgia and the text
    // color stay.
    expect(designWithTheme(own, 'aurora', palette)).toEqual({ ...own, primary, secondary })
  })

  test('that is new begins as it was drawn, on the same parts as the one before', () => {
    const frames = { ...own, parts: 'frames' } as const
    expect(designWithTheme(frames, 'chrome')).toEqual(streamDesignForCollection('chrome', 'frames'))
    // The frames-only choice is not carried over to this theme, unlike to chrome above.
    expect(designWithTheme(frames, 'winter-lights')?.parts).toBe('all')
    expect(designWithTheme(own, 'chrome', 1)).toMatchObject({ collection: 'chrome', primary: '#9aa4b5' })
    expect(designWithTheme(own, 'nowhere')).toBeUndefined()
  })

  test('takes the place of what the goal wore, unless it is for frames alone', () => {
    expect(designFields('project', own)).toEqual({ design: own, goalDesign: undefined })
    // Looks for the key itself. A key holding undefined clears what the goal wore, while a missing
    // key leaves it alone.
    expect(designFields('project', { ...own, parts: 'widgets' })).not.toHaveProperty('goalDesign')
    expect(designFields('project', streamDesignForCollection('midnight-halloween'))).toHaveProperty('charityDesign')
  })
})

test('an effect joins its own theme, and comes alone to another', () => {
  // Snow starts at 0 and wind at 70, so that the test sees the first rise to 50 and the second
  // stay untouched.
  const controls = { snow: 0, frost: false, lights: false, wind: 70 }
  const winter = normalizeStreamDesign({
    ...{ collection: 'winter-lights', primary: '#123456', seasonalScene: true },
    seasonalControls: controls,
  })!
  const snowy = designWithEffect(effect('snow'), winter)!
  expect(snowy).toMatchObject({ primary: '#123456', seasonalControls: { ...controls, snow: 50 } })
  expect(designWithEffect(effect('frost'), snowy)?.seasonalControls).toMatchObject({ snow: 50, frost: true })
  expect([effectOn(effect('snow'), winter), effectOn(effect('snow'), snowy)]).toEqual([false, true])
  // The snow control is still 50 here. An effect counts as on only while the seasonal scene is on
  // too.
  expect(effectOn(effect('snow'), { ...snowy, seasonalScene: false })).toBe(false)

  const switched = designWithEffect(effect('snow'), streamDesignForCollection('neon-pulse'))
  expect(switched).toMatchObject({ collection: 'winter-lights', seasonalScene: true })
  // Listed in full and compared exactly: coming from another collection, snow must not bring wind,
  // lights or any other control along.
  const alone = { snow: 50, wind: 0, burst: 0, lights: false, ornaments: false, frost: false, drift: false }
  expect(switched?.seasonalControls).toEqual(alone)
})

test('a second piece of a kind stands where the first one doesn’t hide it', () => {
  // Borders are the exception to the rule below: two of them share one layout.
  const borders = withNewPiece(withNewPiece(undefined, 'border'), 'border')!.pieces
  expect(borders[1]!.layout).toEqual(borders[0]!.layout)
  for (const kind of sceneKitKinds.filter((each) => each !== 'border')) {
    const { pieces } = withNewPiece(withNewPiece(undefined, kind), kind)!
    for (const format of canvasFormats) {
      const [first, second] = pieces.map((piece) => sceneKitPlacement(piece, format))
      // Adds the distance across to the distance down. A shift of 3 and 3 makes 6 and passes,
      // while 5 in one direction alone doesn't.
      expect(Math.abs(first!.x - second!.x) + Math.abs(first!.y - second!.y)).toBeGreaterThan(5)
    }
  }
})

test.each([
  ['the chat', []],
  ['a sponsor', [{ id: 'banner', sponsor: true, visible: true } as OverlayStudioSceneLayer]],
])('what stands on the floor stands beside %s', (_, layers) => {
  const { formatLayouts } = readProjects({}).scenes[0]!
  const free: number[] = []
  // Given to `withNewPiece` as its question whether a spot is hidden. It answers with the real
  // rule and notes the landscape spots that came out free, since the check at the end is on
  // landscape.
  const hides = (format: OverlayStudioCanvasFormat, area: CanvasArea) => {
    const isHidden = hidesWidget({ ...formatLayouts[format], layers: [...layers] }, area)
    if (!isHidden && format === 'landscape') free.push(area.x)
    return isHidden
  }
  const piece = withNewPiece(undefined, 'presents', hides)!.pieces[0]!
  // The piece has to stand at one of the spots reported free, whichever of them was chosen.
  expect(free).toContain(sceneKitPlacement(piece, 'landscape').x)
})

test('on a crowded floor a piece rather stands before another one than behind a sponsor', () => {
  const edge = 61
  // Here x is the middle of a piece, so its left edge decides. With a width of 20, x 70 starts at
  // 60 and is hidden, while x 71 starts at 61 and is free.
  const hides = (_: OverlayStudioCanvasFormat, { x, w }: CanvasArea) => x - w / 2 < edge
  const floor = ['penguin', 'presents', 'cocoa', 'cookies', 'candy-cane', 'lantern'] as const
  // The lights go in first without the question, then six floor pieces one after another, each
  // placed with the earlier ones already in the kit. The lights are left out of the measuring
  // below.
  const kit = floor.reduce((all, kind) => withNewPiece(all, kind, hides)!, withNewPiece(undefined, 'lights')!)
  const [, ...standing] = kit.pieces.map((piece) => sceneKitPlacement(piece, 'landscape'))
  expect(Math.min(...standing.map(({ x, w }) => x - w / 2))).toBeGreaterThanOrEqual(edge)
})

test('a title isn’t hidden behind a widget', () => {
  // Stands for a widget over the top 18 of the canvas. A title starting at exactly 18 is already
  // clear of it.
  const covers = ({ y, h }: { y: number; h: number }) => y < 18 && y + h > 0
  const kit = withNewPiece(undefined, 'text', (_, area) => covers(area))!
  expect(canvasFormats.map((format) => sceneKitPlacement(kit.pieces[0]!, format).y)).toEqual([28, 21])
  // Lights keep to the top edge even when every spot is reported hidden.
  expect(sceneKitPlacement(withNewPiece(undefined, 'lights', () => true)!.pieces[0]!, 'landscape').y).toBe(0)
})

test('a kit takes no more pieces than it can save, those of a newer release among them', () => {
  let kit = withNewPiece(undefined, 'penguin')!
  expect(kit.pieces).toMatchObject([{ id: 'penguin-1' }])
  // A piece of a kind unknown here is kept aside, yet takes up one of the places.
  kit = { ...kit, preserved: [{ id: 'x', kind: 'rocket' }] }
  // `withNewPiece` gives undefined once the kit is full, which ends the loop with the last kit
  // that still fitted.
  for (let next = withNewPiece(kit, 'cocoa'); next; next = withNewPiece(kit, 'cocoa')) kit = next
  expect(kit.pieces.length).toBe(sceneKitMaxPieces - 1)
})
