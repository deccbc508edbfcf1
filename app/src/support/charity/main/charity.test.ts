/*
 * Runs charity as a whole in a fake app under a fake clock, and checks what stream pages, chats
 * and reports get from it. A test typically shows a goal in a project, polls `events` or a JSON
 * route as an open page would, and moves the time forward so that timers run. `createPage` plays
 * Extra Life's server, and its fields can be changed in the middle of a test. An answer of
 * `events` is handed to the next call as what the page has heard, so the argument chosen there
 * decides which donations still count as new.
 */
import { execFileSync } from 'node:child_process'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { streamReportsBridge } from '../../../evening/stream-reports/bridge.ts'
import { createFakeStreamReports } from '../../../evening/stream-reports/main/fake-stream-reports.ts'
import { studioConfig } from '../../../stream/overlay-widgets/main/index.ts'
import type { CharityGoal } from '../../fundraiser/charity-goal.ts'
import { normalizeDonorScroller } from '../../fundraiser/donor-scroller.ts'
import { charityBridge } from '../bridge.ts'
import { ExtraLifeDonorHistory } from './donor-history.ts'
import { parseExtraLifeProgress } from './extra-life-totals.ts'
import { createFakeCharity } from './fake-charity.ts'

const MINUTE = 60_000
const START = Date.parse('2026-11-07T12:00:00Z')
const alert = { enabled: true, imageAssetId: '', soundAssetId: '', durationSeconds: 8 }
const reminder = { enabled: false, message: '', intervalMinutes: 15, platforms: [] }
const extraLifeGoal: CharityGoal = {
  kind: 'participant',
  reference: '123',
  currency: 'USD',
  automation: { alert, reminder },
}
/**
 * It has no page to read, so its donations come in through `confirmCharityDonation`.
 */
const manualGoal: CharityGoal = { ...extraLifeGoal, kind: 'manual', reference: '' }

