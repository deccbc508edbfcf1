/*
 * Checks that emptying the canvas hides the charity card without ending the fundraiser. Each case
 * runs on a real Editing whose load and save are stubs that answer one config. The outcome is read
 * in three places at once: the toggle, the widget on the canvas, and charityEnabled in the layout.
 */
import { expect, test, vi } from 'vitest'
import { createToggleField } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { clearOverlayProjectCanvas, overlayStarters } from '../../../stream/overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import { restartedFrom, withProject } from '../../../stream/overlay-projects/project-list.ts'
import { changeCharity, createCharityForm } from './charity-form.ts'

const blank = overlayStarters.find((starter) => starter.blank)!

test.each([
  ['a blank canvas', restartedFrom.bind(undefined, blank)],
  ['an emptied canvas', (project: Editing['project']) => clearOverlayProjectCanvas(project, 'landscape')],
])('on %s the card is off while the fundraiser goes on, and one press shows it', async (_, emptied) => {
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  editing.creatorChanged('ann')
  // The config arrives asynchronously after the creator is set, so changes have to wait for it.
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const shown = createToggleField('Show Charity')
  const update = createCharityForm(editing, 'widget', { shown })
  // The form is drawn first, since the toggle follows the layout only when update() runs.
  const state = () => {
    update()
    return [shown.read(), showsWidget(editing.layout, 'charity'), editing.layout.charityEnabled]
  }
  changeCharity(editing, { shown: true, donationUrl: 'https://give.example.org' }, 'widget')
  expect(state()).toEqual([true, true, true])
  editing.changeAll((all) => withProject(all, emptied(editing.project)))
  // An edit that does not mention `shown` must leave the card hidden, though charityEnabled is
  // still true.
  changeCharity(editing, { label: 'For the shelter' }, 'widget')
  expect(state()).toEqual([false, false, true])
  shown.write(true)
  // Writing the value only sets the control; the change event is what makes the form take it up,
  // as a press would.
  shown.root.dispatchEvent(new Event('change'))
  expect(state()).toEqual([true, true, true])
})
