/*
 * Checks which scenes are ready for a start after loading and choosing, when a save is passed on,
 * and which format a creator begins with. The pair in startSceneIds has the chosen scene first and
 * the one ready beside it second. What comes second depends on the choices before, so the order of
 * the calls is what these tests are about.
 */
import { expect, test, vi } from 'vitest'
import { openFakeStudio } from './fake-studio.ts'
import { SceneStore } from './scene-store.ts'

test('whoever went to the break and starts again has the game’s scene ready, too', async () => {
  const { studio, bridge } = openFakeStudio()
  const scenes = new SceneStore(studio, bridge)
  await scenes.load()
  const [game, pause] = studio.startSceneIds
  scenes.choose(pause!)
  expect(studio.startSceneIds).toEqual([pause, game])
  scenes.choose(game!)
  expect(studio.startSceneIds).toEqual([game, pause])
})

test('whoever looks through all scenes before a start still has the break ready beside the game', async () => {
  const { studio, bridge } = openFakeStudio()
  const scenes = new SceneStore(studio, bridge)
  await scenes.load()
  const before = studio.startSceneIds
  // Passes through every scene, the second one included. Back at the first, the pair must be the
  // old one and not hold whichever scene was looked at last.
  for (const { id } of studio.now.data!.config.scenes) scenes.choose(id)
  scenes.choose(before[0]!)
  expect(studio.startSceneIds).toEqual(before)
})

test('the editor hears of a camera that was chosen here, and names it', async () => {
  const { studio, main, bridge } = openFakeStudio()
  const saved = vi.fn()
  const scenes = new SceneStore(studio, bridge, saved)
  await scenes.load()
  // The first save is refused and the second succeeds, so the callback must stay silent once and
  // then be called once.
  vi.mocked(bridge.saveBroadcastScene).mockRejectedValueOnce(new Error('Refused.')).mockResolvedValueOnce(main.data)
  const edit = { projectId: 'live', format: 'landscape', expectedScene: '', scene: studio.scene! } as const
  await expect(scenes.save(edit)).rejects.toThrow('Refused.')
  expect(saved).not.toHaveBeenCalled()
  await scenes.save(edit)
  expect(saved).toHaveBeenCalledOnce()
})

test('the scene that a creator wants ready stays so when they leave the break', async () => {
  const { studio, bridge } = openFakeStudio()
  const scenes = new SceneStore(studio, bridge)
  await scenes.load()
  const [game, pause] = studio.startSceneIds
  // Some third scene, so that it can't be mistaken for the game or the break in the pair.
  const ending = studio.now.data!.config.scenes.find(({ id }) => ![game, pause].includes(id))!.id
  scenes.choose(pause!)
  // Set while the break is chosen. Returning to the game would otherwise put the break second, as
  // in the first test.
  studio.set({ secondProject: ending })
  scenes.choose(game!)
  expect(studio.startSceneIds).toEqual([game, ending])
})

test('whoever begins with “Starting Soon” has the show ready, also when they opened the studio with it', async () => {
  const { studio, main, bridge } = openFakeStudio()
  const scenes = new SceneStore(studio, bridge)
  await scenes.load()
  const before = studio.startSceneIds
  scenes.choose('starting')
  expect(studio.startSceneIds).toEqual(['starting', 'live'])
  scenes.choose('live')
  expect(studio.startSceneIds).toEqual(before)

  // Leaving and coming back stands for opening the studio anew, this time with "starting" as the
  // saved scene. No choice precedes the pair that is expected then.
  studio.setCreator('')
  studio.setCreator('nina')
  main.data.config.activeScene = 'starting'
  await scenes.load()
  expect(studio.startSceneIds).toEqual(['starting', 'live'])
  scenes.choose('live')
  expect(studio.startSceneIds).toEqual(before)
})

test('the first stream has the format that its creator designs; later ones that of their outputs', async () => {
  const { studio, main, bridge } = openFakeStudio()
  main.data.config.canvasFormat = 'portrait'
  // Each beginning gets a new store and passes through no creator, and the status is in place
  // before the load that settles the format.
  const begin = async (status: typeof main.status | undefined) => {
    studio.setCreator('')
    studio.setCreator('nina')
    studio.set({ status, visible: true })
    await new SceneStore(studio, bridge).load()
    return [studio.now.mode, studio.now.editCanvas]
  }
  expect(await begin(undefined)).toEqual(['portrait', 'portrait'])
  // The saved format is still portrait, yet the known outputs decide.
  expect(await begin(main.status)).toEqual(['landscape', 'landscape'])
})
