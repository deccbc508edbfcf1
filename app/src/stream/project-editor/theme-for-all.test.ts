/*
 * Gives one theme to all scenes with withThemeForAll and checks the layouts, the note and whether
 * a scene is left to dress. Both tests begin with a normalized empty config and lay the returned
 * fields over it, since the helpers answer only with what changes.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from '../overlay-projects/project-layout.ts'
import { canvasFormats } from '../overlay-projects/widget-placement.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { fitsOthers, notWornNote, withThemeForAll } from './theme-for-all.ts'

test('a theme that one scene has can be given to the others, in both formats', () => {
  const theme = streamDesignForCollection('aurora')!
  const untouched = normalizeOverlayStudioConfig({})
  const one = { ...untouched, ...withLayoutFields(untouched, 'live', 'landscape', { design: theme }) }
  // The note looks at the open format alone, so the scene that wears the theme in landscape isn't
  // named.
  expect(notWornNote(one, theme)).toBe("Starting Soon, Be Right Back and Ending don't wear Aurora in these colors yet.")
  const all = { ...one, ...withThemeForAll(one, theme) }
  expect(notWornNote(all, theme)).toBe('')
  for (const scene of ['live', 'brb'])
    for (const format of canvasFormats) expect(projectLayout(all, scene, format).design).toEqual(theme)
  expect([fitsOthers(one, theme), fitsOthers(all, theme)]).toEqual([true, false])
})

test('an Extra Life theme dresses each scene’s own campaign, wakes none, and names the scenes that have none', () => {
  const theme = streamDesignForCollection('extra-life')!
  const charityGoal = { kind: 'participant', reference: '512345', currency: 'USD' }
  const plain = normalizeOverlayStudioConfig({})
  const live = { ...plain, ...withLayoutFields(plain, 'live', 'landscape', { charityGoal, charityEnabled: true }) }
  // This scene has a campaign that isn't switched on. It gets the fields of the design alone, so
  // its charityGoal has to come out as it went in, while the live scene also gets the 'hospital'
  // display.
  const one = { ...live, ...withLayoutFields(live, 'ending', 'landscape', { charityGoal }) }
  const all = { ...one, ...withThemeForAll(one, theme) }
  expect(projectLayout(all, 'live', 'landscape')).toMatchObject({
    design: theme,
    charityEnabled: true,
    charityGoal: { reference: '512345', display: { layout: 'hospital' } },
  })
  expect(projectLayout(all, 'ending', 'landscape')).toMatchObject({ design: theme, charityEnabled: false, charityGoal })
  // Without a campaign the layout can't wear this theme and stays as it was.
  expect(projectLayout(all, 'brb', 'landscape').design).toBeUndefined()
  expect(notWornNote(all, theme)).toContain('Starting Soon and Be Right Back have no Extra Life campaign')
})
