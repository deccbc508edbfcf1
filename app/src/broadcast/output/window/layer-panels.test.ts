/*
 * Drives both panels through their buttons and fields, against a small studio whose saves go
 * through the real scene edit. A save replaces the studio's config, and the panels read it back
 * through their context, so the tests can check what is stored as well as what is shown. Changes
 * made behind a panel's back are written to the state directly, followed by a sync.
 */
import { expect, test, vi } from 'vitest'
import { cameraLayer, songLayer } from '../../../stream/overlay-projects/fake-layers.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import { projectsWith } from '../../devices/fake-projects.ts'
import { applyBroadcastSceneEdit, type BroadcastSceneEdit } from '../scene-edit.ts'
import { BroadcastLayerPanel } from './layer-panel.ts'
import { BroadcastMediaPanel } from './media-panel.ts'

/**
 * No inventory in these tests lists this device, so it stands for one that was unplugged.
 */
const face = { ...cameraLayer, deviceId: 'gone' }
const film = { id: '0123456789abcdef0123456789abcdef', library: 'alert', name: 'Film', kind: 'video' } as const
/**
 * The values for playback are set on purpose: the test of shared playback looks for 0.4 and no
 * loop in a newly added layer.
 */
const clip = {
  ...songLayer,
  ...{ name: 'Clip', kind: 'video', volume: 0.4, loop: false, restartOnScene: true },
} as const

/** A studio that shows the Live project in landscape, and saves as the main process does. */
function studio(layouts: Parameters<typeof projectsWith>[0] = {}) {
  const state = { config: projectsWith(layouts), creator: 'ada', edits: [] as Omit<BroadcastSceneEdit, 'creatorId'>[] }
  // Looked up on each call, because a save replaces the config and an earlier project would be
  // outdated.
  const sceneOf = () => state.config.scenes.find(({ id }) => id === 'live')
  return {
    state,
    layersOf: (format: 'landscape' | 'portrait', field: 'captureLayers' | 'mediaLayers') =>
      sceneOf()!.formatLayouts[format][field],
    options: {
      context: () => ({ creatorId: state.creator, scene: sceneOf(), format: 'landscape' as const }),
      async save(edit: Omit<BroadcastSceneEdit, 'creatorId'>) {
        // Noted before it is applied, so an empty list proves that the panel itself refused and
        // sent nothing.
        state.edits.push(edit)
        // Throws for a refused edit, which rejects the save as the panel expects it.
        state.config = applyBroadcastSceneEdit(state.config, { creatorId: state.creator, ...edit })
      },
    },
  }
}

function hands({ root }: { root: HTMLElement }) {
  // Focus works only for elements in the document.
  document.body.replaceChildren(root)
  const find = (label: string) => [...root.querySelectorAll('button')].find(({ textContent }) => textContent === label)!
  const field = (label: string) => {
    const name = [...root.querySelectorAll('label')].find(({ textContent }) => textContent === label)!
    // A label either names its control by id or wraps the input.
    return (name.htmlFor ? root.querySelector(`#${name.htmlFor}`) : name.querySelector('input')) as HTMLInputElement
  }
  return {
    press: (label: string) => find(label).click(),
    field,
    // Sent straight to the form, which skips the browser's own field checks and leaves refusing to
    // the panel. It has to be cancelable for preventDefault to count.
    submit: () => root.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true })),
    // The role tells the status line from the fault line, which has the same class but is an
    // alert.
    status: () => root.querySelector('.statusLine[role="status"]')!.textContent,
  }
}

