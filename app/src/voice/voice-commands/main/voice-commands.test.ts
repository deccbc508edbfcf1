/*
 * Runs the three voice handlers against a fake core whose service is scripted per test, and checks
 * both what the caller gets back and what the service was sent. The open helper wires everything
 * up and returns the spies; the tests then ask through the same bridge entries as the window does.
 */
import { expect, test, vi } from 'vitest'
import { createFakeCore, foreignPage, type ScriptedService } from '../../../base/core/main/fake-core.ts'
import { voiceCommandsBridge } from '../bridge.ts'
import { startVoiceCommands } from './index.ts'

const { tavrinHelp, voiceCommand, shoutout } = voiceCommandsBridge

/**
 * The service is wrapped in a spy, so tests can read the path and the request of a call. One clip
 * target fails and one succeeds, which is why the spoken reply names OBS alone.
 */
async function open(service: ScriptedService = () => ({ answered: true, response: 'At eight.' }), creatorId = 'nina') {
  const asked = vi.fn(service)
  const core = await createFakeCore({ saved: { creatorId }, service: asked })
  const results = [
    { target: 'Twitch', ok: false, message: '' },
    { target: 'OBS', ok: true, message: '' },
  ]
  const createUniversalClip = vi.fn(async () => ({ message: '', results }))
  startVoiceCommands(core, { createUniversalClip })
  return { core, asked, createUniversalClip }
}

test('the service hears no more of a question than it may, and answers for viewers only when asked to', async () => {
  const { core, asked } = await open()
  expect(await core.ask(tavrinHelp, 'x'.repeat(1000), 'public')).toEqual({ answered: true, response: 'At eight.' })
  // The missing question turns into an empty one, and “Public” with a capital is not on the list,
  // so the audience falls back to private.
  await core.ask(tavrinHelp, undefined as never, 'Public' as never)
  expect(asked.mock.calls.map(([path, request]) => [path, request])).toEqual([
    ['help', { question: 'x'.repeat(900), audience: 'public' }],
    ['help', { question: '', audience: 'private' }],
  ])
})

test('an answer that was meant for another creator reaches nobody', async () => {
  // The promise stays open until the creator has been replaced, so both requests are under way
  // when the change happens.
  const late = Promise.withResolvers<object>()
  const { core } = await open(() => late.promise)
  const asked = [core.ask(tavrinHelp, 'When?', 'private'), core.ask(voiceCommand, 'How are you?')]
  await core.settings.replace({ creatorId: 'omar', encryptedToken: 'other' } as never)
  late.resolve({ response: 'For Nina.' })
  for (const each of asked) await expect(each).rejects.toThrow('Creator changed. Ask again for the current creator.')
})

test('without a creator nothing is asked', async () => {
  // Passing undefined keeps the default service; only the creator id is emptied.
  const { core, asked } = await open(undefined, '')
  await expect(core.ask(voiceCommand, 'How are you?')).rejects.toThrow('Connect your creator profile first.')
  expect(asked).not.toHaveBeenCalled()
})

test('whoever asks hears that a proxy answered in place of the service', async () => {
  const { core } = await open(foreignPage)
  await expect(core.ask(voiceCommand, 'How are you?')).rejects.toThrow('temporarily unavailable')
  await expect(core.ask(shoutout, { handle: 'ada' })).rejects.toThrow('temporarily unavailable')
})

test('a clip needs no service, and talk about clips is no clip', async () => {
  const { core, asked, createUniversalClip } = await open()
  expect(await core.ask(voiceCommand, 'Clip that!')).toMatchObject({ response: 'I saved the moment using OBS.' })
  // None of these asks for a clip, so the count stays at one. The last has 800 letters and reaches
  // the service cut to 500.
  for (const words of ['don’t clip that', 'open the clipboard', 'y'.repeat(800)]) await core.ask(voiceCommand, words)
  expect(createUniversalClip).toHaveBeenCalledTimes(1)
  expect(asked.mock.calls.at(-1)![1]).toEqual({ transcript: 'y'.repeat(500) })
})

test('only a channel’s name leaves the window for a shout-out', async () => {
  const { core, asked } = await open(() => ({ message: 'Done.' }))
  await expect(core.ask(shoutout, { handle: '../ada' })).rejects.toThrow('Say the name')
  await core.ask(shoutout, { handle: 'ada', platform: 'elsewhere' as never })
  // A single request shows that “../ada” was stopped before the service, while the unknown
  // platform was merely left out.
  expect(asked.mock.calls.map(([, request]) => request)).toEqual([{ handle: 'ada' }])
})
