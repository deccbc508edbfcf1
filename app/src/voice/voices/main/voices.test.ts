/*
 * Drives the voice feature from end to end through bridge requests, with a fake account, service
 * and engine process in place of the real ones. Each test builds its own set with the start
 * helper, then looks at three places: what the service was sent, what the local settings kept, and
 * what the engine was told to do. The temporary folder is shared by all tests and removed at the
 * end.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createFakeAccount, refuse } from '../../../base/account/main/fake-account.ts'
import { voicesBridge } from '../bridge.ts'
import { FakeEngineProcess } from './fake-engine-process.ts'
import { startVoices } from './index.ts'

/** Where the voice's model would lie. */
let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-voices-'))
})
afterAll(() => rm(folder, { recursive: true, force: true }))

/**
 * An empty creator id gives a computer that isn't paired.
 */
async function start(creatorId = 'nina') {
  const fake = await createFakeAccount({ creatorId })
  Object.assign(fake.core.profile, { userData: folder })
  const engine = new FakeEngineProcess()
  // The fakes must be in place before the voices start, since whatever is forked from then on has
  // to be this engine.
  Object.assign(fake.core.desktop, { utilityProcess: { fork: () => engine } })
  const requests: object[] = []
  // Records the request and answers as a service that accepted it, with the change merged into the
  // profile.
  const keep = (request: object) => {
    requests.push(request)
    return { profile: { ...fake.account.profile.tavrinProfile, ...request } }
  }
  Object.assign(fake.service, { voice: keep, 'platform-voices': keep })
  startVoices(fake.core, fake.account)
  return { ...fake, engine, requests }
}

test('a chosen voice is kept in the profile and on this computer, and gets ready', async () => {
  const { core, engine, requests } = await start()
  const status = await core.ask(voicesBridge.setDesktopVoice, 'natural:am_liam')
  expect(status).toMatchObject({
    desktopVoiceName: 'natural:am_liam',
    detail: "Tavrin's voice was saved to the creator profile.",
  })
  expect(requests).toEqual([{ voiceName: 'natural:am_liam' }])
  expect(core.settings.saved?.desktopVoiceName).toBe('natural:am_liam')
  // Saving doesn't wait for the engine, so the warm-up may come after the answer.
  await vi.waitFor(() => expect(engine.asked).toEqual(['warm am_liam']))
})

test('without a creator the voice is kept on this computer alone', async () => {
  const { core, requests } = await start('')
  // The prefix and 200 letters make 208 characters, which are cut to 180.
  const { detail } = await core.ask(voicesBridge.setDesktopVoice, `natural:${'x'.repeat(200)}`)
  expect(detail).toBe("Tavrin's voice was saved on this computer.")
  expect(core.settings.saved?.desktopVoiceName).toHaveLength(180)
  expect(requests).toEqual([])
  await expect(core.ask(voicesBridge.setPlatformVoices, {})).rejects.toThrow('Connect this computer')
})

test("a late answer never puts one creator's voices on another", async () => {
  const { core, service, account } = await start()
  // Signs in another creator while the first one's request is still under way.
  const leave = () => core.settings.replace({ deviceName: '', creatorId: 'omar', encryptedToken: '' })
  const late = {
    profile: { voiceName: 'natural:am_adam', platformVoices: { twitch: { voiceName: 'natural:am_adam' } } },
  }
  for (const path of ['voice', 'platform-voices'] as const) service[path] = () => leave().then(() => late)
  // Nina asks, but Omar is signed in when the answer arrives. It must change neither his profile
  // nor the settings.
  const saving = core.ask(voicesBridge.setPlatformVoices, {})
  await expect(saving).rejects.toThrow('Creator account changed.')
  expect(account.profile.tavrinProfile).toEqual({})
  expect(core.settings.saved).not.toHaveProperty('desktopVoiceName')
})

test('a voice is saved, too, where the answer doesn’t tell the profile', async () => {
  const { core, service } = await start()
  // An answer without a profile counts as success, so the local save still follows.
  service.voice = () => ({})
  await core.ask(voicesBridge.setDesktopVoice, 'natural:am_liam')
  expect(core.settings.saved?.desktopVoiceName).toBe('natural:am_liam')
})

test('a voice that the service refuses is not kept here either', async () => {
  const { core, service } = await start()
  // The service is asked first, so its refusal ends the request before the settings are touched.
  service.voice = refuse(503)
  await expect(core.ask(voicesBridge.setDesktopVoice, 'natural:am_liam')).rejects.toThrow('temporarily unavailable')
  expect(core.settings.saved).not.toHaveProperty('desktopVoiceName')
})

test('speaks, stops, and takes the engine along when the app closes', async () => {
  const { core, engine } = await start()
  expect(await core.ask(voicesBridge.speakNatural, 'Hello', 'natural:af_heart', 1)).toEqual(Uint8Array.of(2))
  // Stopping ends the speech but leaves the engine running; only closing the app kills it.
  expect(await core.ask(voicesBridge.stopSpeaking)).toBe(true)
  expect(engine.kills).toBe(0)
  core.quit.end()
  expect(engine.kills).toBe(1)
  engine.emit('exit', 0)
})
