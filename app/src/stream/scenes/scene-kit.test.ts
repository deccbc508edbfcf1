/*
 * Pins down what reading a saved kit keeps, mends or drops, and how new pieces, orders and texts
 * behave. Most cases feed in damaged or foreign data and compare the normalized result, since
 * projects may come from files or from other releases. Partial matches are paired with checks for
 * missing keys where a leftover key would otherwise pass unseen.
 */
import { describe, expect, test } from 'vitest'
import {
  createSceneKitPiece,
  createSceneKitStarter,
  normalizePlacement,
  normalizeSceneKit,
  normalizeSceneKitPiece,
  type SceneKit,
  sceneKitPieceAspect,
  sceneKitPieceLabel,
  withPieceOrder,
} from './scene-kit.ts'
import { sceneKitKinds, scenePieces } from './scene-pieces.ts'
import { applySceneKitTextStyle, createSceneKitText, normalizeText, sceneKitTextAspect } from './scene-text.ts'

const lights = (id: string) => ({ id, kind: 'lights' })
/**
 * The trip through JSON loses keys that are undefined, as saving does, so the kit is read in the
 * form in which it would come back.
 */
const fromFile = (value: unknown) => normalizeSceneKit(JSON.parse(JSON.stringify(value)))

describe('a saved kit', () => {
  test.each([undefined, 5, 'kit', []])('is none when it is %j', (value) => {
    expect(normalizeSceneKit(value)).toBeUndefined()
  })

  test('keeps every new piece as it was made', () => {
    const pieces = sceneKitKinds.map((kind) => createSceneKitPiece(kind))
    const kit: SceneKit = { ...createSceneKitStarter('cartoon'), pieces }
    expect(fromFile(kit)).toEqual(kit)
  })

  // The first id fails the name pattern. The penguin is a known kind, but its id is already taken
  // by the cocoa, so the earlier piece wins.
  test('drops what could bring markup, and reactions that a piece doesn’t have', () => {
    const kit = normalizeSceneKit({
      pieces: [
        { id: '<img src=x>', kind: 'lights' },
        { id: 'cocoa-1', kind: 'cocoa', reactions: { winner: 'rainbow-chase', follow: 'sway' }, onclick: 'x' },
        { id: 'cocoa-1', kind: 'penguin' },
      ],
    })
    expect(kit?.pieces).toMatchObject([{ id: 'cocoa-1', kind: 'cocoa', reactions: { follow: 'sway' } }])
    expect(kit?.pieces[0]?.reactions).not.toHaveProperty('winner')
    expect(kit?.pieces[0]).not.toHaveProperty('onclick')
  })

  test('keeps what a newer release knows, and counts it', () => {
    const rocket = { id: 'x', kind: 'rocket', fuel: [1, { a: 2 }] }
    // The second rocket's fuel alone has 8000 characters, so its JSON is longer than the limit and
    // it isn't preserved.
    const kit = fromFile({ pieces: [rocket, { id: 'y', kind: 'rocket', fuel: 'x'.repeat(8000) }] })
    expect(kit).toEqual({ version: 2, theme: 'winter-holidays', style: 'polished', pieces: [], preserved: [rocket] })
    const many = Array.from({ length: 45 }, (_, at) => lights(`l-${at}`))
    // The preserved rocket takes one of the 40 places, which leaves 39 for the 45 lights.
    expect(fromFile({ ...kit, pieces: many })?.pieces).toHaveLength(39)
    // Reading a kit a second time must change nothing, or a project would shrink with each save.
    expect(fromFile(fromFile({ ...kit, pieces: many }))).toEqual(fromFile({ ...kit, pieces: many }))
  })

  test('brings back a piece that an older release had put aside', () => {
    // The kind is known now, so the piece is not kept as preserved but read into the drawn pieces.
    expect(normalizeSceneKit({ pieces: [], preserved: [lights('l-1')] })).toMatchObject({ pieces: [lights('l-1')] })
  })
})

// Numbers out of range go to the nearest limit, so 500 becomes 120, and what is no number gets the
// default. A rotation of 0 is dropped like an absent one, and only a real true hides a piece.
test.each([
  [
    { x: 500, y: 'up', w: 1, rotation: 0 },
    { x: 120, y: 50, w: 2 },
  ],
  [
    { x: 10.126, y: 5, w: 20, rotation: -270, hidden: 'yes' },
    { x: 10.13, y: 5, w: 20, rotation: -180 },
  ],
  [12, undefined],
])('reads the place %j', (saved, place) => {
  expect(normalizePlacement(saved)).toEqual(place)
})

