/*
 * Runs a RewardBook against a fake bridge and compares what it then shows: card titles, templates,
 * notes and trouble. Where the order of answers matters, a test holds one answer back in a promise
 * that it resolves by hand, acts on the book meanwhile and then lets the answer through. The other
 * tests cover failed loads and redemptions of rewards that aren't listed.
 */
import { expect, test, vi } from 'vitest'
import type { ChannelPointAlertList, ChannelPointAlertSetting, RewardCatalog } from '../reward-records.ts'
import { RewardBook, type RewardsBridge } from './reward-book.ts'

const alertOf = (rewardId: string, template = ''): ChannelPointAlertSetting => ({
  provider: 'kick',
  rewardId,
  rewardTitle: rewardId,
  enabled: true,
  template,
  readAloud: false,
  sound: 'silent',
  graphicStyle: 'classic',
  imageUrl: '',
})
const listOf = (...alerts: ChannelPointAlertSetting[]): ChannelPointAlertList => ({
  alerts,
  showOnStream: true,
  limit: 100,
})
const catalog: RewardCatalog = {
  provider: 'twitch',
  state: 'available',
  detail: '',
  liveExecutionEnabled: false,
  rewards: [{ id: 'hydrate', title: 'Hydrate', cost: 300, enabled: true, paused: false }],
}

/**
 * A test's own answers are spread last and so replace the defaults. The cast is needed because the
 * defaults cover just three of the bridge's calls.
 */
function bookOf(answers: Partial<RewardsBridge>) {
  const book = new RewardBook({
    channelPointAlerts: async () => listOf(alertOf('song')),
    nativeRewardCatalog: async () => catalog,
    saveChannelPointAlert: async (alert: ChannelPointAlertSetting) => alert,
    ...answers,
  } as RewardsBridge)
  // load() returns at once while there is no creator, so one has to be shown first.
  book.showCreator('ann')
  return book
}
const titles = (book: RewardBook) => book.cards.map(({ title }) => title)
const templates = (book: RewardBook) => book.list?.alerts.map(({ template }) => template)

test('a list that was asked for before a save never puts back what was saved', async () => {
  const slow = Promise.withResolvers<RewardCatalog>()
  const book = bookOf({ nativeRewardCatalog: () => slow.promise })
  const loaded = book.load()
  // The list arrives with an empty template and the save is laid over it, while the catalog still
  // keeps load() open. The end of load() must add Hydrate and leave the new words alone.
  await book.save(alertOf('song', 'New words'))
  slow.resolve(catalog)
  await loaded
  expect([templates(book), titles(book)]).toEqual([['New words'], ['Hydrate', 'song']])
})

test('what was asked for another creator is dropped, and nothing of theirs stays', async () => {
  const slow = Promise.withResolvers<ChannelPointAlertList>()
  const saveChannelPointAlert = vi.fn()
  const channelPointAlerts = vi.fn(() => slow.promise)
  const book = bookOf({ channelPointAlerts, saveChannelPointAlert })
  void book.load()
  // Waits until the list request has reached the bridge, so that the save below queues behind it.
  await vi.waitFor(() => expect(channelPointAlerts).toHaveBeenCalled())
  const saved = book.save(alertOf('song'))
  book.noteRedemption({ eventType: 'Channel Points', platform: 'Kick', rewardId: 'r', rewardTitle: 'Theirs' })
  book.showCreator('ben')
  slow.resolve(listOf(alertOf('song')))
  // The save gets its turn after the switch and fails before it asks the bridge, hence no recorded
  // calls.
  await expect(saved).rejects.toThrow('Creator changed.')
  expect([book.list, book.cards, book.loading, saveChannelPointAlert.mock.calls]).toEqual([undefined, [], false, []])
})

test('saved alerts show while Twitch’s list is out of reach, and the last ones while nothing is', async () => {
  const failing = vi.fn(async () => listOf(alertOf('song')))
  const book = bookOf({
    channelPointAlerts: failing,
    nativeRewardCatalog: () => Promise.reject(new Error('Could not load platform rewards.')),
  })
  await book.load()
  expect([titles(book), book.catalogNote, book.trouble]).toEqual([['song'], 'Could not load platform rewards.', ''])
  // From here the list fails too. The book keeps the list of the first load, so the song card
  // stays.
  failing.mockRejectedValue(new Error('No connection.'))
  await book.load()
  expect([titles(book), book.trouble]).toEqual([['song'], 'No connection.'])
})

test('a redemption brings to light a reward that no list holds', async () => {
  const book = bookOf({})
  const redeemed = { eventType: 'Channel Points', platform: 'Kick', rewardId: 'dance', rewardTitle: 'Dance' }
  // Remembered until the list is there.
  expect(book.noteRedemption(redeemed)).toBe(false)
  await book.load()
  expect(titles(book)).toEqual(['Hydrate', 'Dance', 'song'])
  // Dance is already among the three cards, so their number doesn't grow; the new ID sing adds a
  // fourth.
  expect([book.noteRedemption(redeemed), book.noteRedemption({ ...redeemed, rewardId: 'sing' })]).toEqual([false, true])
})
