/*
 * Runs the TikTok reader against a fake app with fake pages and checks what comes out: lines for
 * the window, gift receipts, viewer counts and the reader's state. A test starts the reader
 * through the chat readers, lets the page show a view such as 'chat' or 'offline', and then feeds
 * it rows. The order matters, because there is no page until a start has opened one. Time moves
 * only when a test advances the clock, so hours of waiting pass at once and timestamps can be
 * compared exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chatReadersBridge } from '../../chat-readers/bridge.ts'
import { mergeViewerReadings, type ViewerReading, viewerLabel } from '../../live-viewers/viewer-readings.ts'
import type { DirectGiftReceipt } from '../../tiktok/observations.ts'
import { tiktokLiveBridge } from '../bridge.ts'
import { createFakeDirectTikTok, type FakeDirectTikTok } from './fake-direct-tiktok.ts'

const MINUTE = 60_000

// Comes before each test builds its fake, so that timers and Date.now() follow the test's clock
// from the start.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Brings the reader to the point where it takes rows: started, with the chat on the page. Tests
 * that look at the start itself, or need other settings, build the fake themselves.
 */
async function reading(): Promise<FakeDirectTikTok> {
  const fake = await createFakeDirectTikTok()
  await fake.readers.startTavrinChat('tiktok')
  fake.page().shows('chat')
  return fake
}
/**
 * Everything pushed to the window so far, in order. The mark (late) stands for catchUp, so one
 * comparison covers the text, the order and whether a line was caught up on.
 */
const texts = ({ core }: FakeDirectTikTok) =>
  core
    .valuesOf(chatReadersBridge.onChatMessage)
    .map(({ message, catchUp }) => (catchUp ? `${message} (late)` : message))
const state = ({ core }: FakeDirectTikTok) => core.status.status().directTikTok.state

test('reads the creator’s LIVE, and hands on each line once', async () => {
  const fake = await reading()
  expect(fake.page().opened).toEqual(['https://www.tiktok.com/@ada.live/live'])
  const hello = fake.page().line('hello', { id: '1' })
  // The id decides what is a repetition, not the text: the same row twice counts once, while the
  // second id passes with the same word. Three rows give two lines, and two events for the
  // service.
  fake.page().rows(hello, hello, fake.page().line('hello', { id: '2' }))
  expect(texts(fake)).toEqual(['hello', 'hello'])
  const [message] = fake.core.valuesOf(chatReadersBridge.onChatMessage)
  expect(message).toMatchObject({ authorName: 'ada', authorDisplayName: 'Ada', identityVerified: false })
  expect(message).not.toHaveProperty('roles')
  expect(fake.asked('/api/bridge/events')).toHaveLength(2)
  expect(fake.core.status.status().readerHealth.tiktok?.lastMessageAt).not.toBe('')
})

test('the service hears of a LIVE that is proven, under the channel’s name in lower case', async () => {
  const fake = await createFakeDirectTikTok({ tiktokDirectHandle: 'Ada.Live' })
  await fake.readers.startTavrinChat('tiktok')
  fake.page().shows('chat')
  // A chat on the page proves nothing yet. Only the first line makes the LIVE count as proven.
  expect(fake.tiktok.confirmLive()).toEqual({ confirmedLive: [], confirmedLiveHandles: {} })
  fake.page().rows(fake.page().line('hello', { id: '1' }))
  expect(fake.tiktok.confirmLive()).toEqual({
    confirmedLive: ['tiktok'],
    confirmedLiveHandles: { tiktok: 'ada.live' },
  })
})

test('a quiet chat that comes back with a fresh page says so, also where the reader’s health stands', async () => {
  const fake = await reading()
  // Six quiet minutes are enough for the reader to load the page anew. The message is checked only
  // after the chat is back and a line has come through.
  await vi.advanceTimersByTimeAsync(6 * MINUTE)
  fake.page().shows('chat')
  fake.page().rows(fake.page().line('hello', { id: '1' }))
  const { readerHealth, detail } = fake.core.status.status()
  expect(readerHealth.tiktok?.detail).toMatch(/went quiet.*reconnected\.$/)
  expect(detail).toBe(readerHealth.tiktok?.detail)
})

