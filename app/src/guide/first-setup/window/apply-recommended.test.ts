/*
 * Runs applyRecommendedSetup with a real Editing and a real SetupRecord, while the bridge and the
 * saving are mocks. Each test prepares a loaded project for Ann, applies the setup, then looks at
 * the layout, the record or the calls.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createBlankOverlayProject } from '../../../stream/overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import { overlayWidgetIds } from '../../../stream/overlay-projects/widget-placement.ts'
import { SetupRecord } from '../setup-record.ts'
import { applyRecommendedSetup } from './apply-recommended.ts'

const ann: BridgeStatus = { ...quietStatus(), paired: true, creatorId: 'ann' }

// The records here use the default store, localStorage, so deeds would otherwise carry over
// between tests.
beforeEach(() => localStorage.clear())

async function prepared(snapshot = ann, fields: object = { goalEnabled: true, chatEnabled: false }) {
  // Saving answers with the normalized edit, like a store that accepts everything.
  const save = vi.fn(async (edit: object) => normalizeOverlayStudioConfig(edit))
  const saved = normalizeOverlayStudioConfig(fields)
  const editing = new Editing({ overlayStudioConfig: async () => saved, saveOverlayStudio: save })
  editing.creatorChanged('ann')
  // The config arrives through a promise, so applying has to wait until the project is ready.
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const record = new SetupRecord()
  record.follow(ann)
  // Both calls answer with the same snapshot, so its fields decide which voice counts as chosen.
  const bridge = { setMode: vi.fn(async () => snapshot), setDesktopVoice: vi.fn(async () => snapshot) }
  const apply = () => applyRecommendedSetup({ record, status: { applyStatusSnapshot() {} }, bridge, editing })
  return { save, record, bridge, apply, editing }
}

test('sets up what most streams begin with, and keeps a voice that was chosen', async () => {
  const { bridge, record, apply, editing } = await prepared()
  await apply()
  expect(bridge.setDesktopVoice).toHaveBeenCalledWith('natural:af_heart')
  // The prepared project has both switches the other way round, so each value proves a change.
  expect(editing.layout).toMatchObject({ chatEnabled: true, goalEnabled: false })
  expect(record.done('defaultsApplied')).toBe(true)
  // This second record shares localStorage with the first, so `defaultsApplied` is already set;
  // only the voice call is checked.
  const chosen = await prepared({ ...ann, desktopVoiceName: 'natural:bella' })
  await chosen.apply()
  expect(chosen.bridge.setDesktopVoice).not.toHaveBeenCalled()
})

test('viewers see what was set up, also on a project that began as a blank canvas', async () => {
  const blank = { scenes: [createBlankOverlayProject('live', 'Live', 'landscape')] }
  const { apply, editing } = await prepared(ann, blank)
  // Checked beforehand, so that chat showing up later can only come from applying.
  expect(showsWidget(editing.layout, 'chat')).toBe(false)
  await apply()
  const seen = overlayWidgetIds.filter((id) => showsWidget(editing.layout, id))
  // Other widgets may show as well; the goal is ruled out separately.
  expect(seen).toEqual(expect.arrayContaining(['chat', 'events', 'alert']))
  expect(seen).not.toContain('goal')
})

test('changes nothing of a creator who takes over in between', async () => {
  const { bridge, record, apply, save } = await prepared()
  // Ben takes over while the voice call is awaited. The answer still names Ann, so only the record
  // tells of the change, and neither the project nor the deed may be written.
  bridge.setDesktopVoice.mockImplementation(async () => {
    record.follow({ ...ann, creatorId: 'ben' })
    return ann
  })
  await apply()
  expect([save.mock.calls.length, record.done('defaultsApplied')]).toEqual([0, false])
})

test('a project that couldn’t be saved leaves the setup unapplied', async () => {
  const { record, apply, save } = await prepared()
  // Set after the preparation, so loading succeeds and only the save fails. The error reaches the
  // caller, and the deed stays unset.
  save.mockRejectedValue(new Error('The disk is full.'))
  await expect(apply()).rejects.toThrow('The disk is full.')
  expect(record.done('defaultsApplied')).toBe(false)
})
