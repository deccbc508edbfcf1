/*
 * Drives the alert queue on faked time and looks at what it hands out. Alerts are staged together,
 * the collecting time is run through so that they move from pending into the queue, and the queue
 * is then emptied to compare order, titles and number of cards. Nothing is drawn: spies stand in
 * for the two callbacks, one for "may be shown now" and one for "nobody will see this". An alert
 * joins the queue only when its timer fires, so a test that empties it before advancing time gets
 * nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { COLLECTING, createAlertQueue } from './alert-queue.ts'
import { normalizePageAlert, type PageAlert } from './page-alert.ts'

// Freshness is measured by `performance.now()`, so advancing the timers has to move that clock
// along with the collecting timers.
beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => vi.useRealTimers())

/**
 * Not reset between tests, so that no two alerts share an audit id unless a test passes its own.
 */
let row = 0
function alert(fields: object): PageAlert {
  row += 1
  return normalizePageAlert({ alertAuditId: `alert-${row}`, ...fields })!
}
const shoutout = (platform: string, channelUrl?: string) =>
  alert({ platform, eventType: 'Creator Shoutout', senderName: 'Nova', channelUrl })
const rose = (senderName: string, giftQuantity: number) =>
  alert({
    platform: 'TikTok',
    eventType: 'Gift',
    giftName: 'Rose',
    senderName,
    giftQuantity,
    title: `${senderName} sent Rose`,
  })
const superChat = (senderName: string) =>
  alert({
    platform: 'YouTube',
    eventType: 'Super Chat',
    giftName: 'Super Chat',
    senderName,
    support: { valueCents: 500 },
  })

/**
 * Stages before it returns, so an alert that is stale on arrival has already reached `tooLate` by
 * the time the test gets the spies.
 */
function queueOf(...alerts: PageAlert[]) {
  const tooLate = vi.fn()
  const ready = vi.fn()
  const queue = createAlertQueue({ collectFor: COLLECTING, ready, tooLate })
  queue.stageAlerts(alerts)
  return { queue, ready, tooLate }
}

/**
 * Time stands still in this loop: all cards are judged at the same moment, as if none took any
 * time on screen.
 */
function takeAll({ queue }: ReturnType<typeof queueOf>): PageAlert[] {
  const taken: PageAlert[] = []
  for (let next = queue.next(); next; next = queue.next()) taken.push(next)
  return taken
}

// Nine alerts become seven cards, since only the three roses are joined: 1 + 2 + 300 = 303, with
// Eve named before Ben. Shout-outs without a channel link stay apart, as nothing proves that they
// mean the same person. The three audit ids have to survive, because delivery is reported for each
// id on a card.
test('only what belongs together shares a card, which names the greatest giver first', () => {
  const follow = alert({ platform: 'Twitch', eventType: 'Follow', channelUrl: 'https://twitch.tv/nova' })
  const staged = queueOf(
    follow,
    shoutout('Twitch', 'https://twitch.tv/nova'),
    shoutout('Twitch'),
    shoutout('Kick'),
    rose('Ada', 1),
    rose('Ben', 2),
    rose('Eve', 300),
    superChat('Cora'),
    superChat('Dan'),
  )
  vi.advanceTimersByTime(COLLECTING)
  const cards = takeAll(staged)
  expect(cards).toHaveLength(7)
  expect(cards[4]).toMatchObject({ giftQuantity: 303, title: 'Eve, Ben and 1 other sent 303 Rose' })
  expect(cards[4]!._auditIds).toHaveLength(3)
})

// The gift is called "Kicks" in the data but has to read "KICKs" in the joined title: 50 + 50
// gives 100.
test('KICKs are written on a shared card as on a single one', () => {
  const kicks = (senderName: string) =>
    alert({ platform: 'Kick', eventType: 'KICKs', giftName: 'Kicks', senderName, giftQuantity: 50 })
  const staged = queueOf(kicks('Ada'), kicks('Ben'))
  vi.advanceTimersByTime(COLLECTING)
  expect(takeAll(staged)).toMatchObject([{ title: 'Ada and Ben sent 100 KICKs' }])
})

test('a shout-out waits for its second platform, and no longer', () => {
  const staged = queueOf(shoutout('Twitch', 'https://www.twitch.tv/Nova'))
  vi.advanceTimersByTime(1200)
  staged.queue.stageAlerts([shoutout('Kick', 'https://kick.com/nova')])
  expect(staged.ready).not.toHaveBeenCalled()
  vi.advanceTimersByTime(400)
  expect(staged.ready).toHaveBeenCalledOnce()
  expect(takeAll(staged)).toMatchObject([
    { platform: 'Twitch and Kick', message: 'Find their Twitch and Kick channel links in chat.' },
  ])
})

// Covers both places where lateness is noticed: the first alert is 61 seconds old and refused at
// staging, the second goes stale in the queue and is given up by `next()`.
test('nobody is thanked for what they did a minute ago', () => {
  const createdAt = new Date(Date.now() - 61_000).toISOString()
  const staged = queueOf(alert({ createdAt }), alert({ title: 'waits too long' }))
  expect(staged.tooLate).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(60_000)
  expect(takeAll(staged)).toEqual([])
  expect(staged.tooLate).toHaveBeenCalledTimes(2)
})

