/*
 * Presses the inspector's start button against fake projects and a made-up bridge. The first press
 * must save the pending edit, start the countdown and make it visible in the open format; the
 * second must warn that the broadcast doesn't show it.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeProjects } from '../../overlay-projects/fake-projects.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import type { Sight } from '../../overlay-widgets/window/index.ts'
import { startCountdown } from '../start-countdown.ts'
import { countdownStudioWidget } from './index.ts'

/**
 * Lets work that is already under way finish before the test goes on.
 */
const settled = () => wait(0)

test('a countdown shows on the open format once it is started, also where it was invisible', async () => {
  const projects = createFakeProjects()
  const editing = new Editing(projects)
  editing.creatorChanged('ann')
  await settled()
  // Not saved yet: the press on the button has to save it before the countdown starts.
  editing.change(() => ({ widgets: [{ ...defaultOverlayWidgetPlacement('countdown', 'landscape'), opacity: 0 }] }))
  // Plays the app's part by writing the started countdown into the saved projects, from where the
  // inspector loads it afterwards.
  const startOverlayCountdown = async () => {
    projects.saved = normalizeOverlayStudioConfig({
      ...projects.saved,
      ...startCountdown(projects.saved, 5, { now: Date.now(), startedAt: Date.now() }),
    })
  }
  let sight: Sight = 'seen'
  // `onAir` only has to be defined for the inspector to ask `look`, which reads `sight` at each
  // call.
  const onStream = { onAir: {} as never, look: () => sight }
  const bridge = { startOverlayCountdown, countdownSceneStatus: async () => '' }
  const inspector = countdownStudioWidget(bridge as never, { isOff: () => false, onStream }).inspector!(editing)
  inspector.update()
  const start = inspector.root.querySelector<HTMLButtonElement>('#startOverlayCountdown')!
  start.click()
  await vi.waitFor(() => expect(inspector.root.textContent).toContain('✓ Countdown started'))
  const { landscape, portrait } = projects.saved.scenes[0]!.formatLayouts
  expect([landscape, portrait].map((layout) => showsWidget(layout, 'countdown'))).toEqual([true, false])
  // Anything but "seen" counts as hidden from viewers.
  sight = 'next stream'
  start.click()
  await vi.waitFor(() => expect(inspector.root.textContent).toContain('viewers of your broadcast don’t see it'))
})
