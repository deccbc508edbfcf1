/*
 * Runs the inbox in a fake window and checks what the card shows, what is stored and what a second
 * window finds there. Reports go in through `addLiveAttention`, clicks through the card's own
 * buttons, and a creator through `push`. Drawing and saving are spread over time, so tests that
 * look at drawn reports use fake timers and move the clock first. Mounting again with the same
 * storage stands for the next window.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../live-screen/window/fake-live-screen.ts'
import { type AttentionReport, isOpen } from '../live-attention.ts'
import { mountLiveAttention } from './index.ts'

const lost: AttentionReport = {
  dedupeKey: 'connection:kick',
  kind: 'connection',
  priority: 'urgent',
  title: 'Kick chat needs attention',
  detail: 'Reconnect Kick in Connection Center.',
}
/**
 * Shares its detail with `lost`; the different `dedupeKey` is what keeps the two as separate
 * items.
 */
const raid: AttentionReport = { ...lost, dedupeKey: 'alert:1', kind: 'raid', priority: 'high', title: 'Incoming raid' }

const card = () => document.getElementById('liveAttentionCard')!
const titles = (list: string) =>
  [...card().querySelectorAll(`ul[aria-label="${list}"] b`)].map(({ textContent }) => textContent)
/**
 * Clicks the first button with exactly this text. Handled rows have no buttons and the open list
 * is sorted, so "Done" hits the most urgent waiting item.
 */
const press = (label: string) =>
  [...card().querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()

/**
 * The creator is pushed after mounting, since a change of creator is what makes the inbox read its
 * storage. Items added before that would be replaced by what was stored.
 */
function mount(storage = memoryStorage()) {
  const { shell, push } = openFakeWindow()
  for (const route of ['command', 'live', 'connections']) shell.navigation.provide(route, { panel: 'localPanel' })
  const inbox = mountLiveAttention(shell, fakeLiveScreen(shell), storage)
  push({ paired: true, creatorId: 'nina' })
  return { shell, push, inbox, storage }
}

beforeEach(() => {
  sessionStorage.clear()
  // Vitest runs the returned function after each test, so a failing test can't leave its fake
  // clock to the next one.
  return () => void vi.useRealTimers()
})

test('an item leads to where it is mended, and goes to the handled ones when it is done', () => {
  vi.useFakeTimers()
  const { shell, inbox } = mount()
  inbox.addLiveAttention(raid)
  inbox.addLiveAttention(lost)
  // A reported item isn't drawn at once but with the shared second hand, so the clock has to move
  // before the titles are read.
  vi.advanceTimersByTime(1000)
  expect(titles('Needs your attention')).toEqual([lost.title, raid.title])
  press('Repair')
  expect(shell.navigation.route).toBe('connections')
  press('Done')
  expect([titles('Needs your attention'), titles('Handled')]).toEqual([[raid.title], [lost.title]])
})

test('a new item waits while somebody points into the list, and what they do shows at once', () => {
  vi.useFakeTimers()
  const { inbox } = mount()
  inbox.addLiveAttention(raid)
  vi.advanceTimersByTime(1000)
  const list = card().querySelector('ul')!
  list.dispatchEvent(new Event('pointermove'))
  inbox.addLiveAttention(lost)
  vi.advanceTimersByTime(2000)
  expect(titles('Needs your attention')).toEqual([raid.title])
  // `finish` draws in spite of the pointer, which also brings in the item held back until now.
  press('Done')
  expect(titles('Needs your attention')).toEqual([lost.title])

  // The same `dedupeKey` opens the handled raid again. No event for leaving the list is sent, yet
  // five seconds after the pointer moved drawing is no longer held back.
  inbox.addLiveAttention(raid)
  vi.advanceTimersByTime(3000)
  expect(titles('Needs your attention')).toEqual([lost.title, raid.title])
})

test('each creator has an inbox of their own, which outlives the window', () => {
  const { push, inbox, storage } = mount()
  inbox.addLiveAttention(lost)
  // Switching saves the items under the old creator's key before the new one's are read. That is
  // why the last mount finds `lost` without any timer having run.
  push({ creatorId: 'omar' })
  expect(inbox.liveAttentionItems).toEqual([])
  push({ paired: false, creatorId: '' })
  expect(inbox.liveAttentionItems).toEqual([])
  expect(mount(storage).inbox.liveAttentionItems).toMatchObject([lost])
})

test('the next window doesn’t ask for what only the last one could show', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 3, 21) })
  const { inbox, storage } = mount()
  inbox.addLiveAttention({ ...raid, dedupeKey: 'question:1', kind: 'question' })
  inbox.addLiveAttention(raid)
  inbox.addLiveAttention(lost)
  // A full day passes without an assistant being requested, so the next window keeps only the
  // connection item. Its line still names the 3rd and 9:00, when it was reported.
  vi.advanceTimersByTime(86_400_000)
  expect(mount(storage).inbox.liveAttentionItems).toMatchObject([lost])
  expect(card().querySelector('.help + ul .help')!.textContent).toMatch(/\s·\s.*3.*9:00/)
})

