/*
 * Drives the whole after-stream page as a creator would, by labels and button texts, against a
 * fake window and a bridge whose answers each test can replace. `open` builds book, thank-you
 * dialog and page, signs in "ada" and waits for the first load. The tests then type, press, push a
 * new status or hand the book newer recaps, and look at the page text and the bridge calls. Page
 * and local storage are shared by all tests and emptied around each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { RecapChange, streamReportsBridge } from '../bridge.ts'
import { fakeRecap } from '../fake-recap.ts'
import type { StoredRecaps, StreamRecap } from '../stream-recap.ts'
import { createAfterStreamPage } from './after-stream-page.ts'
import { createRecapBook, type RecapBook } from './recap-book.ts'
import { createStreamThanksUi } from './stream-thanks-ui.ts'

const startedAt = '2026-10-08T20:00:00.000Z'
const credits = [{ category: 'followers', title: 'Bo follows', platform: 'twitch', reference: '1' } as const]
const marker = { type: 'marker', title: 'The jump', referenceId: 'm1', occurredAt: '2026-10-08T20:05:00.000Z' } as const
const evening = fakeRecap({ moments: [marker], credits, totals: { chat: 12 } })
/**
 * Begins a day after `evening` and has no end, so it is both the newest report and the one under
 * way.
 */
const running = fakeRecap({
  id: 'running',
  name: 'Right now',
  endedAt: undefined,
  startedAt: '2026-10-09T20:00:00.000Z',
})

/** The page of "ada" on a main process that a test answers for. */
async function open(recaps: StoredRecaps, live = false) {
  const { shell, push } = openFakeWindow()
  shell.navigation.provide('after-stream', { panel: 'localPanel' })
  let changed = (_change: RecapChange) => {}
  const answers = {
    streamRecaps: vi.fn(async () => recaps),
    // `book` is declared further down; that works because the bridge is asked for a report only
    // once the book exists.
    streamRecap: async (recapId: string) => book.all.find(({ id }) => id === recapId),
    markStreamMoment: vi.fn(async () => true as const),
    renameStreamMoment: vi.fn(async () => true as const),
    setStreamLiveTimes: vi.fn(async () => true as const),
    deleteStreamRecap: vi.fn(async (): Promise<StoredRecaps> => ({ history: [] })),
    saveStreamRecap: vi.fn(async () => false),
    reviewClipFile: vi.fn(async (): Promise<{ detail: string; fileName?: string }> => ({ detail: '' })),
    shareStreamThanks: vi.fn(async () => ({ detail: 'Thank-you draft copied.' })),
    onStreamRecapChanged(listener: typeof changed) {
      changed = listener
      return () => {}
    },
  }
  // The object has just the calls this page needs, hence the cast by way of `unknown`. A call that
  // is missing here fails when it is made, not when compiling.
  const bridge = answers as unknown as BridgeOf<typeof streamReportsBridge>
  const confirmInApp = vi.fn(async () => true)
  const book: RecapBook = createRecapBook({ shell, bridge })
  const streamThanksUi = createStreamThanksUi({ creator: () => shell.status.creator, share: bridge.shareStreamThanks })
  const scope = () => shell.chatView.creatorScope()
  const page = createAfterStreamPage(shell, { bridge, book, scope, confirmInApp, streamThanksUi })
  document.body.append(page.root)
  // Sent after the page is in the document, so the page goes through the same change of creator as
  // in use. `live` decides whether a platform is active.
  push({ paired: true, creatorId: 'ada', activePlatforms: live ? ['twitch'] : [] })
  page.opened()
  await settled()
  return { ...answers, shell, push, confirmInApp, book, changed: (change: RecapChange) => changed(change) }
}

/**
 * Lets promises that are already answered run their follow-ups before a test looks at the page.
 */
const settled = () => wait(0)
const page = () => document.body.textContent
/**
 * Looks for a label with exactly this text and then for an `aria-label`. The cast hides a miss,
 * which shows up as an error where the field is used.
 */
const field = (label: string) => {
  const named = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label)
  const found = named ? document.getElementById(named.htmlFor) : document.querySelector(`[aria-label="${label}"]`)
  return found as HTMLInputElement
}
/**
 * Setting `value` from a script fires no event, so the page would not notice the text without this
 * one. It bubbles for listeners further up.
 */
function type(label: string, value: string): void {
  const input = field(label)
  input.value = value
  input.dispatchEvent(new Event('input', { bubbles: true }))
}
/**
 * Takes the first button in the document with exactly this text, hidden ones included. A missing
 * button throws with its name, which is easier to read than a later failed expectation.
 */
