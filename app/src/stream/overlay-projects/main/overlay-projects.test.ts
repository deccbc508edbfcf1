/*
 * Checks how overlay projects are saved, read and drawn, on a fake studio that is made anew for
 * each test. Edits arrive as a window's save, directly or through `Editing`, or as
 * `projects.update` for a feature of the process. Results are read back from the configuration,
 * from the text of the stored file, or from the state that overlay pages fetch. Several tests slip
 * one change between the reading and the saving of another, to show which fields must survive.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { overlayProjectsBridge } from '../bridge.ts'
import { Editing } from '../editing.ts'
import { withLayoutFields } from '../project-layout.ts'
import { createFakeStudio, type FakeStudio } from './fake-studio.ts'

let fake: FakeStudio
beforeEach(async () => {
  fake = await createFakeStudio()
})

/**
 * `project` goes into the address as it is, so a test can append further parameters, as in
 * `custom-1&live=score`. An empty one stands for the open project.
 */
const stateOf = async (project: string) =>
  JSON.parse(String((await fake.fetch(`/studio-state?project=${project}`)).body))

test('a save changes its fields and keeps the others, also unknown ones', async () => {
  const { save, config } = fake
  // The colour comes back in lower case, while `ofTomorrow`, which no code here knows, must pass
  // through normalizing untouched.
  await save({ accentColor: '#00B4D8', chatEnabled: false, ofTomorrow: 1 })
  // Both saves start from the same state. Each carries one field and is laid over what is saved at
  // its turn, so neither undoes the other.
  await Promise.all([save({ theme: 'neon' }), save({ winnerCardClaimLine: false })])
  expect(await config()).toMatchObject({
    accentColor: '#00b4d8',
    chatEnabled: false,
    ofTomorrow: 1,
    theme: 'neon',
    winnerCardClaimLine: false,
    scenes: [{ id: 'live' }, { id: 'starting' }, { id: 'brb' }, { id: 'ending' }],
  })
  // 'ben' isn't the creator in force, so `scopeOf` throws before the store is asked, and the theme
  // stays 'neon'.
  await expect(save({ theme: 'glass' }, 'ben')).rejects.toThrow('Open the project again before saving.')
  expect((await config()).theme).toBe('neon')
})

test('the top of the file is the open project: what that one lacks does not stay there from the one before', async () => {
  const { config, core, folder, projects } = fake
  const charityGoal = { kind: 'manual', reference: '', currency: 'EUR' }
  // Only 'live' gets the goal. As it is the open project, the goal also appears at the top of the
  // file.
  await projects.update(core.account.scope(), (saved) => withLayoutFields(saved, 'live', 'landscape', { charityGoal }))
  const editing = new Editing({ overlayStudioConfig: config, saveOverlayStudio: fake.save })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const top = () => JSON.parse(core.files.texts.get(folder().config)!)
  expect(top()).toMatchObject({ activeScene: 'live', charityGoal })
  // 'brb' has no goal of its own. Merely spreading its fields over the old top would leave the one
  // from 'live' there, which is why `nextOf` lays out the top anew when `activeScene` changes.
  editing.open('brb')
  await editing.save()
  expect(top()).toMatchObject({ activeScene: 'brb', creatorLabel: 'Be right back' })
  expect(top()).not.toHaveProperty('charityGoal')
})

test('an edit of a state that is long gone is refused, and saved on top of what holds now', async () => {
  const { config, core, projects } = fake
  const editing = new Editing({ overlayStudioConfig: config, saveOverlayStudio: fake.save })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  await projects.update(core.account.scope(), (saved) =>
    withLayoutFields(saved, 'live', 'landscape', { goalCurrent: 5 }),
  )
  // The store remembers the last 20 states it has shown. Thirty reads push out the one that
  // `editing` started from, so its revision is unknown by the time it saves.
  for (let read = 0; read < 30; read += 1) await config()
  editing.change(() => ({ creatorLabel: 'Robin' }))
  // The first save is refused as outdated and answers false. The second lays the same edit over
  // the current state, which keeps the 5 that was counted in between.
  expect([await editing.save(), await editing.save()]).toEqual([false, true])
  expect((await config()).scenes[0]).toMatchObject({ creatorLabel: 'Robin', goalCurrent: 5 })
})