test('with chat access off, TikTok’s lines reach neither the window nor the stream, and viewers still take part', async () => {
  const fake = await reading()
  const line = vi.fn()
  fake.page().rows(fake.page().line('something rude', { id: '1' }))
  expect(fake.readers.recentLines()).toHaveLength(1)
  // This listener joins after the first line, so its single call further down can only be the
  // vote.
  fake.readers.listen('shared poll', { line })
  await fake.account.profile.take({ chatReaderEnabled: false })
  fake.page().rows(fake.page().line('!vote 1', { id: '2' }))
  // Switching chat access off also empties the recent lines. What the window was already sent
  // stays in the list of texts.
  expect([texts(fake), fake.readers.recentLines()]).toEqual([['something rude'], []])
  expect(line).toHaveBeenCalledOnce()
  await fake.account.profile.take({ chatReaderEnabled: true })
  // The vote is not made up for once access is back: the window gets only what is written from now
  // on.
  fake.page().rows(fake.page().line('hello', { id: '3' }))
  expect(texts(fake)).toEqual(['something rude', 'hello'])
})

test('a reload repeats nothing, and brings what was missed without a voice', async () => {
  const fake = await reading()
  fake.page().rows(fake.page().line('before', { id: '1' }))
  // The reload brings old rows again, marked late. The first is known by its id and dropped, the
  // second is new and passes as caught up.
  await fake.tiktok.navigate('room')
  expect(state(fake)).toBe('navigating')
  fake.page().shows('chat')
  fake
    .page()
    .rows(fake.page().line('before', { id: '1', late: true }), fake.page().line('missed', { id: '2', late: true }))
  expect(texts(fake)).toEqual(['before', 'missed (late)'])
})

test('what was written before anybody read is left alone, on a computer whose clock is off as well', async () => {
  const fake = await createFakeDirectTikTok()
  const minutesOff = 7 * MINUTE
  // The service's clock runs 7 minutes ahead of this computer, and the rows carry their times by
  // that clock.
  fake.core.serviceClock.hear(new Date(Date.now() + minutesOff).toUTCString())
  await fake.readers.startTavrinChat('tiktok')
  const page = fake.page()
  page.shows('chat')
  // Gives a row a time relative to the start, by the service's clock. The line from an hour ago
  // reads as 53 minutes back on this computer and is dropped; the one written a minute after the
  // start reads as 8 minutes ahead and is kept.
  const at = (text: string, id: string, written: number) => {
    const row = page.line(text, { id, late: true })
    return { ...row, record: { ...row.record, createdAt: String(Date.now() + minutesOff + written) } }
  }
  page.rows(at('an hour ago', '1', -60 * MINUTE), at('just now', '2', MINUTE))
  const receipts: DirectGiftReceipt[] = []
  fake.tiktok.news.receipts.add((receipt) => receipts.push(receipt))
  page.rows(page.gift(5, true, { createdAt: String(Date.now() + minutesOff) }))
  expect(texts(fake)).toEqual(['just now (late)'])
  // It comes with its own time, and enters nothing that opened after it.
  const [late] = fake.core.valuesOf(chatReadersBridge.onChatMessage)
  expect(Date.parse(late!.publishedAt!)).toBeGreaterThan(Date.now())
  expect(receipts).toMatchObject([{ quantity: 5 }])
})

