/*
 * Runs the frame designer in a fake window against the real design logic of the main process,
 * joined by a bridge that calls it directly. editorWith builds that pair around one configuration
 * held in memory, and a test replaces single bridge calls to get another answer. The tests then
 * click the buttons and read the page's text, from the first request to the saved width, and check
 * when the buttons are hidden or disabled and when a dialog ends by itself.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { assessLocalAiResources, type LocalAiResources } from '../../../voice/local-ai/computer-assessment.ts'
import type { LocalDesignReceipt } from '../../overlay-projects/bridge.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../../overlay-projects/placed-projects.ts'
import { createEditing } from '../../overlay-projects/window/index.ts'
import { withEdit } from '../../overlay-projects/with-edit.ts'
import { StudioWidgets } from '../../overlay-widgets/window/index.ts'
import { Selection } from '../../project-editor/window/selection.ts'
import type { FrameDesignerBridge } from '../bridge.ts'
import { createLocalDesignIntentBridge } from '../main/local-design.ts'
import { FrameDesigner } from './frame-designer.ts'

const GIB = 1024 ** 3
/**
 * The unmeasured values are null on purpose: the hardware test expects words in their place, not
 * numbers.
 */
const resources: LocalAiResources = {
  logicalCpus: 16,
  totalMemoryBytes: 32 * GIB,
  freeMemoryBytes: 1.5 * GIB,
  freeDiskBytes: null,
  gpus: [{ name: 'Radeon', vendor: 'amd', totalBytes: null, freeBytes: null, memorySource: 'unknown' }],
}

/**
 * Lets answers that are already on their way arrive before the test goes on.
 */
const settled = () => wait(0)

/** The editor of the service's owner, whose camera is selected, beside a main process that keeps one configuration. */
async function editorWith(asked: Partial<FrameDesignerBridge> = {}) {
  // Stands for the stored projects. It is replaced only by a save that went through, so comparing
  // the object itself tells whether anything was saved.
  let saved = readProjects({})
  const identity = { creatorId: 'ann', session: {}, eligible: true }
  const design = createLocalDesignIntentBridge({
    identity: () => identity,
    // The provider's stream yields nothing, so the 40% width in the first test can't come from a
    // model's answer.
    load: async () => saved,
    provider: { source: 'local-model', async *stream() {} },
  })
  const bridge = {
    overlayStudioConfig: vi.fn(async () => saved),
    async saveOverlayStudio(
      edit: Partial<OverlayStudioConfig>,
      creator?: string,
      _internal?: string,
      receipt?: LocalDesignReceipt,
    ) {
      const next = withEdit(saved, normalizeOverlayStudioConfig({ ...saved, ...edit }))
      // The receipt is consumed before the new configuration is kept. If it is refused, this
      // throws and the saved one stays as it was.
      await design.consume(receipt, next, creator)
      saved = next
      return saved
    },
    overlayRestorePoint: vi.fn(async () => ({ createdAt: '', scene: saved.scenes[0]! })),
    localDesignStatus: async () => design.status(),
    localDesignOpen: async (selector: unknown) => design.open(selector),
    localDesignRequest: async (request: unknown) => design.request(request),
    localDesignCancel: async (id: string) => design.cancel(id),
    localDesignDispose: async (id: string) => design.dispose(id),
    localDesignSetupStatus: async () => ({ available: false }),
    openLocalDesignSetup: vi.fn(async () => {}),
    localDesignHardware: async () => assessLocalAiResources(resources),
    ...asked,
  }
  const { shell, push } = openFakeWindow()
  // Both routes are provided before a test opens them: one shows the designer, the other is where
  // it must hide.
  for (const route of ['overlay-editor', 'overlay-projects']) {
    shell.navigation.provide(route, { panel: 'customizePanel', headline: () => 'Projects' })
  }
  push({ paired: true, creatorId: 'ann', accountEntitlement: { serviceAdministratorRole: 'owner' } })
  const editing = createEditing(shell, bridge)
  await settled()
  const selection = new Selection()
  // The camera is selected before the designer exists, so its first look at the selection already
  // finds a frame.
  selection.select('widget:camera')
  const designer = new FrameDesigner(
    { editing, shell, widgets: new StudioWidgets() } as never,
    bridge as never,
    selection,
  )
  document.body.append(designer.root)
  // Opening the route makes the designer ask for its status. The wait after it lets that answer
  // arrive, and until then the buttons are hidden.
  shell.navigation.openSidebarRoute('overlay-editor')
  await settled()
  // Looks in open dialogs only, so a button of the same name in the page is not pressed by
  // mistake.
  const button = (name: string) =>
    [...document.querySelectorAll<HTMLButtonElement>('dialog[open] button')].find(
      ({ textContent }) => textContent === name,
    )!
  return { ...{ shell, push, selection, designer, bridge, button, editing }, saved: () => saved }
}
const main = () => document.querySelector<HTMLButtonElement>('[data-local-design-launcher]')!
const says = (words: string) => vi.waitFor(() => expect(document.body.textContent).toContain(words))

