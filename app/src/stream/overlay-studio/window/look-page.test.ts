/*
 * Checks that pressing the theme that lies under a design takes the design off and leaves the
 * theme as it was.
 */
import { expect, test } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { streamDesignForCollection } from '../../stream-design/stream-design.ts'
import { createLookPage } from './look-page.ts'
import type { StudioTools } from './studio-card.ts'

test('a creator who has tried a design goes back to the theme that they had', async () => {
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  editing.creatorChanged('ann')
  // The page reads the layout, so the configuration has to be loaded first.
  await expect.poll(() => editing.ready).toBe(true)
  const { shell } = openFakeWindow()
  const page = createLookPage({ shell, editing } as unknown as StudioTools, {
    overlayRestorePoint: async () => undefined,
  })
  // A radio button outside the document fires no change event when it is clicked.
  document.body.append(page.root)
  const { theme } = editing.layout
  editing.change(() => ({ design: streamDesignForCollection('new-year') }))
  // Draws the radio buttons with the design on, which leaves them all unchecked. A click on one
  // that was still checked would change nothing and never reach the page's handler.
  page.update()
  page.root.querySelector<HTMLInputElement>(`input[value="${theme}"]`)!.click()
  expect([editing.layout.theme, editing.layout.design]).toEqual([theme, undefined])
})
