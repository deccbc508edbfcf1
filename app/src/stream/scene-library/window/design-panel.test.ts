/*
 * Runs the real panel with a real `Editing` and `TryOn`, so the tests see what the canvas would be
 * given. `open` prepares the three and takes the save as its argument, which lets a test decide
 * how saving ends. One test moves between formats, the other closes the panel during a save that
 * fails afterwards.
 */
import { expect, test, vi } from 'vitest'
import { Editing, type EditingStore } from '../../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { streamDesignForCollection } from '../../stream-design/stream-design.ts'
import { TryOn } from '../try-on.ts'
import { DesignPanel, type DesignPanelOptions } from './design-panel.ts'

const saved = normalizeOverlayStudioConfig({})

async function open(saveOverlayStudio: EditingStore['saveOverlayStudio']) {
  const editing = new Editing({ overlayStudioConfig: async () => saved, saveOverlayStudio })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  // Made before the panel, so that its listener is registered first. The panel wears its selection
  // again only when it finds no trial left.
  const tryOn = new TryOn(editing)
  const nothing = () => {}
  const panel = new DesignPanel({
    ...{
      editing,
      tryOn,
      preview: { tell: nothing },
      added: nothing,
      toggled: nothing,
      back: nothing,
      parts: new Map(),
    },
  } as unknown as DesignPanelOptions)
  return { editing, tryOn, panel }
}

test('the canvas wears the selection through an undo, and the other format never does', async () => {
  const { editing, tryOn, panel } = await open(async () => saved)
  const worn = () => tryOn.config.scenes[0]!.formatLayouts
  panel.open('project', streamDesignForCollection('aurora'))
  // Both the change and the undo replace the open layout, which ends the trial. The panel has to
  // start it again each time.
  editing.change(() => ({ creatorLabel: 'Friday' }))
  editing.undo()
  expect(worn().landscape.design).toMatchObject({ collection: 'aurora' })

  const sentence = 'Your account, project or orientation changed.'
  expect(panel.root.textContent).not.toContain(sentence)
  editing.open('live', 'portrait')
  expect(panel.root.textContent).toContain(sentence)
  // With portrait open, the selection made for landscape shows on neither format.
  expect([worn().landscape.design, worn().portrait.design]).toEqual([undefined, undefined])
  editing.open('live', 'landscape')
  expect(panel.root.textContent).not.toContain(sentence)
  expect(worn().landscape.design).toMatchObject({ collection: 'aurora' })
})

test('a selection that can’t be saved doesn’t come back onto the canvas once its panel is closed', async () => {
  let refuse = (_: Error) => {}
  // Stays pending until `refuse` is called, which leaves time to close the panel in the middle of
  // the save.
  const saving = new Promise<never>((_, reject) => {
    refuse = reject
  })
  const { tryOn, panel } = await open(() => saving)
  panel.open('goal', streamDesignForCollection('aurora'))
  panel.root.querySelector<HTMLButtonElement>('#applyStreamDesign')!.click()
  panel.close()
  refuse(new Error('The disk is full.'))
  await vi.waitFor(() => expect(panel.root.textContent).toContain('Design save unconfirmed.'))
  // The failed save reports its sentence but must not start a trial that no open panel would end.
  expect(tryOn.trial).toBeUndefined()
})
