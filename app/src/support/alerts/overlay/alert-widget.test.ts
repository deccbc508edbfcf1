/*
 * Runs the whole alert widget in a document with faked time, from the events a source receives to
 * the title on screen and the outcomes reported. A test opens a widget, gives it a project, shows
 * events and then advances time past the collecting phase, since no card appears before that.
 * Visibility, the report function and the player for sound files are replaced, so that tests can
 * steer the first and read the calls of the others. All tests share one document and one report
 * spy, which have to be emptied after each.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { interruptAlert } from './alert-interruptions.ts'
import { COLLECTING } from './alert-queue.ts'
import { createAlertWidget } from './alert-widget.ts'
import { boundedAlertAudio } from './bounded-alert-audio.ts'

// Answers with an end function that does nothing and never calls `done`, so no card here hears
// that its sound file has finished.
vi.mock('./bounded-alert-audio.ts', () => ({ boundedAlertAudio: vi.fn(() => () => {}) }))

let hidden = false
const report = vi.fn()

beforeEach(() => {
  hidden = false
  vi.useFakeTimers()
  // The getter reads the variable on each access, so a test can change visibility midway.
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)
})
afterEach(() => {
  vi.useRealTimers()
  // Forgets the calls but keeps the implementations: `outcomes` would otherwise also list the
  // cards of earlier tests.
  vi.clearAllMocks()
  // The canvas is the body itself, and a card left behind would be the first that `#title` finds.
  document.body.replaceChildren()
})

const project = (id: string) => studioState(normalizeOverlayStudioConfig({}), id, 'landscape')

function openWidget() {
  const stage: Stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false }
  const widget = createAlertWidget(stage, report)
  // Registered here so that the widget is also disposed of when an expectation fails halfway.
  onTestFinished(widget.dispose)
  return { ...widget, show: (events: object[], more: object = {}) => widget.show({ events, ...more }) }
}

function alert(title: string, fields: object = {}) {
  return { alertAuditId: title, platform: 'Twitch', eventType: 'Follow', title, ...fields }
}

/** The title on screen, or nothing. */
function onScreen(): string {
  // The card stays in the document between alerts and is only hidden, so its old text has to be
  // ignored when it or anything around it is hidden.
  const title = document.querySelector<HTMLElement>('#title')!
  return title.closest<HTMLElement>('[hidden]') ? '' : title.textContent
}

/**
 * Keeps the order of the calls, and leaves out steps that were reported under another action.
 */
function outcomes(): string[] {
  return report.mock.calls
    .filter(([, { action }]) => action === 'browser_source')
    .map(([{ title }, { status }]) => `${title}: ${status}`)
}

/**
 * The variable changes first, because listeners ask `document.hidden` while the event is
 * dispatched.
 */
function hide(now: boolean): void {
  hidden = now
  document.dispatchEvent(new Event('visibilitychange'))
}

// Ada comes in by 1600 ms, is still there at 7600, and Ben has followed by 8000, which leaves room
// for a full card and the pause between two. Both are reported as pending before either is
// delivered. No timer may be left at the end, or an idle source would keep working.
test('what arrives before the project is known is shown once it is, one card after the other', async () => {
  const widget = openWidget()
  widget.show([alert('Ada followed'), alert('Ben followed')])
  widget.update(project('live'))
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Ada followed')
  await vi.advanceTimersByTimeAsync(6000)
  expect(onScreen()).toBe('Ada followed')
  await vi.advanceTimersByTimeAsync(400)
  expect(onScreen()).toBe('Ben followed')
  await vi.advanceTimersByTimeAsync(7000)
  expect(onScreen()).toBe('')
  expect(outcomes()).toEqual([
    'Ada followed: pending',
    'Ben followed: pending',
    'Ada followed: delivered',
    'Ben followed: delivered',
  ])
  expect(vi.getTimerCount()).toBe(0)
})

