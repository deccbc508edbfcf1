/*
 * Checks the winter drawings as plain text, without rendering them: their box and number of bulbs
 * in both styles, that they repeat exactly apart from their ids, and that colour options can't
 * bring in markup. All tests share one art object.
 */
import { expect, test } from 'vitest'
import { createWinterKitArt, type WinterArtId } from './theme-kit-winter.ts'

const art = createWinterKitArt()
const count = (drawing: string, part: string) => drawing.split(`class="${part}"`).length - 1
const size = (drawing: string) => /viewBox="0 0 ([\d.]+) ([\d.]+)"/.exec(drawing)?.slice(1).map(Number)
const portrait = { width: 1080, height: 1920 }

test.each<[WinterArtId, object, number[], polished: number, cartoon: number]>([
  ['border', {}, [1920, 1080], 60, 60],
  ['border', portrait, [1080, 1920], 60, 60],
  ['cameraFrame', {}, [556, 416], 24, 0],
  ['cameraFrame', { width: 640, height: 360 }, [716, 506], 34, 0],
  ['presents', portrait, [320, 260], 0, 0],
  ['lantern', {}, [180, 270], 0, 0],
])('%s with %j is as large as its box, with its bulbs', (id, options, box, polished, cartoon) => {
  // Polished comes first, as in the expected counts below.
  const drawings = ['polished', 'cartoon'].map((style) => art[id](style, options))
  expect(drawings.map(size)).toEqual([box, box])
  expect(drawings.map((drawing) => count(drawing, 'wkBulb'))).toEqual([polished, cartoon])
})

test('a drawing is the same every time, and paints with gradients of its own', () => {
  const [one, other] = [art.candyCane('polished'), art.candyCane('polished')]
  const ids = (drawing: string) => [...drawing.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id)
  // Drawings may share a page, where url(#id) finds the first element of that name, so no id may
  // occur in both.
  expect(ids(one).filter((id) => ids(other).includes(id))).toEqual([])
  const plain = (drawing: string) => drawing.replaceAll(/wk\d+-/g, '')
  expect(plain(one)).toBe(plain(other))
})

test('nothing but colours gets into a drawing', () => {
  // The quote in bowColor would end its attribute if it were copied as it is. A good colour beside
  // a bad one still has to arrive.
  const drawing = art.border('cartoon', { bowColor: '"/><script>', lightColors: ['url(evil)', '#123456'] })
  expect(drawing).not.toMatch(/script|evil/)
  expect(drawing).toContain('#123456')
})
