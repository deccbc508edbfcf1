/*
 * Checks `shownColours` and the table `themeColours` behind it. The first test reads the real
 * style sheet and compares its text and panel colors with the table, so a change to one without
 * the other fails. The others check which source of colors wins: design, theme or sponsor's
 * accent.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { usualLayout } from '../overlay-projects/layout-record.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { shownColours, themeColours } from './shown-colours.ts'

/**
 * Brings a color to six hex digits without its alpha: `rgb(19 11 38` becomes #130b26, where the
 * padding keeps the zero of 0b, and #fff becomes #ffffff.
 */
const hex = (colour: string) => {
  const numbers = /^rgb\((\d+) (\d+) (\d+)/.exec(colour)?.slice(1)
  if (numbers) return `#${numbers.map((value) => Number(value).toString(16).padStart(2, '0')).join('')}`
  return colour.length === 4 ? colour.replaceAll(/[0-9a-f]/g, '$&$&') : colour.slice(0, 7)
}

test('each theme has the colors that its style sheet paints', async () => {
  const sheet = await readFile(join(import.meta.dirname, 'overlay/project-look.css'), 'utf8')
  const [, usual = '', ...rest] = sheet.split(/\[data-look\] \{|\[data-look='/)
  // A piece after the usual block starts with its theme's name, up to the closing quote. If a
  // theme has several blocks, the map keeps the last.
  const blocks = new Map(rest.map((block) => [block.slice(0, block.indexOf("'")), block]))
  const said = (name: string, block: string) => new RegExp(`--${name}:\\s*([^;]+);`).exec(block)?.[1]
  for (const [theme, { text, ground }] of Object.entries(themeColours)) {
    const block = blocks.get(theme) ?? ''
    const panel = said('panel', block) ?? said('panel', usual)!
    expect(hex(said('text', block) ?? said('text', usual)!), theme).toBe(text)
    // A panel may name several colors, as a gradient does; the last one counts as the ground.
    expect(hex(panel.match(/#[0-9a-f]{6}|rgb\(\d+ \d+ \d+/g)!.at(-1)!), theme).toBe(ground)
  }
})

test('a design goes before the theme, and a goal’s own design before the project’s', () => {
  const aurora = streamDesignForCollection('aurora')!
  const draft = streamDesignForCollection('blueprint')!
  const layout = { ...usualLayout, design: aurora, goalDesign: { ...draft, textColor: '#123456' } }
  expect(shownColours(layout, '#a855f7').accentColor).toBe(aurora.primary)
  expect(shownColours(layout, '#a855f7', { id: 'goal' })).toMatchObject({
    textColor: '#123456',
    accentColor: draft.primary,
  })
  // With `parts` set to frames, the design leaves the accent that was passed in.
  expect(shownColours({ ...layout, design: { ...aurora, parts: 'frames' } }, '#a855f7').accentColor).toBe('#a855f7')
})

test('a sponsor’s banner begins with its brand’s accent, once somebody has chosen that', () => {
  // Without an accent, `colour` falls back to `defaultAccent`, which `shownColours` treats as none
  // chosen.
  const accentOf = (accent?: string) =>
    shownColours(usualLayout, '#00ff00', { id: 'a1', sponsorBanner: { composed: true, accent } }).accentColor
  expect([accentOf('#cc0000'), accentOf()]).toEqual(['#cc0000', '#00ff00'])
})
