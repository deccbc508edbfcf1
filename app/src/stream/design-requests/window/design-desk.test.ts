/*
 * Drives the design desk through its dialog as a creator would, typing a wish and pressing Apply.
 * A fake bridge keeps one configuration in memory, and single calls can be made to fail. The tests
 * follow the order of a save, with the restore point first and the design after it, and check what
 * the creator is told when either fails. The internal model is reported as unavailable throughout.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { designWidgetIds } from '../../overlay-projects/overlay-design-proposal.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { createEditing } from '../../overlay-projects/window/index.ts'
import { withEdit } from '../../overlay-projects/with-edit.ts'
import { StudioWidgets } from '../../overlay-widgets/window/index.ts'
import { DesignDesk } from './design-desk.ts'

const settled = () => wait(0)

/** A creator with an open project, beside a main process that keeps one configuration. */
async function openDesk() {
  // Replaced by a new object at a save, so comparing by identity shows whether one took place.
  let saved = normalizeOverlayStudioConfig({})
  const bridge = {
    overlayStudioConfig: vi.fn(async () => saved),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>) => {
      saved = withEdit(saved, normalizeOverlayStudioConfig({ ...saved, ...edit }))
      return saved
    }),
    overlayRestorePoint: vi.fn(async () => ({ createdAt: '', scene: saved.scenes[0]! })),
    internalDesignAvailable: async () => false,
  }
  const { shell, push } = openFakeWindow()
  // Signs the creator in before editing is created; the second test of creators pushes another id
  // over this one.
  push({ paired: true, creatorId: 'ann' })
  const editing = createEditing(shell, bridge as never)
  await settled()
  const widgets = new StudioWidgets()
  // The goal alone depends on a module, which the switches below list as disabled. That is what
  // gets "show the goal" refused.
  for (const id of designWidgetIds)
    widgets.provide(id, { label: id, help: '', ...(id === 'goal' && { modules: ['goal'] }) })
  const switches = { list: [{ id: 'goal', enabled: false }] }
  const desk = new DesignDesk({ editing, shell, widgets, switches } as never, bridge as never)
  document.body.append(desk.root)
  // Polls the page until the words appear, since answers arrive after awaited calls.
  const says = (words: string) => vi.waitFor(() => expect(document.body.textContent).toContain(words))
  // Looks only in the open dialog and needs the exact label of the button.
  const press = (name: string) =>
    [...document.querySelectorAll('dialog[open] button')]
      .find(({ textContent }) => textContent === name)!
      .dispatchEvent(new MouseEvent('click'))
  return {
    ...{ bridge, push, editing, desk, says, press },
    saved: () => saved,
    async ask(wish: string, answer: string) {
      // Sets the text directly and clicks the wish's own button, then waits for the answer, so the
      // next step starts from a finished reply.
      document.querySelector('textarea')!.value = wish
      document.querySelector<HTMLElement>('dialog[open] .designWish .actions button')!.click()
      await says(answer)
    },
  }
}
const dialog = () => document.querySelector('dialog[open]')
const READY = 'Nothing has been saved.'
// The desk is appended to the shared document, so texts and dialogs of one test would otherwise be
// found by the next.
beforeEach(() => document.body.replaceChildren())

test('refused sentences leave the project as it was, and a design is saved once its way back is kept', async () => {
  const { bridge, desk, saved, ask, says, press } = await openDesk()
  const before = saved()
  await desk.open()
  // The first half alone would be understood, but the sentence is refused as a whole and the part
  // that wasn't understood is named.
  await ask('hide the chat and do a backflip', 'do a backflip')
  await ask('hide the chat if nobody writes', 'if nobody writes')
  await ask('show the goal', 'Turn it on in Feature Library first.')
  await ask('hide the chat', READY)
  expect(saved()).toBe(before)
  // Fails once only. The first Apply stops at the restore point and leaves the project alone, and
  // the second goes through with the same design.
  bridge.overlayRestorePoint.mockRejectedValueOnce(new Error('ENOSPC: no space left on device'))
  press('Apply')
  await says('Recovery was not confirmed. The design was not applied.')
  expect(saved()).toBe(before)
  press('Apply')
  await says('Reviewed design saved.')
  // The earlier configuration still has its chat, so the save made a new one and didn't alter the
  // old.
  expect([saved().chatEnabled, before.chatEnabled]).toEqual([false, true])
})

test('a save that fails after the copy is never called done', async () => {
  const { bridge, desk, ask, says, press } = await openDesk()
  await desk.open()
  await ask('hide the chat', READY)
  // Here the restore point succeeds and the save itself rejects, so the text must leave open
  // whether the design was stored.
  bridge.saveOverlayStudio.mockRejectedValueOnce(new Error('ENOSPC: no space left on device'))
  press('Apply')
  await says('Design save unconfirmed.')
})

test('another creator ends the review', async () => {
  const { desk, push, ask, bridge } = await openDesk()
  await desk.open()
  await ask('hide the chat', READY)
  // A change of creator alone closes the dialog, with a finished design still waiting in it, and
  // nothing is saved.
  push({ creatorId: 'bob' })
  await vi.waitFor(() => expect(dialog()).toBeNull())
  expect(bridge.saveOverlayStudio).not.toHaveBeenCalled()
})