test('a streak that a reload cuts counts once, with all its gifts', async () => {
  const fake = await reading()
  const receipts: DirectGiftReceipt[] = []
  fake.tiktok.news.receipts.add((receipt) => receipts.push(receipt))
  // The count of a streak is its total so far. 3 before the reload and 7 at its end make one
  // receipt of 7, not 10, and the end arriving twice changes nothing.
  fake.page().rows(fake.page().gift(3, false))
  await fake.tiktok.navigate('room')
  fake.page().shows('chat')
  const end = { ...fake.page().gift(7, true, { messageId: '901' }), late: true }
  fake.page().rows(end, end)
  vi.advanceTimersByTime(2 * MINUTE)
  // Its end may have been missed for good: what the record named was sent all the same.
  fake.page().rows(fake.page().gift(4, false, { streakId: '301' }))
  vi.advanceTimersByTime(2 * MINUTE)
  // This streak is still open when the reader stops, and its 2 gifts must not be lost with it.
  fake.page().rows(fake.page().gift(2, false, { streakId: '302' }))
  await fake.readers.stopTavrinChat('tiktok')
  // The id of a receipt ends in the streak's id, which keeps the three apart although sender and
  // gift are the same.
  expect(receipts).toMatchObject([
    { id: '100:200:5655:g300', quantity: 7, coins: 7 },
    { id: '100:200:5655:g301', quantity: 4, coins: 4 },
    { id: '100:200:5655:g302', quantity: 2, coins: 2 },
  ])
})

test('what was given while the app was gone is told with its time, and counts when it is recent', async () => {
  const fake = await createFakeDirectTikTok()
  const told: Record<string, unknown[]> = { notices: [], earlierGifts: [], receipts: [] }
  fake.tiktok.news.notices.add((notice) => told.notices!.push(notice))
  fake.tiktok.news.earlierGifts.add((gifts) => told.earlierGifts!.push(...gifts.map(({ observedAt }) => observedAt)))
  fake.tiktok.news.receipts.add(({ id }) => told.receipts!.push(id))
  // Asks for the page, so it can be called only after the start below.
  const sent = (minutesAgo: number, streakId: string) => {
    const createdAt = String(Date.now() - minutesAgo * MINUTE)
    return { ...fake.page().gift(1, true, { createdAt, streakId }), late: true }
  }
  await fake.readers.startTavrinChat('tiktok')
  fake.page().shows('chat')
  // Both gifts are told as earlier ones with the time they were sent. Only the one from a minute
  // ago makes a receipt; 30 minutes is too long ago. Neither appears as a notice, as a gift sent
  // right now would.
  fake.page().rows(sent(1, '301'), sent(30, '302'))
  expect(told).toEqual({
    notices: [],
    earlierGifts: [1, 30].map((minutes) => new Date(Date.now() - minutes * MINUTE).toISOString()),
    receipts: ['100:200:5655:g301'],
  })
  expect(fake.core.status.status().directTikTok.giftReceiptCaptureState).toBe('captured')
})

test('a gift to a guest in the LIVE counts nothing for the creator', async () => {
  const fake = await reading()
  const receipts: DirectGiftReceipt[] = []
  fake.tiktok.news.receipts.add((receipt) => receipts.push(receipt))
  // A gift that names somebody else is turned away, and the status says why. The next one names
  // the creator with capitals, which must still match the saved handle.
  fake.page().rows(fake.page().gift(3, true, { recipient: 'guest', streakId: '301' }))
  expect(fake.core.status.status().directTikTok.giftReceiptRejectReason).toBe('recipient')
  fake.page().rows(fake.page().gift(5, true, { recipient: 'Ada.Live', streakId: '302' }))
  expect(receipts).toMatchObject([{ quantity: 5 }])
})

test('signed out in the middle, it waits for the sign-in and leads back to the LIVE', async () => {
  const fake = await reading()
  // The cookie goes first, then the page asks for a sign-in, as when a session runs out during a
  // LIVE.
  fake.signIn = ''
  fake.page().shows('sign-in')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(state(fake)).toBe('sign-in')
  await fake.tiktok.navigate('show')
  fake.signIn = 'another cookie'
  await vi.advanceTimersByTimeAsync(5000)
  // Once a new cookie is there, the window hides by itself and the LIVE is opened a second time.
  expect([fake.page().shown, state(fake), fake.page().opened]).toMatchObject([false, 'navigating', { length: 2 }])
})

