/*
 * Tests the review bridge against a prepared provider that records what it was asked. They follow
 * a review from opening through generating to its single use, and check who may open one, what may
 * reach the model and what makes a review out of date. Sign-in and project are plain objects that
 * a test changes in between.
 */
import { expect, test } from 'vitest'
import { prepareOverlayDesignRequest } from '../../overlay-projects/overlay-design-proposal.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { answering, proposal } from '../fake-designs.ts'
import { createInternalDesignBridge } from './internal-design-bridge.ts'

/**
 * Loading clones config at the moment of the call, so a test that edits config plays a project
 * saved elsewhere. Identity is copied too: an open review keeps the creator and session that it
 * began with, even when own changes later.
 */
function start(answer: unknown = proposal({ theme: 'neon' })) {
  const config = normalizeOverlayStudioConfig({})
  const own = { creatorId: 'ann', session: {} as object, administrator: true, on: true }
  const provider = answering(answer)
  const load = async () => structuredClone(config)
  const bridge = createInternalDesignBridge({ enabled: () => own.on, identity: () => ({ ...own }), load, provider })
  const project = completeOverlayWidgets(config.scenes.find(({ id }) => id === 'live')!)
  const draft = () => structuredClone(prepareOverlayDesignRequest(project).request)
  return { config, own, provider, bridge, draft }
}

test('answers what would change, and one save uses the review up', async () => {
  const { config, bridge, draft } = start()
  const before = structuredClone(config)
  const id = await bridge.open('live')
  expect(JSON.parse(await bridge.generate(id, 'something loud', draft()))).toEqual(proposal({ theme: 'neon' }))
  expect(config).toEqual(before)
  // The first use removes the review, so the second finds none.
  await bridge.consume(id)
  await expect(bridge.consume(id)).rejects.toThrow('changed')
})

test('the model sees the draft as the window has it', async () => {
  const { provider, bridge, draft } = start(proposal({}))
  const request = draft()
  const border = { style: 'neon', width: 4, color: '#123456' } as const
  // These values exist only in the draft and not in the saved project, so finding them at the
  // provider shows which of the two was sent.
  Object.assign(request.widgets.find(({ id }) => id === 'camera')!, { opacity: 0.5, border })
  expect(JSON.parse(await bridge.generate(await bridge.open('live'), 'nicer', request))).toEqual(proposal({}))
  expect(provider.asked[0]!.request.widgets.find(({ id }) => id === 'camera')).toMatchObject({ opacity: 0.5, border })
})

test('nobody else can open one', async () => {
  for (const lost of [{ on: false }, { administrator: false }, { creatorId: '' }]) {
    // A fresh start for each case, so that one missing condition alone has to close the door.
    const { own, bridge, provider } = start()
    Object.assign(own, lost)
    expect(bridge.available()).toBe(false)
    await expect(bridge.open('live')).rejects.toThrow('unavailable')
    expect(provider.asked).toEqual([])
  }
})

test('nothing but a design reaches the model', async () => {
  const { provider, bridge, draft } = start()
  const id = await bridge.open('live')
  await expect(bridge.generate(id, 'x', { ...draft(), address: 'http://10.0.0.1' })).rejects.toThrow(
    'unsupported settings',
  )
  // The expectation is attached before the cancel, so the rejection has a handler in time.
  // Generating is still waiting for the saved project at that point, which is why the cancel lands
  // before the provider is asked.
  const cancelled = expect(bridge.generate(id, 'x', draft())).rejects.toThrow('canceled')
  bridge.cancel(id)
  await cancelled
  expect(provider.asked).toEqual([])
})

test('a design for an older project or another sign-in is never saved', async () => {
  const { config, own, bridge } = start()
  const [one, two] = [await bridge.open('live'), await bridge.open('live')]
  config.scenes.find(({ id }) => id === 'live')!.theme = 'glass'
  await expect(bridge.consume(one)).rejects.toThrow('saved project changed')
  // Another empty object is enough to count as a new sign-in, because sessions are compared by
  // identity. That check comes before the project is read.
  own.session = {}
  await expect(bridge.consume(two)).rejects.toThrow('changed')
})
