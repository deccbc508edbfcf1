import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { normalizeOverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { sponsorsBridge } from '../bridge.ts'
import { type JoinChatOptions, joinChat } from './join-chat.ts'
import { sponsorsOf } from './sponsor.ts'

const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const tea = normalizeOverlayStudioAsset({
  id: '00000000000000000001',
  fileName: '00000000000000000001.png',
  mimeType: 'image/png',
  sponsor: true,
  sponsorBanner: { name: 'Tea' },
  sponsorDetails: { chat: { readReminder: true, script: 'Tea time.', readWhen: 'once20' } },
})!

test.each([-60, 0, 60])('whoever streams with a clock that is %i minutes off is reminded in time', async (off) => {
  const serviceNow = () => Date.now() - off * MINUTE
  const core = await createFakeCore({ saved: { creatorId: 'ann' }, serviceTime: serviceNow })
  await core.api('stream-observations', {})
  const stream = { creatorId: 'ann', id: 'tonight', startedAt: new Date(serviceNow()).toISOString() }
  joinChat(core, {
    account: { changed: new Listeners() },
    projects: { saved: new Listeners() },
    chat: { listen() {}, commands: { provide() {}, ownerOf: () => undefined } },
    session: { atStart: (_: string, begin: () => void) => begin() },
    sponsors: async () => sponsorsOf(normalizeOverlayStudioConfig({ assets: [tea] })),
    live: () => stream,
    isOn: () => true,
  } as unknown as JoinChatOptions)
  const asked = () => core.valuesOf(sponsorsBridge.onSponsorReminder).length
  await vi.advanceTimersByTimeAsync(19 * MINUTE)
  expect(asked()).toBe(0)
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(asked()).toBe(1)
})