test('another creator gets nothing of the first one’s page', async () => {
  const fake = await reading()
  const [page] = fake.pages
  await fake.readers.stopTavrinChat()
  expect(page!.closed).toBe(true)
  await fake.core.settings.replace({ ...fake.core.settings.saved!, creatorId: 'ben', tiktokDirectHandle: 'ben.live' })
  await fake.readers.startTavrinChat('tiktok')
  // The closed page still reports a row. It must go nowhere, and its id must not make Ben's line
  // with the same id look like a repetition.
  page!.rows(page!.line('for Ada', { id: '1' }))
  fake.page().shows('chat')
  fake.page().rows(fake.page().line('for Ben', { id: '1' }))
  expect(texts(fake)).toEqual(['for Ben'])
  expect(fake.page().opened).toEqual(['https://www.tiktok.com/@ben.live/live'])
})

test('nothing is handed on while the service doesn’t know this computer', async () => {
  const fake = await reading()
  fake.page().rows(fake.page().line('before', { id: '1' }))
  // Pairing is looked up for each row, so it takes effect without a restart. What arrives
  // meanwhile is dropped and not kept for later.
  const paired = vi.spyOn(fake.account, 'paired', 'get').mockReturnValue(false)
  fake.page().rows(fake.page().line('meanwhile', { id: '2' }))
  paired.mockRestore()
  fake.page().rows(fake.page().line('afterwards', { id: '3' }))
  expect(texts(fake)).toEqual(['before', 'afterwards'])
})

test('a start that the creator took back opens nothing', async () => {
  const fake = await createFakeDirectTikTok()
  // Does nothing until the service has been asked, which puts the real answer in its place. The
  // steps between give the start time to get that far.
  let answer = () => {}
  fake.service['chat/enable'] = () =>
    new Promise((done) => {
      answer = () => done({ profile: {} })
    })
  // Not awaited here, because it can't settle before the answer is given below.
  const start = fake.readers.startTavrinChat('tiktok')
  await expect(fake.readers.startTavrinChat('tiktok')).rejects.toThrow('still opening. Wait for it to finish.')
  await fake.readers.stopTavrinChat('tiktok')
  answer()
  await expect(start).rejects.toThrow('TikTok setup changed. Try again.')
  // Taken back while the service was still answering, the start fails before it opens a page or
  // counts as active.
  expect([fake.pages, fake.readers.activePlatforms]).toEqual([[], []])
})

test('started again while the start that was taken back still waits, TikTok is read all the same', async () => {
  const fake = await createFakeDirectTikTok()
  const waiting = Promise.withResolvers<object>()
  fake.service['chat/enable'] = () => waiting.promise
  // The rejection is caught at once, since this start is meant to fail and would otherwise count
  // as unhandled.
  const first = fake.readers.startTavrinChat('tiktok').catch(() => {})
  await fake.readers.stopTavrinChat('tiktok')
  await expect(fake.readers.startTavrinChat('tiktok')).rejects.toThrow('still opening. Wait for it to finish.')
  waiting.resolve({ profile: {} })
  await first
  // The second start was refused, yet the wish for it stands: within a minute of the first one
  // giving up, one page is open and TikTok is active.
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect([fake.pages.length, fake.readers.activePlatforms]).toEqual([1, ['tiktok']])
})

test('saves another channel, and says what is no channel', async () => {
  const fake = await reading()
  await expect(fake.tiktok.setSource({ source: 'direct', handle: 'https://tiktok.com/@b' })).rejects.toThrow(
    'not a URL',
  )
  await fake.tiktok.setSource({ source: 'direct', handle: ' @New.Name ' })
  // The refused address pushed nothing, as it is checked before anything stops. The saved one
  // pushed twice, before the stop and after the change.
  expect(fake.core.valuesOf(tiktokLiveBridge.onSourceReset)).toHaveLength(2)
  expect([fake.core.settings.saved?.tiktokDirectHandle, fake.readers.activePlatforms]).toEqual(['New.Name', []])
  // An empty field keeps the channel that was saved before.
  await fake.tiktok.setSource({ source: 'direct', handle: '' })
  expect(fake.core.settings.saved?.tiktokDirectHandle).toBe('New.Name')
})