test('a layer is added, shared with the other canvas, and taken back', async () => {
  const { options, layersOf } = studio()
  const inventory = () => ({ revision: '1', devices: [{ id: 'cam', kind: 'camera', label: 'Webcam' } as const] })
  const panel = new BroadcastLayerPanel({ ...options, inventory, discover: async () => {} })
  const { press, field, submit, status } = hands(panel)
  press('Add layer')
  press('Camera')
  // Not at the start of the page.
  expect(document.activeElement?.textContent).toBe('Add layer')
  // Adding is refused while a save runs, and so is any other change, so each step waits for the
  // notice of the one before.
  await vi.waitFor(() => expect(status()).toContain('Saved. Prepare output'))
  expect(layersOf('landscape', 'captureLayers')).toMatchObject([{ name: 'Camera', widthPercent: 26, deviceId: null }])

  press('Refresh devices')
  await vi.waitFor(() => expect(status()).toBe('Choose a device, then Save layer. No capture starts here.'))
  // Setting a value fires no change event; the panel reads the fields when the form is submitted.
  field('Source').value = 'cam'
  field('Use device on both canvases').checked = true
  submit()
  await vi.waitFor(() => expect(layersOf('portrait', 'captureLayers')).toMatchObject([{ deviceId: 'cam' }]))
  // The config changes before the desk is free again. Undo pressed in between would do nothing,
  // hence the wait for the notice too.
  await vi.waitFor(() => expect(status()).toContain('Saved.'))
  press('Undo')
  await vi.waitFor(() => expect(layersOf('landscape', 'captureLayers')).toMatchObject([{ deviceId: null }]))
  // The other format had no layers before the share. That empty list is still sent as something to
  // restore, so the shared copy goes away.
  expect(layersOf('portrait', 'captureLayers')).toEqual([])
})

test('a change that another room has changed again since can’t be taken back', async () => {
  const { options, state, layersOf } = studio({ landscape: { captureLayers: [face] } })
  const panel = new BroadcastLayerPanel({ ...options, inventory: () => undefined, discover: async () => {} })
  const { press, status } = hands(panel)
  const undo = [...panel.root.querySelectorAll('button')].find(({ textContent }) => textContent === 'Undo')!
  press('Add layer')
  press('Game / window / display')
  await vi.waitFor(() => expect([status(), undo.hidden]).toEqual([expect.stringContaining('Saved.'), false]))
  // Holds the added screen and the camera as the save left them.
  const none = layersOf('landscape', 'captureLayers') as object[]
  // Only the camera really changes, from its missing device to null; the added screen had none
  // anyway.
  const captureLayers = none.map((layer) => ({ ...layer, deviceId: null }))
  state.config = { ...state.config, ...withLayoutFields(state.config, 'live', 'landscape', { captureLayers }) }
  // Creator, project and format are the same, so the desk forgets nothing. Undo disappears because
  // the layers no longer equal what the save left.
  panel.sync()
  expect(undo.hidden).toBe(true)
})

test('a layer for which there is no room leaves the open one as it is', async () => {
  // Sixteen is the most a format takes, so the next one makes seventeen.
  const captureLayers = Array.from({ length: 16 }, (_, place) => ({
    ...face,
    id: `capture-${place}`,
    name: `${place}`,
  }))
  const { options } = studio({ landscape: { captureLayers } })
  const panel = new BroadcastLayerPanel({ ...options, inventory: () => undefined, discover: async () => {} })
  const { press, field, status } = hands(panel)
  press('7')
  press('Add layer')
  press('Camera')
  await vi.waitFor(() => expect(status()).toBe('Choose no more than 16 capture layers.'))
  // The failed add selects nothing, so the form still shows the layer that was open.
  expect(field('Name').value).toBe('7')
})

test('a layer whose camera was unplugged can be saved without a source', async () => {
  const { options, layersOf } = studio({ landscape: { captureLayers: [face] } })
  const inventory = () => ({ revision: '1', devices: [{ id: 'cam', kind: 'camera', label: 'Webcam' } as const] })
  const panel = new BroadcastLayerPanel({ ...options, inventory, discover: async () => {} })
  const { field, submit, status } = hands(panel)
  // Selects the layer and lists devices, which the submit below needs to tell that the saved one
  // is missing.
  expect(await panel.reviewSource(0)).toBe(true)
  const source = field('Source') as object as HTMLSelectElement
  expect(source.selectedOptions[0]!.textContent).toBe('Unavailable · saved source')
  submit()
  // No wait is needed: the panel refuses before it starts a save.
  expect(status()).toContain('The saved source is no longer available.')
  // Choosing no source makes the visible layer valid, as null needs no listed device.
  source.value = ''
  submit()
  await vi.waitFor(() => expect(layersOf('landscape', 'captureLayers')).toMatchObject([{ deviceId: null }]))
})

