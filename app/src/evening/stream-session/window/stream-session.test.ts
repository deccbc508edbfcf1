import { beforeEach, expect, test, vi } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus, ChatReaderState } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { mountStreamSession } from './index.ts'

/**
 * Three linked platforms and no list of wanted, active or live ones, so a test begins with nothing
 * being read. TikTok is left out because it isn't started by a link: `startLinkedSince` skips it.
 */
const online: Partial<BridgeStatus> = {
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  connectedPlatforms: ['twitch', 'kick', 'youtube'],
}

/**
 * Expected in the header's own trouble line, not in the session note. Tests compare both places,
 * so a sentence that moves from one to the other fails them.
 */
const UNREAD = 'You are live, and this computer doesn’t read your chat. Start Dazivo Dirududov to go on.'
/** What the header tells for as long as it lasts. */
const trouble = () => document.querySelector('#headerTrouble')!.textContent

/** The window on a main process whose readers start and stop at once, except those that a test refuses. */
function mount(first: Partial<BridgeStatus> = online) {
  const { shell, push } = openFakeWindow()
  // Looked up at each `startChat` call, so a test may fill it after mounting, as long as it does
  // so before the press.
  const refused = new Map<PlatformId, string>()
  // The return card stays on "command" and is given up on any other route, so the reload test
  // needs one of each.
  for (const route of ['command', 'connections']) shell.navigation.provide(route, { panel: 'localPanel' })
  // A function, because every push can change the list: two starts in a row must each add to what
  // the one before left.
  const reading = () => shell.status.current?.activePlatforms ?? []
  const bridge = {
    startChat: vi.fn(async (platform: PlatformId) => {
      const refusal = refused.get(platform)
      const wantedPlatforms = [...(shell.status.current?.wantedPlatforms ?? []), platform]
      // The platform becomes wanted before a refusal is thrown. A refused reader is thus wanted
      // but not active, and `stopAll`, which goes by `wantedPlatforms`, still reaches it.
      push({ wantedPlatforms })
      // Electron puts this prefix before an error that comes from the main process. The tests
      // expect the bare sentence in the note, so the prefix has to be stripped on the way.
      if (refusal) throw new Error(`Error invoking remote method 'tavrin:start-chat': Error: ${refusal}`)
      return push({ activePlatforms: [...reading(), platform] })
    }),
    stopChat: vi.fn(async (platform: PlatformId) => {
      // The main process still lists a reader that it is stopping.
      push()
      // Drops every copy of the platform, as `startChat` appends without looking for duplicates.
      // The default covers a snapshot that has no list of wanted platforms.
      const others = (platforms: readonly PlatformId[] = []) => platforms.filter((other) => other !== platform)
      return push({
        activePlatforms: others(reading()),
        wantedPlatforms: others(shell.status.current?.wantedPlatforms),
      })
    }),
    reportAssistantActivity: vi.fn(),
    changeStreamSession: vi.fn(async (_change: 'start' | 'end', _creator: string): Promise<string[]> => []),
  }
  const report = {
    open: false,
    start: vi.fn(async () => {
      // Leaves a gap in which `start` was called but `open` is still false. Snapshots that arrive
      // in it must not start a second report, which the tests check by counting the calls.
      await Promise.resolve()
      report.open = true
    }),
    rest: vi.fn(() => {
      report.open = false
    }),
    end: vi.fn(async () => {
      report.open = false
    }),
    endLeftover: vi.fn(async () => {}),
    leftOpen: vi.fn(async () => false),
    record: vi.fn(),
    // Does nothing until `onEnd` puts the session's listener in its place. A test then calls it to
    // play a report that ends by itself.
    tellOfEnd: (_end: { failure?: string }) => {},
    onEnd(listener: (end: { failure?: string }) => void) {
      report.tellOfEnd = listener
    },
  }
  const stream = mountStreamSession(shell, bridge, { complete: true, deferred: false })
  stream.provideReport(report)
  // Pushed last, so that the mounted code meets this snapshot with its report already provided.
  push(first)
  const button = document.querySelector<HTMLButtonElement>('#streamSessionButton')!
  const note = document.querySelector<HTMLElement>('#streamSessionStatus')!
  // The click itself runs synchronously, but starting and ending go on in promises. The zero wait
  // lets those that are already answered finish; a reader that stays silent is still pending
  // afterwards, as `start` gives it up to a second.
  const press = async () => {
    button.click()
    await wait(0)
  }
  return { shell, push, refused, bridge, report, stream, button, note, press }
}