// All are worth the same, and a tie gives up the oldest. With room for 100, number 100 pushes out
// number 0, and so on until 400 to 499 are left in their order.
test('a flood leaves the newest', () => {
  const flood = Array.from({ length: 500 }, (_, place) => alert({ title: String(place) }))
  const staged = queueOf(...flood)
  vi.advanceTimersByTime(COLLECTING)
  const cards = takeAll(staged)
  expect([cards.length, cards[0]!.title, cards.at(-1)!.title]).toEqual([100, '400', '499'])
})

// The paid alerts alone overfill the 100 places, so each follow has to be the one given up when it
// moves in. If a follow counted as much as a rose, the oldest rose would go instead.
test('hundreds of follows don’t push out what was paid for right before them', () => {
  const gift = (giftName: string, listedCoins: number) =>
    alert({ platform: 'tiktok', eventType: 'Gift', source: 'direct-tiktok', title: giftName, giftName, listedCoins })
  const roses = Array.from({ length: 120 }, () => gift('Rose', 1))
  const follows = Array.from({ length: 500 }, () => alert({ eventType: 'Follow', title: 'follow' }))
  const staged = queueOf(superChat('Cora'), gift('Lion', 29_999), ...roses, ...follows)
  vi.advanceTimersByTime(COLLECTING)
  // A super chat is built without a title here, so its sender's name stands in for it.
  const cards = takeAll(staged).map(({ title, senderName }) => title ?? senderName)
  expect(cards.slice(0, 2)).toEqual(['Cora', 'Lion'])
  expect(cards).not.toContain('follow')
})

test('what was given is compared by what it is worth, in whatever currency', () => {
  const paid = (valueCents: number, currency: string) =>
    alert({ platform: 'YouTube', eventType: 'Super Chat', title: currency, support: { valueCents, currency } })
  // As bare numbers, 200,000 would beat 10,000 and the dollars would be the first to go. XXX is
  // the ISO code for no currency at all; its arrival must not cost the dollars their place either.
  const won = Array.from({ length: 120 }, () => paid(200_000, 'KRW'))
  const staged = queueOf(paid(10_000, 'USD'), ...won, paid(5000, 'XXX'))
  vi.advanceTimersByTime(COLLECTING)
  const titles = new Set(takeAll(staged).map(({ title }) => title))
  expect(titles).toContain('USD')
})

// Five small alerts arrive each second for a minute, but only one card is taken every six seconds,
// 15 in all. The raid of second 20 has until about second 80, so it must overtake what came before
// it. More than five small super chats must still get a turn.
test('in a flood, what matters is shown in time', () => {
  const { queue } = queueOf()
  const at: Record<number, object[]> = {
    20: [{ eventType: 'Raid', title: 'raid' }],
    30: [{ platform: 'YouTube', eventType: 'Super Chat', title: '$50', support: { valueCents: 5000 } }],
    40: [
      { platform: 'Twitch', eventType: 'Gift', title: '50 subs', giftName: 'Gifted Subscription', giftQuantity: 50 },
    ],
  }
  const shown: string[] = []
  for (let second = 0; second < 90; second += 1) {
    if (second < 60) {
      const follows = [1, 2, 3].map((place) => alert({ eventType: 'Follow', title: `follow ${second}.${place}` }))
      const chat = { platform: 'YouTube', eventType: 'Super Chat', support: { valueCents: 100 } }
      const small = [1, 2].map((place) => alert({ ...chat, title: `small ${second}.${place}` }))
      queue.stageAlerts([...follows, ...small, ...(at[second] ?? []).map(alert)])
    }
    vi.advanceTimersByTime(1000)
    if (second % 6 === 5) shown.push(queue.next()?.title ?? '')
  }
  expect(shown).toEqual(expect.arrayContaining(['raid', '$50', '50 subs']))
  expect(shown.filter((title) => title.startsWith('small')).length).toBeGreaterThan(5)
})

// Six cards fit into their minute, so no alert raises the bar in `choose` and the raid waits its
// turn although it matters more.
test('an evening without a flood keeps its order', () => {
  const staged = queueOf(
    ...['a', 'b', 'c', 'd', 'e'].map((title) => alert({ eventType: 'Follow', title })),
    alert({ eventType: 'Raid', title: 'raid' }),
  )
  vi.advanceTimersByTime(COLLECTING)
  expect(takeAll(staged).map(({ title }) => title)).toEqual(['a', 'b', 'c', 'd', 'e', 'raid'])
})

test('alerts that wait are shown although the computer sets its clock ahead, and are late when their time has passed', () => {
  const createdAt = new Date().toISOString()
  const staged = queueOf(alert({ senderName: 'Ada', createdAt }), alert({ senderName: 'Ben', createdAt }))
  vi.advanceTimersByTime(COLLECTING)
  // Moves the date by an hour but not `performance.now()`. Measured by the date, both alerts would
  // be long stale.
  vi.setSystemTime(Date.now() + 3_600_000)
  expect(staged.queue.next()?.senderName).toBe('Ada')
  vi.advanceTimersByTime(60_000)
  expect(staged.queue.next()).toBeUndefined()
  expect(staged.tooLate).toHaveBeenCalledOnce()
})
