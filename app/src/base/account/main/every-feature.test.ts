/*
 * Puts every feature in one table on stream together and checks which are left after a turn of
 * events: switched off and on, a crash, a change of creator, lost answers. Each entry says how to
 * start the feature, how to recognise it in what the pages are told, and whether it should return.
 * The tests share a flow: begin opens an app, signIn pairs it, the starts run one by one, and
 * shows waits until the pages tell exactly the expected names. Those names are compared in the
 * table's order, so expected lists have to be filtered from it.
 */
import { openTestCenter, type TestCenter } from '@qiv/control-center/testing'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { bridgeTable as asks } from '../../../bridge-tables.ts'
import { countdownPresentation } from '../../../stream/countdown/countdown-presentation.ts'
import { creatorFolder } from '../../../stream/overlay-projects/main/creator-folder.ts'
import { layerOf } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import { MemoryFiles } from '../../core/main/fake-core.ts'
import type { ModuleId, WidgetModulePreference } from '../../core/service-contract.ts'
import { accountBridge } from '../bridge.ts'
import { type Evening, type EveningOptions, fetchOverlay, openEvening } from './fake-evening.ts'

/** What the stream's pages are told, as far as the features below look at it. */
interface Told {
  charity?: unknown
  chat: { authorName: string }[]
  config: { assets: { sponsor: boolean }[] } & Parameters<typeof countdownPresentation>[0]
  credits: { enabled: boolean; stopped: boolean }
  goals?: { subscription?: unknown }
  poll?: unknown
  prizeName?: string
  queue?: { mode: string }
  subathon?: { mode: string }
  supporters: unknown[]
  viewerCrowd: { players: unknown[] }
}

/** Something that a creator puts on stream, and what is left of it when the evening takes a turn. */
interface OnStream {
  module: ModuleId
  start(evening: Evening, creatorId: string): Promise<unknown>
  /**
   * Any truthy value counts as seen, so an entry may return the thing itself or a comparison. The
   * module's preference is passed along for features whose visibility depends on it, as the
   * countdown's does.
   */
  seen(told: Told, module: WidgetModulePreference): unknown
  /** Why it can't be switched off while it stands on stream. */
  staysOn?: string
  /** It stands there again once it is switched on again; otherwise the creator starts it anew. */
  comesBack: boolean
  /** It stands there again after a crash, and when its creator has signed out and in again. */
  kept: boolean
}

/** Changes what the creator has saved of the project that is on air. */
async function editProject({ core }: Evening, layout: object, project = 'live'): Promise<void> {
  // Reads the whole configuration, changes one project's landscape layout and saves the whole
  // again. Two edits at the same time could overwrite each other, so callers wait for one before
  // starting the next.
  const config = await core.ask(asks.overlayStudioConfig)
  await core.ask(asks.saveOverlayStudio, withLayoutFields(config, project, 'landscape', layout))
}

/** The one picture in the creator's library. */
const picture = { id: '00000000000000000001', fileName: '00000000000000000001.png', mimeType: 'image/png' }