// A flag left by one test would make the next window look as if it had been reloaded in the middle
// of a session.
beforeEach(() => sessionStorage.clear())

test('one press starts every reader in turn, the next one ends them all with one report', async () => {
  const { shell, push, bridge, report, button, press } = mount()
  expect(button.textContent).toBe('Start Dazivo Dirududov')
  await press()
  expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch', 'kick', 'youtube'])
  expect([button.textContent, shell.status.sessionActive]).toEqual(['End Dazivo Dirududov', true])
  expect(sessionStorage.getItem('qiv-stream-assistant-active')).toBe('yes')
  await press()
  // One more snapshot after the end: it must neither stop a reader again nor open another report,
  // so the counts below stay at three, one and one.
  push()
  expect(bridge.stopChat).toHaveBeenCalledTimes(3)
  expect([report.start.mock.calls.length, report.end.mock.calls.length]).toEqual([1, 1])
  expect([shell.status.sessionActive, sessionStorage.length]).toEqual([false, 0])
  expect(bridge.reportAssistantActivity.mock.calls.map(([{ assistant }]) => assistant)).toEqual([false, true, false])
})

test('a single reader that was started first offers the rest of the session, and one press starts it', async () => {
  const { shell, stream, bridge, button, push } = mount()
  const rest = document.querySelector<HTMLElement>('#streamSessionRest')!
  expect(rest.hidden).toBe(true)
  // Starts the reader without asking for a session. That makes the session partial, the one state
  // in which the line offers the rest.
  await stream.read('twitch', true)
  expect([button.textContent, rest.hidden]).toEqual(['End Dazivo Dirududov', false])
  expect(rest.textContent).toContain('Going live soon?')
  // Kick and YouTube are unread, but only Twitch is live. Nothing is missed, and as somebody is
  // live the unread ones alone don't show the line.
  push({ livePlatforms: ['twitch'], activePlatforms: ['twitch'] })
  expect(rest.hidden).toBe(true)
  push({ livePlatforms: ['twitch', 'kick'], activePlatforms: ['twitch'] })
  expect(rest.textContent).toContain('Kick chat is off.')
  rest.querySelector('button')!.click()
  await wait(0)
  // Twitch appears once, from the single start: `start` passes over a platform that is already
  // active.
  expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch', 'kick', 'youtube'])
  expect([rest.hidden, shell.session.streamAssistantRequested]).toEqual([true, true])
  // Who stops one chat of a whole session means it.
  await stream.read('kick', false)
  // Kick is unread and live again, but the session was asked for as a whole, so it no longer
  // counts as partial.
  expect(rest.hidden).toBe(true)
})

test('a session that its creator ends in the middle of their broadcast stays off until the next one', async () => {
  const { shell, stream, press } = mount()
  const isOn = async (live: boolean) => {
    stream.followBroadcast('nina', live, async () => true)
    await wait(0)
    return shell.status.sessionActive
  }
  expect(await isOn(true)).toBe(true)
  await press()
  // The elements are awaited from left to right. Being told again of the same broadcast starts
  // nothing; only after it was reported over does the next one turn the session on.
  expect([await isOn(true), await isOn(false), await isOn(true)]).toEqual([false, false, true])
})