beforeEach(() => {
  // `performance` has to be faked along with `Date`, because the reminders' clock reads
  // `performance.now()`. Promises aren't faked and go on by themselves.
  vi.useFakeTimers({ now: START, toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout', 'setInterval'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Extra Life's page of participant 123, whose donations and mood a test changes. */
function createPage() {
  const page = {
    donations: [] as object[],
    raised: 125,
    /** By which the computer's clock is behind. */
    ahead: 0,
    refusal: undefined as Response | undefined,
    // Puts the newest gift first. `more` is spread last, so a test can override any of the
    // defaults, the time included.
    give(id: string, more: object = {}) {
      const createdDateUTC = new Date(Date.now() + page.ahead).toISOString()
      page.donations.unshift({ donationID: id, createdDateUTC, displayName: `Donor ${id}`, amount: 3, ...more })
    },
    answer({ pathname }: URL): Response {
      // The body of a Response can be read only once, so each request gets a copy of the refusal.
      if (page.refusal) return page.refusal.clone()
      // The header carries the same shift as the donations' times. It is what shows how far the
      // two clocks are apart, and it has whole seconds only.
      const headers = { date: new Date(Date.now() + page.ahead).toUTCString() }
      const totals = { sumDonations: page.raised, fundraisingGoal: 100, displayName: 'Ann', participantID: 123 }
      // Any path that doesn't end in `/donations` gets the totals, so one handler serves both
      // kinds of request.
      return Response.json(pathname.endsWith('/donations') ? page.donations : totals, { headers })
    },
  }
  return page
}

describe('donations of an Extra Life fundraiser', () => {
  test('play once: not those from before, not again after a restart, whatever the computer’s clock says', async () => {
    const page = createPage()
    // With the server 20 minutes ahead, a time taken over unchanged would put the gift `old` at
    // 12:20 in the report, where 12:00 is expected.
    page.ahead = 20 * MINUTE
    // Given before the first poll, so it is in the first list: that one isn't celebrated, but it
    // is reported.
    page.give('old')
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    const first = await charity.events()
    expect(first).toMatchObject({ cursor: 0, events: [] })
    await vi.advanceTimersByTimeAsync(MINUTE)
    page.give('new', { displayName: 'New donor' })
    // Both the name and the amount are hidden. The title must then do without the $3.00 that the
    // page still lists.
    page.give('shy', { displayNameVisibility: 'NONE', amountVisibility: 'NONE' })
    // A gift that is only promised. Neither the titles nor the report below have a place for it,
    // and the length of both lists is compared too.
    page.give('promised', { isFulfilled: false })
    // Sixty polls two seconds apart make two minutes of watching. Each hands in `first` again, so
    // what came during the loop is still in the answer after it.
    for (let polls = 0; polls < 60; polls += 1) {
      await charity.events(first)
      await vi.advanceTimersByTimeAsync(2000)
    }
    const second = await charity.events(first)
    // The older gift comes first, although the page lists the newest at the top.
    expect(second.events.map(({ title }: { title: string }) => title)).toEqual([
      'New donor donated $3.00',
      'Anonymous supporter donated',
    ])
    expect(second.events[0]).toMatchObject({ platform: 'Extra Life', visualUrl: '/charity-logo', durationSeconds: 8 })
    expect((await charity.events(second)).events).toEqual([])
    // More than sixty polls may cost fewer than six requests: the pages' rhythm must not become
    // that of the requests to Extra Life.
    expect(charity.asked.length).toBeLessThan(6)
    // The report knows by itself what was given before it began.
    expect(charity.reported).toMatchObject([
      { referenceId: 'charity-old', occurredAt: new Date(START).toISOString() },
      {
        platform: 'Extra Life',
        title: 'New donor donated $3.00',
        worth: 300,
        referenceId: 'charity-new',
        // It is heard of later, maybe after the stream.
        occurredAt: new Date(START + MINUTE).toISOString(),
      },
      { title: 'Anonymous supporter donated', worth: 100 },
    ])

    // After a restart the page's list counts as a first list again. The stream page still hands in
    // its place from the run before, and even so nothing may play twice.
    charity.restart()
    await charity.events(second)
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect((await charity.events(second)).events).toEqual([])
  })

  test('from before the first list reach a report that begins later, as when the app was gone', async () => {
    const page = createPage()
    page.give('meanwhile')
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    const heard = await charity.events()
    await vi.advanceTimersByTimeAsync(2000)
    await charity.events(heard)
    const [first] = charity.reported
    await vi.advanceTimersByTimeAsync(MINUTE)
    // A report that begins makes the feeds tell again what was listed last, so the same entry is
    // recorded a second time, with its time unchanged.
    await charity.openReport()
    expect(first).toMatchObject({ referenceId: 'charity-meanwhile', occurredAt: new Date(START).toISOString() })
    expect(charity.reported).toEqual([first, first])
  })

  test('reach the report at their own time when Extra Life was silent too long to celebrate them', async () => {
    const page = createPage()
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    let heard = await charity.events()
    // Polls every two seconds, hands on each answer, and insists that not one donation is
    // celebrated in all that time.
    async function watchFor(duration: number): Promise<void> {
      for (let time = 0; time < duration; time += 2000) {
        heard = await charity.events(heard)
        expect(heard.events).toEqual([])
        await vi.advanceTimersByTimeAsync(2000)
      }
    }
    page.give('before')
    await watchFor(10_000)
    // The silence begins at 12:00:10 and lasts five minutes, with one gift in the middle and one
    // at its end.
    page.refusal = new Response('', { status: 503 })
    await watchFor(MINUTE)
    // It is 12:01:10 here. The report must show this time, though the gift is heard of only after
    // 12:05.
    page.give('first')
    await watchFor(4 * MINUTE)
    page.give('second')
    page.refusal = undefined
    await watchFor(3 * MINUTE)
    expect(charity.reported).toMatchObject([
      {
        title: 'Donor first donated $3.00',
        occurredAt: expect.stringContaining('T12:01:'),
        referenceId: 'charity-first',
      },
      { title: 'Donor second donated $3.00' },
    ])
  })

  test('are in the report of the stream that ended just then, though its pages closed with it, or the app did', async () => {
    const page = createPage()
    // One run of the app, with its reports and its charity. `files` hands over what an earlier run
    // had stored, and `donors` lists whom the report credits.
    async function evening(files?: Iterable<[string, string]>) {
      const stream = await createFakeStreamReports(files)
      const charity = await createFakeCharity({ extraLife: page.answer, reports: stream.reports })
      await charity.show(extraLifeGoal)
      const donors = async () => (await stream.reports.credits()).map(({ reference }) => reference)
      return { ...stream, charity, donors }
    }
    const { core, charity, donors } = await evening()
    await core.ask(streamReportsBridge.startStreamRecap, { name: 'Game day', platforms: [] })
    await charity.events()
    await vi.advanceTimersByTimeAsync(10_000)
    // Given after the first list was read and in the same moment in which the stream ends, so no
    // list has shown it yet.
    page.give('last')
    await core.ask(streamReportsBridge.endStreamRecap, {})
    // A copy of the stored texts, taken right after the end, is all that an app killed at this
    // moment would leave behind. What the first run writes later doesn't reach it.
    const killed = new Map(core.files.texts)
    await vi.advanceTimersByTimeAsync(30_000)
    // Extra Life has its rest.
    expect(charity.asked).toHaveLength(1)
    // This one comes 30 seconds after the end, so the report of that stream must not credit it.
    page.give('later')
    await vi.advanceTimersByTimeAsync(MINUTE)
    // The second request brings both gifts, and just the one from before the end is credited.
    expect([await donors(), charity.asked.length]).toEqual([['charity-last'], 2])

    const next = await evening(killed)
    // No page polls in this run. The ended report in the copied files has to bring about the look
    // for its last donors.
    await next.account.heartbeat()
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect(await next.donors()).toEqual(['charity-last'])
  })

  test('aren’t looked for all night after a stream when their page is gone', async () => {
    const { reports } = await createFakeStreamReports()
    const charity = await createFakeCharity({ reports })
    await charity.show(extraLifeGoal)
    // Asks for the last donations as the end of a stream does, without any page that polls.
    await reports.asksForLast.tell()
    await vi.advanceTimersByTimeAsync(20 * MINUTE)
    const { length } = charity.asked
    await vi.advanceTimersByTimeAsync(20 * MINUTE)
    // More than one request shows that it did try again. The same count 20 minutes later shows
    // that it gave up.
    expect([length > 1, charity.asked.length]).toEqual([true, length])
  })

  test('stay unsaid when they were given while charity was off', async () => {
    const page = createPage()
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    const titles: string[] = []
    let heard = {}
    async function watchFor(duration: number): Promise<void> {
      for (let time = 0; time < duration; time += 2000) {
        // Each poll hands on the answer before it, so a donation that came twice would also stand
        // twice in `titles`.
        const answer = await charity.events(heard)
        titles.push(...answer.events.map(({ title }: { title: string }) => title))
        heard = answer
        await vi.advanceTimersByTimeAsync(2000)
      }
    }
    await watchFor(10_000)
    charity.module.enabled = false
    // Falls into the ten seconds in which charity is off, so it is already on the page when
    // charity returns.
    page.give('meanwhile')
    await watchFor(10_000)
    // The revision is part of a feed's key. Another one makes a new feed, whose first list holds
    // `meanwhile` and so isn't celebrated.
    Object.assign(charity.module, { enabled: true, revision: 'second', changedAt: new Date().toISOString() })
    await watchFor(10_000)
    page.give('later')
    await watchFor(2 * MINUTE)
    expect(titles).toEqual(['Donor later donated $3.00'])
    // The gift from the time that charity was off must be missing from the report as well, not
    // just from the stream.
    expect(charity.reported.map(({ title }) => title)).toEqual(titles)
  })

  test('are thanked in the name that the fundraiser has now', async () => {
    const page = createPage()
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal, 'landscape', { charityLabel: 'Draft' })
    await charity.events()
    await vi.advanceTimersByTimeAsync(MINUTE)
    // The label is part of a feed's key, so the new name makes a second feed. `known` is the
    // page's place in that one.
    await charity.show(extraLifeGoal, 'landscape', { charityLabel: 'Game day' })
    const known = await charity.events()
    page.give('new')
    for (let polls = 0; polls < 30; polls += 1) {
      await charity.events(known)
      await vi.advanceTimersByTimeAsync(2000)
    }
    const { events } = await charity.events(known)
    expect(events).toMatchObject([{ message: 'Thank you for supporting Game day!' }])
  })

  test('a page that asks for an hour of rest gets it, and keeps nobody waiting', async () => {
    const page = createPage()
    // `retry-after` counts seconds, so 3600 is one hour.
    page.refusal = new Response('', { status: 429, headers: { 'retry-after': '3600' } })
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    await charity.events()
    await vi.advanceTimersByTimeAsync(1)
    // Not awaited yet, because the clock has to move first. A minute later it must have an answer,
    // although the page still rests.
    const checked = charity.core.ask(charityBridge.checkCharityGoal, extraLifeGoal)
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect((await checked).status).toBe('loading')
    await vi.advanceTimersByTimeAsync(58 * MINUTE)
    // 59 minutes have passed, which is still within the hour, so the first request must be the
    // only one.
    expect(charity.asked).toHaveLength(1)
    page.refusal = undefined
    // This takes the time to 61 minutes, past the rest that was asked for.
    await vi.advanceTimersByTimeAsync(2 * MINUTE)
    expect(await charity.core.ask(charityBridge.checkCharityGoal, extraLifeGoal)).toMatchObject({ raised: 125 })
  })

  test('aren’t said to be watched while that page rests', async () => {
    const page = createPage()
    const charity = await createFakeCharity({ extraLife: page.answer })
    await charity.show(extraLifeGoal)
    // Polls before and after the wait, as an open page would, and returns the sentence on
    // donations.
    async function healthAfter(minutes: number): Promise<string> {
      await charity.events()
      await vi.advanceTimersByTimeAsync(minutes * MINUTE)
      await charity.events()
      return (await charity.core.ask(charityBridge.charityAutomationStatus)).donations
    }
    expect(await healthAfter(0.5)).toContain('are being watched')
    page.refusal = new Response('', { status: 429, headers: { 'retry-after': '3600' } })
    void charity.core.ask(charityBridge.checkCharityGoal, extraLifeGoal)
    await vi.advanceTimersByTimeAsync(MINUTE)
    expect(await healthAfter(2)).toContain('doesn’t answer now')
    page.refusal = undefined
    // One minute, two and then sixty are more than the hour of rest, so watching has to be under
    // way again.
    expect(await healthAfter(60)).toContain('are being watched')
  })
})

test('a total is the last one that the page confirmed, with its age, also when it is smaller than before', async () => {
  const page = createPage()
  const charity = await createFakeCharity({ extraLife: page.answer })
  await charity.show(extraLifeGoal)
  const shown = async () => (await charity.json('/studio-state?project=live&live=charity')).charity
  // The first look answers from memory and only sets off the request; a millisecond later its
  // answer is there.
  expect((await shown()).status).toBe('loading')
  await vi.advanceTimersByTimeAsync(1)
  expect(await shown()).toMatchObject({ status: 'fresh', raised: 125, target: 100, updatedAt: START })
  page.refusal = new Response('', { status: 503 })
  await vi.advanceTimersByTimeAsync(MINUTE)
  // A look like this one starts the refresh once the old total has had its minute. Its own answer
  // is still the old one, so the next is checked.
  await shown()
  await vi.advanceTimersByTimeAsync(1)
  // The amount and its time stay those of the last good answer, so viewers can tell how old it is.
  expect(await shown()).toMatchObject({ status: 'stale', raised: 125, updatedAt: START })
  page.refusal = undefined
  // Less than the 125 from before, as after a refund. The page's word counts, not the highest
  // total seen.
  page.raised = 90
  await vi.advanceTimersByTimeAsync(MINUTE)
  await shown()
  await vi.advanceTimersByTimeAsync(1)
  expect(await shown()).toMatchObject({ status: 'fresh', raised: 90 })
  charity.module.enabled = false
  expect(await shown()).toBeNull()
})

describe('a donation that the creator confirms', () => {
  const donation = { projectId: 'live', format: 'landscape', id: 'a-1', name: 'A supporter', amount: 12.5 } as const

  test('plays once however often it is sent, and only in its own project’s pages', async () => {
    const charity = await createFakeCharity()
    await charity.show(manualGoal, 'landscape', { charityLabel: 'Kids', charityCurrent: 5 })
    // A manual fundraiser without a reference is known by its link, or else by its label. Here one
    // is known by its link and the other as 'Kids', so they are two campaigns.
    await charity.show({ ...manualGoal, donationUrl: 'https://other.example' }, 'portrait')
    const [here, there] = [await charity.events(), await charity.events({}, 'portrait')]
    // Both calls carry the id `a-1`. The feed already holds `charity-a-1` at the second one and
    // drops it.
    for (const _ of [1, 2]) await charity.core.ask(charityBridge.confirmCharityDonation, donation)
    const { events } = await charity.events(here)
    expect(events).toHaveLength(1)
    expect(events[0]).toMatchObject({ platform: 'Charity', title: 'A supporter donated $12.50', visualUrl: '' })
    expect(events[0].message).toBe('Thank you for supporting Kids!')
    expect(charity.reported).toMatchObject([{ type: 'supporter', title: 'A supporter donated $12.50' }])
    expect((await charity.events(there, 'portrait')).events).toEqual([])
    // A manual goal has no page, so Extra Life must not be asked at all.
    expect(charity.asked).toEqual([])
  })

  test('is celebrated as the creator has it when its turn comes, and not after “Thank each donor” went off', async () => {
    const charity = await createFakeCharity()
    await charity.show(manualGoal)
    const before = await charity.events()
    await charity.core.ask(charityBridge.confirmCharityDonation, donation)
    const { events, revised } = await charity.events(before)
    expect([events.length, revised]).toEqual([1, []])
    const [{ alertAuditId }] = events
    // Changes the alert alone. The fundraiser stays the same, so the donation on its way must be
    // found again under the new settings.
    const celebrate = (change: object) =>
      charity.show({ ...manualGoal, automation: { alert: { ...alert, ...change }, reminder } })
    await celebrate({ durationSeconds: 20 })
    // The same `alertAuditId` with 20 seconds in place of 8: the waiting alert is revised and not
    // sent as another one.
    expect((await charity.events()).revised).toMatchObject([{ alertAuditId, durationSeconds: 20 }])
    await celebrate({ enabled: false })
    // With the alert off, the page is told to drop what still waits in its queue.
    expect((await charity.events()).revised).toEqual([{ alertAuditId, gone: true }])
  })

  test('plays also when the fundraiser was changed a moment before, and never again after a reload', async () => {
    const charity = await createFakeCharity()
    await charity.show(manualGoal, 'landscape', { charityLabel: 'Draft' })
    const before = await charity.events()
    await vi.advanceTimersByTimeAsync(1000)
    // Without a link the label is what the campaign is known by, so the new name makes another
    // campaign with a feed of its own. `before` belongs to the feed of 'Draft'.
    await charity.show(manualGoal, 'landscape', { charityLabel: 'Kids' })
    await charity.core.ask(charityBridge.confirmCharityDonation, donation)
    const first = await charity.events(before)
    // The first poll after the change brings no donation, only the place in the new feed from
    // before it was given. The next poll then brings it.
    expect(first.events).toEqual([])
    expect((await charity.events(first)).events).toHaveLength(1)
    // A reload polls without a place and gets the present end of the feed, so nothing older
    // follows.
    expect((await charity.events(await charity.events())).events).toEqual([])
  })

  test('joins every way in which its fundraiser is celebrated: a broadcast goes on as it was prepared', async () => {
    const charity = await createFakeCharity()
    // Only the alert differs, with 20 seconds against 8, so there are two feeds of one campaign.
    const edited = { ...manualGoal, automation: { alert: { ...alert, durationSeconds: 20 }, reminder } }
    await charity.show(edited)
    await charity.show(manualGoal, 'portrait')
    const before = await charity.events({}, 'portrait')
    await charity.core.ask(charityBridge.confirmCharityDonation, donation)
    // Confirmed for landscape, the donation also reaches the portrait feed, which celebrates it
    // for its own 8 seconds.
    expect((await charity.events(before, 'portrait')).events).toMatchObject([{ durationSeconds: 8 }])
  })

  test('reaches a broadcast whose fundraiser has another name and link by now, in both formats', async () => {
    const charity = await createFakeCharity()
    const formats = ['landscape', 'portrait'] as const
    for (const format of formats) await charity.show(manualGoal, format, { charityLabel: 'Kids' })
    // The settings as they were when the broadcast began; the edits below don't touch them.
    const prepared = await charity.studio.projects.load()
    const { live } = charity.core.server
    const onAir: typeof live = {
      run: 'run',
      // Only the studio's settings come from the prepared copy, and every other part is read live.
      // The broadcast thus goes on with the old fundraiser while the project moves on.
      read: async (part) => (part.name === studioConfig.name ? (prepared as never) : live.read(part)),
    }
    const before = await Promise.all(formats.map((format) => charity.events({}, format, onAir)))
    // The link and the label both change, so the project's campaign no longer matches the one on
    // air. The donation gets there through what landscape has on air, and portrait shares that
    // campaign.
    const edited = { ...manualGoal, donationUrl: 'https://kids.example' }
    await charity.show(edited, 'landscape', { charityLabel: 'The kids’ hospital' })
    await charity.core.ask(charityBridge.confirmCharityDonation, donation)
    const heard = await Promise.all(formats.map((format, place) => charity.events(before[place], format, onAir)))
    expect(heard.map(({ events }) => events.length)).toEqual([1, 1])
  })

  // The first two rows spoil the donation itself. In the third, portrait shows an Extra Life
  // fundraiser, which lists its donors without the creator's help.
  test.each([
    [{ amount: Number.NaN }, /greater than zero/],
    [{ projectId: 'gone' }, /existing project/],
    [{ format: 'portrait' as const }, /automatic donation alerts/],
  ])('is refused with %o', async (wrong, sentence) => {
    const charity = await createFakeCharity()
    await charity.show(manualGoal)
    await charity.show(extraLifeGoal, 'portrait')
    const asked = charity.core.ask(charityBridge.confirmCharityDonation, { ...donation, ...wrong })
    await expect(asked).rejects.toThrow(sentence)
  })
})

test('reminders wait for a whole interval, go where the creator is live, and are never made up for', async () => {
  const charity = await createFakeCharity()
  const platforms = ['twitch', 'kick'] as const
  const text = 'Help the kids: {link}'
  const wanted = { enabled: true, message: text, intervalMinutes: 15, platforms: [...platforms] }
  await charity.show({
    ...manualGoal,
    donationUrl: 'https://give.example/$&',
    automation: { alert, reminder: wanted },
  })
  charity.account.livePlatforms = ['twitch', 'youtube']
  await vi.advanceTimersByTimeAsync(14 * MINUTE)
  expect(charity.posted).toEqual([])
  await vi.advanceTimersByTimeAsync(MINUTE)
  // Twitch is the one platform both chosen and live. The `$&` in the link must survive: as a
  // replacement pattern it would put `{link}` back in.
  expect(charity.posted).toMatchObject([{ message: 'Help the kids: https://give.example/$&', platforms: ['twitch'] }])
  charity.account.livePlatforms = []
  // The turn at about minute 30 finds nobody live and is used up.
  await vi.advanceTimersByTimeAsync(16 * MINUTE)
  charity.account.livePlatforms = ['kick']
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  // Kick is live from minute 31 to 36 and gets nothing, as the next turn isn't due before minute
  // 45.
  expect(charity.posted).toHaveLength(1)
  // Switched off for a moment, it begins anew.
  charity.module.enabled = false
  await vi.advanceTimersByTimeAsync(MINUTE)
  charity.module.enabled = true
  // Charity is on again from minute 37, so minute 51 is still too early. Had the clock run on,
  // minute 45 would have posted.
  await vi.advanceTimersByTimeAsync(14 * MINUTE)
  expect(charity.posted).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(charity.posted).toHaveLength(2)
})

test('a reminder waits for a whole interval after the fundraiser was away, and says what it waits for', async () => {
  const charity = await createFakeCharity()
  const wanted = { enabled: true, message: 'Help!', intervalMinutes: 15, platforms: ['twitch' as const] }
  const goal = { ...manualGoal, automation: { alert, reminder: wanted } }
  charity.account.livePlatforms = ['twitch']
  await charity.show(goal)
  await vi.advanceTimersByTimeAsync(14 * MINUTE)
  // Hidden after 14 of the 15 minutes. The poll in the minute that follows has to clear the clock.
  await charity.show(goal, 'landscape', { charityEnabled: false })
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(await charity.core.ask(charityBridge.charityAutomationStatus)).toMatchObject({
    reminders: 'Reminders wait until your open project shows the fundraiser.',
  })
  await charity.show(goal)
  // 29 minutes since the start, but only 14 since the fundraiser came back.
  await vi.advanceTimersByTimeAsync(14 * MINUTE)
  expect(charity.posted).toEqual([])
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(charity.posted).toHaveLength(1)
})

test('a reminder that is too long for a chat loses words, and never a part of its link', async () => {
  const charity = await createFakeCharity()
  // The address has 321 characters. With 300 of words before it and 11 after it, the line would
  // have 632.
  const donationUrl = `https://give.example/${'a'.repeat(300)}`
  const message = `${'Help the kids! '.repeat(20)}{link} Thank you!`
  const wanted = { enabled: true, message, intervalMinutes: 15, platforms: ['twitch' as const] }
  charity.account.livePlatforms = ['twitch']
  await charity.show({ ...manualGoal, donationUrl, automation: { alert, reminder: wanted } })
  await vi.advanceTimersByTimeAsync(16 * MINUTE)
  const line = charity.posted[0]!.message
  // A limit of 500 leaves 178 characters for the words before the link, and 'Thank you!' behind it
  // is dropped.
  expect(line.length).toBeLessThanOrEqual(500)
  expect(line.startsWith('Help the kids!') && line.endsWith(` ${donationUrl}`)).toBe(true)
})

test('no reminder asks for donations after the end, while the platform still calls the creator live', async () => {
  const charity = await createFakeCharity()
  const wanted = { enabled: true, message: 'Help!', intervalMinutes: 15, platforms: ['twitch' as const] }
  await charity.show({ ...manualGoal, automation: { alert, reminder: wanted } })
  charity.account.livePlatforms = ['twitch']
  await vi.advanceTimersByTimeAsync(14 * MINUTE)
  // The end comes one minute before the reminder is due, and `livePlatforms` still names Twitch.
  // The end itself has to stop it.
  charity.endStream()
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(charity.posted).toEqual([])
})

test('the page says at once what keeps a reminder from being posted', async () => {
  const charity = await createFakeCharity()
  const wanted = { enabled: true, message: 'Help the kids', intervalMinutes: 15, platforms: ['twitch' as const] }
  async function said(more: object): Promise<string> {
    await charity.show({ ...manualGoal, automation: { alert, reminder: { ...wanted, ...more } } })
    // A millisecond is far less than an interval, so the sentence must come from the settings and
    // not from a turn of the schedule.
    await vi.advanceTimersByTimeAsync(1)
    return (await charity.core.ask(charityBridge.charityAutomationStatus)).reminders
  }
  expect(await said({})).toContain('Reminders are on.')
  // A message of blanks counts as none.
  expect(await said({ message: ' ' })).toContain('Write a message')
  expect(await said({ platforms: [] })).toContain('Choose a chat')
  expect(await said({ enabled: false })).toContain('Enable reminders')
})

test('all donors are read page by page, and a page that knows them isn’t sent them again', async () => {
  const page = createPage()
  for (let id = 0; id < 150; id += 1) page.give(String(id))
  const charity = await createFakeCharity({
    extraLife(address) {
      // 150 gifts in pages of 100 take two requests, with offsets 0 and 100. A request without an
      // offset starts at 0, since `Number(null)` is 0.
      const offset = Number(address.searchParams.get('offset'))
      return Response.json(page.donations.slice(offset, offset + 100))
    },
  })
  await charity.show({
    ...extraLifeGoal,
    display: { layout: 'progress', showStats: false, message: '', donorScroller: { enabled: true } as never },
  })
  const donors = (version = '') => charity.json(`/charity-donors?project=live&format=landscape&version=${version}`)
  expect(await donors()).toMatchObject({ status: 'loading', total: 0, lines: [] })
  await vi.advanceTimersByTimeAsync(MINUTE + 1000)
  // The first page is in by now. The second one is there a millisecond after this look.
  expect(await donors()).toMatchObject({ status: 'partial', total: 100 })
  await vi.advanceTimersByTimeAsync(1)
  const { version, lines, ...all } = await donors()
  expect(all).toMatchObject({ status: 'complete', total: 150 })
  expect(lines).toHaveLength(150)
  expect(lines[0]).toMatch(/^Look at this legend — Donor \d+ — \$3\.00$/)
  // The page holds this version already, so the 150 lines are left out of the answer.
  expect(await donors(version)).not.toHaveProperty('lines')
  const [first, second] = charity.asked.map(({ searchParams }) => searchParams)
  expect(second?.get('offset')).toBe('100')
  // Both requests must ask with the same condition; otherwise the offset would count through two
  // different lists.
  expect(second?.get('where')).toBe(first?.get('where'))
  // Whoever gives looks for their name on stream.
  await vi.advanceTimersByTimeAsync(MINUTE + 1000)
  page.give('new', { displayName: 'New donor' })
  // This look only starts the refresh, so the new donor is looked for in the next one.
  await donors()
  await vi.advanceTimersByTimeAsync(1)
  // The version from before the gift no longer fits, so the lines are sent again.
  expect((await donors(version)).lines).toContain('Look at this legend — New donor — $3.00')
})

test('donors are known before their page is on air: a broadcast asks only for the total until then', async () => {
  const page = createPage()
  page.give('early')
  const charity = await createFakeCharity({ extraLife: page.answer })
  await charity.show({
    ...extraLifeGoal,
    display: { layout: 'progress', showStats: false, message: '', donorScroller: { enabled: true } as never },
  })
  // The broadcast asks for charity's state and not for its donors, yet their list has to be ready
  // when their page first asks.
  await charity.json('/studio-state?project=live&live=charity')
  await vi.advanceTimersByTimeAsync(MINUTE)
  const { lines } = await charity.json('/charity-donors?project=live&format=landscape')
  expect(lines).toEqual(['Look at this legend — Donor early — $3.00'])
})

test('donors who are read for their line on stream are in its report, also with the donation alert off', async () => {
  const page = createPage()
  page.ahead = 20 * MINUTE
  // More than a month before the start. Donors noted without an alert are reported only when they
  // gave within the last day.
  page.give('old', { createdDateUTC: '2026-10-01T12:00:00' })
  page.give('meanwhile')
  const charity = await createFakeCharity({ extraLife: page.answer })
  await charity.show({
    ...extraLifeGoal,
    automation: { alert: { ...alert, enabled: false }, reminder },
    display: { layout: 'progress', showStats: false, message: '', donorScroller: { enabled: true } as never },
  })
  // Looks as the donors' page does, then waits 61 seconds, which is why `new` is expected that
  // long after the start.
  const look = async () => {
    await charity.json('/charity-donors?project=live&format=landscape')
    await vi.advanceTimersByTimeAsync(MINUTE + 1000)
  }
  await look()
  page.give('new')
  await look()
  // `splice(0)` empties the record while reading it, so the second check sees just what the opened
  // report was told.
  const told = () => charity.reported.splice(0).map(({ referenceId, occurredAt }) => [referenceId, occurredAt])
  const both = [
    ['charity-meanwhile', new Date(START).toISOString()],
    ['charity-new', new Date(START + MINUTE + 1000).toISOString()],
  ]
  expect(told()).toEqual(both)
  await charity.openReport()
  expect(told()).toEqual(both)
})

test('new donors join the line of a fundraiser with more donations than it keeps', async () => {
  const page = createPage()
  // One gift each millisecond, the newest in front, and 150 more than the 5000 lines that are
  // kept.
  for (let id = 0; id < 5150; id += 1)
    page.donations.unshift({ donationID: id, createdDateUTC: new Date(START + id).toISOString() })
  const api = {
    donations: vi.fn(async (_: unknown, { offset = 0 } = {}) => ({
      value: page.donations.slice(offset, offset + 100),
      at: 0,
    })),
  }
  // Built without the fake app, so the list is filled by nothing but the reads below.
  const history = new ExtraLifeDonorHistory(api, streamWords({ inForce: normalizeProfile({}) }))
  const read = () => history.read('ann', extraLifeGoal, normalizeDonorScroller({ year: 2026 }), '')
  // At 100 a page the list needs 52 requests, so each round reads once and lets a minute pass.
  while (read().status !== 'complete') await vi.advanceTimersByTimeAsync(MINUTE)
  expect(read().total).toBe(5150)
  await vi.advanceTimersByTimeAsync(MINUTE)
  page.give('new', { displayName: 'New donor' })
  read()
  await vi.advanceTimersByTimeAsync(MINUTE)
  const { status, total, lines = [] } = read()
  // The total goes on counting to 5151 while the line stays at 5000, so an old donor makes room
  // for the new one.
  expect([status, total, lines.length]).toEqual(['partial', 5151, 5000])
  expect(lines[0]).toContain('New donor')
})

// The first two lead to the donation page of participant 123. The third names a team as well, and
// the fourth is a search.
test.each([
  ['https://www.extra-life.org/participants/Ann/donate', true],
  ['https://www.extra-life.org/index.cfm?fuseaction=donate.participant&participantID=123', true],
  ['https://www.extra-life.org/index.cfm?participantID=123&teamID=9', false],
  ['https://www.extra-life.org/search?participantID=123', false],
])('viewers are led to the page of one fundraiser alone: %s', (donate, isShown) => {
  const answer = { sumDonations: 1, fundraisingGoal: 2, participantID: 123 }
  const links = { page: 'https://www.extra-life.org/participants/ann', donate }
  const campaign = { kind: 'participant', id: '123', key: 'participant:123' } as const
  const { donationUrl } = parseExtraLifeProgress({ ...answer, links }, START, campaign)
  // An unsuitable link leaves `donationUrl` out, but the rest of the answer is still accepted.
  expect(donationUrl !== undefined).toBe(isShown)
})

/** What another program reads from the drawing, whose dark squares are ten units wide. */
function readCode(drawing: string): string {
  // The width of the drawing in squares, its light border included.
  const size = Number(/viewBox="0 0 (\d+)/.exec(drawing)![1]) / 10
  const dark = new Set(Array.from(drawing.matchAll(/M(\d+),(\d+)h10v10h-10z/g), ([, x, y]) => `${x},${y}`))
  // Four pixels a side for each square, so that the reader has more than single dots to go by.
  const scale = 4
  const pixels = Array.from({ length: (size * scale) ** 2 }, (_, index) => {
    // With 33 squares a row has 132 pixels. Pixel 137 is then in row 1, column 5, which falls into
    // the square at x 10 and y 0.
    const x = Math.floor((index % (size * scale)) / scale) * 10
    const y = Math.floor(index / (size * scale) / scale) * 10
    return dark.has(`${x},${y}`) ? 0 : 255
  })
  // P2 is the greymap format in plain text: its name, width, height, the value of white, then the
  // pixels row by row.
  const picture = Buffer.from(`P2 ${size * scale} ${size * scale} 255 ${pixels.join(' ')}\n`)
  // Needs the program `zbarimg` on the computer that runs the tests. The picture goes in through
  // standard input.
  return execFileSync('zbarimg', ['--nodbus', '--quiet', '--raw', 'pgm:-'], { input: picture, encoding: 'utf8' }).trim()
}

test('a telephone reads the donation page from the code, which only the shown fundraiser has', async () => {
  const donate = 'https://www.extra-life.org/participant/123/donate'
  const charity = await createFakeCharity({
    extraLife: () => Response.json({ sumDonations: 1, fundraisingGoal: 2, participantID: 123, links: { donate } }),
  })
  const display = { layout: 'campaign', showStats: false, message: '', showQr: true } as const
  await charity.show({ ...extraLifeGoal, display })
  const code = (donation: string) =>
    charity.answer(
      `/charity-donation-qr.svg?${new URLSearchParams({ project: 'live', campaign: 'participant:123', donation })}`,
    )
  // No answer of Extra Life has come yet, so even the right address is refused.
  await expect(code(donate)).rejects.toMatchObject({ status: 409 })
  await vi.advanceTimersByTimeAsync(1)
  // The campaign is right and the address is another participant's, so the key alone must not be
  // enough.
  await expect(code('https://www.extra-life.org/participant/9/donate')).rejects.toMatchObject({ status: 409 })
  const { body, type } = await code(donate)
  expect(type).toBe('image/svg+xml')
  // Compares what a reader gets from the picture, not the drawing's text, so another way of
  // drawing may pass as long as it can be read.
  expect(readCode(String(body))).toBe(donate)
  charity.module.enabled = false
  await expect(code(donate)).rejects.toMatchObject({ status: 403 })
})