test('a layer that would leave the canvas is refused, and stays where it was', async () => {
  // Fits closely: 87 plus half of 24 is 99, and 84 plus half of 28 is 98. At a width of 100 the
  // right edge would lie at 137.
  const corner = { xPercent: 87, yPercent: 84, widthPercent: 24, heightPercent: 28 }
  const { options, state } = studio({ landscape: { captureLayers: [{ ...cameraLayer, ...corner }] } })
  const inventory = () => ({ revision: '1', devices: [{ id: 'cam', kind: 'camera', label: 'Webcam' } as const] })
  const panel = new BroadcastLayerPanel({ ...options, inventory, discover: async () => {} })
  const { field, submit, status } = hands(panel)
  expect(await panel.reviewSource(0)).toBe(true)
  field('Width, %').value = '100'
  submit()
  await vi.waitFor(() => expect(status()).toContain('Keep the layer inside the canvas.'))
  // The desk checks the layers before it calls the save, so nothing was sent.
  expect(state.edits).toEqual([])
})

test('a visible layer needs a device that is there; a hidden one does not', async () => {
  const { options, state, layersOf } = studio({ landscape: { captureLayers: [face] } })
  const panel = new BroadcastLayerPanel({
    ...options,
    // Listed, but empty, which differs from not having been listed.
    inventory: () => ({ revision: '1', devices: [] }),
    discover: async () => {},
  })
  const { field, submit, status } = hands(panel)
  expect(await panel.reviewSource(0)).toBe(true)
  submit()
  expect(status()).toContain('The saved source is no longer available.')
  expect(state.edits).toEqual([])
  field('Visible').checked = false
  submit()
  // The missing device stays saved, and only the visibility changes.
  await vi.waitFor(() => expect(layersOf('landscape', 'captureLayers')).toEqual([{ ...face, visible: false }]))
})

test('a file that plays on the other canvas already plays in the same way here', async () => {
  // The clip exists only in portrait, while the panel edits landscape.
  const { options, layersOf } = studio({ portrait: { mediaLayers: [clip] } })
  const panel = new BroadcastMediaPanel({
    ...options,
    list: async () => ({ creatorId: 'ada', assets: [film] }),
    importFile: async () => film,
    control: async () => {},
  })
  const { press, field, submit, status } = hands(panel)
  press('Add video')
  await vi.waitFor(() => expect(status()).toContain('Saved for the next prepared output.'))
  const [added] = layersOf('landscape', 'mediaLayers') as (typeof clip)[]
  // Playback comes from the portrait clip, but the size doesn't. A save copies the edited format's
  // playback to the same file on the other canvas, so other values here would change the clip
  // there.
  expect(added).toMatchObject({ name: 'Film', volume: 0.4, loop: false, widthPercent: 100 })

  // The position is cut to whole seconds, and an unknown length shows as dots.
  panel.observe([{ ids: [added!.id], playing: true, ended: false, position: 3.7, duration: null }], 'live')
  expect(panel.root.textContent).toContain('3s / … · Playing')
  field('Volume, %').value = '70'
  submit()
  // The volume reaches portrait through the shared file, while its width of 20 stays its own.
  await vi.waitFor(() => expect(layersOf('portrait', 'mediaLayers')).toMatchObject([{ volume: 0.7, widthPercent: 20 }]))
})

test('a refused save says why, and an import that comes too late adds nothing', async () => {
  const { options, state } = studio({ landscape: { mediaLayers: [clip] } })
  // Kept open, so that the creator can change while the import still waits for its file.
  const chosen = Promise.withResolvers<typeof film>()
  const panel = new BroadcastMediaPanel({
    ...options,
    list: async () => ({ creatorId: 'ada', assets: [] }),
    importFile: () => chosen.promise,
  })
  const { press, field, submit, status } = hands(panel)
  press('Video · Clip')
  field('Name').value = ' '
  submit()
  await vi.waitFor(() => expect(status()).toBe('Choose a media name up to 60 characters.'))
  press('Add video')
  // The import began for the first creator and ends under the second, so its file belongs to
  // neither's open scene.
  state.creator = 'ben'
  panel.sync()
  chosen.resolve(film)
  await chosen.promise
  // Covers both halves: the blank name was refused before sending, and the late file led to no
  // save.
  expect(state.edits).toEqual([])
})
