/*
 * Runs the registry against real files in a temporary folder, with a film and an alert sound as
 * the material. The tests prepare outputs, then delete the originals, change the account or start
 * a second registry, and look at what can still be read and which folders remain. The account is a
 * variable that the registry asks for through a callback, so a test switches it by assigning to
 * it.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { songLayer } from '../../../stream/overlay-projects/fake-layers.ts'
import { studioMedia } from '../../../stream/overlay-projects/main/index.ts'
import { studioConfig } from '../../../stream/overlay-widgets/main/index.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { normalizeLocalAlertConfig } from '../../../support/alerts/local-alert-config.ts'
import { alertGraphics } from '../../../support/alerts/main/index.ts'
import { projectsWith } from '../../devices/fake-projects.ts'
import { createBroadcastPlan } from '../../devices/main/create-plan.ts'
import { FrozenBroadcastGraphics } from './frozen-graphics.ts'

const film = '0f8fad5b-d9cb-469f-a165-70867728950e'
const layer = { ...songLayer, name: 'Film', assetId: film, library: 'studio', kind: 'video' }

let folder: string
let owner = { creatorId: 'ann', sessionId: 'one', allowed: true }

beforeEach(async () => {
  owner = { creatorId: 'ann', sessionId: 'one', allowed: true }
  folder = await mkdtemp(join(tmpdir(), 'qiv-frozen-'))
  for (const name of ['studio', 'alerts']) await mkdir(join(folder, name))
  await writeFile(join(folder, 'studio', `${film}.mp4`), 'a film')
  await writeFile(join(folder, 'alerts', 'tada.mp3'), 'tada')
})
afterEach(() => rm(folder, { recursive: true }))

/**
 * Registries made within one test share the directory but not their memory, so a second one stands
 * for the next start of the app.
 */
const registry = (maxBytes?: number) =>
  new FrozenBroadcastGraphics({
    authority: () => owner,
    directory: join(folder, 'runs'),
    ...(maxBytes && { maxBytes }),
  })

function material() {
  const asset = { id: film, name: 'Film', fileName: `${film}.mp4`, mimeType: 'video/mp4', mediaType: 'video' }
  // Both canvases show the film as a layer, but landscape alone also gets it in mediaLayers. That
  // difference decides which page keeps the asset.
  const placed = { layers: [{ id: film, visible: true }], creatorLabel: 'Ann, live' }
  const start = { ...projectsWith(), assets: [asset] as never }
  const config = projectsWith(
    { landscape: { ...placed, mediaLayers: [layer] } as never, portrait: placed as never },
    start,
  )
  const sound = { id: 'aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa', kind: 'sound', name: 'Tada', fileName: 'tada.mp3' }
  const alerts = { ...normalizeLocalAlertConfig({}), assets: [{ ...sound, mimeType: 'audio/mpeg' }] }
  const plan = createBroadcastPlan('ann', config, { mode: 'dual', sceneIds: ['live'] })
  return { plan, alerts: { config: alerts as never, assetFolder: join(folder, 'alerts') } }
}

const freeze = (frozen: FrozenBroadcastGraphics, { plan, alerts } = material()) =>
  frozen.create(plan, alerts, join(folder, 'studio'))

test('an output is drawn from what was there when it was prepared, whatever becomes of it', async () => {
  const frozen = registry()
  const { plan, alerts } = material()
  const { id } = await freeze(frozen, { plan, alerts })
  // The registry cloned the plan, so emptying the caller's has no effect. The originals go too,
  // which leaves the copies as the one place to read from.
  plan.snapshot.scenes.length = 0
  await rm(join(folder, 'studio', `${film}.mp4`))
  await rm(join(folder, 'alerts', 'tada.mp3'))

  const source = frozen.source(id)
  const config = await source.read(studioConfig)
  expect(studioState(config, 'live', 'landscape').creatorLabel).toBe('Ann, live')
  const media = await source.read(studioMedia)
  // The entry's fileName is that of the copy, so it has to be joined with the folder answered
  // beside it.
  expect(await readFile(join(media.folder, media.assets[0]!.fileName), 'utf8')).toBe('a film')
  const sounds = await source.read(alertGraphics)
  expect(await readFile(join(sounds.assetFolder, sounds.config.assets[0]!.fileName), 'utf8')).toBe('tada')
  // The output plays this film itself where the scene says so.
  const shown = (format: 'landscape' | 'portrait') => studioState(config, 'live', format).assets.length
  // Landscape has lost the asset and portrait still has it, so the film was copied for portrait's
  // sake.
  expect([shown('landscape'), shown('portrait')]).toEqual([0, 1])

  expect(() => source.check!('live', 'portrait')).not.toThrow()
  expect(() => source.check!('brb', 'landscape')).toThrow('This scene or canvas was not prepared for output.')

  const [page] = frozen.graphics(id, 'http://127.0.0.1:17841')
  const url = 'http://127.0.0.1:17841/browser/background/live?format=landscape&embedded=1'
  expect(page).toMatchObject({ sceneId: 'live', format: 'landscape', backdrop: { url, runId: id } })
  expect(() => frozen.graphics(id, 'https://127.0.0.1')).toThrow('Use the local Tavrin graphics renderer.')
  await frozen.release(id)
  // This source was obtained before the release. It fails all the same, because every read looks
  // the run up again.
  await expect(source.read(studioConfig)).rejects.toThrow('Prepared graphics are unavailable.')
  expect(await readdir(join(folder, 'runs'))).toEqual([])
})