test('waits for the LIVE all evening, and again when the creator starts their session', async () => {
  const fake = await createFakeDirectTikTok()
  await fake.readers.startTavrinChat('tiktok')
  const page = fake.page()
  const open = page.open.bind(page)
  // Each later load finds the creator offline again. The first load happened before this
  // replacement, so its view is set by hand below.
  page.open = (address) => {
    open(address)
    page.shows('offline')
  }
  page.shows('offline')
  await vi.advanceTimersByTimeAsync(11 * 60 * MINUTE)
  // 660 minutes with fewer than 300 loads means more than two minutes between them on average.
  expect(page.opened.length).toBeLessThan(300)
  expect(state(fake)).toBe('waiting-for-live')
  // That makes 12 hours and 10 minutes in all, by which time the waiting has ended. Attaching
  // begins it anew.
  await vi.advanceTimersByTimeAsync(70 * MINUTE)
  expect(state(fake)).toBe('live-wait-ended')
  fake.tiktok.attach()
  expect(state(fake)).toBe('waiting-for-live')
  page.shows('chat')
  expect(state(fake)).toBe('observing')
})

test('a window that is lost is opened anew, and one that leads elsewhere comes back when it is closed', async () => {
  const fake = await reading()
  fake.page().news?.closed()
  expect(state(fake)).toBe('recovering')
  fake.tiktok.attach()
  // The lost window is replaced by a second page, which has loaded once. From here on page() is
  // that new one.
  expect([fake.pages.length, fake.page().opened.length]).toEqual([2, 1])
  fake.page().shows('chat')
  await fake.tiktok.navigate('show')
  // The window is in view, so the creator may have gone there on purpose. The reader stays but
  // takes no lines, and leads back only when the window is hidden.
  fake.page().news?.moved('https://www.tiktok.com/@somebody/live')
  fake.page().shows('chat')
  expect(state(fake)).toBe('other-page')
  fake.page().rows(fake.page().line('said to somebody else', { id: '1' }))
  expect(texts(fake)).toEqual([])
  fake.page().news?.hidden()
  expect([state(fake), fake.page().opened.length]).toEqual(['navigating', 2])
  // Some find back by themselves.
  fake.page().news?.moved('https://www.tiktok.com/@somebody/live')
  fake.page().news?.moved('https://www.tiktok.com/@ada.live/live')
  fake.page().shows('chat')
  expect(state(fake)).toBe('observing')
})

test('a page that TikTok leads elsewhere while nobody sees it comes back by itself', async () => {
  const fake = await reading()
  fake.page().news?.moved('https://www.tiktok.com/@somebody/live')
  fake.page().shows('chat')
  fake.page().rows(fake.page().line('said to somebody else', { id: '1' }))
  expect([state(fake), texts(fake)]).toEqual(['page-unavailable', []])
  // Six seconds are enough here, since the window is hidden and nobody is disturbed.
  await vi.advanceTimersByTimeAsync(MINUTE / 10)
  fake.page().shows('chat')
  expect([state(fake), fake.page().opened.length]).toEqual(['observing', 2])
})

test('a page that its creator looks at is left alone, as long as they may be solving a puzzle there', async () => {
  const fake = await reading()
  const before = fake.page().opened.length
  fake.page().shows('blank')
  fake.page().show()
  // A hidden page would have been loaded anew long before. This one is in view, so it only counts
  // as stalled, and the reload follows within six seconds of its being hidden.
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect([fake.page().opened.length, state(fake)]).toEqual([before, 'capture-stalled'])
  fake.page().hide()
  await vi.advanceTimersByTimeAsync(MINUTE / 10)
  expect(fake.page().opened).toHaveLength(before + 1)
})