test('a frame is described, seen and applied, and the rest of the project stays', async () => {
  const { button, saved, bridge } = await editorWith()
  const before = saved()
  expect([main().textContent, main().hidden, main().disabled]).toEqual(['Describe a frame change', false, false])
  main().click()
  await says('Design this frame · on-device preview')
  document.querySelector('textarea')!.value = 'Set width to 40%'
  button('Generate preview').click()
  await says('Nothing has been saved.')
  // The same object as before, not merely an equal one: a preview must not save.
  expect(saved()).toBe(before)
  button('Apply').click()
  await says('Reviewed design saved.')
  expect(bridge.overlayRestorePoint).toHaveBeenCalledOnce()
  // The typed 40% has gone through preview, receipt and save, and is now in the stored camera.
  expect(saved().widgets.find(({ id }) => id === 'camera')?.widthPercent).toBe(40)
  button('Close').click()
  expect(document.querySelector('dialog[open]')).toBeNull()
})

test('only a saved frame that can be moved is offered, to the owner alone', async () => {
  const { selection, push, shell, editing } = await editorWith()
  // Chat is a widget but no frame that the designer may change, so the button stays visible and is
  // disabled.
  selection.select('widget:chat')
  expect(main().disabled).toBe(true)
  selection.select('widget:gameplay')
  expect(main().disabled).toBe(false)
  push({ accountEntitlement: { serviceAdministratorRole: 'staff' } })
  expect(main().disabled).toBe(true)
  push({ accountEntitlement: { serviceAdministratorRole: 'owner' } })
  // A change that is not saved yet disables the button, though owner and selection are right
  // again.
  editing.change(() => ({ creatorLabel: 'Unsaved' }))
  expect(main().disabled).toBe(true)
  shell.navigation.openSidebarRoute('overlay-projects')
  expect(main().hidden).toBe(true)
})

test('a review ends when something else is selected', async () => {
  const { selection } = await editorWith()
  main().click()
  await says('Design this frame')
  // Gameplay could be designed too, but the open review is about the camera, so it has to end.
  selection.select('widget:gameplay')
  expect(document.querySelector('dialog[open]')).toBeNull()
})

test('the computer is checked when the owner asks, in plain lines', async () => {
  const { selection } = await editorWith()
  const check = () => document.querySelector<HTMLButtonElement>('[data-local-ai-hardware]')!
  check().click()
  await says('Manual editing. ')
  // 1.5 * GIB reads as 1.5 GB and 32 * GIB as 32.0 GB, while the null disk size becomes a word. No
  // line about a GPU budget follows, as the graphics memory was not measured.
  expect([...document.querySelectorAll('dialog[open] li')].map(({ textContent }) => textContent)).toEqual([
    '16 logical CPU threads',
    '1.5 GB RAM available of 32.0 GB',
    'unavailable storage available',
    'Radeon: graphics memory not measured',
  ])
  // With chat selected the check is no longer allowed: its dialog closes and its button is
  // disabled.
  selection.select('widget:chat')
  expect([document.querySelector('dialog[open]'), check().disabled]).toEqual([null, true])
  // The error's own words are not expected in the dialog, only the fixed sentence.
  await editorWith({ localDesignHardware: () => Promise.reject(new Error('No such file')) })
  check().click()
  await says('Computer resources could not be checked.')
})

test('where nothing answers yet, its setup is offered', async () => {
  const unavailable = async () => ({ available: false, source: 'unavailable' as const })
  const { bridge } = await editorWith({
    localDesignStatus: unavailable,
    // Design is unavailable but its setup is available, so the same button takes on the other
    // task.
    localDesignSetupStatus: async () => ({ available: true }),
  })
  expect([main().textContent, main().hidden]).toEqual(['Set up local frame design', false])
  main().click()
  await says('Setup opened.')
  expect(bridge.openLocalDesignSetup).toHaveBeenCalledOnce()
  // Here the setup keeps the default answer, which is not available either, so nothing is left to
  // offer.
  await editorWith({ localDesignStatus: unavailable })
  expect(main().hidden).toBe(true)
})
