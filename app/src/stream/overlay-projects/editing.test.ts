/*
 * Runs `Editing` on a fake clock against a store in memory. `opened` hands over a window whose
 * projects are loaded, and `open` makes further windows on the same store and the same page
 * memory, as when the page is loaded anew. The tests then move the clock or let single requests
 * fail, and look at the words, the state and the steps in the window beside what the store holds.
 */
import { expect, test, vi } from 'vitest'
import type { PageStorage } from '../../base/core/page-storage.ts'
import { Editing } from './editing.ts'
import { cameraLayer } from './fake-layers.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { readProjects } from './placed-projects.ts'
import type { OverlayStudioFormatLayout } from './project-fields.ts'
import { withLayoutFields } from './project-layout.ts'

// Holds for the whole file: an autosave starts only when a test moves the clock far enough.
vi.useFakeTimers()
vi.spyOn(console, 'error').mockImplementation(() => {})
/**
 * Moves the clock by nothing, which still lets promises go on and runs timers that are due at
 * once.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

/** The projects of "ann" beside a main process that keeps one configuration for each creator. */
async function opened() {
  const saved: Record<string, OverlayStudioConfig> = {}
  const savedOf = (creator: string) => saved[creator] ?? readProjects({})
  const store = {
    overlayStudioConfig: vi.fn(async (creator: string) => savedOf(creator)),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>, creator: string) => {
      saved[creator] = normalizeOverlayStudioConfig({ ...savedOf(creator), ...edit })
      return saved[creator]
    }),
  }
  const kept = new Map<string, string>()
  const memory: PageStorage = {
    read: (key) => JSON.parse(kept.get(key) ?? 'null') ?? undefined,
    write: (key, value) => Boolean(kept.set(key, JSON.stringify(value))),
  }
  const open = () => new Editing(store, memory)
  const editing = open()
  editing.creatorChanged('ann')
  await settled()
  return { editing, open, store, savedOf }
}

const seenBy = ({ scenes }: OverlayStudioConfig) => scenes[0]?.formatLayouts.landscape.creatorLabel

test('saves a run of changes once, 900 ms after the last', async () => {
  // Fixes the minute that the saved words name. The test moves the clock by 2.5 seconds in all, so
  // it is still 17:42 when the time is compared.
  vi.setSystemTime(new Date(2030, 0, 1, 17, 42))
  const { editing, store, savedOf } = await opened()
  expect(editing.words).toBe('✓ Project loaded. Changes save automatically.')
  // Changes at 0, 800 and 1600 ms each put the save off by another 900. It is due at 2500, so at
  // 2400 nothing has been sent.
  for (const name of ['a', 'ab', 'abc']) {
    editing.change(() => ({ creatorLabel: name }))
    await vi.advanceTimersByTimeAsync(800)
  }
  expect([editing.words, store.saveOverlayStudio.mock.calls.length]).toEqual([
    'Unsaved changes · saving automatically…',
    0,
  ])
  const shown = editing.config
  await vi.advanceTimersByTimeAsync(100)
  // The same object, not just an equal one: a save that brings nothing new must not look like a
  // change to whoever compares by identity.
  expect(editing.config).toBe(shown)
  // As this computer's clock writes it, like every other time in the window.
  const time = new Date().toLocaleTimeString([], { timeStyle: 'short' })
  expect(editing.words).toBe(`✓ Saved locally at ${time}. The browser source is updated.`)
  expect(store.saveOverlayStudio).toHaveBeenCalledTimes(1)
  expect(seenBy(savedOf('ann'))).toBe('abc')
})

test('undoes a drag as one step', async () => {
  const { editing } = await opened()
  const before = editing.config
  // The identity of this object is what joins the three changes; an equal but separate object for
  // each would make three steps.
  const drag = {}
  for (const goalCurrent of [1, 2, 3]) editing.change(() => ({ goalCurrent }), 'Moved', drag)
  editing.undo()
  expect([editing.config, editing.canUndo]).toEqual([before, false])
  editing.redo()
  expect(editing.layout.goalCurrent).toBe(3)
})