test('credits that the creator thinks of at the end have their place on air, except where they were taken off', async () => {
  const { alerts } = material()
  const config = projectsWith({ portrait: { hiddenWidgetIds: ['credits'] } as never })
  const plan = createBroadcastPlan('ann', config, { mode: 'dual', sceneIds: ['live'] })
  const frozen = registry()
  const { id } = await freeze(frozen, { plan, alerts })
  const copy = await frozen.source(id).read(studioConfig)
  // Credits need both: the widget must be visible and must be among the state's widgets.
  const rolls = (format: 'landscape' | 'portrait') => {
    const state = studioState(copy, 'live', format)
    return projectWidgetShown(state, 'credits') && state.widgets.some((widget) => widget.id === 'credits')
  }
  expect([rolls('landscape'), rolls('portrait')]).toEqual([true, false])
  // The held plan carries the changed projects, not those that were handed in.
  expect(frozen.plan(id).snapshot).toEqual(copy)
})

test('two outputs are held at a time, and none of them for another creator', async () => {
  const frozen = registry()
  // Started together, both fit: the second sees one in preparation, and 1 is below the limit of 2.
  const [{ id }] = await Promise.all([freeze(frozen), freeze(frozen)])
  await expect(freeze(frozen)).rejects.toThrow('Close an earlier prepared graphics output before preparing another.')
  // A new session of the same creator is enough to shut the old runs off.
  owner = { ...owner, sessionId: 'two' }
  expect(() => frozen.info(id)).toThrow('Account changed while preparing output.')
  // Both runs belong to session one, so both go, and there is room for the next preparation.
  await frozen.clearInactive()
  // The call notes its owner and starts work before it first yields. The switch to another creator
  // on the next line therefore falls in the middle, and the check after the sweep notices it.
  const late = freeze(frozen)
  owner = { ...owner, creatorId: 'ben' }
  await expect(late).rejects.toThrow('Account changed while preparing output.')
  expect(await readdir(join(folder, 'runs'))).toEqual([])
  await frozen.close()
  expect(frozen.needsClose).toBe(false)
})

test('what a run of the app left behind goes, and nothing else does', async () => {
  const { id } = await freeze(registry())
  // Named like a run, but made by hand and left empty. The name alone must not get a folder
  // deleted.
  const foreign = join(folder, 'runs', '11111111-1111-4111-8111-111111111111')
  await mkdir(foreign)
  // A registry sweeps at its first preparation, so the first run's folder goes here. The foreign
  // folder and the new run make two.
  await freeze(registry())
  const left = await readdir(join(folder, 'runs'))
  expect(left).toHaveLength(2)
  expect(left).not.toContain(id)
  expect(left).toContain('11111111-1111-4111-8111-111111111111')
})

// The path leads to a sound that does exist, so it is refused for its form and not for a missing
// file. In the last case the film's 6 bytes fit into 9, but the sound's 4 bring the sum to 10,
// when a copy of the film already lies in the folder.
test.each([
  ['a file that is gone', { fileName: 'gone.mp4' }, 'A selected media file is unavailable.'],
  ['a path', { fileName: '../alerts/tada.mp3' }, 'Saved media references are invalid.'],
  ['more than there is room for', {}, 'Prepared media exceeds the local output snapshot limit.'],
])('%s is refused, and leaves nothing behind', async (_, fields, words) => {
  const { plan, alerts } = material()
  // The change must come before the freeze, which works on a clone.
  Object.assign(plan.snapshot.assets[0]!, fields)
  await expect(freeze(registry(9), { plan, alerts })).rejects.toThrow(words)
  expect(await readdir(join(folder, 'runs'))).toEqual([])
})