// A cooldown of 500 is cut to 120, and a rule without one shrinks to the bare reaction name.
// Colours that can't be read are dropped one by one, while the valid one stays.
test.each([
  [{ kind: 'border', twinkle: 'steady' }, { twinkle: 'steady' }],
  [{ kind: 'presents', twinkle: 'steady', layout: { landscape: 3 } }, { layout: scenePieces.presents.layout }],
  [
    { kind: 'lights', colors: ['#ABCDEF', 'red', 5], count: 99 },
    { colors: ['#abcdef'], count: 40, sag: 40 },
  ],
  [
    { kind: 'penguin', reactions: { raid: { reaction: 'sway' }, gift: { reaction: 'sway', cooldown: 500 } } },
    { reactions: { raid: 'sway', gift: { reaction: 'sway', cooldown: 120 } } },
  ],
])('reads the piece %j', (saved, piece) => {
  const read = normalizeSceneKitPiece({ id: 'one', ...saved })
  expect(read).toMatchObject(piece)
  // A partial match would overlook an extra twinkle, so the key itself is checked: presents have
  // no bulbs and must not carry it.
  expect('twinkle' in read!).toBe('twinkle' in piece)
})

test('a new piece takes the first free number, and several of a kind are told apart', () => {
  const pieces = ['lights-1', 'lights-3'].map((id) => normalizeSceneKitPiece(lights(id))!)
  const added = createSceneKitPiece('lights', pieces)
  expect(added.id).toBe('lights-2')
  // The number in the label is the place among pieces of its kind, not the one in the id: lights-2
  // stands third in this list. It is found by identity, so the list must hold this very object.
  expect(sceneKitPieceLabel(added, [...pieces, added])).toBe('String lights 3')
  expect(sceneKitPieceLabel(added, [added])).toBe('String lights')
})

// The penguin isn't named and ranks after both others, and the last piece is the one in front.
test('pieces that an order doesn’t name stay in front', () => {
  const ordered = withPieceOrder(createSceneKitStarter(), ['presents-1', 'lights-1'])
  expect(ordered.pieces.map(({ id }) => id)).toEqual(['presents-1', 'lights-1', 'penguin-1'])
})

describe('a text', () => {
  test('falls back to the look that it names', () => {
    const text = normalizeText({
      style: 'golden',
      fill: 'url(x)',
      deco: { snow: {}, fire: { on: true } },
      words: 'a\nb',
    })
    expect(text).toMatchObject({ words: 'a b', fill: '#f4c95d', font: 'classic', deco: { snow: { on: false } } })
    expect(text.deco).not.toHaveProperty('fire')
    expect(normalizeText({ style: 'unknown' })).toEqual(createSceneKitText())
  })

  // A named look replaces the fill, but "custom" changes nothing except the style, so it keeps
  // whatever the creator had.
  test('keeps its words and size under another look', () => {
    const own = { ...createSceneKitText(), words: 'Hello', size: 90, fill: '#000000' }
    expect(applySceneKitTextStyle(own, 'golden')).toMatchObject({ words: 'Hello', size: 90, fill: '#f4c95d' })
    expect(applySceneKitTextStyle(own, 'custom')).toEqual({ ...own, style: 'custom' })
  })

  // The value is height over width. At width 40 that makes a height of about 6.2, at width 10
  // about 18.2 in the same unit, so a narrower text gets taller.
  test('is outlined about as high as it will be', () => {
    const text = createSceneKitText()
    expect(sceneKitTextAspect(text, 40)).toBeCloseTo(0.154, 3)
    expect(sceneKitTextAspect(text, 40, 'portrait')).toBeCloseTo(0.154, 3)
    expect(sceneKitTextAspect(text, 10)).toBeCloseTo(1.817, 3)
    // A new string has a sag of 30, which gives (14 + 9) / 100. The default of 40 for saved
    // strings would give 0.26.
    expect(sceneKitPieceAspect(createSceneKitPiece('lights'))).toBeCloseTo(0.23)
  })
})