test('in an app that stays open overnight, what is left of yesterday names its day', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 3, 21) })
  const { inbox } = mount()
  inbox.addLiveAttention(raid)
  vi.advanceTimersByTime(1000)
  press('Done')
  const handled = () => card().querySelector('ul[aria-label="Handled"]')!.textContent
  expect(handled()).not.toContain('Jun')
  // Moves the date without running timers. The handled raid itself is unchanged, so only the day
  // in its row key can make its time be written anew.
  vi.setSystemTime(new Date(2026, 5, 4, 20))
  inbox.addLiveAttention(lost)
  vi.advanceTimersByTime(1000)
  expect(handled()).toContain('Wed, Jun 3')
})

test('resolving what isn’t there neither stores nor draws', async () => {
  const { inbox, storage } = mount()
  inbox.addLiveAttention(lost)
  // The spy and the observer start after the add, so they see only what resolving causes.
  // `takeRecords` reads the changes without waiting for the observer's callback.
  const write = vi.spyOn(storage, 'write')
  const changes = new MutationObserver(() => {})
  changes.observe(card(), { subtree: true, childList: true, attributes: true, characterData: true })
  inbox.resolveAttentionWhere(({ kind }) => kind === 'question')
  expect([write.mock.calls, changes.takeRecords()]).toEqual([[], []])
})

test('a raid is saved now and then, and what is left when the window closes', () => {
  vi.useFakeTimers()
  const { shell, inbox, storage } = mount()
  shell.session.requestStreamAssistant(true)
  const write = vi.spyOn(storage, 'write')
  // Thirty reports, a second apart, span three save intervals of 10 seconds, which leaves the
  // count of writes below five.
  for (let second = 0; second < 30; second++) {
    inbox.addLiveAttention({ ...raid, dedupeKey: `alert:${second}` })
    vi.advanceTimersByTime(1000)
  }
  expect(write.mock.calls.length).toBeLessThan(5)
  inbox.addLiveAttention(lost)
  dispatchEvent(new Event('pagehide'))
  // The 30 raids have keys of their own, and `lost`, added just before `pagehide`, makes 31.
  expect(mount(storage).inbox.liveAttentionItems).toHaveLength(31)
})

test('a supporter waits for the creator, however many others came since', () => {
  const { inbox } = mount()
  for (let gift = 0; gift < 60; gift++)
    inbox.addLiveAttention({ ...raid, dedupeKey: `alert:${gift}`, kind: 'supporter' })
  expect(inbox.liveAttentionItems.filter(isOpen)).toHaveLength(60)
})

test('whom the evening brought leaves with it, and what is broken stays', () => {
  const { shell, inbox, storage } = mount()
  shell.session.requestStreamAssistant(true)
  inbox.addLiveAttention(raid)
  inbox.addLiveAttention(lost)
  // Leaving the evening marks items as handled instead of removing them, so only open ones are
  // compared.
  const open = (items: typeof inbox.liveAttentionItems) => items.filter(isOpen).map(({ kind }) => kind)
  dispatchEvent(new Event('pagehide'))
  expect(open(mount(storage).inbox.liveAttentionItems)).toEqual(['connection', 'raid'])
  shell.session.requestStreamAssistant(false)
  expect(open(inbox.liveAttentionItems)).toEqual(['connection'])
})
