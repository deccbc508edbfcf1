/*
 * Tests starting and ending a stream through the bridge, on a fake core with real destinations and
 * a generated picture source. Each test builds its own scene, commits a checked encoder when it
 * needs one, and then changes routes or saved settings to see who may start, see or keep a stream.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { startDestinations } from '../../destinations/main/index.ts'
import { type BroadcastEncoding, createTestSource, type StageRuntime } from '../../encoding/main/index.ts'
import { startBroadcaster } from '../../shared/main/index.ts'
import { liveBridge } from '../bridge.ts'
import { startLive } from './index.ts'

// Only these two timers are faked; promises still settle by themselves.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

const runtime = { ffmpeg: 'ffmpeg', ffprobe: 'ffprobe', outputRoot: '/', encoder: 'h264_mf' } as const

/**
 * Builds everything for one test. Nothing is verified and no destination exists yet, so each test
 * adds just what it needs.
 */
async function scene() {
  const core = await createFakeCore({ saved: { creatorId: 'creator' } })
  const account = { changed: new Listeners(), sessionChanged: new Listeners() } as unknown as AccountSession
  const broadcaster = startBroadcaster(core, account)
  let stage: StageRuntime | undefined
  // Keeps the staging function that the live part registers, so that verify below can call it
  // directly.
  const encoding = { stageWith: (given: StageRuntime) => (stage = given), verify: async () => runtime }
  const destinations = startDestinations(core, broadcaster)
  const live = startLive(core, broadcaster, { encoding: encoding as unknown as BroadcastEncoding, destinations })
  live.provideOutputs({
    // The plan is landscape only, whichever plan is asked for, which is why a portrait route alone
    // can't be started.
    planOf: () => ({ mode: 'landscape', snapshot: {} as never }),
    open: async () => createTestSource({ size: { width: 1920, height: 1080 } }),
  })
  const verify = async () => {
    const staged = await stage!({} as never, runtime, broadcaster.owner.authority, () => {})
    // Without the commit the staged runtime would not take effect.
    staged.commit()
  }
  return { core, broadcaster, destinations, live, verify }
}

// The refusals are tried in order, and each step clears the obstacle before it, so the next
// message can appear.
test('a stream starts only with a checked encoder, a fitting output and the creator’s word', async () => {
  const { core, destinations, live, verify } = await scene()
  const start = (canvas?: 'landscape' | 'portrait') =>
    core.ask(liveBridge.startBroadcastLive, { planId: 'plan', consent: true, ...(canvas && { canvas }) })
  await expect(start()).rejects.toThrow('Verify output settings')
  await verify()
  await expect(start()).rejects.toThrow('Enable at least one destination')
  await destinations.routes().update({ id: 'a', name: 'A', canvas: 'portrait', server: 'rtmp://h/app', key: 'k' })
  await expect(start()).rejects.toThrow('Select Dual canvas')
  // The cast gets past the type check, to show that an unknown canvas is also refused at run time.
  await expect(start('sideways' as never)).rejects.toThrow('Choose Landscape or Portrait.')
  // The server differs from the earlier one only by its closing slash, and the key is the same, so
  // both routes count as one endpoint.
  const twice = { name: 'B', canvas: 'landscape', server: 'rtmp://h/app/', key: 'k' } as const
  // Updating 'a' again moves it from portrait to landscape, so the canvas no longer blocks the
  // start and the address check is reached.
  for (const id of ['a', 'b']) await destinations.routes().update({ ...twice, id })
  await expect(start()).rejects.toThrow('Use a distinct stream endpoint for each output.')
  // A refused start must leave nothing behind that would still have to be shut down.
  expect(live.session?.needsClose).toBe(false)
})

test('an encoder counts as ready only for whom it was checked', async () => {
  const { core, live, verify } = await scene()
  await verify()
  expect(live.ready).toEqual(runtime)
  // Only the creator changes; the verified runtime is the same, yet it no longer counts as ready.
  await core.settings.replace({ ...core.settings.saved!, creatorId: 'another' })
  expect(live.ready).toBeUndefined()
})

test('how a stream ended is told to its own creator alone', async () => {
  const { core, destinations, live, verify } = await scene()
  await verify()
  await destinations.routes().update({ id: 'a', name: 'Mine', canvas: 'landscape', server: 'rtmp://h/app', key: 'k' })
  await core.ask(liveBridge.startBroadcastLive, { planId: 'plan', consent: true })
  expect(live.state).toMatchObject({ attempt: 1 })
  const { saved } = core.settings
  await core.settings.replace({ ...saved!, creatorId: 'another' })
  // Called by hand, so that the session notices the changed creator and ends its stream.
  live.session?.enforceAccess()
  await vi.waitFor(() => expect(live.session?.needsClose).toBe(false))
  // The ended stream is hidden from the other creator but not forgotten: with the first settings
  // back, attempt 1 shows again below.
  expect(live.state).toBeUndefined()
  await core.settings.replace(saved!)
  expect(live.state).toMatchObject({ attempt: 1 })
})

test('whoever connects this computer anew in the middle of a stream stays on air', async () => {
  const { core, broadcaster, destinations, live, verify } = await scene()
  await verify()
  await destinations.routes().update({ id: 'a', name: 'Mine', canvas: 'landscape', server: 'rtmp://h/app', key: 'k' })
  await core.ask(liveBridge.startBroadcastLive, { planId: 'plan', consent: true })
  const { sessionId } = broadcaster.owner.authority
  // Changes the stored token alone and keeps the creator, unlike the test above.
  const connect = (key: string) =>
    core.settings.replace({ ...core.settings.saved!, encryptedToken: core.storage.protect(key) })
  await connect('qivd_new')
  live.session?.enforceAccess()
  // The stream still runs, and the session id stays the same for as long as it does.
  expect([live.session?.needsClose, broadcaster.owner.authority.sessionId]).toEqual([true, sessionId])
  await live.session?.stop()
  // With the stream stopped, the same kind of reconnect does bring a new session id.
  await connect('qivd_newer')
  expect(broadcaster.owner.authority.sessionId).not.toBe(sessionId)
})