const features: Record<string, OnStream> = {
  poll: {
    module: 'poll',
    start({ core }, creatorId) {
      const poll = { question: 'Which map?', options: ['Ice', 'Fire'], platforms: ['twitch' as const] }
      return core.ask(asks.sharedPollAction, { creatorId, action: 'start', ...poll, duration: 60, allowChanges: false })
    },
    seen: ({ poll }) => poll,
    comesBack: false,
    kept: false,
  },
  queue: {
    module: 'queue',
    start: ({ core }, creatorId) => core.ask(asks.gameQueueAction, { creatorId, action: 'open' }),
    seen: ({ queue }) => queue?.mode === 'open',
    comesBack: true,
    kept: false,
  },
  subathon: {
    module: 'subathon',
    start: ({ core }, creatorId) => core.ask(asks.subathonControl, { creatorId, action: 'start' }),
    seen: ({ subathon }) => subathon?.mode === 'running',
    comesBack: false,
    kept: false,
  },
  goal: {
    module: 'goal',
    start: ({ core }, creatorId) => core.ask(asks.subscriptionGoalControl, { creatorId, action: 'start' }),
    seen: ({ goals }) => goals?.subscription,
    comesBack: true,
    kept: true,
  },
  countdown: {
    module: 'countdown',
    start: ({ core }) => core.ask(asks.startOverlayCountdown, 10),
    // The page is told only the configuration, and whether a countdown is visible is worked out
    // from that and the present time. The same function is called here with the current clock.
    seen: ({ config }, module) => countdownPresentation(config, module, false, Date.now()).visible,
    comesBack: false,
    kept: true,
  },
  chat: {
    module: 'chat',
    async start({ core }) {
      await core.ask(asks.startChat, 'twitch')
      // Comes after the chat has been started, and under a name of its own: the crowd's entry
      // writes as Ben, and his message must not make the chat count as seen.
      await center.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'Hello!' })
    },
    // The giveaway writes there too, whenever it likes.
    seen: ({ chat }) => chat.some(({ authorName }) => authorName === 'Ada'),
    comesBack: false,
    kept: false,
  },
  crowd: {
    module: 'tavrins',
    async start({ core }) {
      await core.ask(asks.startChat, 'twitch')
      await center.hand({ do: 'chat', platform: 'twitch', name: 'Ben', text: 'Good evening!' })
    },
    seen: ({ viewerCrowd }) => viewerCrowd.players.length > 0,
    comesBack: false,
    kept: false,
  },
  supporters: {
    module: 'supporters',
    async start({ core }) {
      // Takes the present position first, so that only events after it can end the wait below.
      const { cursor } = await core.ask(asks.pollAlerts, 0, true)
      await center.hand({ do: 'event', platform: 'twitch', kind: 'sub', name: 'Skyler' })
      // The window takes an answer that is a second old.
      const heard = async () => expect((await core.ask(asks.pollAlerts, cursor, false)).events).not.toEqual([])
      await vi.waitFor(heard, { timeout: 10_000, interval: 500 })
    },
    seen: ({ supporters }) => supporters.length > 0,
    comesBack: true,
    kept: false,
  },
  sponsors: {
    module: 'sponsors',
    async start(evening) {
      // Relies on the picture that begin puts in the library; without it there would be no first
      // asset to turn into a layer.
      const { assets } = await evening.core.ask(asks.overlayStudioConfig)
      await editProject(evening, { layers: [{ ...layerOf(assets[0]!), sponsor: true }] })
    },
    seen: ({ config }) => config.assets.some(({ sponsor }) => sponsor),
    comesBack: true,
    kept: true,
  },
  charity: {
    module: 'charity',
    start: (evening) =>
      editProject(evening, { charityEnabled: true, charityGoal: { kind: 'tiltify', reference: '123456' } }),
    seen: ({ charity }) => charity,
    comesBack: true,
    kept: true,
  },
  credits: {
    module: 'credits',
    async start(evening) {
      // The credits are set up in the project called ending, and onStream asks for the roll of
      // that same project. Changing one without the other would make them look absent.
      await editProject(evening, { credits: { enabled: true } }, 'ending')
      await evening.core.ask(asks.creditsControl, { project: 'ending', format: 'landscape', action: 'play' })
    },
    seen: ({ credits }) => credits.enabled && !credits.stopped,
    comesBack: false,
    kept: true,
  },
  giveaway: {
    module: 'giveaways',
    start: ({ core }) => core.ask(asks.startGiveaway, { prizeName: 'A mug', keyword: '!enter' } as never),
    seen: ({ prizeName }) => prizeName,
    staysOn: 'Close the current giveaway first.',
    comesBack: true,
    kept: true,
  },
}
/**
 * Both lists keep the table's order. By the flags above, kept is goal, countdown, sponsors,
 * charity, credits and giveaway.
 */
const all = Object.keys(features)
const kept = all.filter((name) => features[name]!.kept)

let center: TestCenter
const open: Evening[] = []

beforeEach(async () => {
  center = await openTestCenter()
  await center.hand({ do: 'platform', platform: 'twitch', live: true, title: 'A long evening' })
})
afterEach(async () => {
  // The apps end before the center closes, so that they don't go on asking a service that is gone.
  // The crash test has ended its first evening already, so ending has to bear a second call.
  // Taking everything out of the list leaves it empty for the next test.
  for (const { core } of open.splice(0)) core.quit.end()
  await center.close()
})

async function begin(options?: EveningOptions): Promise<Evening> {
  const evening = await openEvening(center, options)
  const { core } = evening
  // The id comes from the center because a fresh app has no creator before signIn.
  const { creators } = (await center.hand({ do: 'state' })) as { creators: { id: string }[] }
  const { config } = creatorFolder(core.profile.userData, creators[0]!.id)
  // Written only where no configuration exists. The crash test begins with copied files, and
  // overwriting them would throw away the very projects that it wants to see again.
  if (!core.files.texts.has(config)) await core.files.write(config, { assets: [picture] })
  open.push(evening)
  return evening
}

async function signIn(evening: Evening, creator = 'Robin'): Promise<void> {
  const { code } = await center.hand({ do: 'pair', creator })
  await evening.pair(String(code))
  await evening.features.account.heartbeat()
}

const modulesOf = ({ core }: Evening) => core.ask(asks.widgetModules, core.account.creatorId)