test('a session ends with its own broadcast, also when platforms hear of the end late, but not with a second one', async () => {
  const { shell, push, stream } = mount()
  const follow = async (live: boolean) => {
    stream.followBroadcast('nina', live, async () => true)
    await wait(0)
    return shell.status.sessionActive
  }
  expect(await follow(true)).toBe(true)
  push({ livePlatforms: ['twitch'] })
  // Twitch is still listed as live throughout, which must not keep the session on once the
  // followed broadcast is over.
  expect([await follow(false), await follow(true), await follow(false)]).toEqual([false, true, false])
  push({ livePlatforms: [] })
  // Kick goes live after the list had emptied, so it counts as a broadcast of its own. The end of
  // the followed one then leaves the session on.
  push({ livePlatforms: ['kick'] })
  expect([await follow(true), await follow(false)]).toEqual([true, true])
})

test('going live by the assistant itself starts the whole session, also when one chat is read already', async () => {
  const { shell, stream, bridge, report, button } = mount()
  await stream.read('twitch', true)
  const follow = async (live: boolean, stillSo = true) => {
    stream.followBroadcast('nina', live, async () => stillSo)
    await wait(0)
  }
  // The callback answers that the creator is no longer live, so nothing is started beyond the
  // reader that already ran.
  await follow(true, false)
  expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch'])
  for (let told = 0; told < 2; told += 1) await follow(true)
  expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch', 'kick', 'youtube'])
  await follow(false)
  expect([report.end.mock.calls.length, shell.status.sessionActive]).toEqual([1, false])
  expect(button.textContent).toBe('Start Dazivo Dirududov')
})

test('the second click of a double click ends nothing', async () => {
  const { shell, button, bridge } = mount()
  // `detail` carries the click count, so the second click of a double click arrives with 2 and
  // must not be taken for a press on "End".
  for (const detail of [1, 2]) {
    button.dispatchEvent(new MouseEvent('click', { detail }))
    await wait(0)
  }
  expect([shell.status.sessionActive, bridge.stopChat.mock.calls]).toEqual([true, []])
})

test('a platform that stays silent holds no other chat up', async () => {
  // Only `setTimeout` is faked, so promises settle as usual while the test moves the time itself.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { push, bridge, button } = mount()
  bridge.startChat.mockImplementationOnce(() => new Promise(() => {}))
  button.click()
  // Twitch never answers and is passed over after 1000 ms. Kick and YouTube answer at once and
  // need no waiting, so 2000 ms are enough for all three.
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect([bridge.startChat.mock.calls.flat(), push().activePlatforms]).toEqual([
    ['twitch', 'kick', 'youtube'],
    ['kick', 'youtube'],
  ])
})