test('a widget that is taken off the stream is gone at once', async () => {
  const { editing, savedOf } = await opened()
  editing.change(() => ({ chatEnabled: false }))
  // No 900 ms pass here. Taking a widget off the stream sets the pause to 0, so the save is
  // already due.
  await settled()
  expect(savedOf('ann').scenes[0]!.formatLayouts.landscape.chatEnabled).toBe(false)
})

test('a draft that could not be saved before its creator left waits for them, and is never saved without them', async () => {
  const { editing: before, open, store, savedOf } = await opened()
  before.change(() => ({ creatorLabel: "Ann's" }))
  // Stops the pending autosave and writes the draft to the memory under Ann's id, where a window
  // opened later finds it.
  before.creatorChanged('ben')
  // Refused because Ben's projects are still loading; the edit must land neither in his draft nor
  // in hers.
  expect(before.change(() => ({ creatorLabel: 'Early' }))).toBe(false)
  expect(before.words).toBe('The connected account changed. Loading its projects; try again in a moment.')
  // The page is loaded anew for each of them.
  const bens = open()
  bens.creatorChanged('ben')
  await settled()
  expect([bens.ready, bens.layout.creatorLabel]).toEqual([true, ''])
  savedOf('ann').accentColor = '#00b4d8'
  // This page is still there when she comes back, and goes before it could save anything.
  bens.creatorChanged('ann')
  const editing = open()
  editing.creatorChanged('ann')
  // Far more than the autosave pause, to show that a restored draft waits for an explicit save.
  await vi.advanceTimersByTimeAsync(5000)
  expect(editing.words).toBe('Your unsaved project draft was restored. Save your settings to apply it.')
  expect([editing.layout.creatorLabel, store.saveOverlayStudio.mock.calls.length]).toEqual(["Ann's", 0])
  expect(await editing.save()).toBe(true)
  expect(seenBy(savedOf('ann'))).toBe("Ann's")
  // The complete save has cleared the draft in the memory, so another window finds nothing to
  // restore.
  const later = open()
  later.creatorChanged('ann')
  await settled()
  expect(later.state.restoredDraft).toBe(false)
  expect(seenBy(savedOf('ben'))).toBe('')
})

test('a refused save keeps the draft open, and can be tried again', async () => {
  const { editing, store } = await opened()
  // Refuses one save alone; the retry at the end reaches the working store again.
  store.saveOverlayStudio.mockRejectedValueOnce(new Error('ENOSPC'))
  editing.change(() => ({ creatorLabel: 'Kept' }))
  await vi.advanceTimersByTimeAsync(900)
  expect(editing.words).toMatch(/^Your project save did not complete\. Your draft is still open here\./)
  expect([editing.layout.creatorLabel, editing.state.failed]).toEqual(['Kept', true])
  // The entries are evaluated from left to right, so `failed` is read after the retry has
  // finished.
  expect([await editing.save(), editing.state.failed]).toEqual([true, false])
})

test('a change that has to be saved at once is taken back when it is refused, and other changes stay', async () => {
  const { editing, store } = await opened()
  editing.change(() => ({ creatorLabel: 'Mine' }))
  store.saveOverlayStudio.mockRejectedValueOnce(new Error('No.'))
  await expect(editing.saveChange(() => ({ accentColor: '#00b4d8' }))).rejects.toThrow('No.')
  expect([editing.config.accentColor, editing.layout.creatorLabel]).toEqual(['#a855f7', 'Mine'])
  // The label was unsaved before the refused change and still is, so both flags stay set. Had
  // nothing been unsaved before, both would be false again.
  expect(editing.state).toMatchObject({ dirty: true, failed: true })
  // One step leads back to the start, so the change that was taken back has left none of its own.
  editing.undo()
  expect([editing.layout.creatorLabel, editing.canUndo]).toEqual(['', false])
})