/** The features that viewers see: a page shows nothing of what is switched off. */
async function onStream(evening: Evening): Promise<string[]> {
  const read = async (path: string) =>
    JSON.parse(((await fetchOverlay(evening.core.server, path)) as { body: string }).body)
  // These are the names that the pages use, which differ from the table's in places: goals for
  // goal, viewerCrowd for crowd.
  const names = ['poll', 'queue', 'subathon', 'goals', 'chat', 'viewerCrowd', 'supporters', 'charity']
  const told: Told = {
    ...(await read(`/studio-state?${names.map((name) => `live=${name}`).join('&')}`)),
    ...(await read('/giveaway-display-state')),
    credits: await read('/credits-roll?project=ending&format=landscape'),
  }
  // A feature needs both an enabled module and something told to the pages. With nobody signed in
  // there are no preferences to ask for, so the result is empty.
  const modules = evening.core.account.creatorId ? await modulesOf(evening) : []
  return all.filter((name) => {
    const module = modules.find(({ id }) => id === features[name]!.module)
    return module?.enabled && features[name]!.seen(told, module)
  })
}

/**
 * Asks again until the list matches or ten seconds have passed, since some features take a moment
 * to appear or go. The match is exact: one feature too many fails just as one too few does.
 */
const shows = (evening: Evening, names: string[]) =>
  vi.waitFor(async () => expect(await onStream(evening)).toEqual(names), 10_000)

async function busyEvening(): Promise<Evening> {
  const evening = await begin()
  await signIn(evening)
  // One after the other, because several entries read and save the same configuration.
  for (const { start } of Object.values(features)) await start(evening, evening.core.account.creatorId)
  await shows(evening, all)
  return evening
}

test('a feature that is switched off leaves the stream alone, and comes back only where nobody has to start it', async () => {
  const evening = await busyEvening()
  async function turn(id: ModuleId, enabled: boolean): Promise<void> {
    // Read anew before each change, as the same module is switched twice and the request has to
    // carry the revision that is in force.
    const { revision } = (await modulesOf(evening)).find((module) => module.id === id)!
    await evening.core.ask(asks.setWidgetModule, { creatorId: evening.core.account.creatorId, id, enabled, revision })
  }
  // What should be visible while nothing is switched off. It starts with all twelve. The poll goes
  // first and doesn't come back, so eleven are left; the queue then takes it to ten while it is
  // off, and back to eleven.
  let left = all
  for (const name of all) {
    const { module, staysOn, comesBack } = features[name]!
    if (staysOn) {
      await expect(turn(module, false)).rejects.toThrow(staysOn)
      continue
    }
    const others = left.filter((other) => other !== name)
    await turn(module, false)
    await shows(evening, others)
    await turn(module, true)
    if (!comesBack) left = others
    await shows(evening, left)
  }
})

test('after a crash the stream shows what needs nobody to start it', async () => {
  const evening = await busyEvening()
  const files = new MemoryFiles()
  // Copied before the app ends, so that nothing it writes on its way out is in the copy. That is
  // what makes this a crash and not an orderly quit.
  for (const [path, body] of evening.core.files.texts) files.texts.set(path, body)
  evening.core.quit.end()
  await shows(await begin({ files }), kept)
})

test('nothing of a creator who signs out stays on stream, also not for the next one, and all that was kept is there when they return', async () => {
  const evening = await busyEvening()
  await evening.core.ask(accountBridge.signOutDesktop)
  // Checked at once, without the patience of shows: the stream has to be empty as soon as signing
  // out is done.
  expect(await onStream(evening)).toEqual([])
  await center.ask('POST', '/page/sign-in', { origin: center.origin }, JSON.stringify({ name: 'Mia' }))
  await signIn(evening, 'Mia')
  expect(await onStream(evening)).toEqual([])
  await evening.core.ask(accountBridge.signOutDesktop)
  await signIn(evening)
  await shows(evening, kept)
})

test('with every first answer of the service lost, pressing again brings each feature on stream', async () => {
  const asked = new Set<string>()
  const state = { losing: false }
  const evening = await begin({
    async between(path, _key, carryOut) {
      // Carried out first and lost afterwards, so the service has already done what was asked.
      // Pressing again therefore meets work that is done, which is harder than repeating a request
      // that never arrived.
      const answer = await carryOut()
      if (!state.losing || asked.has(path)) return answer
      asked.add(path)
      throw new Error('The connection was lost.')
    },
  })
  await signIn(evening)
  // Set only after signing in, so that pairing and the first check-in get their answers.
  state.losing = true
  for (const { start } of Object.values(features)) {
    let pressing = true
    // Answers are lost once for each path, not for each press. A start that uses two new paths can
    // fail twice, once at each, and succeed at the third press. Running out of presses raises
    // nothing here; the check at the end shows what is missing.
    for (let presses = 0; pressing && presses < 3; presses += 1) {
      pressing = await start(evening, evening.core.account.creatorId).then(
        () => false,
        () => true,
      )
    }
  }
  await shows(evening, all)
})
