/*
 * Checks that a change of creator leaves nothing of the first one behind. The control center is
 * filled with a mark, and the app is asked everything in the bridge table as well as what browser
 * sources ask. The same questions are then asked again with the service's answers held back, a
 * second creator is paired, and only then are the answers let go. Late answers, the second
 * creator's own answers, shared files and pushed messages are all searched for the mark, so each
 * step depends on the order of those before it.
 */
import { openTestCenter, type TestCenter } from '@qiv/control-center/testing'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { bridgeTable, type QivBridge } from '../../../bridge-tables.ts'
import { OverlayProjectStore } from '../../../stream/overlay-projects/main/overlay-project-store.ts'
import { normalizeOverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import type { ReliabilityActivity } from '../../../support/reliability-center/alert-delivery.ts'
import type { RequestEntry } from '../../core/bridge-table.ts'
import { creatorFileName } from '../../core/main/index.ts'
import { wait } from '../../core/wait.ts'
import { fetchOverlay, openEvening } from './fake-evening.ts'

/** Stands in everything that belongs to the first creator and their stream, and nowhere else. */
const MARK = 'Zerafine'
/** The first creator's. */
const SPONSOR = '00000000000000000001'

/**
 * The names are tied to the bridge, so an entry for a request that was renamed or removed no
 * longer compiles. The arguments are unknown, so a changed parameter isn't noticed here.
 */
type Inputs = { [Name in keyof QivBridge]?: unknown[] }

/** What the page asks with. A request that isn't listed is asked without anything. */
const inputsOf = (creator: string, word: string): Inputs => ({
  pollAlerts: [0, false],
  saveAlertRule: [{ platform: 'twitch', eventType: 'reward', detail: word }],
  editAlertRule: [{ platform: 'twitch', eventType: 'gift' }, { detail: word }],
  startChat: ['twitch'],
  stopChat: ['kick'],
  chatFollower: ['1', creator],
  setChatLength: [120, creator],
  setChatReaderSettings: [{ chatReaderEnabled: true, chatRetentionDays: 7, chatCooldownSeconds: 5 }, creator],
  sendChatResponse: [{ platform: 'twitch', message: word, expectedCreatorId: creator }],
  fillChatCommand: [{ command: 'sponsors', response: word }],
  changeStreamSession: ['start', creator],
  liveViewers: [creator],
  saveOverlayStudio: [{ creatorLabel: word }, creator],
  overlayStudioConfig: [creator],
  overlayRestorePoint: [{ action: 'save', projectId: 'live', expectedCreatorId: creator }],
  widgetModules: [creator],
  setWidgetModule: [{ creatorId: creator, id: 'poll', enabled: false, revision: '' }],
  importExtraLifeMedia: [{ id: 'break-1', purpose: 'studio', creatorId: creator }],
  extraLifeCommunityCue: [{ creatorId: creator, projectId: 'live', format: 'landscape' }],
  setDesktopVoice: ['natural:af_heart'],
  setPlatformVoices: [{ twitch: { voiceName: 'natural:af_heart' } }],
  startOverlayCountdown: [5],
  designPackStatus: [creator],
  installDesignPack: [creator],
  importDesignPack: [creator],
  exportDesignPack: [creator],
  removeDesignPack: [creator],
  applyDesignPack: [{ creatorId: creator, projectId: 'live', format: 'portrait' }],
  creditsControl: [{ project: 'live', format: 'landscape', action: 'play' }],
  subscriptionGoalStatus: [creator],
  subscriptionGoalControl: [{ creatorId: creator, action: 'settings', label: word, target: 5, expectedRevision: 0 }],
  goalSetStatus: [creator],
  goalSetControl: [creator, { action: 'ticker', ticker: { enabled: true, lines: [{ kind: 'text', text: word }] } }],
  startGiveaway: [{ prizeName: word, keyword: '!enter' }],
  giveawayReveal: [creator],
  saveGiveawayReveal: [creator, 'vault'],
  raidRequest: [creator, { action: 'status' }],
  raidSettings: [creator, { operation: 'load' }],
  gameQueue: [creator],
  gameQueueAction: [{ creatorId: creator, action: 'settings', settings: { title: word } }],
  checkCharityGoal: [{ kind: 'tiltify', reference: word }],
  confirmCharityDonation: [{ projectId: 'live', format: 'landscape', id: '1', name: word, amount: 5 }],
  sharedPoll: [creator],
  sharedPollAction: [
    { creatorId: creator, action: 'start', question: word, options: ['1', '2'], platforms: ['twitch'], duration: 60 },
  ],
  viewerTavrinsStatus: [creator],
  viewerTavrinsAction: [{ creatorId: creator, action: 'settings', revision: '', settings: { maximum: 7 } }],
  exportViewerTavrins: [creator],
  setMode: ['combined'],
  startStreamRecap: [{ name: word, goal: word, platforms: ['twitch'] }],
  restStreamRecap: [],
  recordStreamRecapEvent: [{ type: 'giveaway', title: word }],
  markStreamMoment: [{ recapId: word, title: word }],
  renameStreamMoment: [{ recapId: word, referenceId: word, title: word }],
  endStreamRecap: [{}],
  deleteStreamRecap: [word],
  streamRecap: [word],
  setStreamLiveTimes: [{ recapId: word, platform: 'all', startedAt: '2026-10-18T12:00:00.000Z' }],
  reviewClipFile: [{ recapId: word, referenceId: word, action: 'remove' }],
  refreshRecapProviderSummary: [word],
  copyStreamMoments: [word],
  saveStreamRecap: [word],
  copyStreamRecap: [word],
  shareStreamThanks: [{ recapId: word, destination: 'copy', action: 'copy-message', text: word }],
  saveObsSettings: [{ port: 1, password: 'pass' }],
  setObsScene: [word],
  saveClipSettings: [{ program: 'Studio' }],
  createClip: [word],
  updateBroadcastRoute: [{ id: 'kick', name: word, server: 'rtmp://127.0.0.1/app', key: word }],
  saveBroadcastDestination: [{ server: 'rtmp://127.0.0.1/app', key: word }],
  saveBroadcastMixer: [
    {
      creatorId: creator,
      state: { version: 1, revision: 0, selectedIds: [], channels: [{ id: 'mix', name: word, db: 0, muted: false }] },
    },
  ],
  sponsorStatus: [creator],
  sponsorControl: [creator, { action: 'goal', sponsorId: SPONSOR, change: 'add', amount: 5 }],
  sponsorReport: [creator, SPONSOR, '30d'],
  saveSponsorReport: [creator, SPONSOR, '30d'],
  tavrinHelp: [word, 'private'],
  voiceCommand: [word],
  shoutout: [{ handle: 'someone' }],
  conversationTurn: [word],
  ownerAiPreview: [{ kind: 'reply', message: word }],
  openInternalDesign: ['live'],
  subathonStatus: [creator],
  subathonControl: [{ creatorId: creator, action: 'start' }],
})

/** What a browser source asks for. */
const overlayPaths = [
  '/events?after=0&initialize=0',
  '/studio-state?live=chat&live=goals&live=charity&live=sponsors&live=viewerCrowd',
  '/wheel-events?after=0',
  '/giveaway-display-state',
  '/claim-state',
  '/game-queue-state',
  '/credits-roll?project=live&format=landscape',
]

/** These put another creator in force themselves. */
const accountRequests: (keyof QivBridge)[] = [
  'pairComputer',
  'syncBrowserAccount',
  'cancelBrowserAccount',
  'signOutDesktop',
]

type Request = [name: keyof QivBridge, entry: RequestEntry<unknown[], unknown>]

/**
 * Taken from the table itself, so a new request is asked without being added here; it needs a line
 * in inputsOf only if it takes arguments. The account requests are left out because one of them in
 * the middle of a round would change the creator whose answers are being sorted.
 */
const requests = Object.entries(bridgeTable).filter(
  ([name, { kind }]) => kind === 'request' && !accountRequests.includes(name as keyof QivBridge),
) as Request[]

let center: TestCenter

beforeAll(async () => {
  center = await openTestCenter()
  await center.hand({ do: 'set', path: 'name', value: MARK })
  await center.hand({ do: 'set', path: 'tavrinName', value: MARK })
  await center.hand({ do: 'set', path: 'profile.personality', value: MARK })
  await center.hand({ do: 'message', title: MARK, body: MARK })
  await center.hand({ do: 'platform', platform: 'twitch', live: true, title: MARK })
})
afterAll(() => center.close())

/** An evening whose service can hold back its answers to the first creator. */
async function evening() {
  // A promise resolves once and stays resolved, so an evening can hold answers back a single time.
  // After that the gate is open for good.
  const gate = Promise.withResolvers<void>()
  const state = { holding: false, leaving: false }
  const opened = await openEvening(center, {
    async between(path, key, carryOut) {
      // The second creator's key gets an empty answer to everything and never reaches the center.
      // A mark that turns up after the change must therefore come from what the app itself still
      // holds.
      if (key === 'qivd_second') return {}
      // Answered without the center, so the code that is typed doesn't matter. The key has to be
      // the one that the line above looks for.
      if (path === '/api/bridge/pair' && state.leaving) return { creatorId: 'second', deviceToken: 'qivd_second' }
      // Read before the request is carried out: one that began during the hold still waits when
      // the flag has been cleared meanwhile, and one that begins later passes freely.
      const hold = state.holding
      try {
        return await carryOut()
      } finally {
        // In the finally block, so that refusals are held back as well as answers. The service has
        // done its work by then; only the news of it is late.
        if (hold) await gate.promise
      }
    },
  })
  return { ...opened, state, answer: gate.resolve }
}

test('nothing that the service says of one creator reaches the next', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { core, features, state, answer, pair } = await evening()
  const { code } = await center.hand({ do: 'pair' })
  await pair(String(code))
  await features.account.heartbeat()
  const first = core.account.creatorId
  const sponsor = { id: SPONSOR, fileName: `${SPONSOR}.png`, mimeType: 'image/png', name: MARK, sponsor: true }
  // The sponsor requests in inputsOf name this id, and the asset carries the mark as its name, so
  // their answers have something to give away.
  await new OverlayProjectStore(core).update(core.account.scope(), () => ({
    assets: [normalizeOverlayStudioAsset(sponsor)!],
  }))

  /** What reached the page when its creator had already been replaced. */
  const late: Record<string, unknown> = {}

  /** Asks everything at once. What comes later is in the record when it has come. */
  function askAll(): Record<string, unknown> {
    const answers: Record<string, unknown> = {}
    // Remembered when the question is asked and compared when the answer comes. If the creator is
    // the same, the answer goes to this round's record; if another has taken over, it goes to
    // late.
    const { creatorId } = core.account
    const note = (name: string, asked: Promise<unknown>) => {
      const keep = (said: unknown) =>
        void Object.assign(core.account.creatorId === creatorId ? answers : late, { [name]: said })
      // A rejection is kept as its message, under the same name. The mark is thus found in error
      // texts too, and no failed request is left unhandled.
      asked.then(keep, (error) => keep(error.message))
    }
    // The next creator asks with a neutral word. With the mark in the arguments, a request that
    // merely repeats its input would look like a leak.
    const inputs = inputsOf(creatorId, creatorId === first ? MARK : 'Someone')
    for (const [name, entry] of requests) note(name, core.ask(entry, ...(inputs[name] ?? [])))
    for (const path of overlayPaths) note(path, fetchOverlay(core.server, path))
    return answers
  }
  const marks = [MARK]
  // Searches the JSON text, so the depth at which a mark stands doesn't matter. The optional call
  // is for answers of undefined, which have no JSON text. The marks are read at the time of the
  // search, so those added later count too.
  const marked = (found: Record<string, unknown>) =>
    Object.keys(found).filter((where) => marks.some((mark) => JSON.stringify(found[where])?.includes(mark)))

  await center.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: MARK })
  await center.hand({ do: 'chat', platform: 'twitch', name: MARK, text: MARK })
  // Not a finished record: it fills while the test goes on, and the waits below watch for single
  // names in it.
  const known = askAll()
  await wait(300)
  // Sent a second time because the round above has started things, such as the chat, that may not
  // have been listening when the first ones went out.
  await center.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: MARK })
  await center.hand({ do: 'chat', platform: 'twitch', name: MARK, text: MARK })
  await vi.waitFor(() => expect(known).toHaveProperty('reliabilityActivity'), 10_000)
  // As soon as the giveaway is open.
  await vi.waitFor(() => center.hand({ do: 'enter', name: MARK }), 10_000)
  // A second press while the wheel is being drawn is the first one's.
  await vi.waitFor(() => expect(known).toHaveProperty('spinGiveaway'), 10_000)
  // Trails name no viewer.
  marks.push(...(known.reliabilityActivity as ReliabilityActivity).activity.map(({ id }) => id))
  // Has to be set before the next round, so that its requests are still unanswered when the second
  // creator is paired.
  state.holding = true
  askAll()
  // Long enough for the chat's next poll.
  await wait(800)
  // Ends the hold only for requests that begin from now on. Those of the round above stay at the
  // gate until answer is called.
  Object.assign(state, { holding: false, leaving: true })
  await pair('12345678')
  // Emptied after the change and before the gate opens, so that what is left at the end was pushed
  // while the second creator was in force.
  core.pushed.length = 0
  answer()
  await wait(200)
  // Read before the next round asks anything, so these are the platforms as the change itself left
  // them.
  const { connectedPlatforms, livePlatforms, activePlatforms } = core.status.status()
  const platforms = [...connectedPlatforms, ...livePlatforms, ...activePlatforms]
  const next = askAll()
  await wait(300)
  core.quit.end()

  // Files that carry the first creator's id or file name are theirs and may keep the mark.
  // Everything else is shared with the next creator and is searched.
  const files = [...core.files.texts].filter(
    ([file]) => !file.includes(creatorFileName(first)) && !file.includes(first),
  )
  // Compared as one object, so a failure names every place with a mark at once instead of stopping
  // at the first.
  expect({
    late: marked(late),
    next: marked(next),
    files: marked(Object.fromEntries(files)),
    pushed: marked({ ...core.pushed }),
    platforms,
  }).toEqual({ late: [], next: [], files: [], pushed: [], platforms: [] })
})