test('a quiet chat that its creator watches goes on, and nobody says that its page was loaded anew', async () => {
  const fake = await reading()
  fake.page().show()
  // The same six minutes load a hidden page anew. Here the one load stays the only one.
  await vi.advanceTimersByTimeAsync(6 * MINUTE)
  fake.page().rows(fake.page().line('hello', { id: '1' }))
  expect([fake.page().opened.length, texts(fake)]).toEqual([1, ['hello']])
  expect(fake.core.status.status().detail).not.toMatch(/reloaded/)
})

test('a page that TikTok changed is named as trouble, and nothing is guessed', async () => {
  const fake = await createFakeDirectTikTok()
  await fake.readers.startTavrinChat('tiktok')
  // The page never shows a view the reader knows. After ten minutes that is reported, but TikTok
  // stays active and is not stopped.
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(state(fake)).toBe('capture-unavailable')
  expect(fake.readers.activePlatforms).toEqual(['tiktok'])
  expect(fake.core.status.status().readerHealth.tiktok?.detail).toMatch(/^TikTok chat did not start/)
})

test('a count of viewers outlives a reload, but not the LIVE', async () => {
  const fake = await reading()
  const readings: unknown[] = []
  fake.tiktok.state.viewers.add(({ status, displayText, lastKnown }) => readings.push([status, displayText, lastKnown]))
  fake.page().news?.report({ rows: [], viewers: '1.2K' })
  // During the reload the count is repeated as last known. Only the offline page takes it away.
  await fake.tiktok.navigate('room')
  fake.page().shows('offline')
  expect(readings).toEqual([
    ['live', '1.2K', undefined],
    ['live', '1.2K', true],
    ['unavailable', undefined, undefined],
  ])
  // What the window shows is made of the same news.
  const shown = fake.core
    .valuesOf(tiktokLiveBridge.onViewerReading)
    .reduce<ViewerReading[]>((before, { reading }) => mergeViewerReadings(before, [reading]), [])
  expect(shown.map((reading) => viewerLabel(reading))).toEqual(['Unavailable'])
})

test('holds through six hours with a reload every few minutes, and through 5,000 lines in a minute', async () => {
  const fake = await reading()
  const page = fake.page()
  const written: string[] = []
  const recent: string[] = []
  let number = 0
  const write = (lines: number) => {
    const rows = Array.from({ length: lines }, () => {
      number += 1
      written.push(`line ${number}`)
      recent.push(String(number))
      return page.line(`line ${number}`, { id: String(number) })
    })
    // Keeps the last 50 ids. While there are fewer, the count is negative and splice removes
    // nothing.
    recent.splice(0, recent.length - 50)
    return rows
  }
  for (let minute = 0; minute < 360; minute += 1) {
    page.rows(...write(20))
    // True for minutes 0 to 356 in steps of four, which makes 90 reloads.
    if (minute % 4 === 0) {
      await fake.tiktok.navigate('room')
      const missed = write(3)
      page.shows('chat')
      // The recent ids already hold the three missed lines, so those arrive twice in the same
      // batch and must still count once.
      const again = recent.map((id) => page.line(`line ${id}`, { id, late: true }))
      page.rows(...again, ...missed.map((row) => ({ ...row, late: true })))
    }
    await vi.advanceTimersByTimeAsync(MINUTE)
  }
  for (let second = 0; second < 60; second += 1) {
    // 60 seconds of 84 lines are 5,040. With 7,200 from the minutes and 270 missed ones, 12,510
    // lines must arrive, each once and in order.
    page.rows(...write(84))
    await vi.advanceTimersByTimeAsync(1000)
  }
  const shown = texts(fake).map((text) => text.replace(' (late)', ''))
  expect(shown).toEqual(written)
  expect(fake.asked('/api/bridge/events')).toHaveLength(written.length)
  expect(fake.pages).toHaveLength(1)
})
