import { afterEach, expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import { streamingSoftwareBridge as table } from '../bridge.ts'
import { type FakeObsOptions, openFakeObs } from './fake-obs.ts'
import { startStreamingSoftware } from './index.ts'

const opened: { close(): Promise<void> }[] = []
afterEach(async () => {
  vi.useRealTimers()
  for (const obs of opened.splice(0)) await obs.close()
})

async function linked(options: FakeObsOptions = {}, saved: Partial<SavedSettings> = {}) {
  const obs = await openFakeObs(options)
  opened.push(obs)
  const core = await createFakeCore({ saved: { obsPort: obs.port, ...saved } })
  startStreamingSoftware(core, { reports: { record() {} } })
  return { obs, core }
}

test('lists the scenes, switches to one and tells the version, without a password where none is asked for', async () => {
  const said: Record<string, object> = {
    GetVersion: { obsVersion: '32.0.1' },
    GetSceneList: {
      currentProgramSceneName: 'Game',
      scenes: [{ sceneName: 'Game' }, {}, { sceneName: '' }, { sceneName: 'Pause' }],
    },
    SetCurrentProgramScene: {},
  }
  const { obs, core } = await linked({ answer: (type) => said[type] })
  expect(await core.ask(table.testObs)).toEqual({ version: '32.0.1' })
  expect(await core.ask(table.obsScenes)).toEqual({ currentScene: 'Game', scenes: ['Game', 'Pause'] })
  const long = 'ß'.repeat(250)
  expect(await core.ask(table.setObsScene, long)).toEqual({ message: `OBS switched to ${long.slice(50)}.` })
  expect(obs.heard[0]).toEqual({ op: 1, d: { rpcVersion: 1 } })
  expect(obs.heard.at(-1)?.d).toMatchObject({ requestData: { sceneName: long.slice(50) } })
})

test('proves the saved password, which no file and no answer holds', async () => {
  const password = 'correct horse'
  const { obs, core } = await linked({ password })
  await expect(core.ask(table.testObs)).rejects.toThrow('OBS authentication failed. Check the WebSocket password.')
  const settings = { host: ' localhost ', port: obs.port, password }
  expect(await core.ask(table.saveObsSettings, settings)).toEqual({
    host: 'localhost',
    port: obs.port,
    passwordSaved: true,
  })
  expect([...core.files.texts.values()].join()).not.toContain(password)
  expect(await core.ask(table.saveObsSettings, { port: obs.port })).toMatchObject({ passwordSaved: true })
  await core.ask(table.testObs)
})

test.each([
  ['OBS rejected the request.', { answer: () => '' }],
  ['OBS rejected the request.', { answer: () => 501 }],
  ['The replay buffer is off.', { answer: () => 'The replay buffer is off.' }],
  ['OBS closed the request early.', { answer: (_type, _data, socket) => void socket.close() }],
  ['OBS returned an unreadable response.', { answer: (_type, _data, socket) => void socket.send('OBS says hello') }],
] satisfies [string, FakeObsOptions][])('says "%s"', async (sentence, options) => {
  const { core } = await linked(options)
  await expect(core.ask(table.obsScenes)).rejects.toThrow(sentence)
})

test('gives up on an OBS that is silent or not there', async () => {
  const { obs, core } = await linked({ answer: () => undefined })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const asked = core.ask(table.obsScenes)
  await Promise.all([
    expect(asked).rejects.toThrow('OBS did not respond.'),
    vi.waitFor(() => expect(obs.heard).toHaveLength(2)).then(() => vi.advanceTimersByTime(7000)),
  ])
  vi.useRealTimers()
  await obs.close()
  opened.length = 0
  await expect(core.ask(table.obsScenes)).rejects.toThrow('Could not connect to OBS.')
})

test('speaks with this computer alone, whatever the saved file says', async () => {
  const { core } = await linked({}, { obsHost: 'attacker.example' })
  const refusal = 'OBS must be running on this computer.'
  await expect(core.ask(table.obsScenes)).rejects.toThrow(refusal)
  for (const host of ['LOCALHOST', '::1', '192.168.0.7', 'localhost:4455', '127.0.0.1@attacker.example']) {
    await expect(core.ask(table.saveObsSettings, { host, password: 'secret' })).rejects.toThrow(refusal)
  }
  expect(core.settings.saved).toMatchObject({ obsHost: 'attacker.example' })
  expect(core.settings.saved).not.toHaveProperty('obsPasswordEncrypted')
})

test.each([
  [0, 4455],
  [Number.NaN, 4455],
  [70_000, 65_535],
  [-3, 1],
])('takes port %d for %d', async (port, saved) => {
  const { core } = await linked()
  expect(await core.ask(table.saveObsSettings, { port })).toMatchObject({ host: '127.0.0.1', port: saved })
})
