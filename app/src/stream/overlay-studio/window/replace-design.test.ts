/*
 * Runs createReplaceDesign on an Editing with fake projects, while the creator's answer and the
 * restore point are set by each case. Every case compares the result, whether chat is still shown,
 * the number of restore requests and the last words said.
 */
import { expect, test, vi } from 'vitest'
import type { OverlayRestorePoint } from '../../overlay-projects/bridge.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeProjects } from '../../overlay-projects/fake-projects.ts'
import { clearOverlayProjectCanvas } from '../../overlay-projects/overlay-starters.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { createReplaceDesign } from './replace-design.ts'

const point = { createdAt: '2027-01-01T20:00:00.000Z' } as OverlayRestorePoint

test.each([
  ['once the way back is kept', true, point, false, ''],
  ['not without a way back', true, undefined, true, 'Recovery was not confirmed. The canvas was not cleared.'],
  ['not when the creator says no', false, point, true, ''],
])('a design gives way to another one %s', async (_, agrees, kept, showsChat, said) => {
  const editing = new Editing(createFakeProjects())
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  // Checks the order: chat must still be there when the way back is requested. A failure in here
  // is caught by replaceDesign, so it surfaces below as a replacement that didn't happen.
  const overlayRestorePoint = vi.fn(async () => {
    expect(showsWidget(editing.layout, 'chat')).toBe(true)
    return kept
  })
  const frame = { confirmInApp: async () => agrees }
  const replaceDesign = createReplaceDesign({ frame } as never, editing, { overlayRestorePoint })
  const say = vi.fn()
  const replaced = await replaceDesign({
    question: 'Clear it?',
    change: (project) => clearOverlayProjectCanvas(project, 'landscape'),
    refused: 'The canvas was not cleared.',
    done: () => '',
    say,
  })
  // Clearing the canvas takes chat off, so the answer and chat's presence must be opposites.
  expect([replaced, showsWidget(editing.layout, 'chat')]).toEqual([!showsChat, showsChat])
  expect(overlayRestorePoint).toHaveBeenCalledTimes(agrees ? 1 : 0)
  // A refusal by the creator says nothing at all, which counts as '' here.
  expect(say.mock.lastCall?.[0] ?? '').toBe(said)
})
