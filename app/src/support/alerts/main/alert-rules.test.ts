/*
 * Drives listing, saving, editing and deleting of alerts through bridge requests to a fake app,
 * whose alert service is a small registry kept in memory. A request goes through the bridge to the
 * alert rules, which may ask that registry and then write the creator's config. The tests check
 * the answer, the stored config, and what the registry was asked or holds. Every test starts with
 * a new app and an empty registry. Tests that need a slow, failing or differently answering
 * service replace its handler after the setup, often wrapping the first one.
 */
import { readdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import { JsonFiles } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { alertsBridge } from '../bridge.ts'
import type { SharedAlertRule } from '../shared-alert-rules.ts'
import { createFakeAlerts, type FakeAlerts } from './fake-alerts.ts'

const { deleteAlertRule, editAlertRule, localAlertConfig, onLocalAlertConfig, saveAlertRule, setFollowRepeatWindow } =
  alertsBridge
/**
 * The id equals the name, so tests can delete or match an alert by the gift's name.
 */
const gift = (detail: string) => ({ id: detail, platform: 'tiktok', eventType: 'gift', detail })

interface RegistryRequest {
  operation: string
  rule?: SharedAlertRule
  id?: string
}

let fake: FakeAlerts
let requests: RegistryRequest[]
/**
 * What the service holds. Tests also assign it directly, as if the list had changed without a save
 * from here.
 */
let registered: SharedAlertRule[]

beforeEach(async () => {
  fake = await createFakeAlerts()
  requests = []
  registered = []
  // Answers list, save and delete alike with the whole list. A saved rule replaces the one with
  // its id and moves to the end. It is also echoed, and the save takes the id under which it
  // stores the alert from that echo.
  fake.service['individual-alerts'] = (asked) => {
    const { operation, rule, id } = asked as RegistryRequest
    requests.push(asked as RegistryRequest)
    if (operation === 'delete') registered = registered.filter((known) => known.id !== id)
    if (rule) registered = [...registered.filter((known) => known.id !== rule.id), rule]
    return { rules: registered, activeRuleIds: registered.map((known) => known.id), rule }
  }
})
afterEach(() => fake.dispose())

/**
 * Reads the store directly, because asking for the list would merge in what the service knows.
 */
const stored = async () => (await fake.alerts.store.loadLocalAlertConfig()).rules

test('rules that are saved at once all land, in the order in which they were saved', async () => {
  const names = ['Rose', 'Lion', 'Whale', 'Swan', 'Train', 'Yacht']
  // Nothing is awaited between the six saves. Each must build on the config that the one before it
  // left, or a later write would drop earlier alerts.
  await Promise.all(names.map((name) => fake.core.ask(saveAlertRule, gift(name))))
  expect((await stored()).map(({ detail }) => detail)).toEqual(names)
  expect(requests.map(({ rule }) => rule?.detail)).toEqual(names)
})

test('the service hears of an event, and never of what it plays', async () => {
  const { core } = fake
  await core.ask(saveAlertRule, { ...gift('Rose'), giftId: '5655', soundAssetId: 'cheer', volume: 0.2 })
  // The gift id, sound file and volume stay on this computer; the service gets the bare event with
  // a fixed sound and style.
  expect(requests).toEqual([{ operation: 'save', rule: { ...gift('Rose'), sound: 'chime', graphicStyle: 'classic' } }])
  // Only the volume differs, and the service has already confirmed this event, so no second
  // request goes out. The general follow alert after it isn't sent either.
  await core.ask(saveAlertRule, { ...gift('Rose'), volume: 1 })
  await core.ask(saveAlertRule, { id: 'general-follow', platform: 'all', eventType: 'follow' })
  expect(requests).toHaveLength(1)
  // The id stays Rose while the event becomes Lion. That is a changed event, so it is sent, and
  // the delete below still goes by the id Rose.
  await core.ask(saveAlertRule, { ...gift('Rose'), detail: 'Lion' })
  await core.ask(deleteAlertRule, 'Rose')
  await core.ask(deleteAlertRule, 'general-follow')
  expect(requests.slice(1).map(({ operation }) => operation)).toEqual(['save', 'delete'])
  expect(await stored()).toEqual([])
})

test('deleting one alert leaves the others', async () => {
  const { core } = fake
  for (const rule of [gift('Rose'), gift('Lion'), { eventType: 'raid' }]) await core.ask(saveAlertRule, rule)
  await core.ask(deleteAlertRule, 'Lion')
  expect((await stored()).map(({ detail, eventType }) => detail || eventType)).toEqual(['Rose', 'raid'])
  expect(registered.map(({ detail }) => detail)).toEqual(['Rose'])
})

test('an edited rule stays the only one of its event when the service keeps it under another id', async () => {
  const { core, service } = fake
  await core.ask(saveAlertRule, gift('Rose'))
  await core.ask(saveAlertRule, gift('Lion'))
  // Whatever is asked, the service now says that it keeps the rule under the id Lion.
  service['individual-alerts'] = () => ({ rules: [], activeRuleIds: [], rule: { ...gift('Lion'), id: 'Lion' } })
  // The rule comes in as Rose and is kept as Lion. Stored rules with either id give way to it, so
  // two alerts become one, in the place of the first.
  await core.ask(saveAlertRule, { ...gift('Rose'), detail: 'Lion', volume: 0.1 })
  expect(await stored()).toMatchObject([{ id: 'Lion', detail: 'Lion', volume: 0.1 }])
})

test('editors that are open on one alert change only what was edited in each', async () => {
  const { core } = fake
  const bits = { id: 'bits', platform: 'twitch', eventType: 'gift' }
  await core.ask(saveAlertRule, { ...bits, soundAssetId: 'cheer', volume: 0.3 })
  // The second never heard of the first one's alert, as after an answer that was lost.
  await Promise.all([
    core.ask(editAlertRule, { ...bits, volume: 1 }, { visualAssetId: 'hearts' }),
    core.ask(editAlertRule, { ...bits, id: '' }, { soundAssetId: '' }),
  ])
  // The first editor was opened with volume 1 but edited only the picture, so the saved 0.3 stays.
  // The second had no id and was matched by its event; its empty sound removed the saved one.
  expect(await stored()).toEqual([expect.objectContaining({ id: 'bits', visualAssetId: 'hearts', volume: 0.3 })])
  expect((await stored())[0]).not.toHaveProperty('soundAssetId')
  expect(requests).toHaveLength(1)
  await core.ask(deleteAlertRule, 'bits')
  // A start that carries an id was saved once. When neither the id nor the event is found, the
  // edit fails instead of bringing the alert back.
  await expect(core.ask(editAlertRule, bits, { volume: 1 })).rejects.toThrow('deleted meanwhile')
})

test('a reward keeps its alert under another name, and one that was made anew under its name gets its own', async () => {
  const give = (soundAssetId: string, giftId: string, detail: string) => {
    const reward = { id: '', platform: 'twitch', eventType: 'channel-points', detail, giftId }
    return fake.core.ask(editAlertRule, reward, { soundAssetId })
  }
  await give('horn', 'first', 'Airhorn')
  await give('bell', 'first', 'LOUD Airhorn')
  // The name matches the first reward's, but rewards are told apart by their gift id, so this adds
  // a second alert.
  await give('horn', 'second', 'Airhorn')
  expect((await stored()).map(({ giftId, soundAssetId }) => [giftId, soundAssetId])).toEqual([
    ['first', 'bell'],
    ['second', 'horn'],
  ])
})

test('an alert can’t be moved to an event that has one', async () => {
  const { core } = fake
  const target = (detail: string) => ({ ...gift(detail), id: '' })
  for (const name of ['Rose', 'Lion']) await core.ask(editAlertRule, target(name), {})
  // The name matches Rose despite the space and the small letter. The edit is refused before the
  // service is asked or anything is stored.
  await expect(core.ask(editAlertRule, target('Lion'), { detail: ' rose' })).rejects.toThrow(
    'You already have this alert',
  )
  expect((await stored()).map(({ detail }) => detail)).toEqual(['Rose', 'Lion'])
})

test('an alert that moves to every platform needs a name, and is forgotten by the service', async () => {
  const { core } = fake
  await core.ask(saveAlertRule, gift('Rose'))
  await expect(core.ask(editAlertRule, gift('Rose'), { platform: 'all', detail: '' })).rejects.toThrow('Name what')
  // Rose was an event of its own for the service and no longer is under every platform. It is
  // deleted there, or the next list would bring it back.
  await core.ask(editAlertRule, gift('Rose'), { platform: 'all' })
  expect(registered).toEqual([])
  expect((await core.ask(localAlertConfig)).rules).toMatchObject([{ platform: 'all', detail: 'Rose' }])
})

test('an alert that was saved by a gift’s name keeps the gift that it turned out to be for', async () => {
  const { core } = fake
  await core.ask(saveAlertRule, { ...gift('Rose'), giftId: '5655' })
  // Only the case of the name differs, so it still counts as the same gift and its id stays.
  registered = [{ ...gift('Rose'), detail: 'rose' }]
  expect((await core.ask(localAlertConfig)).rules).toMatchObject([{ detail: 'rose', giftId: '5655' }])
})

test('a list takes over what the service knows, and keeps what plays', async () => {
  const { core } = fake
  await core.ask(saveAlertRule, { ...gift('Rose'), giftId: '5655', soundAssetId: 'cheer' })
  // Rose's id now stands for another gift: the sound stays, but the gift id belonged to the old
  // one and goes. Swan is unknown here and gets the default volume and duration.
  registered = [{ ...gift('Rose'), detail: 'Lion' }, gift('Swan')]
  const { rules, overlayUrl } = await core.ask(localAlertConfig)
  expect(overlayUrl).toBe(core.overlayOrigin)
  expect(rules).toMatchObject([
    { id: 'Rose', detail: 'Lion', soundAssetId: 'cheer' },
    { id: 'Swan', volume: 0.8, durationSeconds: 6 },
  ])
  expect(rules[0]).not.toHaveProperty('giftId')
})

test('a service that is slow keeps no alert from being shown or changed, and puts nothing back', async () => {
  const { core, service } = fake
  await core.ask(saveAlertRule, gift('Rose'))
  const answer = service['individual-alerts']!
  const slow = Promise.withResolvers<void>()
  service['individual-alerts'] = async (asked, key) => {
    const list = (asked as RegistryRequest).operation === 'list'
    // The answer is made before the wait, so the late list still contains the Rose that is deleted
    // in the meantime.
    const said = answer(asked, key)
    if (list) await slow.promise
    return said
  }
  expect((await core.ask(localAlertConfig)).rules).toHaveLength(1)
  await core.ask(deleteAlertRule, 'Rose')
  slow.resolve()
  // Gives the late list time to be handled; without this, the check could pass before anything had
  // a chance to come back.
  await wait(50)
  expect(await stored()).toEqual([])
})

test('what a slow service names reaches the page that is open already', async () => {
  const { core, service } = fake
  registered = [gift('Rose')]
  const answer = service['individual-alerts']!
  const slow = Promise.withResolvers<void>()
  service['individual-alerts'] = async (asked, key) => {
    await slow.promise
    return answer(asked, key)
  }
  // The page waits one second for the service, then gets what is stored, here nothing. As no alert
  // changes meanwhile, the late list is stored and announced.
  expect((await core.ask(localAlertConfig)).rules).toEqual([])
  slow.resolve()
  await vi.waitFor(() => expect(core.valuesOf(onLocalAlertConfig)).toHaveLength(1))
  expect(core.valuesOf(onLocalAlertConfig)[0]).toMatchObject({ creatorId: 'ann', config: { rules: [gift('Rose')] } })
})

test('without the service the saved alerts are there, and only general ones change', async () => {
  const { core, service } = fake
  await core.ask(saveAlertRule, gift('Rose'))
  service['individual-alerts'] = refuse(503)
  expect((await core.ask(localAlertConfig)).rules).toHaveLength(1)
  // An alert for a single gift has to reach the service before it is stored, so both its save and
  // its delete fail. The raid below is general and needs no service.
  await expect(core.ask(saveAlertRule, gift('Lion'))).rejects.toThrow('temporarily unavailable')
  await expect(core.ask(deleteAlertRule, 'Rose')).rejects.toThrow('temporarily unavailable')
  await core.ask(saveAlertRule, { eventType: 'raid' })
  expect((await stored()).map(({ eventType }) => eventType)).toEqual(['gift', 'raid'])
})

test.each([
  ['while it waits for its turn', 'Creator changed. Reopen alerts before saving.', 1],
  ['while the service answers', 'Your account changed. Reopen alerts before saving.', 0],
])('a save whose creator leaves %s changes nobody’s alerts', async (_, sentence, queuedBefore) => {
  const { core, service, alerts } = fake
  const become = () => core.settings.replace({ ...core.settings.saved!, creatorId: 'ben' })
  const answer = service['individual-alerts']!
  // The creator changes while a save is being answered. With a Lion save queued first, Rose is
  // still waiting for its turn at that moment; without one, it is Rose's own request.
  service['individual-alerts'] = async (asked, key) => {
    await become()
    return answer(asked, key)
  }
  const before = Array.from({ length: queuedBefore }, () => core.ask(saveAlertRule, gift('Lion')).catch(() => {}))
  await expect(core.ask(saveAlertRule, gift('Rose'))).rejects.toThrow(sentence)
  await Promise.all(before)
  for (const creator of ['ann', 'ben']) {
    expect(core.files.texts.has(alerts.store.folders(creator).config)).toBe(false)
  }
})

test('a locked file keeps its rules; a damaged one is set aside before anything replaces it', async () => {
  const { core, alerts } = fake
  const files = new JsonFiles()
  const { config } = alerts.store.folders()
  // Puts real files on disk behind the app. The methods are bound because they are called on
  // another object than their own.
  Object.assign(core.files, { read: files.read.bind(files), write: files.write.bind(files) })
  await core.ask(saveAlertRule, gift('Rose'))
  await writeFile(config, '{"rules": [')
  expect(await core.ask(localAlertConfig)).toMatchObject({ rules: [], followRepeatWindow: 'always' })
  // Listing sets nothing aside and writes nothing over the damaged file, even though the service
  // knows Rose. Only the change below moves it away.
  expect(await readdir(dirname(config))).toEqual(['alerts.json'])
  expect(core.status.status().alertsTrouble).toContain('is damaged')
  await core.ask(setFollowRepeatWindow, '7d')
  expect((await readdir(dirname(config))).filter((name) => name.includes('unreadable'))).toHaveLength(1)
  expect(core.status.status().alertsTrouble).toBe('')

  // Unreadable but not damaged, like a locked file: its content may be fine, so a change is
  // refused rather than written over it.
  Object.assign(core.files, { read: async () => ({ state: 'unreadable', value: undefined, damaged: false }) })
  await expect(core.ask(setFollowRepeatWindow, '1h')).rejects.toThrow('nothing was changed')
  expect(await new JsonFiles().read(config)).toMatchObject({ value: { followRepeatWindow: '7d' } })
  expect((await core.ask(localAlertConfig)).rules).toEqual([])
})

test.each([
  [{ durationSeconds: 0 }, { durationSeconds: 6, audioDurationSeconds: 6 }],
  [{ durationSeconds: 90 }, { durationSeconds: 60, audioDurationSeconds: 60 }],
  [
    { volume: 1.5, audioStartSeconds: 700 },
    { volume: 1, audioStartSeconds: 600 },
  ],
  [{ volume: 0 }, { volume: 0 }],
  [{ decoration: { frame: true, snowAmount: 150 } }, { decoration: { frame: true, snowAmount: 100 } }],
  [{ decoration: null }, { decoration: undefined }],
  [{ giftRanges: [{ minimum: '10', maximum: '', soundAssetId: 's1', more: 1 }] }, { giftRanges: undefined }],
])('%j is saved as %j', async (input, expected) => {
  const { rules } = await fake.core.ask(saveAlertRule, input as object)
  // Picks just the expected fields; one that wasn't saved reads as undefined, which is how the
  // dropped values are checked.
  const saved = Object.fromEntries(Object.keys(expected).map((field) => [field, rules[0]?.[field]]))
  expect(saved).toEqual(expected)
})

test('gift sizes are kept for a platform’s own gift alert, and a wrong one stops the save', async () => {
  const bits = { platform: 'twitch', eventType: 'gift' }
  const range = { minimum: 10, soundAssetId: 's1' }
  const { rules } = await fake.core.ask(saveAlertRule, { ...bits, giftRanges: [range] })
  expect(rules[0]?.giftRanges).toEqual([range])
  // The range would run from 10 to 5. The whole save fails, so the one alert from before remains.
  const wrong = fake.core.ask(saveAlertRule, { ...bits, giftRanges: [{ ...range, maximum: 5 }] })
  await expect(wrong).rejects.toThrow('no smaller than its starting amount')
  expect(await stored()).toHaveLength(1)
})

test('the alerts are listed also when the disk is full', async () => {
  registered = [gift('Rose')]
  // The merged list can't be written, but the creator is still the same, so the error is swallowed
  // and the list is answered.
  Object.assign(fake.core.files, { write: () => Promise.reject(new Error('ENOSPC: no space left on device')) })
  expect((await fake.core.ask(localAlertConfig)).rules).toMatchObject([gift('Rose')])
})
