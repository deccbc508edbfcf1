/*
 * Runs the Live tile against a real `Editing` whose storage is a variable in memory, so that a
 * press changes projects by the usual path. The desk and the bridge are cut down to what the tile
 * calls. The tests check that showing and hiding reach both formats, and that the tile leads back
 * to the project with the fundraiser.
 */
import { expect, test } from 'vitest'
import type { ToolDesk } from '../../../evening/stream-tools/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { withProject } from '../../../stream/overlay-projects/project-list.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import type { CharityProgress } from '../charity-progress.ts'
import { charityTile } from './live-tile.ts'

async function openTile() {
  let saved = normalizeOverlayStudioConfig({})
  const editing = new Editing({
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: async (config) => {
      saved = normalizeOverlayStudioConfig(config)
      return saved
    },
  })
  editing.creatorChanged('ann')
  // The saved config arrives asynchronously, so the widget is added only once `editing` is ready.
  await expect.poll(() => editing.ready).toBe(true)
  editing.changeAll((config) => withProject(config, addWidgetToOverlayFormats(editing.project, 'charity')))
  // `act` runs the deed at once and drops its promise. The tile's deeds contain no `await`, so
  // their changes are done when `press` returns and can be checked right away.
  const desk = { act: (deed: (creator: string) => unknown) => deed('ann'), allow() {} }
  const tile = charityTile({ editing, bridge: { charityTotal: async () => ({}) as never }, openPage() {} })
  const { value, actions = [], draw } = tile.create(desk as unknown as ToolDesk<CharityProgress | null>)
  // Finds a button by its label even if it is hidden. A label that does not exist makes the click
  // throw, which fails the test.
  const press = (label: string) => actions.find(({ textContent }) => textContent === label)!.click()
  return { editing, press, value, actions, draw }
}

test('hides the fundraiser from viewers of both formats, and shows it to them again', async () => {
  const { editing, press } = await openTile()
  const seen = () => canvasFormats.map((format) => editing.project.formatLayouts[format].charityEnabled)
  expect(seen()).toEqual([true, true])
  press('Hide')
  expect(seen()).toEqual([false, false])
  press('Show on stream')
  expect(seen()).toEqual([true, true])
})

// The second row presses Hide before another project is opened, so the tile has to find a
// fundraiser that is entered but not shown.
test.each([
  ['shown', []],
  ['hidden', ['Hide']],
])('leads back to the project of the fundraiser that is %s when another one is open', async (_, pressed) => {
  const { editing, press, value, actions, draw } = await openTile()
  const shown = () => {
    draw()
    return [value?.textContent, ...actions.filter(({ hidden }) => !hidden).map(({ textContent }) => textContent)]
  }
  editing.change(() => ({ charityGoal: { kind: 'participant', reference: '123', currency: 'USD' } }))
  for (const label of pressed) press(label)
  editing.open('brb')
  expect(shown()).toEqual(['In “Live”', 'Open project'])
  press('Open project')
  expect(editing.project.id).toBe('live')
  // Back in its project, the tile offers the opposite of the present state: Show on stream after
  // Hide, otherwise Hide.
  expect(shown()).toContain(pressed.length > 0 ? 'Show on stream' : 'Hide')
})
