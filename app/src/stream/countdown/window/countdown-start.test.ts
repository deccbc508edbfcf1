import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeProjects } from '../../overlay-projects/fake-projects.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import { startCountdown } from '../start-countdown.ts'
import { countdownStudioWidget } from './index.ts'

const settled = () => wait(0)

test('a countdown shows on the open format once it is started, also where it was invisible', async () => {
  const projects = createFakeProjects()
  const editing = new Editing(projects)
  editing.creatorChanged('ann')
  await settled()
  editing.change(() => ({ widgets: [{ ...defaultOverlayWidgetPlacement('countdown', 'landscape'), opacity: 0 }] }))
  const startOverlayCountdown = async () => {
    projects.saved = normalizeOverlayStudioConfig({
      ...projects.saved,
      ...startCountdown(projects.saved, 5, { now: Date.now(), startedAt: Date.now() }),
    })
    return { offBroadcast: false }
  }
  const bridge = { startOverlayCountdown, countdownSceneStatus: async () => '' }
  const inspector = countdownStudioWidget(bridge as never, () => false).inspector!(editing)
  inspector.update()
  inspector.root.querySelector<HTMLButtonElement>('#startOverlayCountdown')!.click()
  await vi.waitFor(() => expect(inspector.root.textContent).toContain('Countdown started'))
  const { landscape, portrait } = projects.saved.scenes[0]!.formatLayouts
  expect([landscape, portrait].map((layout) => showsWidget(layout, 'countdown'))).toEqual([true, false])
})