// The second update arrives while the card plays: the decorations go, but the card neither
// restarts nor leaves.
test('a card loses the decorations of a design that its project takes off', async () => {
  const widget = openWidget()
  widget.update({ ...project('live'), design: streamDesignForCollection('new-year') })
  widget.show([alert('Ada followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  const decorated = () => document.querySelector('#box')!.hasAttribute('data-alert-decorated')
  expect([onScreen(), decorated()]).toEqual(['Ada followed', true])
  widget.update(project('live'))
  expect([onScreen(), decorated()]).toEqual(['Ada followed', false])
})

// A number for `_channels` makes the drawing of the card fail. That must cost only this alert its
// turn, and it must be reported as failed instead of blocking the queue.
test('an alert that can not be drawn gives way to the next', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  widget.show([alert('Odd', { _channels: 5 }), alert('Ada followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 500)
  expect(onScreen()).toBe('Ada followed')
  await vi.advanceTimersByTimeAsync(7000)
  expect(outcomes().slice(-2)).toEqual(['Odd: failed', 'Ada followed: delivered'])
})

// Without a box both are reported as skipped straight away, with no pending step before, so the
// record doesn't wait for a card that can't come.
test('a project without an alert box shows neither alerts nor reward results', async () => {
  const widget = openWidget()
  widget.update(project('ending'))
  widget.show([alert('Ada followed'), alert('A card', { platform: 'QIV Control', eventType: 'Mystery Card' })])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('')
  expect(outcomes()).toEqual(['Ada followed: skipped', 'A card: skipped'])
})

// Hiding drops Ada on screen and Ben in line, and Cem arrives while nobody can see him. Dora's
// alert happened 4 seconds before the source came back and Eve's 2 seconds before. With a limit of
// 2.4 seconds only Eve's may be unseen elsewhere, which makes four skipped. On arrival Eve's is
// already 3 seconds old, so it is the return that counts.
test('a source that leaves the screen drops its cards, and comes back with what no other scene can have shown yet', async () => {
  const widget = openWidget()
  const happened = (title: string, ago: number) => alert(title, { createdAt: new Date(Date.now() - ago).toISOString() })
  widget.update(project('live'))
  widget.show([alert('Ada followed'), alert('Ben followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  hide(true)
  expect(onScreen()).toBe('')
  widget.show([alert('Cem followed')])
  hide(false)
  await vi.advanceTimersByTimeAsync(1000)
  widget.show([happened('Dora followed', 5000), happened('Eve followed', 3000)])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Eve followed')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(onScreen()).toBe('')
  expect(vi.getTimerCount()).toBe(0)
  expect(outcomes().filter((outcome) => outcome.endsWith('skipped'))).toHaveLength(4)
})

// Each wait of 20 seconds is long enough for both cards of its call. The player is handed the mute
// state at the moment a card starts, which is why the recorded calls show it.
test('the control center’s mute silences the cards that follow, until it is taken back', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  const control = (eventType: string) => alert(eventType, { platform: 'QIV Control', eventType })
  widget.show([control('Mute'), alert('Ada followed', { soundUrl: '/asset/ding' })], { muted: true })
  await vi.advanceTimersByTimeAsync(20_000)
  widget.show([control('Unmute'), alert('Ben followed', { soundUrl: '/asset/ding' })])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(vi.mocked(boundedAlertAudio).mock.calls.map(([{ muted }]) => muted)).toEqual([true, false])
  expect(outcomes()).toEqual(expect.arrayContaining(['Mute: delivered', 'Unmute: delivered']))
})

test('the control center’s mute silences the sound that plays', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  widget.show([alert('Ada followed', { soundUrl: '/asset/song' })])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  // The fourth argument is the audio element that the widget keeps for the current card. The stub
  // never plays it, but muting has to reach this very element.
  const player = vi.mocked(boundedAlertAudio).mock.lastCall![3]!
  expect(player.muted).toBe(false)
  // No alert comes with the mute, so the state alone must take effect, and the card stays up in
  // silence.
  widget.show([], { muted: true })
  expect([player.muted, onScreen()]).toEqual([true, 'Ada followed'])
})

// The full text has to be readable on screen, tags included, while no element may have come out of
// it.
test('viewers’ words stay words', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  const name = '<img src=x onerror=alert(1)>'
  widget.show([alert(`${name} followed`, { senderName: name, message: '<b>hi</b>' })])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe(`${name} followed`)
  expect(document.querySelector('#title img, #message b')).toBeNull()
})

// Both cheers have the same title, so the message tells which one is up. The first revision
// removes the card that plays and empties a message still in line; the last one empties a message
// on screen without ending its card.
test('what has changed since a source got its alerts reaches those that play and wait', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  const cheer = (id: string, message: string) =>
    alert(id, { title: 'Rude cheered 100 Bits', eventType: 'Bits', senderName: 'Rude', message })
  const words = () => document.querySelector('#message')!.textContent
  widget.show([alert('Troll followed'), cheer('1', 'bad words'), cheer('2', 'good luck')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Troll followed')
  widget.show([], { revised: [{ alertAuditId: 'Troll followed', gone: true }, cheer('1', '')] })
  await vi.advanceTimersByTimeAsync(200)
  expect([onScreen(), words()]).toEqual(['Rude cheered 100 Bits', ''])
  await vi.advanceTimersByTimeAsync(7000)
  expect(words()).toBe('good luck')
  widget.show([], { revised: [cheer('2', '')] })
  expect([onScreen(), words()]).toEqual(['Rude cheered 100 Bits', ''])
})

// The source got only the last of 600 alerts, and its revision stands at the very end of the list.
// Handling only the first few hundred would leave the old name on screen.
test('a block reaches the last of a raid that was given to a source', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  const raid = Array.from({ length: 600 }, (_, at) => alert(`Bot${at} followed`))
  widget.show(raid.slice(-1))
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Bot599 followed')
  widget.show([], { revised: raid.map((bot) => ({ ...bot, title: 'A viewer followed' })) })
  expect(onScreen()).toBe('A viewer followed')
})

// The three gifts share a card, and Ada's empty message leaves no separator behind. Each revision
// rewrites names, count and messages at once, without any time passing. The second names Troll
// again, who is already gone, and that must change nothing. With one giver left, the card reads
// like a single one.
test('a card that thanks several viewers goes on for those who are left', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  const gift = (senderName: string, message = '') =>
    alert(senderName, { title: `${senderName} sent Rose`, eventType: 'Gift', giftName: 'Rose', senderName, message })
  const shown = () => [onScreen(), document.querySelector('#message')!.textContent]
  widget.show([gift('Ada'), gift('Troll', 'bad words'), gift('Ben', 'hello')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(shown()).toEqual(['Ada, Troll and 1 other sent 3 Rose', 'bad words · hello'])
  const revised = [{ alertAuditId: 'Troll', gone: true }]
  widget.show([], { revised })
  expect(shown()).toEqual(['Ada and Ben sent 2 Rose', 'hello'])
  widget.show([], { revised: [...revised, { alertAuditId: 'Ben', gone: true }] })
  expect(shown()).toEqual(['Ada sent Rose', ''])
})

test('a card that a giveaway takes off the screen begins again, though late, and others play meanwhile; after a night it doesn’t', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  widget.show([alert('Ada cheered 100 Bits', { createdAt: new Date().toISOString() })])
  await vi.advanceTimersByTimeAsync(COLLECTING + 3000)
  // Ada's card has played for about three seconds here. When it is given back, her alert is 66
  // seconds old, past its minute, but the time aside is forgiven up to another minute.
  const interruption = interruptAlert()
  expect(onScreen()).toBe('')
  widget.show([alert('Ben followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Ben followed')
  await vi.advanceTimersByTimeAsync(60_000)
  interruption.end()
  // Almost six seconds later the card is still up, so it began again from the start: what was left
  // of it would have ended after about three.
  await vi.advanceTimersByTimeAsync(5900)
  expect(onScreen()).toBe('Ada cheered 100 Bits')
  await vi.advanceTimersByTimeAsync(1000)
  expect(outcomes().slice(-1)).toEqual(['Ada cheered 100 Bits: delivered'])

  widget.show([alert('Cem followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  const night = interruptAlert()
  // An hour is far more than the minute that is forgiven, so ending the interruption reports the
  // card as skipped instead of bringing it back.
  await vi.advanceTimersByTimeAsync(3_600_000)
  night.end()
  await vi.advanceTimersByTimeAsync(200)
  expect(onScreen()).toBe('')
  expect(outcomes().slice(-1)).toEqual(['Cem followed: skipped'])
})

// When the alerts are dropped, Ada's is aside, Ben's on screen and Cem's in line, and all three
// must go. The reward result belongs to another feature and moves up.
test('what is switched off leaves the stream at once, with everything that waits or gave way', async () => {
  const widget = openWidget()
  widget.update(project('live'))
  widget.show([alert('Ada followed'), alert('Ben followed')])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  const interruption = interruptAlert()
  widget.show([alert('Cem followed'), alert('A card', { platform: 'QIV Control', eventType: 'Mystery Card' })])
  await vi.advanceTimersByTimeAsync(COLLECTING + 200)
  expect(onScreen()).toBe('Ben followed')
  widget.drop!((feature) => feature === 'alerts')
  await vi.advanceTimersByTimeAsync(200)
  expect(onScreen()).toBe('A card')
  widget.drop!(() => true)
  // Ending the interruption would normally put Ada's card first in line. Having been dropped while
  // aside, it must not return.
  interruption.end()
  await vi.advanceTimersByTimeAsync(200)
  expect(onScreen()).toBe('')
})
