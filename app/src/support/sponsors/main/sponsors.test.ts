/*
 * Tests chat commands, goals, counts, the ledger and reports together, with files in memory and a
 * clock that the tests move by hand. Before each test everything is built anew around one store,
 * so a chat line can pass through SponsorChat into the counts or goals and be read back from the
 * ledger. Counts reach the ledger only with a flush, while goal changes are written at once. Tests
 * that count also stop the counts, since counting starts a timer.
 */
import { beforeEach, expect, test } from 'vitest'
import { MemoryFiles } from '../../../base/core/main/fake-core.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { fakeRecap } from '../../../evening/stream-reports/fake-recap.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { normalizeOverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { LiveQuestion } from '../../../stream/overlay-widgets/main/index.ts'
import { withSponsorIn } from '../sponsor-edits.ts'
import { emptySponsorStats, validateSponsorLedger } from '../sponsor-ledger.ts'
import { buildSponsorReport } from '../sponsor-report.ts'
import { sponsorReportDocument } from '../sponsor-report-document.ts'
import { reportParts } from '../sponsor-report-words.ts'
import { type Sponsor, sponsorsOf } from './sponsor.ts'
import { SponsorChat } from './sponsor-chat.ts'
import { SponsorCounts } from './sponsor-counts.ts'
import { SponsorGoals } from './sponsor-goals.ts'
import { SponsorLedgerStore } from './sponsor-ledger-store.ts'
import { watchPage } from './watch-page.ts'

const PATH = '/ledger.json'
const stream = { creatorId: 'ann', id: 'tonight', startedAt: '2026-12-31T20:00:00.000Z' }

function asset(index: number, banner: object, details: object) {
  const id = `0000000000000000000${index}`
  return normalizeOverlayStudioAsset({
    id,
    fileName: `${id}.png`,
    mimeType: 'image/png',
    sponsor: true,
    sponsorBanner: banner,
    sponsorDetails: details,
  })!
}
/**
 * No unit is given for this goal; the moderator test below shows that its amounts then go to
 * money.
 */
const tea = asset(
  1,
  { name: 'Tea', code: 'T20' },
  { chat: { command: 'tea' }, goal: { enabled: true, target: 50_000 } },
)
/**
 * The name holds a tag so that the report test can see it escaped. This goal counts orders, so
 * both units are covered.
 */
const hats = asset(
  2,
  { name: '<script>Hats</script>' },
  { chat: { command: 'hats' }, goal: { enabled: true, target: 9, unit: 'orders' } },
)

/**
 * The hosts below read these through functions, so a test can change the creator or the time after
 * everything is built.
 */
let creator: string
let now: number
let files: MemoryFiles
let store: SponsorLedgerStore
let goals: SponsorGoals
let counts: SponsorCounts
let chat: SponsorChat
let sponsors: Sponsor[]
let said: string[]
let troubles: string[]

beforeEach(() => {
  creator = 'ann'
  now = 0
  said = []
  troubles = []
  files = new MemoryFiles()
  // Every creator gets the same path here, so this store can't show that creators' files are kept
  // apart.
  store = new SponsorLedgerStore(files, () => PATH)
  sponsors = sponsorsOf(normalizeOverlayStudioConfig({ assets: [tea, hats] }))
  goals = new SponsorGoals({
    creator: () => creator,
    store,
    sponsors: async () => sponsors,
    live: () => stream,
    changed() {},
  })
  counts = new SponsorCounts({ store, now: () => now, failed() {} })
  chat = new SponsorChat({
    sponsors: () => sponsors,
    // Counts straight into the stream above, so no test of a command needs a live report.
    count: (id, platform) => counts.countCommand(stream, id, platform),
    send: async (platform, message, replyTo) => void said.push(`${platform} ${replyTo}: ${message}`),
    // Takes the same way as the creator's own button, so both are checked and queued alike. No
    // unit is passed, which leaves it to the sponsor's goal.
    changeGoal: ({ id }, change, amount) => goals.control(creator, { action: 'goal', sponsorId: id, change, amount }),
    trouble: (sentence) => void troubles.push(sentence),
    serviceNow: () => now,
    now: () => now,
  })
})

let lines = 0
function write(message: string, more: Partial<TavrinChatMessage> = {}): Promise<void> {
  // A new id for each line, because a repeated one is taken for the same message. Tests that want
  // a repeat pass their own id.
  lines += 1
  // Lines are fresh unless a test says otherwise, as old ones aren't counted.
  const publishedAt = new Date(now).toISOString()
  const line = { id: `m${lines}`, platform: 'twitch', authorName: 'Eve', message, publishedAt, ...more }
  return chat.line(line as TavrinChatMessage)
}
const goal = async (id: string) => (await goals.status('ann')).goals[id]

test('a command is answered once in a while in each chat, and every use counts', async () => {
  await write('!TEA please', { id: 'first' })
  // The same id again: neither answered nor counted.
  await write('!tea', { id: 'first' })
  // A new message soon after the first answer. It counts, which makes two for Twitch, but gets no
  // reply.
  await write('!tea')
  await write('!tea', { platform: 'kick', id: 'k' })
  // Counted although nothing is sent to this chat.
  await write('!tea', { platform: 'rumble' })
  now += 300_000
  // Published five minutes before the present, so it isn't counted, and neither is the caught-up
  // line after it. Twitch stays at two.
  await write('!tea', { publishedAt: new Date(0).toISOString() })
  await write('!tea', { catchUp: true })
  expect(said).toEqual(['twitch first: Tea (code T20)', 'kick k: Tea (code T20)'])
  await counts.flush()
  counts.stop()
  expect((await store.get('ann')).streams[0]!.sponsors[tea.id]!.commands).toEqual({ twitch: 2, kick: 1, rumble: 1 })
})

test('a preview in the window takes no second from the page on stream, however slowly that asks', async () => {
  const layout = { widgets: [], hiddenWidgetIds: [], layers: [{ ...tea, assetId: tea.id }] }
  const page = { project: 'live', format: 'landscape', run: '', layout, assets: [tea], isPrivate: false, seen: true }
  const ask = (more: object = {}) =>
    watchPage(counts, stream, { ...page, ...more } as unknown as LiveQuestion, { isOn: true, now, steady: now })
  // Each round takes 8 seconds: the page on stream asks at 0, 8,000 and so on up to 56,000, and
  // the preview 3 seconds after it. The last question on stream is at 56,000, hence 56 seconds.
  // Had the preview counted too, its question at 59,000 would have added more.
  for (; now <= 60_000; now += 5000) {
    ask()
    now += 3000
    ask({ isPrivate: true, seen: false })
  }
  await counts.flush(true)
  counts.stop()
  expect((await store.get('ann')).streams[0]!.sponsors[tea.id]!.landscape).toEqual({ seconds: 56, shown: 1 })
})

test('a stream that was ended and goes on counts nothing in between', async () => {
  const page = { project: 'live', format: 'landscape', run: '' } as const
  const show = (at: number) => counts.see(stream, page, { sponsor: tea.id, left: 60_000 }, at)
  show(0)
  show(5000)
  // Forgets what was on screen but keeps the 5 seconds already counted. At 15,000 the sponsor
  // therefore appears a second time without the 10 seconds between, and 2 more seconds make 7.
  counts.pause()
  show(15_000)
  show(17_000)
  await counts.flush(true)
  counts.stop()
  expect((await store.get('ann')).streams[0]!.sponsors[tea.id]!.landscape).toEqual({ seconds: 7, shown: 2 })
})

test('only a moderator moves a goal, in its own unit, and must say whose', async () => {
  const moderator = { roles: ['moderator'] } as Partial<TavrinChatMessage>
  await write('!sponsorgoal add 25 tea')
  await write('!sponsorgoal add 25 tea', { ...moderator, platform: 'rumble' })
  // Neither a viewer nor a moderator's line from Rumble has changed anything.
  expect(await goal(tea.id)).toBeUndefined()
  await write('!sponsorgoal add 25', moderator)
  expect(troubles[0]).toContain('without naming the sponsor')
  // The creator presses at the same moment.
  await Promise.all([
    write('!sponsorgoal add 25.50 !tea', moderator),
    goals.control('ann', { action: 'goal', sponsorId: tea.id, change: 'add', amount: 450, unit: 'money' }),
    write('!sponsorgoal add 2 hats', moderator),
  ])
  // Money is kept in hundredths: 25.50 is 2,550, and the creator's 450 makes 3,000.
  expect(await goal(tea.id)).toEqual({ money: 3000, orders: 0 })
  expect(await goal(hats.id)).toEqual({ money: 0, orders: 2 })
  expect((await store.get('ann')).streams[0]!.sponsors[tea.id]!.goalAdded).toBe(3000)
  const late = goals.control('ann', { action: 'goal', sponsorId: tea.id, change: 'reset' })
  // The change has passed its first check by now and is waiting for the sponsors. Awaiting it
  // before the switch would let it succeed; this way the check inside the store has to stop it.
  creator = 'bob'
  await expect(late).rejects.toThrow('Your creator profile changed.')
})

// A version that isn't known, text that isn't JSON, and JSON of the wrong shape all have to end in
// the same refusal.
test.each(['{"version":3}', '{not json', '[]'])('no figure is made up for a ledger that holds %s', async (text) => {
  files.texts.set(PATH, text)
  const set = () => goals.control('ann', { action: 'goal', sponsorId: tea.id, change: 'set', amount: 5 })
  for (const ask of [set, () => goals.status('ann'), () => store.snapshot('ann')]) {
    await expect(ask()).rejects.toThrow('Existing files were left unchanged.')
  }
  // Compares all files, so that a changed ledger and an extra file beside it would both be
  // noticed.
  expect([...files.texts]).toEqual([[PATH, text]])
  files.texts.delete(PATH)
  // Works with the same store, because a failed reading is not held in memory: the next one looks
  // at the file again and starts a new ledger where there is none.
  await set()
  expect(await goal(tea.id)).toEqual({ money: 5, orders: 0 })
})

test('a report of four hundred streams adds up, and is safe to send', async () => {
  const many = Array.from({ length: 40 }, (_, index) => `sponsor-${index}`)
  await store.update('ann', (ledger) => {
    ledger.streams = Array.from({ length: 400 }, (_, index) => {
      const startedAt = new Date(Date.UTC(2026, 0, 1) + index * 3_600_000).toISOString()
      const stats = {
        landscape: { seconds: 9, shown: 1 },
        portrait: { seconds: 0, shown: 0 },
        commands: {},
        goalAdded: 0,
      }
      return { id: `s${index}`, startedAt, lastAt: startedAt, sponsors: { [hats.id]: stats } }
    })
  })
  const end = Date.UTC(2026, 11, 31)
  const report = buildSponsorReport(await store.get('ann'), hats, [], 'campaign', end)
  // 400 streams of 9 seconds are 3,600 seconds, or 60 minutes. Rounding each stream to minutes
  // before adding them up would lose this.
  expect(report.totals).toMatchObject({ minutes: 60, shown: 400 })
  expect(report.streams).toHaveLength(400)
  const page = sponsorReportDocument(report, 'Ann & Bob')
  expect(page).not.toContain('<script>')
  expect(page).toContain('Ann &amp; Bob')
  // A ledger that grows too large gives up its oldest streams, and goes on counting.
  await store.update('ann', ({ streams }) => {
    for (const { sponsors: counted } of streams) {
      // Adds 16,000 entries in all, enough to pass the size limit. The store then drops streams
      // from the front of the list, so the newest, s399, has to remain.
      for (const id of many) counted[id] = structuredClone(counted[hats.id]!)
    }
  })
  const kept = (await store.get('ann')).streams
  expect(kept.length).toBeLessThan(400)
  expect(kept.at(-1)!.id).toBe('s399')
})

test('damaged totals are left out of a ledger, and its counts are kept', () => {
  const money = { current: 500, updatedAt: '' }
  const stats = { landscape: { seconds: 6, shown: 1 } }
  const saved = (version: number, goals: object) => {
    // The first two can't be used and are dropped whole. The third stays, and its missing figures
    // for hats become empty ones.
    const streams = [null, { id: 'a' }, { ...stream, sponsors: { tea: stats, hats: null } }]
    return validateSponsorLedger({ version, goals, streams })
  }
  const { goals, streams } = saved(2, { tea: { money, orders: null }, hats: 7, 'no id': { money } })
  // Only the money of tea survives: its orders are null, hats is no object, and a key with a space
  // is refused even with a sound total.
  expect(goals).toEqual({ tea: { money } })
  expect(streams).toMatchObject([{ id: stream.id, sponsors: { tea: stats, hats: emptySponsorStats() } }])
  // Version 1 has one total for each sponsor without a unit, which is read as money.
  expect(saved(1, { tea: money, hats: 'much' }).goals).toEqual({ tea: { money } })
})

test('a report of a period that nobody knows is about all streams', async () => {
  const { from, to } = buildSponsorReport(
    await store.get('ann'),
    { ...tea, sponsorDetails: { campaignStart: '2026-12-01', campaignEnd: '2026-12-02' } },
    [],
    'year' as never,
    Date.parse('2027-01-01'),
  )
  expect([from, to]).toEqual(['', '2027-01-01T00:00:00.000Z'])
})

test('a sponsor reads the name that a stream has in its report', async () => {
  await store.update('ann', ({ streams }) => {
    const stats = {
      landscape: { seconds: 9, shown: 1 },
      portrait: { seconds: 0, shown: 0 },
      commands: {},
      goalAdded: 0,
    }
    for (const id of ['reported', 'older']) {
      streams.push({ id, startedAt: stream.startedAt, lastAt: stream.startedAt, sponsors: { [tea.id]: stats } })
    }
  })
  const recaps = [fakeRecap({ id: 'reported', name: 'My Stream' })]
  const { streams } = buildSponsorReport(await store.get('ann'), tea, recaps, 'campaign', Date.parse('2027-01-01'))
  // The title comes from the recap with the same id. A stream without one stays in the report,
  // with an empty title.
  expect(streams.map(({ title }) => title)).toEqual(['My Stream', ''])
})

test('a campaign’s report says so when nobody knows any more how many watched its first evenings', async () => {
  const landscape = { seconds: 600, shown: 1 }
  const stats = { landscape, portrait: { seconds: 0, shown: 0 }, commands: {}, goalAdded: 0 }
  await store.update('ann', ({ streams }) => {
    streams.push({ ...stream, lastAt: stream.startedAt, sponsors: { [tea.id]: stats } })
  })
  const audience = [{ platform: 'twitch', status: 'live', streamId: 's', viewers: 57, checkedAt: stream.startedAt }]
  const recap = fakeRecap({ id: stream.id, startedAt: stream.startedAt, analytics: { audience } as never })
  const peaksAfter = async (days: number, recaps: StreamRecap[] = []) => {
    const now = Date.parse(stream.startedAt) + days * 86_400_000
    // The last part of the report holds the viewer peaks, and its second entry is their text.
    return reportParts(buildSponsorReport(await store.get('ann'), tea, recaps, 'campaign', now)).at(-1)![1]
  }
  expect(await peaksAfter(1, [recap])).toBe('Twitch 57')
  expect(await peaksAfter(1)).toBe('Not reported by the connected platforms for these streams.')
  // No recap is given after one day either, but only past 30 days does the report put it down to
  // age rather than to the platforms.
  expect(await peaksAfter(31)).toBe('Viewer counts from more than 30 days ago are no longer known.')
})

test('a sponsor in portrait alone is one, too, while landscape is open', () => {
  // Not a sponsor by its own flag, so the first expectation finds none; only the edit for portrait
  // makes it one.
  const picture = { ...tea, sponsor: false }
  const config = normalizeOverlayStudioConfig({ assets: [picture] })
  expect(sponsorsOf(config)).toEqual([])
  const edit = withSponsorIn(config, picture, { format: 'portrait', shown: true })
  expect(sponsorsOf({ ...config, ...edit })).toMatchObject([{ id: tea.id, visible: true }])
})