async function press(label: string): Promise<void> {
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)
  if (!button) throw new Error(`There is no "${label}".`)
  button.click()
  await settled()
}

// Thank-you drafts live in local storage and would otherwise reach the next test.
beforeEach(() => localStorage.clear())
afterEach(() => document.body.replaceChildren())

// The answer is held back by hand, so that the change of creator falls between the press and its
// answer. The late success must then neither show a notice nor bring back text.
test('another creator finds nothing of the one before, not even what was still under way', async () => {
  const { push, markStreamMoment, book } = await open({ active: running, history: [evening] }, true)
  expect(page()).toContain('Right now')
  const answer = Promise.withResolvers<true>()
  markStreamMoment.mockReturnValue(answer.promise)
  type('Label of the next moment', 'Private')
  type('Search', 'jump')
  await press('Mark this moment')
  push({ creatorId: 'ben' })
  answer.resolve(true)
  await settled()
  expect([field('Label of the next moment').value, field('Search').value]).toEqual(['', ''])
  expect(book.all).toEqual([])
  expect(page()).not.toMatch(/Right now|Moment saved/)
})

// The counterpart to a change of creator: clearing the chat keeps the creator, so the typed label
// stays, and an answer that arrives after a second clearing is still reported.
test('clearing the chat takes no word away from a moment that is being marked, and no report', async () => {
  const { shell, markStreamMoment } = await open({ active: running, history: [evening] }, true)
  type('Label of the next moment', 'The jump')
  shell.chatView.clearChatHistory()
  expect([field('Label of the next moment').value, page()]).toEqual(['The jump', expect.stringContaining('Right now')])
  const answer = Promise.withResolvers<true>()
  markStreamMoment.mockReturnValue(answer.promise)
  await press('Mark this moment')
  shell.chatView.clearChatHistory()
  answer.resolve(true)
  await settled()
  expect(page()).toContain('Moment saved.')
})

// `press` waits, so the first mark is already answered at the second press; refusing presses
// merely during a request would not pass. Comparing all calls also shows that the label was sent
// with the first.
test('two presses in a row mark one moment', async () => {
  const { markStreamMoment } = await open({ active: running, history: [] }, true)
  type('Label of the next moment', 'The jump')
  await press('Mark this moment')
  await press('Mark this moment')
  expect(markStreamMoment.mock.calls).toEqual([[{ recapId: 'running', title: 'The jump' }]])
})

// The first press comes with nothing entered, the second with an end one minute before the start,
// and neither may reach the bridge. The third is valid and does.
test('live times are sent only when they can be right', async () => {
  const { setStreamLiveTimes } = await open({ history: [evening] })
  await press('Save live times')
  type('Live from', '2026-10-08T20:00')
  type('Live until', '2026-10-08T19:59')
  await press('Save live times')
  expect(page()).toContain('Enter valid live times with the end after the start.')
  expect(setStreamLiveTimes).not.toHaveBeenCalled()
  type('Live until', '2026-10-08T21:00')
  await press('Save live times')
  // The fields hold local time and the bridge gets UTC. Converting the expected values in the same
  // way keeps the test independent of the machine's time zone.
  expect(setStreamLiveTimes).toHaveBeenCalledWith({
    recapId: 'evening',
    platform: 'all',
    startedAt: new Date('2026-10-08T20:00').toISOString(),
    endedAt: new Date('2026-10-08T21:00').toISOString(),
  })
  expect(page()).toContain('Live times saved.')
  // "21:" has no value, and would clear the end that is saved.
  type('Live until', '')
  // A half-typed date reads as an empty value, and only `badInput` tells it from a field left
  // empty. The flag is laid over the inherited one and taken off again below.
  Object.defineProperty(field('Live until').validity, 'badInput', { value: true, configurable: true })
  await press('Save live times')
  // Still the one call from the valid entry: the half-typed end was not sent.
  expect(setStreamLiveTimes).toHaveBeenCalledOnce()
  Reflect.deleteProperty(field('Live until').validity, 'badInput')
  // A programming error has no words for the creator, so a general sentence replaces its message.
  setStreamLiveTimes.mockRejectedValue(new TypeError('x is not a function'))
  type('Live from', '2026-10-08T20:00')
  await press('Save live times')
  expect(page()).toContain('Could not save live times. Refresh and try again.')
})

