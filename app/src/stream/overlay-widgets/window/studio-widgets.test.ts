/*
 * Runs one made-up widget through its whole life: it is provided to the registry, selected in the
 * inspector panel, typed into, undone and finally filtered out by its feature switch. The widget,
 * the panel and the test share one `Editing`, so what is typed shows in its layout and an undo
 * shows in the input.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { createTextField } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { createLayoutForm } from '../../overlay-projects/window/index.ts'
import { createInspectorPanel, type StudioWidget, StudioWidgets } from './index.ts'

const settled = () => wait(0)

/**
 * Loading and saving both answer with the same default config. They answer through promises, so
 * the wait after `creatorChanged` lets them finish before a test uses the layout.
 */
async function opened() {
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  editing.creatorChanged('ann')
  await settled()
  return editing
}

/** A feature that keeps a field of its own in the layout, whose form the studio doesn’t know. */
const tickerWidget = {
  label: 'News ticker',
  help: 'One line of news along the bottom.',
  modules: ['banner'],
  inspector: vi.fn((editing: Editing) => {
    const news = createTextField('News', { id: 'tickerNews' })
    const update = createLayoutForm<{ news: string }>(editing, {
      fields: { news },
      // A layout without credits reads as an empty text, which is why the input is '' again after
      // the undo while the layout has undefined.
      read: (layout) => ({ news: String(layout.credits ?? '') }),
      write: (edits) => ({ credits: edits.news }),
    })
    return { root: news.root, update }
  }),
} satisfies StudioWidget

test('a feature brings a widget with its own field, inspector and switch', async () => {
  const editing = await opened()
  const widgets = new StudioWidgets()
  widgets.provide('ticker', tickerWidget)
  const panel = createInspectorPanel(editing, widgets)
  document.body.replaceChildren(panel.root)
  expect([panel.root.hidden, tickerWidget.inspector.mock.calls.length]).toEqual([true, 0])

  expect([panel.select('ticker'), panel.select(undefined), panel.select('ticker')]).toEqual([true, false, true])
  // The second selection reuses the form that the registry kept from the first, so the factory
  // doesn't run again.
  expect(tickerWidget.inspector).toHaveBeenCalledTimes(1)
  const input = document.querySelector<HTMLInputElement>('#tickerNews')!
  // Three input events and one change make a single undo step: one `undo` goes from 'New' straight
  // back to no credits.
  for (const typed of ['N', 'Ne', 'New']) {
    input.value = typed
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }
  input.dispatchEvent(new Event('change', { bubbles: true }))
  expect(editing.layout.credits).toBe('New')
  editing.undo()
  expect([editing.layout.credits, input.value]).toEqual([undefined, ''])

  // An empty list counts 'banner' as on; only an entry with `enabled` false takes the ticker away,
  // as it has no other module.
  const off = { id: 'banner', enabled: false, revision: '', changedAt: null } as const
  expect([widgets.offered([]), widgets.offered([off])]).toEqual([['ticker'], []])
})
