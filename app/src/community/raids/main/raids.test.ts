/*
 * Runs the raid handlers on a fake core whose service is a function of each test. Requests enter
 * through the bridge as they would from the window, and every call that gets as far as the service
 * is noted with its path and body. The tests thus check both what the window is told and what was
 * sent, or that nothing was.
 */
import { expect, test } from 'vitest'
import { createFakeCore, foreignPage } from '../../../base/core/main/fake-core.ts'
import { ApiRequestError } from '../../../base/core/main/index.ts'
import { raidsBridge } from '../bridge.ts'
import type { RaidRequestInput } from '../raid-request.ts'
import { readRaidStatus } from '../raid-tool.ts'
import { startRaids } from './index.ts'

/**
 * Starts the handlers for the saved creator `ann`. `answer` plays the service: what it returns is
 * the answer, and what it throws is a failed request. `asked` fills up as calls come in, so read
 * it after asking.
 */
async function openRaids(answer: (path: string) => unknown = () => ({}), paired = true) {
  const asked: [path: string, request: object][] = []
  const core = await createFakeCore({
    saved: { creatorId: 'ann' },
    service(path, request) {
      asked.push([path, request])
      return answer(path)
    },
  })
  startRaids(core, { paired })
  // Another creator than `ann` plays a window that is still open for a different account.
  const ask = (input: RaidRequestInput, creator = 'ann') => core.ask(raidsBridge.raidRequest, creator, input)
  return { core, ask, asked }
}

test('sends each request once, with nothing but its own fields', async () => {
  // One answer serves both: a Twitch start is believed only with `started`, a Kick record only
  // with `recorded`.
  const { ask, asked } = await openRaids(() => ({ started: true, recorded: true }))
  await ask({ action: 'twitch-start', login: ' @Pal ', slug: 'no', requestId: 'r1' })
  await ask({ action: 'kick-record', login: 'no', slug: 'pal', requestId: 'r2' })
  await ask({ action: 'kick-undo', slug: 'no' })
  // Compares the whole list, so a repeated call or an extra field would fail it.
  expect(asked).toEqual([
    ['raid/twitch/start', { login: 'Pal', requestId: 'r1' }],
    ['raid/kick/record', { slug: 'pal', requestId: 'r2' }],
    ['raid/kick/undo', {}],
  ])
})

test('passes refusals on, and calls nothing done that nobody confirmed', async () => {
  const start = { action: 'twitch-start', login: 'pal', requestId: 'r' } as const
  const fail =
    (status: number, body = {}) =>
    () => {
      throw new ApiRequestError(status, body)
    }
  // A code in the body shows that the service itself refused, so this comes back as an answer with
  // its status.
  const refused = await openRaids(fail(409, { code: 'self_raid' }))
  expect(await refused.ask(start)).toMatchObject({ ok: false, status: 409, body: { code: 'self_raid' } })
  // A sign-in page of the network answers everything with "OK"; a proxy gives up before the service does.
  for (const { ask, core } of [await openRaids(foreignPage), await openRaids(fail(504))]) {
    // The raid may have started or not, and an answer would claim to know. The page lacks
    // `started`, and the 504 carries no code.
    await expect(ask(start)).rejects.toThrow()
    // Reading a status changes nothing, so here the same failures may come back as an answer.
    expect((await ask({ action: 'status' })).ok).toBe(false)
    // Without an operation this isn't a Kick confirmation, so the answer has to contain settings.
    await expect(core.ask(raidsBridge.raidSettings, 'ann', {} as never)).rejects.toThrow()
  }
})

test('a platform that a status leaves out isn’t connected, and the other one can raid', async () => {
  const { ask } = await openRaids(() => ({ kick: { connected: true } }))
  const { ok, body } = await ask({ action: 'status' })
  expect([ok, readRaidStatus(body)]).toMatchObject([true, { twitch: { connected: false }, kick: { connected: true } }])
})

test('asks only for the creator whose window it is, on a computer that is connected', async () => {
  const { ask, asked } = await openRaids()
  await expect(ask({ action: 'twitch-cancel' }, 'ben')).rejects.toThrow('Your account changed.')
  // Every object inherits a `constructor`, so this fails if the action is looked up in a plain
  // table without a check.
  await expect(ask({ action: 'constructor' } as never)).rejects.toThrow('Choose a raid action.')
  const unpaired = await openRaids(undefined, false)
  expect(await unpaired.ask({ action: 'status' })).toMatchObject({ status: 401, body: { code: 'unpaired' } })
  // Both lists are empty: the wrong creator, the unknown action and the unpaired computer were all
  // stopped before the service was called.
  expect([...asked, ...unpaired.asked]).toEqual([])
})

test('never reads settings that an answer leaves out as off: the next save would write that to the service', async () => {
  const settings = { incomingRaidShoutoutsEnabled: true, incomingRaidMinimumViewers: 5, incomingRaidTemplate: 'Hi!' }
  // Read anew at each call, so a test step can change what the service says next. This first one
  // reports success but names no settings.
  let answer: object = { ok: true }
  const { core } = await openRaids(() => answer)
  const ask = (operation: string) => core.ask(raidsBridge.raidSettings, 'ann', { operation, ...settings } as never)
  await expect(ask('load')).rejects.toThrow()
  await expect(ask('save')).rejects.toThrow()
  answer = settings
  expect(await ask('load')).toMatchObject(settings)
  answer = { message: 'Announced.' }
  expect((await ask('confirm-kick')).message).toBe('Announced.')
  // A raid is announced, too, where the service has no word for it.
  answer = {}
  // A missing message becomes an empty string, and the confirmation still counts as done.
  expect((await ask('confirm-kick')).message).toBe('')
})
