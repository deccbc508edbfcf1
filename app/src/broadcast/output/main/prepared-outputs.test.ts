import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { normalizeLocalAlertConfig } from '../../../support/alerts/local-alert-config.ts'
import { broadcastDesktopAudioKey } from '../../devices/capture-kinds.ts'
import type { BroadcastDevice } from '../../devices/device-inventory.ts'
import { inventoryOf, projectsWith } from '../../devices/fake-projects.ts'
import { createBroadcastPlan } from '../../devices/main/create-plan.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { type OpenOutput, PreparedOutputs, type PreparedOutputsParts } from './prepared-outputs.ts'

function outputs(...devices: Partial<BroadcastDevice>[]) {
  const held = new Set<string>()
  let runs = 0
  const changed = new Listeners<unknown>()
  const plan = createBroadcastPlan('ann', projectsWith(), { mode: 'landscape', sceneIds: ['live'] })
  const parts = {
    core: { overlayOrigin: 'http://127.0.0.1:17841' },
    broadcaster: { owner: { changed } },
    projects: { folder: () => ({ assets: '/assets' }) },
    alerts: { graphics: async () => ({ config: normalizeLocalAlertConfig({}), assetFolder: '/alerts' }) },
    devices: { catalog: { refresh: async () => inventoryOf(...devices), resolve: (key: string) => ({ key }) } },
    plans: { get: () => plan },
    frozen: {
      async create() {
        // Counts up and is never reset, so each preparation of the same plan gets a run of its
        // own.
        runs += 1
        held.add(`run ${runs}`)
        return { id: `run ${runs}` }
      },
      // Has to throw for a run that is gone: `PreparedOutputs` learns from this that an output
      // can't be opened any more.
      info(id: string) {
        if (!held.has(id)) throw new Error('Prepared graphics are unavailable.')
      },
      graphics: () => [],
      plan: () => plan,
      // Does nothing here, so a run leaves `held` only through `release`.
      clearInactive: async () => {},
      release: async (id: string) => void held.delete(id),
    },
  }
  const prepared = new PreparedOutputs(parts as unknown as PreparedOutputsParts)
  let close = () => {}
  // Keeps the `closed` callback instead of calling it, which leaves the output on air until the
  // test ends it.
  const show: OpenOutput = async (_output, { closed }) => {
    close = closed
    return {} as BroadcastCanvasSource
  }
  return {
    held,
    prepared,
    prepare: (...sounds: string[]) => prepared.prepare(plan.id, sounds),
    open: () => prepared.open(plan.id, new AbortController().signal, show),
    // Looks `close` up when called, as `open` replaces it later.
    close: () => close(),
  }
}

test('what is on air keeps its copy until it has ended, whatever is prepared or released meanwhile', async () => {
  const { held, prepare, open, close, prepared } = outputs()
  const first = await prepare()
  await open()
  await expect(open()).rejects.toThrow('This output is open already.')
  // Preparing again releases the first run, which is open and therefore only marked. The second
  // isn't open, so `releaseAll` deletes it at once and the first alone remains.
  const second = await prepare()
  await prepared.releaseAll()
  expect([...held]).toEqual([first.id])
  await expect(open()).rejects.toThrow('Prepare the saved output scenes first.')
  close()
  // Polled, because `closed` starts the release without anybody waiting for it.
  await expect.poll(() => [...held]).toEqual([])
  expect(second.id).not.toBe(first.id)
})

test('a window that was loaded anew while a stream runs can let a canvas join, and leaves nothing held after it', async () => {
  const { held, prepare, open, close, prepared } = outputs()
  const { id, planId } = await prepare()
  await open()
  await prepared.releaseAll()
  expect([...held]).toEqual([id])
  // No prepared output is listed for this plan by now; it is found through the run that is still
  // open.
  expect(prepared.planOf(planId).mode).toBe('landscape')
  close()
  await expect.poll(() => [...held]).toEqual([])
})

test('sounds that would be heard twice are refused, and nothing of it is kept', async () => {
  const sounds = [broadcastDesktopAudioKey, 'qiv:process-audio:42:1']
  const { held, prepare } = outputs(...sounds.map((id) => ({ id, kind: 'audio-input' as const })))
  await expect(prepare(...sounds)).rejects.toThrow('avoid capturing the same audio twice')
  // Had a copy been created before the refusal, `prepare` would have to release it before passing
  // the error on.
  expect([...held]).toEqual([])
})
