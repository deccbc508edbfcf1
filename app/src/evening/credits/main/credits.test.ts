/*
 * Runs the main side of the credits in a fake studio, presses Play and Stop over the bridge, and
 * fetches the roll as the credits page does. `beforeEach` makes a new studio with credits on the
 * `ending` project. Tests change `module`, `supporters` and `profile` to alter what the running
 * feature sees, and set `meanwhile` to let something happen in the middle of a Play. `profile` and
 * `removed` are made once, so what a test does to them reaches the tests after it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { createFakeStudio, type FakeStudio } from '../../../stream/overlay-projects/main/fake-studio.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { CreditEntry } from '../../stream-reports/stream-recap.ts'
import { creditsBridge } from '../bridge.ts'
import { normalizeCreditsRoll } from '../credits-roll.ts'
import { startCredits } from './index.ts'

const entry: CreditEntry = { category: 'followers', title: 'Skyler followed', platform: 'Twitch', reference: '1' }
let studio: FakeStudio
let module: WidgetModulePreference
let supporters: readonly CreditEntry[]
const filter = { filterBlockedWords: true, blockedWords: ['badword'] }
const profile = { inForce: normalizeProfile({ moderation: filter }) }
/**
 * Removals pile up over the tests, so a later one must not expect to see an account that was
 * removed earlier.
 */
const removed = new RemovedViewers()
let endStream: (creatorId: string) => unknown
/** Happens while the service answers. */
let meanwhile: () => unknown

beforeEach(async () => {
  studio = await createFakeStudio()
  module = { id: 'credits', enabled: true, revision: 'r1', changedAt: '2026-10-18T12:00:00.000Z' }
  meanwhile = () => {}
  // The same entry twice: a roll has to name it once.
  supporters = [entry, entry]
  const { core } = studio
  // A Play asks the service before it begins, and `meanwhile` runs inside that answer. That is the
  // gap in which a test can change the creator, the feature or the roll.
  Object.assign(core, {
    async apiRead() {
      await meanwhile()
      return { modules: [] }
    },
  })
  startCredits(core, {
    projects: studio.projects,
    modules: {
      // A getter, because tests replace `module` as a whole; a fixed list would go on showing the
      // old one.
      get list() {
        return [module]
      },
      applyWidgetModules: async () => {},
    },
    reports: { credits: async () => [...supporters] },
    session: {
      // Keeps what the credits want done at the end of a stream, so a test can end one whenever it
      // likes.
      atEnd(_, part) {
        endStream = part
      },
    },
    words: streamWords(profile, removed),
  })
  const config = await studio.config()
  await studio.save(
    withLayoutFields(config, 'ending', 'landscape', { credits: { enabled: true, closing: 'See you on Friday!' } }),
  )
})

const press = (action: 'play' | 'stop', project = 'ending') =>
  studio.core.ask(creditsBridge.creditsControl, { project, format: 'landscape', action })

/**
 * `known` is the revision that the page already has. The answer goes through the page's own
 * normalizing, so the tests see what a page would see.
 */
async function roll(known = '', project = 'ending') {
  const { body } = await studio.fetch(`/credits-roll?project=${project}&format=landscape&known=${known}`)
  return normalizeCreditsRoll(JSON.parse(String(body)))
}

test('names everybody once, when the creator lets them roll', async () => {
  // The feature was switched at some time and nobody has pressed Play since, so the credits are
  // enabled but stopped.
  expect(await roll()).toMatchObject({ enabled: true, stopped: true })
  await press('play')
  const first = await roll()
  expect(first.closing).toBe('See you on Friday!')
  expect(first.rows).toMatchObject([{ category: 'followers', title: 'Skyler followed', platform: 'Twitch' }])
  expect(first.rows).toHaveLength(1)
  // A page that names the current revision already has the rows and doesn't get them again.
  expect((await roll(first.revision)).rows).toBeUndefined()
  await press('play')
  // The second Play made another revision, so the one from the first no longer matches and the
  // rows come once more.
  expect((await roll(first.revision)).rows).toHaveLength(1)
  await press('stop')
  expect(await roll()).toMatchObject({ stopped: true })
})

test('whoever bears a blocked word is thanked as “A viewer”', async () => {
  // The accent and the digit don't hide `badword`. Only the name is replaced, and the rest of the
  // sentence stays.
  supporters = [entry, { ...entry, title: 'Bádword9 followed', reference: '2' }]
  await press('play')
  expect((await roll()).rows?.map(({ title }) => title)).toEqual(['Skyler followed', 'A viewer followed'])
})

test('whom a platform has removed is in no credits, also where an earlier version kept the sentence alone', async () => {
  const removal = { platform: 'twitch', banned: true, words: '', authorId: '', removedAt: new Date().toISOString() }
  removed.add({ ...removal, account: 'troll', name: 'Troll' })
  const viewer = { name: 'Changed name', platform: 'twitch', account: 'troll' }
  // The second entry has no viewer, so only the name in its sentence can match the removal. The
  // third bears another name but the same account. Both have to go.
  supporters = [
    entry,
    { ...entry, title: 'Troll followed', reference: '2' },
    { ...entry, title: 'Changed name followed', reference: '3', viewer },
  ]
  await press('play')
  expect((await roll()).rows?.map(({ title }) => title)).toEqual(['Skyler followed'])
})

