/*
 * Pins down what the open project does when loads, edits and a change of creator overlap. `opened`
 * supplies a bridge that remembers one configuration; the tests then swap single answers for
 * promises they settle by hand, which fixes the order of events.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../window-shell/window/fake-window.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../overlay-studio-config.ts'
import { createOpenProject } from './open-project.ts'

/**
 * A timer fires after the promise callbacks already queued, so chains of settled answers have run
 * by then.
 */
const settled = () => new Promise((done) => setTimeout(done))
const coloured = (accentColor: string) => normalizeOverlayStudioConfig({ accentColor })

/** The projects of "ann" beside a main process that keeps one configuration. */
async function opened() {
  let saved = normalizeOverlayStudioConfig({})
  const bridge = {
    overlayStudioConfig: vi.fn(async () => saved),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>, _creatorId?: string) => {
      // The merge is shallow: a `scenes` list in an edit replaces the whole saved list.
      saved = normalizeOverlayStudioConfig({ ...saved, ...edit })
      return saved
    }),
  }
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'ann' })
  const project = createOpenProject(shell, bridge)
  await settled()
  return { project, bridge, push }
}

test('an answer that a newer one overtook is dropped', async () => {
  const { project, bridge } = await opened()
  const late = Promise.withResolvers<OverlayStudioConfig>()
  // Holds back just the next load, so that the save below finishes first.
  bridge.overlayStudioConfig.mockReturnValueOnce(late.promise)
  const loading = project.loadOverlayStudio()
  await project.save({ accentColor: '#00b4d8' })
  late.resolve(coloured('#111111'))
  // False tells the caller that its answer was not applied; the saved colour has to survive the
  // late `#111111`.
  expect(await loading).toBe(false)
  expect(project.config?.accentColor).toBe('#00b4d8')
})

test('quick edits of one list all stand', async () => {
  const { project } = await opened()
  // The edit is a function of the current scenes. Were all three built from the same starting
  // list, the last save would win and give Live, Starting Soon, Tea.
  const name = (index: number, to: string) =>
    project.save(({ scenes }) => ({
      scenes: scenes.map((scene, at) => (at === index ? { ...scene, name: to } : scene)),
    }))
  await Promise.all([name(0, 'Games'), name(1, 'Soon'), name(2, 'Tea')])
  expect(project.config?.scenes.slice(0, 3).map((scene) => scene.name)).toEqual(['Games', 'Soon', 'Tea'])
})

test.each(['saved', 'refused'])(
  'an edit that is %s once its creator has left is nothing to the next one',
  async (how) => {
    const { project, bridge, push } = await opened()
    const edited = Promise.withResolvers<OverlayStudioConfig>()
    const loaded = Promise.withResolvers<OverlayStudioConfig>()
    bridge.saveOverlayStudio.mockReturnValueOnce(edited.promise)
    bridge.overlayStudioConfig.mockReturnValueOnce(loaded.promise)
    // This save stays open on `edited`, which keeps the next one waiting behind it. The empty
    // catch is for the refused case, where it rejects.
    const saving = project.save({ accentColor: '#111111' }).catch(() => {})
    // Turns the rejection into its message, to be compared once the first save has ended.
    const waiting = project.save({ accentColor: '#222222' }).catch(({ message }) => message)
    push({ creatorId: 'ben' })
    expect(project.ready).toBe(false)
    // The new creator's load is still held back, so there are no scenes that a function edit could
    // start from.
    await expect(project.save(({ scenes }) => ({ scenes }))).rejects.toThrow('have not loaded yet')
    if (how === 'saved') edited.resolve(coloured('#111111'))
    else edited.reject(new Error('Creator changed.'))
    await saving
    expect(await waiting).toMatch(/^Your account changed/)
    loaded.resolve(coloured('#ffd166'))
    await settled()
    expect([project.config?.accentColor, project.ready]).toEqual(['#ffd166', true])
    // The waiting edit was turned down without reaching the bridge, so the first creator's colour
    // cannot land in the next one's configuration.
    expect(bridge.saveOverlayStudio).toHaveBeenCalledTimes(1)
  },
)
