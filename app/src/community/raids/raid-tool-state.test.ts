/*
 * Drives the raid controller through whole presses against a fake clock and a scripted service,
 * then checks its view and the requests it sent. The fake request notes its input in the sent list
 * and takes a scripted answer if the test has set one, else a success with the current status or
 * an empty body. Creator, status and answers are looked up at the moment of a call, so a test can
 * change them halfway. Time passes only when a test advances it, which is also what sets off the
 * follow-up looks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import type { UnknownRecord } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'
import type { RaidRequestInput, RaidToolResponse } from './raid-request.ts'
import { RaidController } from './raid-tool-state.ts'

const start = Date.parse('2026-11-12T12:00:00Z')
const connected = { connected: true, live: true, hasRaidScope: true }
const ready = { twitch: connected, kick: { connected: true } }
const at = (seconds: number) => new Date(start + seconds * 1000).toISOString()

let creator: string
let status: UnknownRecord
let sent: RaidRequestInput[]
/** Answers in place of the usual ones. A promise holds its request back. */
let answers: Partial<Record<RaidRequestInput['action'], () => Promise<RaidToolResponse>>>
let raids: RaidController
let storage: PageStorage

const accepted = (body: UnknownRecord): RaidToolResponse => ({ ok: true, status: 200, body })
const refused = (code: string, httpStatus = 409) => ({ ok: false, status: httpStatus, body: { code } })
/**
 * The controller reads the status again after a press and during the follow-up, so those readings
 * are left out when counting what was sent for the creator.
 */
const changes = () => sent.filter(({ action }) => action !== 'status')
/**
 * The async variant also lets waiting promises run, which is why advancing by 0 seconds is enough
 * for an answer to arrive.
 */
const later = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

function openTool(): RaidController {
  return new RaidController({
    creator: () => creator,
    storage,
    changed() {},
    async request(input) {
      sent.push(input)
      // A scripted promise that rejects passes through here and looks to the controller like a
      // request that got lost.
      return (await answers[input.action]?.()) ?? accepted(input.action === 'status' ? status : {})
    },
  })
}

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  creator = 'ann'
  status = ready
  sent = []
  answers = {}
  storage = memoryStorage()
  // Comes after the storage is set, because openTool hands over the storage that exists at that
  // moment.
  raids = openTool()
})
afterEach(() => void vi.useRealTimers())

async function open() {
  raids.open()
  await later(0)
}

test('reads the status once, and again only when somebody presses', async () => {
  await open()
  // Long enough for two follow-up looks, at 30 and 60 seconds, if one had been begun without a
  // raid.
  await later(60)
  expect(sent).toEqual([{ action: 'status' }])
  expect(raids.view.twitch).toMatchObject({ shown: true, form: true, secondary: undefined })
})

test('sends a raid once, offers to cancel it, and tells what Discord made of it', async () => {
  await open()
  const press = Promise.withResolvers<RaidToolResponse>()
  answers['twitch-start'] = () => press.promise
  const first = raids.startTwitch('Pal')
  // Nothing has been awaited yet: startTwitch runs up to its request at once, so the button is
  // already busy.
  expect(raids.view.twitch.primary).toMatchObject({ label: 'Starting…', disabled: true, busy: true })
  expect(await raids.startTwitch('Pal')).toBe(false)
  press.resolve(accepted({ discord: 'awaiting_twitch_confirmation' }))
  expect(await first).toBe(true)
  expect(changes()).toHaveLength(1)
  expect(changes()[0]).toMatchObject({ action: 'twitch-start', login: 'pal' })
  expect(raids.view.twitch.secondary?.label).toBe('Cancel raid')
  expect(raids.view.twitch.result).toMatchObject({ text: expect.stringContaining('Raid started.'), tone: 'done' })

  await later(61)
  // The looks at 30 and 60 seconds are behind and found no news; only later readings should add to
  // this number.
  const readings = sent.length
  status = {
    ...ready,
    twitch: { ...connected, discord: { status: 'updated', at: at(90) }, destination: { login: 'pal' } },
  }
  // Now 96 seconds after the start, so the look at 95 has run. Its news differs from the empty key
  // noted before the raid and therefore belongs to this raid. The 90 seconds for cancelling are
  // over as well.
  await later(35)
  expect(raids.view.twitch).toMatchObject({
    secondary: undefined,
    result: { text: 'Twitch confirmed the raid to pal. Discord is updated.', tone: 'done' },
  })
  // Passes the look at 130 seconds, which the news has cleared; hence one reading more and not
  // two.
  await later(60)
  expect(sent).toHaveLength(readings + 1)

  await raids.startTwitch('pal')
  // Raiding the same channel again is a new press, so it must carry a request id of its own.
  expect(new Set(changes().map(({ requestId }) => requestId)).size).toBe(2)
})

