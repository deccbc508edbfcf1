/*
 * Runs the appearance settings in a DOM against real `createEditing` and a store that keeps one
 * configuration in memory. `open()` mounts the panel, redraws it on each change of the editing,
 * and hands back the means to look at what was saved. The tests then click and type through
 * element ids, and compare the words on the page with what the configuration holds.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import {
  normalizeOverlayStudioConfig,
  type OverlayStudioConfig,
} from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { createEditing } from '../../../stream/overlay-projects/window/index.ts'
import { createGiveawayAppearance } from './giveaway-appearance.ts'

const ID = '6f0c1c8e-0000-4000-8000-000000000001'
const picture = { id: ID, fileName: `${ID}.png`, mimeType: 'image/png', visible: true }
/**
 * A zero wait lets the promises already under way finish, such as the first load from the store.
 */
const settled = () => wait(0)

/** The settings beside a main process that keeps one configuration. */
async function open() {
  // The picture starts out visible, so the first test can tell that choosing it for the card has
  // hidden it.
  let saved = normalizeOverlayStudioConfig({ assets: [picture] })
  const store = {
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: async (edit: Partial<OverlayStudioConfig>) => {
      // An edit holds just the changed parts, so it is laid over what was saved before. Without
      // the spread, a save of one field would lose the others.
      saved = normalizeOverlayStudioConfig({ ...saved, ...edit })
      return saved
    },
  }
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'ann' })
  const editing = createEditing(shell, store)
  const chooseOverlayStudioAsset = vi.fn(async () => saved.assets[0])
  const appearance = createGiveawayAppearance({
    editing,
    bridge: { chooseOverlayStudioAsset },
    brand: { chooseCreatorBrandImage: vi.fn() },
    overlayOrigin: 'http://127.0.0.1:1',
    openReveal() {},
  })
  document.body.replaceChildren(appearance.root)
  // The panel doesn't listen to the editing itself; whoever mounts it has to call `update()`.
  editing.onChange(() => appearance.update())
  await settled()
  appearance.update()
  return { editing, chooseOverlayStudioAsset, saved: () => saved }
}

const find = <Wanted extends HTMLElement>(id: string) => document.getElementById(id) as Wanted

test('artwork for the winner card is kept from every project', async () => {
  const { saved } = await open()
  expect(find('studioWinnerCardPreview').hidden).toBe(true)
  find('chooseWinnerCardImage').click()
  // Choosing goes through several awaited steps and the test has no promise to wait on, so it
  // looks again until the save has arrived.
  await vi.waitFor(() => expect(saved().winnerCardImageAssetId).toBe(ID))
  expect(saved().assets.map(({ visible }) => visible)).toEqual([false])
  expect(find<HTMLImageElement>('studioWinnerCardPreview').src).toBe(`http://127.0.0.1:1/studio-asset/${ID}`)
})

test('what is edited while a picture is being chosen stays, and no picture joins it', async () => {
  const { editing, chooseOverlayStudioAsset, saved } = await open()
  // The edit is made while the chooser is still open and a picture is answered all the same. What
  // keeps the picture out is therefore the second look at `dirty`, after the chooser.
  chooseOverlayStudioAsset.mockImplementationOnce(async () => {
    editing.change(() => ({ creatorLabel: 'Edited meanwhile' }))
    return saved().assets[0]
  })
  find('chooseWheelTopImage').click()
  await vi.waitFor(() => expect(find('wheelArtStatus').textContent).toContain('Your project changed while choosing.'))
  expect([editing.config.wheelTopImageAssetId, editing.layout.creatorLabel]).toEqual(['', 'Edited meanwhile'])
})

test('where the winner’s name stands is said as it was chosen', async () => {
  const { editing } = await open()
  const position = find<HTMLSelectElement>('winnerCardNamePosition')
  // Setting a value from script fires no event, so the test sends the `change` itself.
  position.value = 'top'
  position.dispatchEvent(new Event('change', { bubbles: true }))
  expect(editing.config.winnerCardNamePosition).toBe('top')
  expect(find('winnerCardStatus').textContent).toContain('at the top of the card')
})

test('the list of colours shows what was kept of it', async () => {
  const { editing } = await open()
  const list = find<HTMLInputElement>('wheelColorList')
  list.value = '#00B4D8 and #ff006e'
  list.dispatchEvent(new Event('change'))
  expect([list.value, editing.config.wheelColors]).toEqual(['#00b4d8, #ff006e', ['#00b4d8', '#ff006e']])
  expect(find('wheelColorSwatches').childElementCount).toBe(2)
  // Undo reaches the text field through `onChange` and `update()`. That works because the field
  // has no focus here; a focused one keeps its text.
  editing.undo()
  expect(list.value).toBe('')
})