test('whoever is led to Connection Center in the middle of a start gets every chat all the same', async () => {
  const { push, button, bridge, press } = mount()
  const first = Promise.withResolvers<BridgeStatus>()
  bridge.startChat.mockImplementationOnce(() => first.promise)
  await press()
  const started = performance.now()
  vi.spyOn(performance, 'now').mockReturnValue(started + 2000)
  push({ paired: false })
  expect([button.disabled, button.textContent]).toEqual([false, 'Open Connection Center'])
  await press()
  // The argument is evaluated first, so the computer is paired again before Twitch's start is
  // answered and the loop goes on to Kick.
  first.resolve(push({ paired: true }))
  await vi.waitFor(() => expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch', 'kick', 'youtube']))
  vi.restoreAllMocks()
})

test('a start that a silent service draws out can be ended', async () => {
  const { shell, push, button, bridge, press } = mount()
  // The platform is wanted but never becomes active, and its promise stays open. Only
  // `wantedPlatforms` tells the end that there is a reader to stop.
  bridge.startChat.mockImplementation((platform) => {
    push({ wantedPlatforms: [platform] })
    return new Promise(() => {})
  })
  await press()
  expect([button.disabled, shell.status.sessionActive]).toEqual([true, true])
  const started = performance.now()
  // The button is disabled right after the press, and `click()` does nothing on a disabled button.
  // With the clock 2000 ms ahead, the push below draws it anew, so the second press gets through.
  vi.spyOn(performance, 'now').mockReturnValue(started + 2000)
  push()
  await press()
  expect([shell.status.sessionActive, bridge.startChat.mock.calls, bridge.stopChat.mock.calls]).toEqual([
    false,
    [['twitch']],
    [['twitch']],
  ])
  vi.restoreAllMocks()
})

test('features take part in both changes at their written place, and say what they could not do', async () => {
  const { bridge, report, stream, note, press } = mount()
  const done: string[] = []
  stream.atEnd('speech', () => void done.push('speech'))
  stream.atStart('microphone', () => {
    throw new Error('Your microphone is not plugged in.')
  })
  bridge.changeStreamSession.mockImplementation(async (change, creator) => {
    // Counting the stops so far shows the order: at the end, the main process is told before the
    // first reader is stopped.
    done.push(`${change} for ${creator}, reading ${bridge.stopChat.mock.calls.length} less`)
    return change === 'end' ? ['The timer could not be stopped.'] : []
  })
  report.end.mockImplementation(async () => {
    done.push('report')
  })
  await press()
  expect(note.textContent).toBe('Your microphone is not plugged in.')
  await press()
  // At the end the report comes first, as its failure has to leave everything after it untouched.
  expect(done).toEqual(['start for nina, reading 0 less', 'report', 'end for nina, reading 0 less', 'speech'])
  expect(note.textContent).toBe('The timer could not be stopped.')
})

test('an end that could not save the report leaves the whole session on, and the next press ends it', async () => {
  const { shell, push, bridge, report, stream, button, note, press } = mount()
  const speech = vi.fn()
  stream.atEnd('speech', speech)
  shell.navigation.provide('after-stream', { panel: 'afterStreamPanel' })
  await press()
  // The message of a `TypeError` means nothing to a creator, so the note is expected to show its
  // own sentence instead.
  report.end.mockRejectedValueOnce(new TypeError('x is undefined'))
  await press()
  push()
  expect([button.textContent, note.textContent]).toEqual([
    'End Dazivo Dirududov',
    'Your active report was kept. Retry End Dazivo Dirududov.',
  ])
  expect(shell.navigation.route).not.toBe('after-stream')
  expect(push().activePlatforms).toEqual(['twitch', 'kick', 'youtube'])
  // The failed end got no further than the report: no feature was ended, and the main process
  // heard only of the start.
  expect([speech.mock.calls, bridge.changeStreamSession.mock.calls]).toEqual([[], [['start', 'nina']]])
  await press()
  expect([speech.mock.calls.length, push().activePlatforms]).toEqual([1, []])
  expect([shell.status.sessionActive, note.hidden, shell.navigation.route]).toEqual([false, true, 'after-stream'])
  // The retry ends what still ran. It starts no second report and none of the three readers again.
  expect([report.start.mock.calls.length, bridge.startChat.mock.calls.length]).toEqual([1, 3])
})

test('a full disk that keeps the session on is told until it has room again', async () => {
  const { push, report, note, press } = mount()
  await press()
  report.end.mockRejectedValueOnce(new Error("This computer's disk is full. Free some space, then try again."))
  await press()
  // The note is already there from the failed end. Only now does the status report the trouble,
  // and `untilThereIsRoom` remembers that it did.
  push({ savingTrouble: 'The disk is full.' })
  expect(note.textContent).toContain('disk is full')
  // The disk was seen full and no longer is, so the sentence stops being true and the next drawing
  // drops it.
  push({ savingTrouble: '' })
  expect(note.hidden).toBe(true)
})

test('a start that was cut short by an end that failed is finished', async () => {
  const { push, bridge, report, button, press } = mount()
  bridge.startChat.mockImplementationOnce(() => new Promise(() => {}))
  report.end.mockRejectedValueOnce(new TypeError('x is undefined'))
  await press()
  const started = performance.now()
  vi.spyOn(performance, 'now').mockReturnValue(started + 2000)
  // Twitch now counts as active although its start was never answered. After the failed end,
  // `goOn` skips it and starts Kick and YouTube, which the interrupted loop hadn't reached.
  push({ wantedPlatforms: ['twitch'], activePlatforms: ['twitch'] })
  await press()
  vi.restoreAllMocks()
  expect([button.textContent, push().activePlatforms]).toEqual(['End Dazivo Dirududov', ['twitch', 'kick', 'youtube']])
})

test('a stream that ends on every platform ends the session, and late snapshots begin nothing', async () => {
  const { shell, push, bridge, report, stream, note, press } = mount()
  const speech = vi.fn()
  stream.atEnd('speech', speech)
  await press()
  // Closed before the listener is told, as a report that ends by itself would be. The session then
  // ends without calling `report.end`.
  report.open = false
  report.tellOfEnd({})
  push()
  await wait(0)
  push()
  expect(shell.status.sessionActive).toBe(false)
  expect(note.textContent).toBe('All observed LIVE platforms ended. Your report was saved.')
  expect([report.start.mock.calls.length, report.end.mock.calls.length, speech.mock.calls.length]).toEqual([1, 0, 1])
  expect(bridge.changeStreamSession.mock.calls.map(([change]) => change)).toEqual(['start'])
  push({ livePlatforms: ['kick'] })
  expect([note.textContent, trouble()]).toEqual(['', UNREAD])
  push({ livePlatforms: [] })
  expect(trouble()).toBe('')
  report.tellOfEnd({ failure: '' })
  expect(note.textContent).toBe('Your active report was kept. Retry End Dazivo Dirududov.')
})

test.each([
  ['an app that was closed in the middle of a stream says that nobody reads its chat', true],
  ['whoever is live before their session starts hears nothing', false],
])('%s', async (_, leftOpen) => {
  const { push, report, note, press } = mount()
  report.leftOpen.mockResolvedValue(leftOpen)
  push({ livePlatforms: ['twitch'] })
  await wait(0)
  expect([note.textContent, trouble()]).toEqual(['', leftOpen ? UNREAD : ''])
  await press()
  expect([note.hidden, trouble()]).toEqual([true, ''])
})

test('nobody is called live whose own stream ended with the app', async () => {
  const { push, report, stream, note } = mount()
  // The report was left open as in the test before, but this earlier end explains it, so the
  // header keeps quiet.
  stream.provideEarlierEnd(() => true)
  report.leftOpen.mockResolvedValue(true)
  push({ livePlatforms: ['twitch'] })
  await wait(0)
  expect(note.textContent + trouble()).toBe('')
})

test('a session left open by an earlier run can be ended for an update', async () => {
  const { push, report, note } = mount()
  push({ updateFailureDetail: 'A stream session is open.', updateBlockedBySession: true })
  const endSession = document.querySelector<HTMLButtonElement>('#endLeftoverSession')!
  endSession.click()
  // Checked without waiting: the button has to be busy within the click itself.
  expect([endSession.textContent, endSession.disabled]).toEqual(['Saving your report…', true])
  await wait(0)
  expect(report.endLeftover).toHaveBeenCalledExactlyOnceWith({ creatorId: 'nina', assistant: false, voice: false })
  expect([endSession.textContent, note.textContent]).toEqual([
    'End session',
    'Session ended. Your report is saved in After Stream. You can install the update now.',
  ])
})

test('a window that was reloaded says on Home where its session stands', async () => {
  // Set before mounting, because a session counts as returned only if it is on with the first
  // snapshot.
  sessionStorage.setItem('qiv-stream-assistant-active', 'yes')
  const { shell, push } = mount({ ...online, connectedPlatforms: ['twitch', 'tiktok', 'kick'] })
  const card = document.querySelector<HTMLElement>('#sessionReturn')!
  expect(card.textContent).toContain('The session recap is being prepared.')
  await vi.waitFor(() => expect(card.textContent).toContain('Your current recap is preserved.'))
  const health = (state: ChatReaderState) => ({ state, detail: '', lastMessageAt: '' })
  // Kick has no entry here, and that is what puts it under "Needs attention" below.
  push({ readerHealth: { twitch: health('receiving'), tiktok: health('reconnecting') } })
  expect(card.textContent).toContain(
    'Your current recap is preserved. Chat connected: Twitch. Check incoming messages to confirm delivery. Reconnecting automatically: Direct TikTok. Needs attention: Kick. Review Audience & Chat',
  )
  shell.navigation.openSidebarRoute('connections')
  // `returned` is false by now, not undefined, so `??=` leaves it alone and a further snapshot
  // can't bring the card back.
  push()
  expect(card.hidden).toBe(true)
})

test('a reader that can’t start says why until it runs, and the others start all the same', async () => {
  const { push, refused, bridge, note, press } = mount()
  refused.set('kick', 'Reconnect Kick in Connection Center.')
  await press()
  expect(bridge.startChat).toHaveBeenCalledTimes(3)
  expect([note.hidden, note.textContent]).toEqual([false, 'Reconnect Kick in Connection Center.'])
  // A platform that is active is dropped from the failures at the next drawing, whatever its
  // sentence was.
  push({ activePlatforms: ['twitch', 'kick', 'youtube'] })
  expect(note.hidden).toBe(true)
})

test('what failed for want of a connection is forgotten once the service answers again', async () => {
  const { push, refused, bridge, note, press } = mount()
  refused.set('kick', 'Pair QIV Tavrin first.')
  bridge.changeStreamSession.mockResolvedValueOnce(['QIV Tavrin is not paired.'])
  await press()
  push({ serverOnline: false })
  expect(note.textContent).toContain('QIV Tavrin is not paired.')
  // Being online again isn't enough: `truthOf` kept the heartbeat from the time of the failure,
  // here none, and lets go only once a different one arrives.
  push({ serverOnline: true, lastHeartbeatAt: '2026-10-18T20:00:00.000Z' })
  expect(note.textContent).toBe('')
})

test('the end also ends the tries of a reader that never started', async () => {
  const { refused, bridge, press } = mount()
  refused.set('kick', 'The QIV service is temporarily unavailable.')
  await press()
  await press()
  expect(bridge.stopChat.mock.calls.flat().toSorted()).toEqual(['kick', 'twitch', 'youtube'])
})

test('a session without a chat says so until one is connected, and then reads it', async () => {
  const { push, bridge, note, press, stream } = mount({ ...online, connectedPlatforms: [] })
  await press()
  expect(note.textContent).toMatch(/^No chat is connected yet\./)
  push({ connectedPlatforms: ['twitch'] })
  // No wait is needed, as `start` calls the bridge before its first await, still within the push.
  expect([note.hidden, bridge.startChat.mock.calls]).toEqual([true, [['twitch']]])
  // What the creator has stopped stays off.
  await stream.read('twitch', false)
  // Twitch is already among those linked before, so only Kick counts as new and is started.
  push({ connectedPlatforms: ['twitch', 'kick'] })
  expect(bridge.startChat.mock.calls.flat()).toEqual(['twitch', 'kick'])
})

test('a saved TikTok channel is read without a link', async () => {
  const { bridge, press } = mount({
    ...online,
    connectedPlatforms: [],
    directTikTok: { connected: false, state: 'off', handle: 'neon.nina' },
  })
  // `startAll` goes by the platforms that are set up, not by the linked ones, so the saved handle
  // is enough.
  await press()
  expect(bridge.startChat.mock.calls).toEqual([['tiktok']])
})

test('the microphone alone is no session: the button still starts one, and an end is left alone', async () => {
  const { shell, push, stream, bridge, button, press } = mount()
  shell.session.setVoiceListening(true)
  push()
  expect(button.textContent).toBe('Start Dazivo Dirududov')
  stream.end()
  await press()
  expect([button.textContent, bridge.startChat.mock.calls.length]).toEqual(['End Dazivo Dirududov', 3])
})

test('a reader that runs by itself opens a report; listening alone doesn’t', () => {
  const { shell, push, report } = mount()
  shell.session.setVoiceListening(true)
  push()
  expect([shell.status.sessionActive, report.start.mock.calls.length]).toEqual([true, 0])
  push({ activePlatforms: ['twitch'] })
  expect(report.start).toHaveBeenCalledTimes(1)
})

test('the report that a single reader opened rests once that reader has stopped, and goes on with the next one', async () => {
  const { push, stream, report, press } = mount()
  await stream.read('twitch', true)
  await stream.read('kick', true)
  await stream.read('twitch', false)
  // A reader that starts again by itself is still wanted.
  push({ activePlatforms: [] })
  expect([report.open, report.rest.mock.calls.length]).toEqual([true, 0])
  // The report rests only now that no reader is wanted. An empty list of active ones, as above,
  // didn't do it.
  await stream.read('kick', false)
  expect([report.open, report.rest.mock.calls.length]).toEqual([false, 1])
  await stream.read('twitch', true)
  await wait(0)
  expect([report.open, report.start.mock.calls.length]).toEqual([true, 2])
  // A session that is ended ends its report.
  await press()
  expect([report.rest.mock.calls.length, report.end.mock.calls.length]).toEqual([1, 1])
})

test('a sign-out during the start starts nothing more', async () => {
  const { shell, push, bridge, press } = mount()
  bridge.startChat.mockImplementationOnce(async () => {
    // Twitch's start still resolves, but the session is no longer asked for and the creator has
    // changed: the snapshot isn't applied by `read`, and the loop returns before Kick.
    shell.session.requestStreamAssistant(false)
    return push({ paired: false, creatorId: '' })
  })
  await press()
  expect(bridge.startChat).toHaveBeenCalledTimes(1)
})

test('a session stays with its creator, also when the computer is connected anew', async () => {
  const { shell, push, refused, note, press } = mount()
  refused.set('kick', 'Reconnect Kick in Connection Center.')
  await press()
  push({ paired: false })
  push({ paired: true })
  // The creator stayed the same while unpaired. Kick's sentence names no missing connection in the
  // words that `truthOf` looks for, so it outlasts the new pairing.
  expect([shell.session.streamAssistantRequested, note.hidden]).toEqual([true, false])
  push({ creatorId: 'bob', activePlatforms: [], wantedPlatforms: [] })
  expect(shell.status.sessionActive).toBe(false)
})

test('a computer that isn’t connected is led to the Connection Center', () => {
  const { shell, push, button } = mount({ paired: false })
  shell.navigation.provide('live', { panel: 'localPanel' })
  shell.navigation.openSidebarRoute('live')
  expect([button.hidden, button.textContent]).toEqual([false, 'Open Connection Center'])
  button.click()
  // On the Connection Center's own route the button would lead nowhere new, so it hides until the
  // computer is connected.
  expect([shell.navigation.route, button.hidden]).toEqual(['connections', true])
  push(online)
  expect(button.hidden).toBe(false)
})

test('nothing is written while nothing changes', () => {
  vi.useFakeTimers()
  const { push } = mount()
  const changes = new MutationObserver(() => {})
  changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
  vi.advanceTimersByTime(100_000)
  push()
  // Nothing is awaited in this test, so the observer's callback can't run in between and take
  // records away. Even writing the same text again would leave one here.
  expect(changes.takeRecords()).toEqual([])
  vi.useRealTimers()
})
