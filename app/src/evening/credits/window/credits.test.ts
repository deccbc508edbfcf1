/*
 * Drives the credits inspector through its own buttons and fields, on an Editing over fake
 * projects, and checks what has been saved by the time a roll is asked for. The stub for
 * creditsControl stands in for the overlay, and onStream plays the stream's answer about what
 * viewers see. The steps build on one another: the feature is switched on, Play is pressed twice,
 * then the length is edited on the project that Play has already changed.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { creditsStudioWidget } from './index.ts'

const settled = () => wait(0)

test('Play gives credits their place in the open format before they roll, and changes no other', async () => {
  let off = true
  const projects = createFakeProjects()
  const editing = new Editing(projects)
  editing.creatorChanged('ann')
  await settled()
  const shown = ({ scenes }: OverlayStudioConfig) =>
    canvasFormats.filter((format) => showsWidget(scenes[0]!.formatLayouts[format], 'credits'))
  const rolls: { format: string; shown: string[] }[] = []
  // Notes what is saved at the moment of the call, so the expectation fails if a roll is asked for
  // before the save.
  const creditsControl = async ({ format }: { format: string }) => {
    rolls.push({ format, shown: shown(projects.saved) })
    return true as const
  }
  let seen = true
  const onStream = {
    look: () => (seen ? ('seen' as const) : ('no place' as const)),
    unseen: () => '',
    unseenProject: () => 'Your stream shows “Live”.',
  }
  const options = { overlayOrigin: 'http://127.0.0.1:1', isOff: () => off, onStream }
  const inspector = creditsStudioWidget({ creditsControl }, options).inspector!(editing)
  const play = inspector.root.querySelector<HTMLButtonElement>('#playCredits')!
  inspector.update()
  expect([play.disabled, play.title, shown(projects.saved)]).toEqual([true, 'Enable Ending Credits first.', []])
  off = false
  inspector.update()
  play.click()
  await vi.waitFor(() => expect(rolls).toEqual([{ format: 'landscape', shown: ['landscape'] }]))
  const said = () => inspector.root.querySelector('.statusLine')?.textContent
  await vi.waitFor(() => expect(said()).toContain('If no supporter activity is recorded'))
  seen = false
  play.click()
  await vi.waitFor(() => expect(said()).toContain('which viewers don’t see now. Your stream shows “Live”.'))

  // The next stream doesn't begin with them, unless the creator switches them on for good.
  const kept = () => canvasFormats.map((format) => projects.saved.scenes[0]!.formatLayouts[format].credits)
  // Only the open landscape format was enabled, and it carries the mark that Play did it.
  expect(kept()).toEqual([
    expect.objectContaining({ enabled: true, onlyByPlay: true }),
    expect.not.objectContaining({ enabled: true }),
  ])
  inspector.update()
  const seconds = inspector.root.querySelector<HTMLInputElement>('#creditsSeconds')!
  // Editing the length alone must keep onlyByPlay; only an edit of the switch itself drops it.
  seconds.value = '30'
  seconds.dispatchEvent(new Event('input', { bubbles: true }))
  await editing.save()
  expect(kept()[0]).toMatchObject({ seconds: 30, onlyByPlay: true })
})
