/*
 * Runs the registered bridge handlers against a studio made for tests, to see that reviewing,
 * saving, page navigation and the hardware check work together. Requests go through
 * `fake.core.ask`, as a page's would, and each test gets a new studio, page and registration. The
 * provider yields nothing, which is enough because every prompt here is an exact command.
 */
import { EventEmitter } from 'node:events'
import { beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { overlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeStudio, type FakeStudio } from '../../overlay-projects/main/fake-studio.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import { frameDesignerBridge as table } from '../bridge.ts'
import { localDesignWidget, reviewLocalDesign } from '../frame-policy.ts'
import { startHardwareCheck } from './hardware-check.ts'
import { registerLocalDesignIntent } from './register.ts'

const selector = { projectId: 'live', format: 'landscape', target: 'camera', revision: 0 } as const

let fake: FakeStudio
let page: EventEmitter
let role: string
/**
 * Neither this count nor `change` is reset between tests, so another test that asks for the
 * hardware would shift the numbers expected below.
 */
let readings = 0
/** What happens while the computer is being looked at. */
let change = async () => {}
beforeEach(async () => {
  fake = await createFakeStudio()
  // Extends the window's own object and returns it, so events emitted on `page` reach the
  // listeners that the registration puts there.
  page = Object.assign(fake.core.usableWindow()!.webContents, EventEmitter.prototype, { id: 1 })
  // Reads `role` at each call, so a test changes the account's rights by assigning to it.
  fake.core.status.provide({ accountEntitlement: () => ({ serviceAdministratorRole: role }) })
  const account = { paired: true, changed: new Listeners<never>(), sessionChanged: new Listeners<void>() }
  const activity = { runs: () => false, settingUp: false }
  role = 'owner'
  const { access } = registerLocalDesignIntent(fake.core, { account, projects: fake.projects, activity } as never, {
    source: 'injected-test-provider',
    async *stream() {},
  })
  // The third argument replaces the real reading of the computer, and `change` lets a test act
  // while that reading is under way.
  startHardwareCheck(fake.core, access, async () => {
    readings += 1
    await change()
    return { logicalCpus: 8, totalMemoryBytes: 1, freeMemoryBytes: 1, freeDiskBytes: 1, gpus: [] }
  })
})

test('a reviewed frame is saved by the editor, and anything else is refused', async () => {
  const { ask } = fake.core
  const editing = new Editing({
    overlayStudioConfig: fake.config,
    saveOverlayStudio: (edit, id) => fake.save(edit, id),
  })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const { reviewId } = await ask(table.localDesignOpen, selector)
  const preview = await ask(table.localDesignRequest, { reviewId, prompt: 'Set width to 40%' })
  if ('clarification' in preview) throw new Error(preview.clarification)
  // Makes a save from any patch but sends the receipt of the one preview, so a test can offer a
  // frame that differs from the reviewed one.
  const apply = (patch: object) =>
    editing.saveReviewed(
      (config) => {
        const { widgets } = reviewLocalDesign(JSON.stringify(patch), editing.project, 'camera')
        return withLayoutFields(config, 'live', 'landscape', { widgets })
      },
      (edit, creator) => ask(overlayProjectsBridge.saveOverlayStudio, edit, creator, undefined, preview.receipt),
    )
  // 41 isn't the reviewed 40, so the save is refused. The refusal comes before the review is used
  // up, so the receipt still serves the right patch after a reload.
  expect(await apply({ widthPercent: 41 })).toBe(false)
  await editing.load()
  expect(await apply({ widthPercent: 40 })).toBe(true)
  const [live] = (await fake.config()).scenes
  expect(localDesignWidget(live!, 'camera').widthPercent).toBe(40)
  // The save before this one used up the receipt.
  expect(await apply({ widthPercent: 30 })).toBe(false)
})

test('a review goes with the page that opened it', async () => {
  const { ask } = fake.core
  expect(await ask(table.localDesignStatus)).toEqual({ available: true, source: 'injected-test-provider' })
  const { reviewId } = await ask(table.localDesignOpen, selector)
  // A frame inside the page may navigate without ending the review; the request that follows shows
  // it is still alive.
  page.emit('did-start-navigation', { isMainFrame: false })
  await ask(table.localDesignRequest, { reviewId, prompt: 'Set width to 40%' })
  page.emit('did-start-navigation', { isMainFrame: true })
  const gone = ask(table.localDesignRequest, { reviewId, prompt: 'Set width to 30%' })
  await expect(gone).rejects.toThrow('Your local design context changed.')
  // Opening and navigating have left exactly one listener on the page, so they don't pile up.
  expect(page.listenerCount('did-start-navigation')).toBe(1)
})

test('the computer is looked at once for all who ask, and for the owner alone', async () => {
  const ask = () => fake.core.ask(table.localDesignHardware)
  // The second asker finds the first reading still running and shares it, which is why the count
  // stays at 1.
  const [one, other] = await Promise.all([ask(), ask()])
  expect([one.capacity, other, readings]).toEqual(['manual', one, 1])
  role = 'staff'
  // The role is checked before anything is read, so this refusal adds nothing to the count.
  await expect(ask()).rejects.toThrow('Local AI computer checks are unavailable for this account.')
  role = 'owner'
  // The account changes during the reading. The reading completes and is counted, but the check
  // after it withholds the result: one shared reading and this one make 2.
  change = () => fake.become('ben')
  await expect(ask()).rejects.toThrow('Local AI computer checks are unavailable for this account.')
  expect(readings).toBe(2)
})