test('where the widgets of an older file stand is saved as soon as it is read, and whatever comes or goes moves none', async () => {
  const { config, core, folder, projects } = fake
  // This file says that the goal is on, but not where any widget stands, so reading it has to work
  // out the places.
  core.files.texts.set(folder().config, JSON.stringify({ scenes: [{ id: 'live', goalEnabled: true }] }))
  const { portrait } = (await config()).scenes[0]!.formatLayouts
  const saved = () => JSON.parse(core.files.texts.get(folder().config)!).scenes[0].formatLayouts.portrait.widgets
  // The handler starts `keepPlaces` without awaiting it, so the file gets the places a moment
  // after the window has its answer.
  await vi.waitFor(() => expect(saved()).toEqual(portrait.widgets))
  const others = portrait.widgets.filter(({ id }) => id !== 'goal')
  const change = (fields: object) =>
    projects.update(core.account.scope(), (now) => withLayoutFields(now, 'live', 'portrait', fields))
  // Takes the goal and its widget away; the others must not move up into the gap.
  await change({ goalEnabled: false, widgets: others })
  // A new design and one more widget at once: the countdown is added at the end, and the places of
  // the others stay as they were first saved.
  await change({ design: { collection: 'fire-ice' }, countdownEnabled: true })
  expect(saved()).toEqual([...others, expect.objectContaining({ id: 'countdown' })])
})

test('what a new creator finds is saved at once, so that no later release moves it', async () => {
  const { config, core, folder } = fake
  const { scenes } = await config()
  // Until the first write there is no text, and `{}` stands in for it, so the comparison fails and
  // is tried again.
  const saved = () => JSON.parse(core.files.texts.get(folder().config) ?? '{}').scenes
  await vi.waitFor(() => expect(saved()).toEqual(scenes))
})

test('a reviewed design is saved only when its review agrees', async () => {
  const { config, core, projects } = fake
  const receipt = { reviewId: '1', proposalId: '2' }
  // The review arguments follow the creator's id: first the internal review, then the receipt of a
  // local one. A test passes `undefined` to skip the first.
  const apply = (theme: string, ...review: [internal?: string, local?: typeof receipt]) =>
    core.ask(overlayProjectsBridge.saveOverlayStudio, { theme } as never, 'ann', ...review)
  // Nobody has provided a 'local' review yet, so a receipt for one can't be confirmed.
  await expect(apply('neon', undefined, receipt)).rejects.toThrow('This design review is over.')
  projects.reviews.provide('local', async (design, { theme }) => {
    expect(design).toMatchObject({ localReceipt: receipt, expectedCreatorId: 'ann' })
    if (theme !== 'glass') throw new Error('Not reviewed.')
  })
  await expect(apply('neon', undefined, receipt)).rejects.toThrow('Not reviewed.')
  // 'glass' would pass the local review, but naming two reviews in one save is refused whatever
  // the design.
  await expect(apply('glass', '1', receipt)).rejects.toThrow('Choose one design review.')
  // The theme from before shows that none of the three refused attempts was saved.
  const before = (await config()).theme
  expect([before, (await apply('glass', undefined, receipt)).theme]).toEqual(['qiv-purple', 'glass'])
})

test('what the window gets beside the configuration is never saved', async () => {
  const { save, config, core, folder } = fake
  // Everything the window received comes back as an edit, addresses included. The handler drops
  // those fields before saving and adds them again to its answer.
  const { overlayUrl, alertUrl, sceneSwitchToken } = await save({ ...(await config()), theme: 'neon' })
  expect([overlayUrl, alertUrl, sceneSwitchToken]).toEqual([
    `${core.overlayOrigin}/studio-overlay`,
    `${core.overlayOrigin}/overlay`,
    '',
  ])
  expect(core.files.texts.get(folder().config)).not.toContain('sceneSwitchToken')
})

test('a save that began before a countdown neither ends nor restarts it', async () => {
  const { save, config, core, projects } = fake
  // Read before the countdown starts, so these scenes know nothing of its end.
  const early = await config()
  const countdownEndsAt = '2026-12-31T20:10:00.000Z'
  await projects.update(core.account.scope(), (saved) =>
    withLayoutFields(saved, 'starting', 'landscape', { countdownEndsAt }),
  )
  // Sends the old scenes without a revision, so there is no shown state to tell edited fields from
  // outdated ones. The saved run has to be kept by `preserveCountdownRuns`.
  await save({ scenes: early.scenes, theme: 'neon' })
  // The second scene is 'starting'. Its end was set for landscape, yet both formats must hold it.
  const { formatLayouts } = (await config()).scenes[1]!
  expect([formatLayouts.landscape.countdownEndsAt, formatLayouts.portrait.countdownEndsAt]).toEqual([
    countdownEndsAt,
    countdownEndsAt,
  ])
})

