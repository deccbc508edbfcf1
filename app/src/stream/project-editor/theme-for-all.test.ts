import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from '../overlay-projects/project-layout.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { notWornNote, withThemeForAll } from './theme-for-all.ts'

test('a theme that one scene has can be given to the others, in the open format alone', () => {
  const theme = streamDesignForCollection('aurora')!
  const untouched = normalizeOverlayStudioConfig({})
  const one = { ...untouched, ...withLayoutFields(untouched, 'live', 'landscape', { design: theme }) }
  expect(notWornNote(one, theme)).toBe("Starting Soon, Be Right Back and Ending don't wear Aurora in these colors yet.")
  const all = { ...one, ...withThemeForAll(one, theme) }
  expect(notWornNote(all, theme)).toBe('')
  expect(projectLayout(all, 'brb', 'landscape').design).toEqual(theme)
  expect(projectLayout(all, 'brb', 'portrait').design).toBeUndefined()
})

test('an Extra Life theme brings each scene’s own campaign, and names the scenes that have none', () => {
  const theme = streamDesignForCollection('extra-life')!
  const charityGoal = { kind: 'participant', reference: '512345', currency: 'USD' }
  const plain = normalizeOverlayStudioConfig({})
  const one = { ...plain, ...withLayoutFields(plain, 'live', 'landscape', { charityGoal }) }
  const all = { ...one, ...withThemeForAll(one, theme) }
  expect(projectLayout(all, 'live', 'landscape')).toMatchObject({
    design: theme,
    charityEnabled: true,
    charityGoal: { reference: '512345', display: { layout: 'hospital' } },
  })
  expect(projectLayout(all, 'brb', 'landscape').design).toBeUndefined()
  expect(notWornNote(all, theme)).toContain('Starting Soon, Be Right Back and Ending have no Extra Life campaign')
})