test('whoever is banned or bears a blocked word leaves a roll that has begun, and nobody else does', async () => {
  const follower = (account: string, name: string): CreditEntry => {
    const viewer = { name, platform: 'twitch', account }
    return { category: 'followers', title: `${name} followed`, platform: 'Twitch', reference: account, viewer }
  }
  // Two followers share the name Sam and differ only in their account, so a ban on one must not
  // touch the other.
  supporters = [
    follower('sam1', 'Sam'),
    follower('sam2', 'Sam'),
    follower('spoiler', 'Spoiler'),
    follower('ada', 'Ada'),
  ]
  await press('play')
  const { rows, revision } = await roll()
  // Nothing has changed since the rows were sent, so the list is there but empty.
  expect((await roll(revision)).revised).toEqual([])
  removed.add({
    ...{ platform: 'twitch', banned: true, words: '', authorId: '', removedAt: new Date().toISOString() },
    ...{ account: 'sam2', name: 'Sam' },
  })
  profile.inForce = normalizeProfile({ moderation: { ...filter, blockedWords: ['spoiler'] } })
  // Rows are counted from 0: `rows[1]` is the banned Sam, whose empty title takes the row away,
  // and `rows[2]` keeps its sentence without the name. The first Sam and Ada aren't mentioned
  // because their rows still stand as they were sent.
  expect((await roll(revision)).revised).toEqual([
    { id: rows![1]!.id, title: '' },
    { id: rows![2]!.id, title: 'A viewer followed' },
  ])
  profile.inForce = normalizeProfile({ moderation: filter })
  // With the word allowed again only the banned Sam is left. Revisions are always told against the
  // rows as first sent, so Spoiler's row returns by not being mentioned. Setting the filter back
  // also keeps the later tests free of the extra word.
  expect((await roll(revision)).revised).toHaveLength(1)
})

test('a Play that came too late changes nothing', async () => {
  // The creator changes while the service answers, so the Play would begin for somebody who never
  // pressed it.
  meanwhile = () => studio.become('ben')
  await expect(press('play')).rejects.toThrow('Reconnect your creator account')
  await studio.become('ann')
  // The feature was on when Play was pressed and is off when the answer comes, so it has to be
  // checked after the wait too.
  meanwhile = () => {
    module = { ...module, enabled: false }
  }
  await expect(press('play')).rejects.toThrow('Enable Ending Credits in Feature Library')
  await expect(press('stop', 'gone')).rejects.toThrow('Choose a valid overlay project.')
  module = { ...module, enabled: true }
  // A Stop and the end of the stream both overtake a Play that is still waiting. It must fail
  // instead of starting a roll after it was ended.
  for (const stop of [() => press('stop'), () => endStream('ann')]) {
    meanwhile = stop
    await expect(press('play')).rejects.toThrow('It was stopped before it could start.')
  }
  // None of the refused Plays has left a roll behind.
  expect(await roll()).toMatchObject({ stopped: true })
})

test('names pass by themselves on an ending project, but never on the one that opens the stream', async () => {
  // A switch that was never touched asks for no Play, so what differs below comes from the
  // projects alone.
  module = { ...module, changedAt: null }
  await studio.save(withLayoutFields(await studio.config(), 'live', 'landscape', { credits: { enabled: true } }))
  expect(await roll()).toMatchObject({ enabled: true, stopped: false })
  expect(await roll('', 'live')).toMatchObject({ enabled: true, stopped: true })
  await press('play', 'live')
  expect(await roll('', 'live')).toMatchObject({ stopped: false, rows: [{ title: 'Skyler followed' }] })
  // Once: the scene opens again after every break.
  const later = performance.now() + 61_000
  // The layout names no length, so the roll takes the default 60 seconds. A clock that is 61
  // seconds ahead puts it just past its end.
  vi.spyOn(performance, 'now').mockReturnValue(later)
  expect(await roll('', 'live')).toMatchObject({ stopped: true })
  // The real clock has to be back before the next Play, or that roll would begin at the shifted
  // time.
  vi.mocked(performance.now).mockRestore()
  await press('play', 'live')
  expect(await roll('', 'live')).toMatchObject({ stopped: false, rows: [{ title: 'Skyler followed' }] })
  // Nor on one that had no credits before somebody pressed Play.
  const played = { credits: { enabled: true, onlyByPlay: true } }
  // `brb` isn't the project that is on air all evening, so it is the `onlyByPlay` mark that holds
  // its names back.
  await studio.save(withLayoutFields(await studio.config(), 'brb', 'landscape', played))
  expect(await roll('', 'brb')).toMatchObject({ enabled: true, stopped: true })
})