test('an edit leaves alone what a feature has counted in the same project since', async () => {
  const { config, core, projects } = fake
  const editing = new Editing({
    overlayStudioConfig: config,
    saveOverlayStudio: (edit, creator) => fake.save(edit, creator),
  })
  // Plays a feature that counts on its own, past the window and without its revision.
  const count = (goalCurrent: number) =>
    projects.update(core.account.scope(), (saved) => withLayoutFields(saved, 'live', 'landscape', { goalCurrent }))
  const heard = vi.fn()
  projects.saved.add(({ scenes }) => heard(scenes[0]!.goalCurrent))
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  await count(5)
  expect(heard).toHaveBeenLastCalledWith(5)
  editing.change(() => ({ creatorLabel: 'Robin' }))
  expect(await editing.save()).toBe(true)
  expect(editing.layout).toMatchObject({ creatorLabel: 'Robin', goalCurrent: 5 })
  // 'Ada' is still unsaved when the count becomes 6. Loading must bring in the 6 and keep the
  // label on top of it.
  editing.change(() => ({ creatorLabel: 'Ada' }))
  await count(6)
  await editing.load()
  expect(editing.layout).toMatchObject({ creatorLabel: 'Ada', goalCurrent: 6 })
  await count(7)
  // Undo takes back the label, from 'Ada' to 'Robin', but not the count, which went from 5 to 7
  // without the creator's doing.
  editing.undo()
  await editing.save()
  expect(editing.layout).toMatchObject({ creatorLabel: 'Robin', goalCurrent: 7 })
  // Not awaited, so that the count, a save and another edit overlap. The first save answers false;
  // the next one carries 'Grace' and leaves the 8 alone.
  const counted = count(8)
  const saving = editing.save()
  await Promise.resolve()
  editing.change(() => ({ creatorLabel: 'Grace' }))
  await counted
  expect([await saving, await editing.save()]).toEqual([false, true])
  expect(editing.layout).toMatchObject({ creatorLabel: 'Grace', goalCurrent: 8 })
})

test('an address that was copied leads to its project under every later name', async () => {
  const { save, config, projects } = fake
  const lead = (path: string) => projects.projectBrowserRedirect(new URL(`http://127.0.0.1${path}`))
  // Puts the project first under its new name. A new one borrows the fields of the first scene,
  // with `browserSlug` cleared so that it doesn't take over that scene's address; a known one
  // keeps its own fields, as they are spread later.
  const named = async (id: string, name: string) => {
    const { scenes } = await config()
    const others = scenes.filter((scene) => scene.id !== id)
    await save({
      scenes: [
        { ...scenes[0]!, browserSlug: undefined, ...scenes.find((scene) => scene.id === id), id, name },
        ...others,
      ],
    })
  }
  await named('custom-1', 'Face Cam')
  await named('custom-1', 'Evening Show')
  await named('custom-2', 'Face Cam')
  // 'face-cam' was given to custom-1 under its first name and stays with it after the renaming.
  // The query comes along.
  expect(await lead('/browser/foreground/face-cam?format=portrait')).toBe(
    '/browser/foreground/custom-1?format=portrait',
  )
  // The second 'Face Cam' finds the plain slug taken and gets 'face-cam-2'.
  expect(await lead('/browser/credits/face-cam-2')).toBe('/browser/credits/custom-2')
  // An address that already names the project by its id needs no redirect.
  expect(await lead('/browser/foreground/custom-1')).toBeUndefined()
})

test('pages show the project they are for, and nothing once it was deleted', async () => {
  const { save, config, widgets } = fake
  const { scenes } = await config()
  await save({ scenes: [...scenes, { ...scenes[0]!, id: 'custom-1', name: 'Cooking' }], activeScene: 'brb' })
  widgets.provideLive('score', async ({ project, format, query }) => [project, format, query.get('x')])
  // The provider gets the project, the format, which is landscape when the address names none, and
  // the remaining query. 'other' has no provider and does no harm.
  expect((await stateOf('custom-1&live=score&live=other&x=3')).score).toEqual(['custom-1', 'landscape', '3'])
  expect((await stateOf('&live=score')).score[0]).toBe('brb')
  expect((await stateOf('custom-1')).config).toMatchObject({ name: 'Cooking', chatEnabled: true })
  expect((await stateOf('')).config.name).toBe('Be Right Back')
  // These scenes were read before custom-1 was added, so saving them deletes it. Its page then
  // gets an empty configuration instead of falling back to the open project.
  await save({ scenes })
  expect((await stateOf('custom-1')).config).toMatchObject({ chatEnabled: false, widgets: [], assets: [] })
})

