/*
 * Checks what applying a stream design writes to an element and takes away again, and how far a
 * design reaches out of a widget's box. The tests run without a browser: a small fake element
 * records custom properties and data attributes, and the assertions read them back. Several go
 * through all collections, so a new one is covered as soon as it is listed.
 */
import { readable } from '@qiv/events/stream-looks/paint'
import { expect, test } from 'vitest'
import { applyStreamDesign, designReach } from './apply-stream-design.ts'
import { streamDesignCollections } from './design-collections.ts'
import { normalizeStreamDesign, type StreamDesignSettings, streamDesignForCollection } from './stream-design.ts'

/**
 * Writes go straight into the object passed in, so callers that compare with it later must hand
 * over a copy.
 */
function dressed(properties: Record<string, string> = {}) {
  const dataset: Record<string, string | undefined> = {}
  const style = {
    setProperty: (name: string, value: string) => void Object.assign(properties, { [name]: value }),
    removeProperty: (name: string) => delete properties[name],
  }
  return { dataset, style, properties }
}

test('a design comes off without a trace, and leaves what others have set', () => {
  const own = { '--accent': '#123456', '--qiv-border-color': '#654321' }
  const element = dressed({ ...own })
  applyStreamDesign(element, streamDesignForCollection('extra-life'))
  expect(element.properties).toMatchObject({ ...own, '--design-secondary': '#d9af43', '--design-width': '3px' })
  applyStreamDesign(element, undefined)
  expect(element).toMatchObject({ dataset: {} })
  expect(element.properties).toEqual(own)
  // Counts the keys themselves, since a key left behind with the value undefined would pass the
  // looser comparisons above.
  expect(Object.keys(element.dataset)).toEqual([])
})

test('nothing but known fonts and colours reaches the page', () => {
  const element = dressed()
  const aurora = streamDesignForCollection('aurora')!
  const unsafe = { font: 'url(evil)', textColor: 'red;position:fixed', backgroundColor: 'url(evil)' }
  // Skips normalizeStreamDesign on purpose: the cast brings the bad values right up to
  // applyStreamDesign, which has to keep them out by itself.
  applyStreamDesign(element, { ...aurora, ...unsafe } as unknown as StreamDesignSettings)
  expect(JSON.stringify(element.properties)).not.toMatch(/evil|fixed/)
  expect(element.dataset).not.toHaveProperty('designFont')
  applyStreamDesign(element, { ...aurora, font: 'georgia', textColor: '#abcdef' })
  expect(element.properties).toMatchObject({ '--design-font': 'Georgia, serif', '--design-text': '#abcdef' })
})

test.each(streamDesignCollections.map(({ id }) => id))('%s is painted in the creator’s two colours', (collection) => {
  const paint = (fields: object) => {
    const element = dressed()
    applyStreamDesign(element, normalizeStreamDesign({ collection, ...fields }))
    // Properties named after the two colours would differ in any case, so they are left out; the
    // change has to show in the rest of the paint.
    return JSON.stringify(Object.entries(element.properties).filter(([name]) => !/primary|secondary/.test(name)))
  }
  const usual = paint({ primary: '#cc3355', secondary: '#3355cc' })
  expect(paint({ primary: '#33cc55', secondary: '#3355cc' })).not.toBe(usual)
  expect(paint({ primary: '#cc3355', secondary: '#eecc11' })).not.toBe(usual)
  expect(usual).not.toMatch(/NaN|undefined/)
})

test('words and names can be read on a panel of any colour, also with a dark brand', () => {
  for (const { id: collection } of streamDesignCollections) {
    for (const backgroundColor of ['#ffffff', '#000000', '#888888', '#ffe000']) {
      const element = dressed()
      applyStreamDesign(element, normalizeStreamDesign({ collection, backgroundColor, primary: '#14143a' }))
      for (const said of ['--design-words', '--design-name']) {
        const colour = element.properties[said]!
        // A colour that readable hands back unchanged counts as legible on that background. The
        // collection and property stand on both sides only so that a failure names them.
        expect([collection, said, readable(colour, backgroundColor, 4.5)]).toEqual([collection, said, colour])
      }
      // A collection without a shine has nothing to check here and passes.
      for (const colour of element.properties['--design-shine']?.match(/#[\da-f]{6}/g) ?? []) {
        expect([collection, readable(colour, backgroundColor, 3)]).toEqual([collection, colour])
      }
    }
  }
})

test.each(['neon-pulse', 'aurora', 'sunset-drive', 'amber-terminal'])(
  '%s shines also in a dark brand',
  (collection) => {
    const element = dressed()
    const design = { collection, backgroundColor: '#101014', primary: '#0b1f5c', secondary: '#4a0d1f' }
    applyStreamDesign(element, normalizeStreamDesign(design))
    // Unlike the shine above, the filled paint must exist and hold at least one six-digit colour;
    // otherwise the match fails and the test with it.
    for (const colour of element.properties['--design-filled']!.match(/#[\da-f]{6}/g)!) {
      expect(readable(colour, '#101014', 3)).toBe(colour)
    }
  },
)

test('a design tells how far it stands out of a widget’s box, with its figures and only where widgets wear it', () => {
  const reachOf = (fields: object) => designReach(normalizeStreamDesign(fields))
  // In CSS order. Letterpress reaches further at the top than at the bottom, and equally far to
  // both sides.
  const [top, right, bottom, left] = reachOf({ collection: 'letterpress' })
  expect([top > bottom, right === left, left > 0]).toEqual([true, true, true])
  expect(reachOf({ collection: 'letterpress', thickness: 16 })[0]).toBeGreaterThan(top)
  expect(reachOf({ collection: 'winter-lights' })[2]).toBeGreaterThan(reachOf({ collection: 'autumn-glow' })[2])
  // Zero on every side when the design is for frames only, or when no collection is given.
  expect([reachOf({ collection: 'letterpress', parts: 'frames' }), reachOf({})]).toEqual([
    [0, 0, 0, 0],
    [0, 0, 0, 0],
  ])
})
