/*
 * Drives the clip review controller against real files in a temporary folder and a host held in
 * memory. `beforeEach` gives it an open and an ended report, both with a marker `m1`, and resets
 * who is signed in and which file gets chosen. The hooks `onChoose` and `onSettle` let a test
 * change that state in the middle of a request, which is how a change of creator and the end of a
 * report are played through.
 */
import { mkdir, mkdtemp, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { fakeRecap } from '../fake-recap.ts'
import type { RecapMoment, StoredRecaps, StreamRecap } from '../stream-recap.ts'
import { clipReviewController, inspectClipFile } from './clip-review.ts'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-clips-'))
  await writeFile(join(folder, 'win.MP4'), 'video')
  await writeFile(join(folder, 'empty.mp4'), '')
  await writeFile(join(folder, 'notes.txt'), 'text')
  // The name claims a video, but the link leads to a text file, so the extension has to be judged
  // after following it.
  await symlink(join(folder, 'notes.txt'), join(folder, 'disguised.mp4'))
  await mkdir(join(folder, 'folder.mkv'))
})
afterAll(() => rm(folder, { recursive: true }))

const moment = (referenceId: string, fields: Partial<RecapMoment> = {}): RecapMoment => ({
  type: 'marker',
  occurredAt: '2026-10-08T20:05:00.000Z',
  referenceId,
  ...fields,
})

let state: StoredRecaps
let creatorId: string
let chosen: string
let onChoose: () => void
let onSettle: () => void
const opened: string[] = []

beforeEach(() => {
  const moments = [moment('m1'), moment('s1', { type: 'supporter' })]
  state = { active: fakeRecap({ id: 'open', moments }), history: [fakeRecap({ moments })] }
  creatorId = 'ada'
  chosen = 'win.MP4'
  onChoose = () => {}
  onSettle = () => {}
  opened.length = 0
})

const review = clipReviewController({
  scope() {
    const id = creatorId
    // The id is held from the moment of asking, so switching `creatorId` later makes `current`
    // answer false.
    return { creatorId: id, current: () => creatorId === id }
  },
  // Hands out the object itself, so a request that loaded earlier still sees what `keep` changes.
  load: async () => state,
  settled: async () => onSettle(),
  async keep(recapId: string, change: (recap: StreamRecap) => StreamRecap) {
    if (state.active?.id === recapId) state.active = change(state.active)
    else state.history = state.history.map((known) => (known.id === recapId ? change(known) : known))
  },
  async choose() {
    onChoose()
    return chosen && join(folder, chosen)
  },
  inspect: inspectClipFile,
  open: async (path) => opened.push(path),
  reveal: (path) => void opened.push(`folder of ${path}`),
})
const ask = (action: string, fields: object = {}) =>
  review({ recapId: 'evening', referenceId: 'm1', action, ...fields })
/**
 * Reads `m1` of the ended report, the one `ask` aims at unless told otherwise.
 */
const fileOf = () => state.history[0]!.moments[0]!.clipFile

test('a video is tied to a moment, opened, shown and let go', async () => {
  expect(await ask('attach')).toEqual({
    detail: 'File attached. Open it to check playback. Nothing was uploaded.',
    fileName: 'win.MP4',
  })
  expect(fileOf()).toMatchObject({ name: 'win.MP4', size: 5 })
  // The open report has an `m1` too, which must stay untouched.
  expect(state.active!.moments[0]!.clipFile).toBeUndefined()
  await ask('open')
  await ask('reveal')
  expect(opened).toEqual([fileOf()!.path, `folder of ${fileOf()!.path}`])

  // An empty choice plays the part of a cancelled dialog.
  chosen = ''
  expect(await ask('attach')).toEqual({ detail: 'No file selected. The existing attachment is unchanged.' })
  expect(fileOf()).toBeDefined()
  expect(await ask('remove')).toEqual({ detail: 'Attachment removed. The video file was not deleted.', fileName: '' })
  expect(fileOf()).toBeUndefined()
  await stat(join(folder, 'win.MP4'))
  await expect(ask('open')).rejects.toThrow('Choose a saved video file first.')
})

// `gone.mp4` is never created, so resolving its path already fails.
test.each(['empty.mp4', 'notes.txt', 'disguised.mp4', 'folder.mkv', 'gone.mp4'])('%s is no video', async (name) => {
  chosen = name
  await expect(ask('attach')).rejects.toThrow('Could not read that video file.')
  expect(fileOf()).toBeUndefined()
})

test('a file that was changed or moved since is not opened', async () => {
  const path = join(folder, 'later.webm')
  await writeFile(path, 'video')
  chosen = 'later.webm'
  await ask('attach')
  // Moves the modification time to one second after the epoch. Path and size still match, so the
  // time alone must give the change away.
  await utimes(path, 1, 1)
  await expect(ask('open')).rejects.toThrow('This file has changed since it was attached.')
  await rm(path)
  await expect(ask('reveal')).rejects.toThrow('The attached file is missing or unreadable.')
  expect(opened).toEqual([])
})

test('only the moments of the creator in force can be reached', async () => {
  await expect(ask('delete')).rejects.toThrow('Choose a clip review action.')
  // Plain objects inherit a `constructor`, so a lookup without the own-key test would find a
  // function to call.
  await expect(ask('constructor')).rejects.toThrow('Choose a clip review action.')
  // `s1` exists but is a supporter moment, and only markers and clips take files.
  await expect(ask('attach', { referenceId: 's1' })).rejects.toThrow('This moment is no longer available.')
  onChoose = () => {
    creatorId = 'ben'
  }
  await expect(ask('attach')).rejects.toThrow('The creator changed.')
  // The creator is still `ben` here, so the scope is in force, but the report belongs to `ada`.
  await expect(ask('attach', { recapId: 'open' })).rejects.toThrow(
    'This recap is no longer available for this creator.',
  )
  expect(fileOf()).toBeUndefined()
})

test('a report has room for a hundred videos, and each can be replaced', async () => {
  await ask('attach')
  const clipFile = fileOf()!
  // All hundred files sit on other moments, so `m1` would bring the 101st, while `full3` is
  // already counted and may be replaced.
  const full = Array.from({ length: 100 }, (_, index) => moment(`full${index}`, { type: 'clip', clipFile }))
  state.history = [fakeRecap({ moments: [moment('m1'), ...full] })]
  await expect(ask('attach')).rejects.toThrow('This recap already has 100 attached files.')
  expect(await ask('attach', { referenceId: 'full3' })).toMatchObject({ fileName: 'win.MP4' })
})

test('a video that is chosen while the report ends lands in the ended report', async () => {
  // Moves the report from open to ended under the same id while the request waits, so the next
  // check has to find it in the history.
  onSettle = () => {
    state.history = [{ ...state.active!, endedAt: '2026-10-08T23:00:00.000Z' }, ...state.history]
    delete state.active
  }
  await ask('attach', { recapId: 'open' })
  expect(state.history[0]).toMatchObject({
    endedAt: expect.any(String),
    moments: [{ clipFile: { name: 'win.MP4' } }, {}],
  })
})