test('a prepared broadcast is drawn from what it froze, and knows itself by its run', async () => {
  const { config, fetch, save } = fake
  const frozen = await config()
  await save({ accentColor: '#00b4d8' })
  // The run brings its own way to read. The page must show the accent from before the save above,
  // not '#00b4d8'.
  const run = { run: 'run-1', read: async () => frozen as never }
  const { broadcastRun, config: drawn } = JSON.parse(String((await fetch('/studio-state', run)).body))
  expect([broadcastRun, drawn.accentColor]).toEqual([{ id: 'run-1' }, frozen.accentColor])
})

test('a configuration that cannot be read now is neither edited nor replaced, and stays on stream', async () => {
  const { save, config, core } = fake
  await save({ accentColor: '#00b4d8' })
  expect((await stateOf('live')).config.accentColor).toBe('#00b4d8')
  // Without `damaged`, the file counts as one that may be readable later, so nothing may take its
  // place.
  vi.spyOn(core.files, 'read').mockResolvedValue({ state: 'unreadable', value: undefined })
  const write = vi.spyOn(core.files, 'write')
  await expect(config()).rejects.toThrow('left as they are')
  await expect(save({ theme: 'neon' })).rejects.toThrow('left as they are')
  // Pages fall back on what was read last, while the window's read and save are refused.
  expect((await stateOf('live')).config.accentColor).toBe('#00b4d8')
  expect(write).not.toHaveBeenCalled()
})

test('projects with devices that only a later release understands are left as they are', async () => {
  const { save, config, core, folder } = fake
  const { scenes } = await save({ accentColor: '#00b4d8' })
  // Valid JSON, but with a version that normalizing doesn't accept. Saving over it would lose what
  // the later release wrote, so the text must stay exactly the same.
  const tomorrow = JSON.stringify({ scenes: [{ ...scenes[0], captureSources: { version: 99 } }] })
  core.files.texts.set(folder().config, tomorrow)
  await expect(config()).rejects.toThrow('left as they are')
  await expect(save({ theme: 'neon' })).rejects.toThrow('left as they are')
  expect(core.files.texts.get(folder().config)).toBe(tomorrow)
})

test.each(['deleted', 'damaged'])('a file that is %s while the app runs costs no project', async (loss) => {
  const { save, config, core, folder } = fake
  const file = folder().config
  const shown = await config()
  await save({ scenes: [...shown.scenes, { ...shown.scenes[0]!, id: 'custom-1', name: 'Cooking' }] })
  const { texts } = core.files
  const kept = texts.get(file)
  // Either removes the text or cuts it off in the middle of the JSON, so that it can't be parsed.
  const lose = () => (loss === 'deleted' ? texts.delete(file) : texts.set(file, '{ "scenes": ['))
  lose()
  // The edit holds only a theme and a revision from before custom-1 existed. The project can then
  // come neither from the edit nor from the file, only from what the store still holds.
  const { scenes } = await save({ theme: 'neon', revision: shown.revision } as object)
  expect(scenes.map(({ id }) => id)).toContain('custom-1')
  lose()
  expect((await stateOf('custom-1')).config.name).toBe('Cooking')
  // Drawing a page is enough to bring the file back. The write isn't awaited by the page, hence
  // the repeated check.
  await vi.waitFor(() => expect(JSON.parse(texts.get(file)!).scenes).toEqual(JSON.parse(kept!).scenes))
})

test('whoever finds their projects damaged is told, and can go on', async () => {
  const { save, config, core } = fake
  // `damaged` makes the difference to a file that merely can't be read now: the creator gets the
  // four default projects and may save.
  vi.spyOn(core.files, 'read').mockResolvedValue({ state: 'unreadable', value: undefined, damaged: true })
  expect((await config()).scenes).toHaveLength(4)
  expect(core.status.detail).toContain('are damaged')
  expect((await save({ theme: 'neon' })).theme).toBe('neon')
})
