import { expect, test, vi } from 'vitest'
import { Editing } from '../../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { countdownStudioWidget } from './index.ts'

const settled = () => new Promise((done) => setTimeout(done))

test.each<[string, OverlayStudioWidgetId[], boolean]>([
  ['viewers of both formats see a countdown that is started', [], true],
  ['one that was taken off a format stays off it', ['countdown'], false],
])('%s', async (_, hiddenWidgetIds, seen) => {
  const config = normalizeOverlayStudioConfig({})
  let saved = normalizeOverlayStudioConfig({
    ...config,
    ...withLayoutFields(config, 'live', 'portrait', { hiddenWidgetIds }),
  })
  const editing = new Editing({
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: async (edit) => {
      saved = normalizeOverlayStudioConfig(edit)
      return saved
    },
  })
  editing.creatorChanged('ann')
  await settled()
  let shown: boolean | undefined
  const startOverlayCountdown = async () => {
    shown = saved.scenes[0]!.formatLayouts.portrait.countdownEnabled
    return saved
  }
  const bridge = { startOverlayCountdown, countdownSceneStatus: async () => '' }
  const inspector = countdownStudioWidget(bridge as never).inspector!(editing)
  inspector.update()
  inspector.root.querySelector<HTMLButtonElement>('#startOverlayCountdown')!.click()
  await vi.waitFor(() => expect(shown).toBe(seen))
})