// Each row gives the button, the live time already saved for all platforms, and the part of the
// request that is expected. Without a saved time the button opens one, without an end it closes
// it, and with both it sends nothing and points to the fields.
test.each<[string, object | undefined, object | undefined]>([
  ['I’m live now', undefined, { recapId: 'running', platform: 'all' }],
  ['I’m no longer live', { startedAt, source: 'manual' }, { startedAt, endedAt: expect.any(String) }],
  ['Correct live times', { startedAt, endedAt: startedAt, source: 'manual' }, undefined],
])('"%s" opens, closes or shows the live time', async (button, all, sent) => {
  const analytics = { ...running.analytics!, live: all && { all } } as StreamRecap['analytics']
  // A broadcast can outlast its report.
  const reports = all ? { history: [{ ...evening, analytics }] } : { active: running, history: [] }
  // The row without a saved time runs live; the other two use a finished report, which shows that
  // closing and correcting don't need a running session.
  const { setStreamLiveTimes } = await open(reports, !all)
  await press(button)
  if (sent) expect(setStreamLiveTimes).toHaveBeenCalledWith(expect.objectContaining(sent))
  else expect(setStreamLiveTimes).not.toHaveBeenCalled()
  expect(page()).toContain(sent ? 'Live times saved.' : 'Live times are already saved. Edit them to make a correction.')
})

// Here the refusal is a sentence meant for people and is shown as it stands, unlike the
// `TypeError` above. The focus moves to the first field, where the missing times can be entered.
test('live times can be entered after the end, too, which the answer to the timer asks for', async () => {
  const { setStreamLiveTimes } = await open({ history: [evening] })
  setStreamLiveTimes.mockRejectedValue(new Error('Enter an end time for a completed stream.'))
  await press('Enter live times')
  expect(page()).toContain('Enter an end time for a completed stream.')
  expect(document.activeElement).toBe(field('Live from'))
})

test('a label that is being written outlasts news of the report, and is saved by itself', async () => {
  const { book, renameStreamMoment } = await open({ history: [evening] })
  type('Label of this moment', 'The second jump')
  // News with one more chat message arrives while the label is unsaved. "13 messages" proves that
  // the report was really redrawn, so the typed label survived a redraw and not a standstill.
  book.take({ history: [{ ...evening, totals: { ...evening.totals, chat: 13 } }] })
  await settled()
  expect(page()).toContain('13 messages')
  await press('Save label')
  expect(renameStreamMoment).toHaveBeenCalledWith({ recapId: 'evening', referenceId: 'm1', title: 'The second jump' })
  expect(page()).toContain('Label saved.')
})

// The address comes at the end of the detail sentence, from which the page has to pick it out to
// make the link.
test('a clip that a platform made is opened from the report', async () => {
  const detail = 'Twitch clip created and posted in Twitch. https://clips.example/jump'
  await open({ history: [fakeRecap({ moments: [{ ...marker, type: 'clip', detail }] })] })
  const link = document.querySelector<HTMLAnchorElement>('.moment a')
  expect([link?.textContent, link?.href]).toEqual(['Open the clip', 'https://clips.example/jump'])
})

test('a video that is let go leaves one button, and a refused one its reason', async () => {
  const clipFile = { path: '/a.mp4', name: 'a.mp4', size: 1, modifiedAt: 1 }
  const { reviewClipFile } = await open({ history: [fakeRecap({ moments: [{ ...marker, clipFile }] })] })
  // Electron puts its own words around an error from the main process. Just the reason at the end
  // may reach the page.
  reviewClipFile.mockRejectedValueOnce(
    new Error("Error invoking remote method 'stream-recap:clip-file': Error: The attached file is missing."),
  )
  await press('Play')
  expect(page()).toContain('The attached file is missing.')
  expect(page()).not.toContain('invoking')
  reviewClipFile.mockResolvedValueOnce({ detail: 'Attachment removed.', fileName: '' })
  await press('Remove')
  const buttons = document.querySelectorAll<HTMLElement>('.momentVideo button')
  // The buttons for a video can stay in the document while hidden, so the visible ones are what
  // counts.
  expect([...buttons].filter(({ hidden }) => !hidden).map(({ textContent }) => textContent)).toEqual([
    'Attach saved video',
  ])
})

test('a report is deleted only when that is confirmed, with the thank-you that was written for it', async () => {
  const { confirmInApp, deleteStreamRecap } = await open({ history: [evening] })
  await press('Thank your supporters')
  type('Your thank-you', 'My own words')
  expect(localStorage.length).toBe(1)
  // Answers no once; afterwards the default yes applies again, which the second press relies on.
  confirmInApp.mockResolvedValueOnce(false)
  await press('Delete report')
  expect(deleteStreamRecap).not.toHaveBeenCalled()
  await press('Delete report')
  // The bridge answers a deletion with an empty history, so the page falls back to its empty
  // state, and the stored draft is gone along with the report.
  expect([localStorage.length, page()]).toEqual([0, expect.stringContaining('No stream yet')])
})

