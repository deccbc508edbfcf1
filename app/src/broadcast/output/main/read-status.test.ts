import { expect, test } from 'vitest'
import { emptySoundMain } from '../../shared/sound-records.ts'
import { readOutputStatus, type StatusParts } from './read-status.ts'

const delivery = {
  version: 1,
  targetAgreement: 'matched',
  scheme: 'rtmps',
  portClass: 'default',
  processSpawned: true,
  muxProgress: 'observed',
  publicationEvidence: 'unknown',
  transport: null,
}
const events = [{ kind: 'terminal', atMs: 1 }]
const row = (more: object) => ({ id: 'one', attempt: 1, diagnostic: { stage: 'live', events, ...more } })
const route = { id: 'one', enabled: true, server: 'rtmps://live.example/app' }

interface Standing {
  /** The encoder was made ready in this session. */
  ready: boolean
  outputs?: object[]
  routes?: () => Promise<object[]>
}

function status({ ready, outputs = [], routes = async () => [route] }: Standing) {
  // Generation 3 turns up again in the expected diagnostics, which shows that the sound record
  // went through.
  const sound = { version: 1, source: 1, generation: 3, state: 'running', audioCause: null, freeze: 'none' }
  const parts = { renderer: null, worklet: null, rendererBasis: 'none', workletBasis: 'none', clipped: false }
  const state = {
    phase: 'live',
    outputs,
    soundObservation: { ...sound, ...parts, main: emptySoundMain() },
    soundAssociations: [],
  }
  return readOutputStatus({
    core: { host: { system: 'win32', version: '1.0.0' } },
    broadcaster: {
      owner: { sender: () => ({ creatorId: 'ann', sessionId: '1' }), checkOf: () => () => {} },
      activity: { runs: () => true },
      performance: { read: (active: boolean) => (active ? { cpuPercent: 50 } : null) },
    },
    encoding: { videoSettings: () => ({ get: async () => ({ encoder: 'h264_mf' }) }), localCheck: null },
    destinations: {
      // The route and the older destination name different servers, so a result shows which of the
      // two it came from.
      routes: () => ({ list: routes }),
      destination: () => ({ status: async () => ({ configured: true, server: 'rtmp://older.example/app' }) }),
    },
    live: { ready: ready ? { encoder: 'h264_nvenc' } : undefined, state },
    devices: { outputs: { gpuPercent: () => 30 } },
    preview: { state: { active: false, ready: false } },
    recording: () => ({ lastRecording: null }),
  } as unknown as StatusParts)
}

test('what an output noted reaches the studio of its own session alone, and never with a word too many', async () => {
  // The rows differ in one extra field. It costs the second row its whole delivery, not just that
  // field.
  const outputs = [row({ delivery }), row({ delivery: { ...delivery, key: 'nobody-may-see-this' } })]
  const own = await status({ ready: true, outputs })
  expect(own.live.outputs.map(({ diagnostic }) => diagnostic)).toEqual([
    { stage: 'live', events, delivery },
    { stage: 'live', events },
  ])
  expect(own).toMatchObject({ encoder: 'h264_nvenc', performance: { cpuPercent: 50, gpuPercent: 30 } })
  // The observation leaves the live part, where it is null, and is told under diagnostics instead.
  expect([own.live.soundObservation, own.diagnostics.soundObservation?.generation]).toEqual([null, 3])
  expect(JSON.stringify(own)).not.toContain('nobody-may-see-this')

  // The same rows without a ready encoder: events and delivery vanish while the stage stays, and
  // the encoder is the 'h264_mf' of the saved settings.
  const foreign = await status({ ready: false, outputs })
  expect(foreign.live.outputs.map(({ diagnostic }) => diagnostic)).toEqual([{ stage: 'live' }, { stage: 'live' }])
  expect(foreign).toMatchObject({ encoder: 'h264_mf', performance: null, runtimeReady: false })
  expect(foreign.diagnostics).not.toHaveProperty('soundObservation')
})

test('outputs that can not be read leave the rest of the status as it is', async () => {
  expect((await status({ ready: true })).destination).toEqual({ configured: true, server: route.server })
  // A rejected list gives null routes, unlike an empty one. The older server is still named, but
  // its `configured: true` is turned into false.
  const unread = await status({ ready: true, routes: () => Promise.reject(new Error('damaged')) })
  expect(unread).toMatchObject({
    routes: null,
    destination: { configured: false, server: 'rtmp://older.example/app' },
    live: { phase: 'live' },
  })
})
