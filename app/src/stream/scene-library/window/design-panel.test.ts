import { expect, test, vi } from 'vitest'
import { Editing } from '../../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { streamDesignForCollection } from '../../stream-design/stream-design.ts'
import { TryOn } from '../try-on.ts'
import { DesignPanel, type DesignPanelOptions } from './design-panel.ts'

test('the canvas wears the selection through an undo, and the other format never does', async () => {
  const saved = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => saved, saveOverlayStudio: async () => saved })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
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
  const worn = () => tryOn.config.scenes[0]!.formatLayouts
  panel.open('project', streamDesignForCollection('aurora'))
  editing.change(() => ({ creatorLabel: 'Friday' }))
  editing.undo()
  expect(worn().landscape.design).toMatchObject({ collection: 'aurora' })

  const sentence = 'Your account, project or orientation changed.'
  expect(panel.root.textContent).not.toContain(sentence)
  editing.open('live', 'portrait')
  expect(panel.root.textContent).toContain(sentence)
  expect([worn().landscape.design, worn().portrait.design]).toEqual([undefined, undefined])
  editing.open('live', 'landscape')
  expect(panel.root.textContent).not.toContain(sentence)
  expect(worn().landscape.design).toMatchObject({ collection: 'aurora' })
})
