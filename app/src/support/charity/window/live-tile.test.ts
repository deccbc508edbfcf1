import { expect, test } from 'vitest'
import type { ToolDesk } from '../../../evening/stream-tools/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { withProject } from '../../../stream/overlay-projects/project-list.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import type { CharityProgress } from '../charity-progress.ts'
import { charityTile } from './live-tile.ts'

test('hides the fundraiser from viewers of both formats, and shows it to them again', async () => {
  let saved = normalizeOverlayStudioConfig({})
  const editing = new Editing({
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: async (config) => {
      saved = normalizeOverlayStudioConfig(config)
      return saved
    },
  })
  editing.creatorChanged('ann')
  await expect.poll(() => editing.ready).toBe(true)
  editing.changeAll((config) => withProject(config, addWidgetToOverlayFormats(editing.project, 'charity')))
  const seen = () => canvasFormats.map((format) => editing.project.formatLayouts[format].charityEnabled)
  expect(seen()).toEqual([true, true])

  const desk = { act: (deed: (creator: string) => unknown) => deed('ann'), allow() {} }
  const tile = charityTile({ editing, bridge: { charityTotal: async () => ({}) as never }, openPage() {} })
  const { actions = [] } = tile.create(desk as unknown as ToolDesk<CharityProgress | null>)
  const press = (label: string) => actions.find(({ textContent }) => textContent === label)!.click()
  press('Hide')
  expect(seen()).toEqual([false, false])
  press('Show on stream')
  expect(seen()).toEqual([true, true])
})
