import { expect, test } from 'vitest'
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