// Opening the page is enough to clear up. A draft's key is a JSON list of prefix, creator, report
// and destination: the one of "last year" goes because ada has no such report.
test('a thank-you goes with its report, also when that was too old to stay', async () => {
  const draft = (...place: string[]) => JSON.stringify(['qiv-supporter-thanks', ...place])
  // Two keys must survive though no report of ada's matches them: one belongs to another creator,
  // and one isn't a draft key at all.
  const stay = [draft('ada', 'evening', 'x'), draft('ben', 'other', 'x'), 'another feature’s']
  for (const key of [draft('ada', 'last year', 'x'), ...stay]) localStorage.setItem(key, 'My own words')
  await open({ history: [evening] })
  // Sorted on both sides, since the order of keys in local storage isn't promised.
  expect(Object.keys(localStorage).toSorted()).toEqual(stay.toSorted())
})

test('an edited thank-you waits under its destination, and belongs to its creator alone', async () => {
  const { shareStreamThanks, push } = await open({ history: [evening] })
  const openButton = () => document.querySelector<HTMLButtonElement>('#openThanksDestination')!
  const choose = (value: string) => document.querySelector<HTMLInputElement>(`dialog input[value="${value}"]`)!.click()
  await press('Thank your supporters')
  // Each "a" weighs 1, so 281 is the smallest text of this kind over X's limit, and the button
  // must lock.
  type('Your thank-you', 'a'.repeat(281))
  expect([openButton().disabled, page()]).toEqual([true, expect.stringContaining('281 / 280 estimated X characters.')])
  choose('club')
  expect(field('Your thank-you').value).toContain('Bo follows (twitch)')
  expect([openButton().textContent, openButton().disabled]).toEqual(['Copy and open Club', false])
  await press('Copy message')
  expect(shareStreamThanks).toHaveBeenCalledWith(expect.objectContaining({ destination: 'club', recapId: 'evening' }))
  await press('Thank your supporters')
  // The dialog opens on X again, and the text left there is back although another destination was
  // used in between.
  expect(field('Your thank-you').value).toBe('a'.repeat(281))
  push({ creatorId: 'ben' })
  // The button can still be found and pressed after the change of creator, but ada's text must not
  // be shared in ben's name: the count stays at one.
  await press('Copy message')
  expect(shareStreamThanks).toHaveBeenCalledOnce()
})

// Kick is listed among the platforms, but its only events are connections. The pattern ends with
// Twitch, so a second name after it would fail.
test('a platform that was only connected is no part of the evening', async () => {
  const chatted = { platforms: ['twitch', 'kick'], chatByPlatform: { twitch: 3 }, totals: { chat: 3 } }
  await open({ history: [fakeRecap({ ...chatted, eventsByPlatform: { kick: { connection: 2 } } })] })
  expect(document.querySelector('.reportHead')!.textContent).toMatch(/1h 30m · Twitch$/)
  expect(document.querySelectorAll('[data-platform="kick"]')).toHaveLength(0)
})

// TikTok's figure exists merely as the text "1.2K", which has to be read as 1200 before it can be
// compared with the 60 on YouTube.
test('a report names the platform with the most viewers, also when that is TikTok', async () => {
  const checkedAt = evening.startedAt
  const audience = [{ platform: 'youtube', status: 'live', streamId: 'a', checkedAt, viewers: 60 }]
  const viewerSamples = [{ displayText: '1.2K', observedAt: checkedAt }]
  const directTikTok = { chatMessages: 0, joinNotices: 0, giftNotices: 0, gifts: [], viewerSamples }
  const analytics = { ...evening.analytics, audience, directTikTok } as StreamRecap['analytics']
  await open({ history: [fakeRecap({ platforms: ['youtube', 'tiktok'], analytics })] })
  // Label and number stand in separate elements, and `textContent` joins them without a space.
  expect(page()).toContain('Peak on TikTok1,200')
})

// `kick` is held from before the update and compared by identity, so an equal input built anew
// would fail: it would have lost the focus. Nothing is awaited after the news, so the redraw must
// happen within `take`.
test('the platform that is looked at stays chosen, under the keyboard, while the report grows', async () => {
  const growing = (chat: number) => {
    const streamed = { platforms: ['twitch', 'kick'], chatByPlatform: { twitch: chat, kick: 1 }, totals: { chat } }
    return { active: fakeRecap({ ...running, ...streamed }), history: [] }
  }
  const { book } = await open(growing(3), true)
  const kick = document.querySelector<HTMLInputElement>('.streamReport input[value="kick"]')!
  kick.click()
  kick.focus()
  book.take(growing(4))
  expect(page()).toContain('4 messages')
  expect([document.activeElement, kick.checked]).toEqual([kick, true])
})
