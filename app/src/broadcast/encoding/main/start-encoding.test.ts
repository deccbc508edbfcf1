/*
 * Tries the encoding setup from the window's request to the saved settings, with a test encoder in
 * a temporary folder and a core that needs no real window. The folder is filled while the module
 * loads, because test.runIf must know by then whether the encoder is there. Each test starts a
 * core of its own, but they share the folder, so a file that one of them changes stays changed for
 * those after it.
 */
import { EventEmitter } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { makeTestEncoder } from '@qiv/test-encoder/runtime'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { startBroadcaster } from '../../shared/main/index.ts'
import { encodingBridge } from '../bridge.ts'
import { defaultBroadcastVideoSettings } from '../video-settings.ts'
import { startEncoding } from './start-encoding.ts'

const folder = await mkdtemp(join(tmpdir(), 'qiv-encoder-'))
const installed = await makeTestEncoder(folder)
const requestId = '0f0e0d0c-0b0a-4908-8706-050403020100'
/**
 * 1080p from the defaults with 60 fps, at revision 0: more than the software encoder gets when it
 * was only detected, so the first test can see the settings being lowered.
 */
const settings = { ...defaultBroadcastVideoSettings(), fps: 60 } as const

beforeAll(() => void vi.stubEnv('QIV_TEST_ENCODER', folder))
afterAll(async () => {
  vi.unstubAllEnvs()
  await rm(folder, { recursive: true, force: true })
})

async function start() {
  const core = await createFakeCore({ saved: { creatorId: 'ada' } })
  const page = new EventEmitter()
  // The window's events come from a plain emitter, through which a test can play a navigation. The
  // id is what requests are matched with.
  Object.assign(core.usableWindow()!.webContents, { id: 1, on: page.on.bind(page) })
  const account = { changed: new Listeners(), sessionChanged: new Listeners() }
  const broadcaster = startBroadcaster(core, account as never)
  const encoding = startEncoding(core, broadcaster)
  const taken: string[] = []
  encoding.stageWith(async (_, { encoder }, owner, guard) => ({
    commit() {
      // Throws when the setup is no longer valid, so it has to run before anything is written
      // down.
      guard()
      taken.push(`${encoder} for ${owner.creatorId}`)
    },
    rollback: () => void taken.push('rolled back'),
  }))
  const ensure = (expectedSettingsRevision: number) =>
    core.ask(encodingBridge.ensureBroadcastRuntime, { requestId, expectedSettingsRevision })
  return { core, encoding, taken, ensure, page }
}

test.runIf(installed)(
  'finds the encoder that works, saves what it can do, and has it ready again for each stream',
  async () => {
    const { core, taken, ensure, encoding } = await start()
    const ready = await core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'auto', settings })
    expect(ready).toMatchObject({ encoder: 'h264_mf', videoSettings: { resolution: 720, fps: 30, revision: 1 } })
    expect(await encoding.videoSettings('ada').get()).toEqual(ready.videoSettings)
    // The first save raised the revision from 0 to 1. A request that still expects 0 is answered
    // with an issue instead of an error, and commits nothing: the two entries in taken come from
    // the setup and from ensure(1).
    expect(await ensure(0)).toEqual({ ready: false, issue: 'settings-changed' })
    expect(await ensure(1)).toEqual({ ready: true })
    expect(taken).toEqual(['h264_mf for ada', 'h264_mf for ada'])
    // These settings still carry revision 0 while 1 is saved, so they must not overwrite it.
    const outdated = core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'h264_mf', settings })
    await expect(outdated).rejects.toThrow('[QIV_BROADCAST_SETUP:configuration]')
  },
)

test.runIf(installed)('a window that is loaded anew takes its search for an encoder along', async () => {
  const { core, taken, encoding, page } = await start()
  const setup = core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'auto', settings })
  // Nothing is awaited since the request, so the page goes away while the search is still pending.
  // Revision 0 at the end shows that nothing was saved.
  page.emit('did-start-navigation', { isMainFrame: true })
  await expect(setup).rejects.toThrow('[QIV_BROADCAST_SETUP:encoder]')
  expect([taken, (await encoding.videoSettings('ada').get()).revision]).toEqual([[], 0])
})

test.runIf(installed)('one changed byte starts nothing, and is told in words that hold no path', async () => {
  await writeFile(join(folder, 'ffprobe.exe'), '#!/bin/sh\nexit 0\n')
  const { core, taken, encoding } = await start()
  const setup = core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'auto', settings })
  // The pattern is anchored at both ends, so a path before or after the code would fail it.
  await expect(setup).rejects.toThrow(/^\[QIV_BROADCAST_LOCAL:1:binary:hash-mismatch\]$/)
  expect(encoding.localCheck).toMatchObject({ reason: 'hash-mismatch' })
  expect([taken, (await encoding.videoSettings('ada').get()).revision]).toEqual([[], 0])
})

test('says on another system that broadcasting needs Windows', async () => {
  vi.stubEnv('QIV_TEST_ENCODER', '')
  const { core } = await start()
  const setup = core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'auto', settings })
  await expect(setup).rejects.toThrow('[QIV_BROADCAST_LOCAL:1:manifest:unsupported-platform]')
})

test.runIf(installed)(
  'says that the search for an encoder took too long, and not that a graphics driver is at fault',
  async () => {
    // The test before gave this variable another value.
    vi.stubEnv('QIV_TEST_ENCODER', folder)
    const { core, encoding } = await start()
    // Every time limit has run out from the start, so the test needn't wait for one. The name
    // TimeoutError tells it from an ordinary cancellation.
    const late = vi
      .spyOn(AbortSignal, 'timeout')
      .mockReturnValue(AbortSignal.abort(new DOMException('Late.', 'TimeoutError')))
    const setup = core.ask(encodingBridge.configureBroadcastOutput, { encoder: 'auto', settings })
    await expect(setup).rejects.toThrow('[QIV_BROADCAST_LOCAL:1:generated-probe:process-timeout]')
    late.mockRestore()
    expect(encoding.localCheck).toMatchObject({ reason: 'process-timeout' })
  },
)
