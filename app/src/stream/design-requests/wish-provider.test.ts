/*
 * Checks that wishes in everyday words become designs, and that a model is asked only when the
 * words alone don't suffice. Each generator has its own provider, which remembers what the last
 * wish was about and the layout before the first one. Wishes that build on each other therefore go
 * to one and the same generator, and independent ones to a new one.
 */
import { expect, test } from 'vitest'
import { createOverlayDesignGenerator } from './design-generator.ts'
import { answering, designContext, proposal } from './fake-designs.ts'
import { createWishProvider } from './wish-provider.ts'

function generator(model?: ReturnType<typeof answering>) {
  return createOverlayDesignGenerator({ current: designContext, provider: createWishProvider(model) })
}

test('one wish may speak of what the last one was about', async () => {
  const own = generator()
  await own.generate('move the camera to the top left')
  const { scene, changedWidgetIds } = (await own.generate('now make it red')).read()
  expect(changedWidgetIds).toEqual(['camera'])
  expect(scene.widgets.find(({ id }) => id === 'camera')!.borderColor).toBe('#ff0000')
})

test('every corner takes the camera as it is, in whatever words', async () => {
  const context = designContext()
  // A new generator for each wish, and a scene that isn't written back: no corner starts from
  // where the last wish put the camera.
  const place = async (wish: string) => {
    const own = createOverlayDesignGenerator({ current: () => context, provider: createWishProvider() })
    const { scene } = (await own.generate(wish)).read()
    const { xPercent, yPercent, widthPercent } = scene.widgets.find(({ id }) => id === 'camera')!
    return [xPercent, yPercent, widthPercent]
  }
  const { widthPercent } = context.scene.widgets.find(({ id }) => id === 'camera')!
  const corners = { 'top left': [25, 23], 'top right': [75, 23], 'bottom left': [25, 77], 'bottom right': [75, 77] }
  for (const [corner, [x, y]] of Object.entries(corners)) {
    expect(await place(`Move the camera to the ${corner}. Keep everything else unchanged.`)).toEqual([
      x,
      y,
      widthPercent,
    ])
    expect(await place(`cam ${corner} pls`)).toEqual([x, y, widthPercent])
  }
})

test('an item is put back to where the creator had it', async () => {
  const context = designContext()
  const own = createOverlayDesignGenerator({ current: () => context, provider: createWishProvider() })
  // Looks the camera up anew, since `context.scene` is replaced after each wish.
  const camera = () => context.scene.widgets.find(({ id }) => id === 'camera')!
  const before = camera()
  // Written back so that the next wish starts from the moved camera. The provider still holds the
  // request of this first wish, and that is where "back" leads.
  context.scene = (await own.generate('small camera in the top left')).read().scene
  expect(camera()).not.toEqual(before)
  context.scene = (await own.generate('put the camera back')).read().scene
  expect(camera()).toEqual(before)
})

test('a model is asked for what the words alone do not say; without one, the creator hears what was unclear', async () => {
  const model = answering(proposal({ theme: 'neon' }))
  const own = generator(model)
  await own.generate('hide the banner')
  // Has to stand before the unclear wish, which does reach the model.
  expect(model.asked).toEqual([])
  expect((await own.generate('something for a rainy night')).read().scene.theme).toBe('neon')
  await expect(generator().generate('something for a rainy night')).rejects.toThrow('“something for a rainy night”')
})
