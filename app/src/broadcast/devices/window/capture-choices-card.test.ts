/*
 * Drives the card through its real select boxes and button, against a small editing object that
 * keeps the layout in memory. One test covers a layout with a plain saved camera, the other a
 * scene that already has capture layers. Both look at the layout after a choice, so they check
 * what would be saved as well as what is shown.
 */
import { expect, test, vi } from 'vitest'
import type { LayoutEdit } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'
import { inventoryOf, projectsWith, withCamera } from '../fake-projects.ts'
import { CaptureChoicesCard } from './capture-choices-card.ts'

/**
 * The saved camera is called cam and is left out on purpose, so that it counts as gone once
 * devices are discovered.
 */
const devices = inventoryOf({ id: 'new', kind: 'camera', label: 'Webcam' }, { id: 'screen', kind: 'display' })

function openCard(fields: Partial<OverlayStudioFormatLayout>) {
  const editing = {
    creator: 'ada',
    ready: true,
    layout: projectsWith({ landscape: fields }).scenes[0]!.formatLayouts.landscape,
    // Merges the fields an edit answers into the current layout, so successive choices build on
    // one another. A new object replaces the old one, and tests must read editing.layout afresh.
    change(edit: LayoutEdit) {
      editing.layout = { ...editing.layout, ...edit(editing.layout) }
      return true
    },
  }
  const card = new CaptureChoicesCard({ editing, discover: async () => devices })
  card.update()
  // Relies on the order in the card: camera first, display second.
  const [camera, display] = card.root.querySelectorAll('select')
  const refresh = async () => {
    card.root.querySelector('button')!.click()
    // Discovery is asynchronous; the button being enabled is taken as the sign that it is over.
    await vi.waitFor(() => expect(card.root.querySelector('button')!.disabled).toBe(false))
  }
  const choose = (select: HTMLSelectElement, id: string) => {
    select.value = id
    // Setting a value from code fires no event, so the change has to be sent by hand.
    select.dispatchEvent(new Event('change'))
  }
  return { card, editing, camera: camera!, display: display!, refresh, choose }
}

test('a saved camera that is gone stays in view until another one is chosen', async () => {
  const { editing, camera, display, refresh, choose } = openCard(withCamera)
  // Before the first discovery the saved id is already shown, but the box can't be used.
  expect([camera.value, camera.disabled]).toEqual(['cam', true])
  await refresh()
  expect(camera.selectedOptions[0]!.text).toBe('Unavailable · saved source')
  choose(camera, 'new')
  choose(display, 'screen')
  expect(editing.layout.captureSources).toEqual({ version: 1, cameraId: 'new', displayId: 'screen' })
  expect(editing.layout.widgets.map(({ id }) => id)).toEqual(['camera', 'gameplay'])
  // The empty choice is stored as null, not as an empty string.
  choose(camera, '')
  expect(editing.layout.captureSources).toMatchObject({ cameraId: null })
})

test('where a scene has layers, the choice reaches the one that it became, or is made elsewhere', async () => {
  const box = { xPercent: 50, yPercent: 50, widthPercent: 20, heightPercent: 20, opacity: 1 }
  const rest = { deviceId: 'cam', kind: 'camera', name: 'Face', visible: true, locked: false }
  const own = { ...box, ...rest, id: 'capture-1' }
  // Both layers use the same device, so only the id tells them apart.
  const legacy = { ...own, id: 'capture-legacy-camera' }
  const { card, editing, camera, display, refresh, choose } = openCard({ captureLayers: [own, legacy] })
  await refresh()
  choose(camera, 'new')
  // Just the legacy layer gets the new device; the creator's own layer keeps cam.
  expect(editing.layout.captureLayers).toEqual([own, { ...legacy, deviceId: 'new' }])
  // No layer stands for the display here, so its box is disabled and the status line points to the
  // place where sources are chosen.
  expect(display.disabled).toBe(true)
  expect(card.root.querySelector('.statusLine')!.textContent).toContain('Choose their sources in Broadcast Studio.')
})