test('undo leaves a running countdown alone', async () => {
  const { editing } = await opened()
  editing.change(() => ({ creatorLabel: 'Before' }))
  const run = { countdownStartedAt: '2030-01-01T00:00:00Z', countdownEndsAt: '2030-01-01T00:05:00Z' }
  editing.change(() => run)
  editing.change(() => ({ creatorLabel: 'After' }))
  // Goes back through all three changes, also the one that set the countdown; the label returns to
  // its beginning, but the run stays.
  while (editing.canUndo) editing.undo()
  expect(editing.layout).toMatchObject({ creatorLabel: '', ...run })
})

test('undo takes back what was done here, and isn’t offered for what another room has changed since', async () => {
  const { editing, savedOf } = await opened()
  const elsewhere = async (fields: Partial<OverlayStudioFormatLayout>) => {
    // Alters the stored configuration directly and then loads, so the window learns of it as of a
    // change made in another room.
    Object.assign(savedOf('ann'), withLayoutFields(savedOf('ann'), 'live', 'landscape', fields))
    await editing.load()
  }
  const off = { ...cameraLayer, deviceId: null }
  const chosen = (deviceId: string) => ({ captureLayers: [{ ...cameraLayer, deviceId }] })
  editing.change(() => ({ ...chosen('first'), creatorLabel: 'Robin ' }))
  editing.change(() => chosen('second'))
  // Saved first, so that the store holds the second camera before the other room replaces it.
  await editing.save()
  await elsewhere({ captureLayers: [off] })
  // The second step held nothing but the camera, which the other room has changed since, so it is
  // passed over. This one undo reaches the first step: it takes back the label, leaves the camera
  // off, and no step remains.
  editing.undo()
  expect([editing.layout.creatorLabel, editing.layout.captureLayers, editing.canUndo]).toEqual(['', [off], false])
})

test('nothing changes after a reviewed design was not confirmed, until the saved projects are loaded', async () => {
  const { editing, savedOf } = await opened()
  const lost = () => Promise.reject(new Error('Lost.'))
  // The request of its own fails, so the design is taken back, and further changes and saves are
  // refused.
  expect(await editing.saveReviewed(() => ({ creatorImageAssetId: 'reviewed' }), lost)).toBe(false)
  expect(editing.config.creatorImageAssetId).toBe('')
  expect(editing.change(() => ({ creatorLabel: 'Later' }))).toBe(false)
  expect([await editing.save(), editing.state.localReviewUnconfirmed]).toEqual([false, true])
  // Loading lifts the block and takes the saved projects as they are, with nothing of the
  // unconfirmed design on top.
  expect(await editing.load()).toBe(true)
  expect([editing.config.scenes, editing.state.dirty]).toEqual([savedOf('ann').scenes, false])
})

test('whoever streams upright does so between games, too, and finds a project that they have arranged as they left it', async () => {
  const { editing } = await opened()
  editing.open('ending')
  editing.change(() => ({ creatorLabel: 'Good night' }))
  editing.open('live')
  editing.change(() => ({ creatorLabel: 'Robin' }))
  // Turns the open project and the two that nobody has edited. "ending" was given a label and
  // isn't open, so it keeps its format.
  editing.streamIn('portrait')
  const formats = () => editing.config.scenes.map(({ id, canvasFormat }) => [id, canvasFormat])
  const turned = [
    ['live', 'portrait'],
    ['starting', 'portrait'],
    ['brb', 'portrait'],
    ['ending', 'landscape'],
  ]
  expect(formats()).toEqual(turned)
  await editing.save()
  await editing.load()
  // The mixture of formats has to survive the way through the store and back.
  expect([editing.config.canvasFormat, formats()]).toEqual(['portrait', turned])
})