test('says in the end that Discord shows no change, also when the tool had read nothing before', async () => {
  status = { ...ready, twitch: { ...connected, discord: { status: 'updated', at: at(-3600) } } }
  // Takes up the creator without reading a status, so the raid begins with nothing to compare
  // against. The first reading after it then sets the mark, and the hour-old news isn't taken for
  // news of this raid.
  raids.reset()
  await raids.startTwitch('pal')
  // One second before the last look at 130; until then the message of the start stays.
  await later(129)
  expect(raids.view.twitch.result.tone).toBe('done')
  await later(2)
  expect(raids.view.twitch.result).toMatchObject({ text: expect.stringContaining('no change'), tone: '' })
})

test.each([
  ['lost', () => Promise.reject(new Error('fetch failed'))],
  ['given up on the way', async () => refused('unconfirmed', 502)],
])('an answer that is %s reads as not confirmed, and nothing is sent again', async (_, answer) => {
  await open()
  answers['twitch-start'] = answer
  answers['kick-record'] = () => Promise.reject(new Error('fetch failed'))
  await raids.startTwitch('pal')
  await raids.recordKick('pal')
  // Outlasts all the follow-up times, so a repeated request would show in the count below.
  await later(300)
  expect(changes()).toHaveLength(2)
  expect(raids.view.twitch.result.text).toBe(
    'Twitch did not confirm whether the raid started. Check Twitch before trying again.',
  )
  expect(raids.view.kick.result.text).toContain('did not get an answer')
  expect(raids.view.twitch.primary.disabled).toBe(false)
})

test('a recorded Kick raid can be taken back for as long as the service says', async () => {
  await open()
  const old = Promise.withResolvers<RaidToolResponse>()
  answers.status = () => old.promise
  // This reading takes the held-back answer at once; the reading that follows the recording gets
  // the newer one set below and replaces it.
  raids.retry()
  answers.status = async () => accepted({ kick: { connected: true, undoAvailable: true, undoUntil: at(120) } })
  answers['kick-record'] = async () => accepted({ undoUntil: at(120), discord: 'updated' })
  await raids.recordKick('@SomePal')
  // What was read before the raid knows nothing of it.
  old.resolve(accepted(ready))
  await later(1)
  expect(changes()[0]).toMatchObject({ slug: 'somepal' })
  // The raid was saved at second 0 with undo until 120, and one second has passed, so 119 seconds
  // are left.
  expect(raids.view.kick.secondary?.label).toBe('Undo (1:59)')
  expect(raids.view.kick.result.text).toContain('pick somepal.')
  answers['kick-undo'] = async () => refused('undo_expired')
  // Back to the usual status, which offers no undo, so the reading after the refusal agrees with
  // it.
  answers.status = undefined
  await raids.undoKick()
  expect(changes()[1]).toEqual({ action: 'kick-undo' })
  expect(raids.view.kick).toMatchObject({ secondary: undefined, result: { tone: 'error' } })
  expect(raids.ticking).toBe(false)
})

test('an answer to another creator is dropped', async () => {
  await open()
  const press = Promise.withResolvers<RaidToolResponse>()
  answers['kick-record'] = () => press.promise
  const pressed = raids.recordKick('pal')
  creator = 'ben'
  await open()
  press.resolve(accepted({ undoUntil: at(120) }))
  // Opening the tool for the other creator replaced the state the press had started with, so its
  // late answer changes nothing.
  expect(await pressed).toBe(false)
  expect(raids.view.kick).toMatchObject({ secondary: undefined, result: { text: '' } })
  creator = ''
  // The voice path notices the change of creator by itself, without the tool being opened, and
  // sends nothing while nobody is signed in.
  expect(await raids.recordKickByVoice('pal')).toBe('Connect a creator profile before recording a Kick raid.')
  expect(changes()).toHaveLength(1)
})

test('says what hinders: an unknown name, a missing permission, a service that is away', async () => {
  answers.status = async () => ({ ok: false, status: 0, body: { code: 'offline' } })
  await open()
  expect(raids.view).toMatchObject({ retry: true, state: expect.stringContaining('could not reach') })
  answers.status = async () => accepted({ twitch: { connected: true, needsReconnect: true } })
  raids.retry()
  await later(0)
  expect(raids.view.twitch).toMatchObject({ form: false, connect: { reconnect: true } })
  expect(raids.view.kick.connect).toMatchObject({ text: 'Connect Kick to raid there.', reconnect: false })
  // Both names fail before a request is made: one contains spaces, the other is shorter than the 2
  // characters a Kick name needs.
  expect([await raids.startTwitch('not a name'), await raids.recordKick('x')]).toEqual([false, false])
  expect(changes()).toHaveLength(0)
})

test('a raid that counts down can still be cancelled after the window was loaded anew', async () => {
  await open()
  await raids.startTwitch('pal')
  await later(60)
  // A second controller over the same storage stands for the reloaded window. 30 of the 90 seconds
  // are left.
  raids = openTool()
  await open()
  expect(raids.view.twitch.secondary?.label).toBe('Cancel raid')
  await raids.cancelTwitch()
  // Cancelling has written 0 to the storage, so another reload must not bring the button back.
  raids = openTool()
  await open()
  expect(raids.view.twitch.secondary).toBeUndefined()
})
