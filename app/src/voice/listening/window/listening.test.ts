/*
 * Runs the mounted listening page in a fake window, with a bridge whose turns end only when a test
 * says so. Each test opens the microphone through its wishes or a button, moves fake time forward,
 * and lets the latest turn hear a sentence or fail. What counts is how many turns were begun, what
 * reached chat or the clip maker, and what the page shows. Fake timers have to be in place before
 * the window is opened, and storage is emptied so that no test inherits the choices of another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import type { SpeechQueueItem } from '../../speech/speech-queue.ts'
import { ALREADY_LISTENING, LISTENING_ABORTED, NOTHING_HEARD } from '../listening-texts.ts'
import { type ListeningOptions, mountListening } from './index.ts'

beforeEach(() => {
  localStorage.clear()
  // Only these are faked, so promises settle as usual and a test decides when a wait is over.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
})
afterEach(() => void vi.useRealTimers())

const nina: Partial<BridgeStatus> = { paired: true, creatorId: 'nina', tavrinName: 'Wisto' }

/** The window's microphone before a recognizer that hears what a test says. */
function open() {
  const { shell, push } = openFakeWindow()
  // Holds each turn ever begun, also those that are over. The last one is the one that a test
  // speaks into.
  const turns: { hear(text: string): void; fail(sentence: string): void }[] = []
  const bridge = {
    listenSystem: vi.fn((_conversational?: boolean) => {
      const { promise, resolve, reject } = Promise.withResolvers<string>()
      turns.push({ hear: resolve, fail: (sentence) => reject(new Error(sentence)) })
      return promise
    }),
    stopListening: vi.fn(async () => turns.at(-1)?.fail(LISTENING_ABORTED)),
  }
  const speech = {
    activeSpeech: undefined as SpeechQueueItem | undefined,
    speechQueue: [] as SpeechQueueItem[],
    hold: vi.fn(() => () => {}),
    beginning: new Listeners<SpeechQueueItem>(),
    output: { blocked: '' },
  }
  // Collects what the page wants done at the end of the stream session, for `endSession` to run.
  const steps: (() => unknown)[] = []
  const chat = { tavrinReply: vi.fn() }
  // One target succeeds and one fails, so an answer that names only Twitch shows that failed
  // targets are left out.
  const createUniversalClip = vi.fn(async (_title?: string) => ({
    message: '',
    results: [
      { target: 'Twitch', ok: true, message: '' },
      { target: 'OBS', ok: false, message: '' },
    ],
  }))
  const { microphone } = mountListening(shell, bridge, {
    setup: new SetupRecord(),
    live: { place: (_: string, root: HTMLElement) => document.body.append(root) },
    speech,
    chat,
    stream: { atEnd: (_: string, step: () => unknown) => steps.push(step) },
    connections: { provideMicrophone() {} },
    createUniversalClip,
  } as unknown as ListeningOptions)
  push(nina)
  // Even with no time to pass, this lets pending promises and timers that are due run, which a
  // turn needs to begin or to end.
  const pass = (time = 0) => vi.advanceTimersByTimeAsync(time)
  return {
    microphone,
    push,
    bridge,
    speech,
    chat,
    createUniversalClip,
    endSession: () => steps.forEach((step) => void step()),
    pass,
    turns: () => turns.length,
    // The first pass lets a turn that is about to begin do so; otherwise the text would go to an
    // older, settled turn and be lost. The second lets its consequences happen.
    async hear(text: string) {
      await pass()
      turns.at(-1)!.hear(text)
      await pass()
    },
    async fail(sentence: string) {
      await pass()
      turns.at(-1)!.fail(sentence)
      await pass()
    },
  }
}

test('only its switch opens the microphone, and only a request for a clip does anything', async () => {
  const { microphone, push, chat, createUniversalClip, hear, turns } = open()
  push()
  expect(turns()).toBe(0)
  microphone.wish({ clipEnabled: true })
  await hear('what a comeback')
  await hear('don’t clip that')
  expect(createUniversalClip).not.toHaveBeenCalled()
  await hear('Hey Wisto, clip that huge comeback!')
  expect(chat.tavrinReply.mock.calls).toEqual([['I saved the moment using Twitch.']])
  await hear('Clip that, Wisto!')
  // The two sentences before these made no clip. In the last one only the name is left as a title,
  // so the title becomes empty.
  expect(createUniversalClip.mock.calls).toEqual([['huge comeback'], ['']])
  // Four sentences were heard, each in a turn of its own, and the fifth turn is already open for
  // the next one.
  expect([turns(), document.querySelector('#microphoneOpen')!.textContent]).toEqual([
    5,
    'Microphone on · clipping only Turn off',
  ])
})

test.each([
  ['another creator', ({ push }: ReturnType<typeof open>) => push({ creatorId: 'omar' })],
  ['a computer that was removed from the account', ({ push }: ReturnType<typeof open>) => push({ paired: false })],
  ['a sign-out', ({ push }: ReturnType<typeof open>) => push({ paired: false, creatorId: '' })],
  ['the end of the session', ({ endSession }: ReturnType<typeof open>) => endSession()],
])('%s closes the microphone, and what it still hears does nothing', async (_, happen) => {
  const all = open()
  // Stopping no longer ends the turn here, so that it can still deliver a sentence after the
  // microphone was closed.
  all.bridge.stopListening.mockImplementation(async () => {})
  all.microphone.wish({ clipEnabled: true })
  await all.pass()
  happen(all)
  expect([all.microphone.mode, all.bridge.stopListening.mock.calls.length]).toEqual(['off', 1])
  await all.hear('clip that')
  // The return of the first creator must not open the microphone again: after a minute there is
  // still just the one turn from before.
  all.push(nina)
  await all.pass(60_000)
  expect([all.createUniversalClip.mock.calls.length, all.turns()]).toEqual([0, 1])
})

test('the assistant never hears itself: a turn waits for speech, and speech ends a turn', async () => {
  const { microphone, speech, bridge, turns, pass } = open()
  const reply: SpeechQueueItem = { text: 'Done.', profile: {}, blocksListening: true }
  speech.speechQueue = [reply]
  microphone.wish({ clipEnabled: true })
  // The reply is only queued, not yet spoken, and that alone has to keep the turn from beginning.
  await pass(1000)
  expect(turns()).toBe(0)
  speech.speechQueue = []
  await pass(300)
  expect(turns()).toBe(1)
  speech.activeSpeech = reply
  // Telling `beginning` is what ends the open turn. The speech stays active, so no second turn
  // begins in the second that follows.
  void speech.beginning.tell(reply)
  await pass(1000)
  expect([bridge.stopListening.mock.calls.length, turns()]).toEqual([1, 1])
})

test('a chat that never pauses lets the creator get a word in, and waits for it no longer than a moment', async () => {
  const { microphone, speech, turns, pass } = open()
  const release = vi.fn()
  speech.hold.mockReturnValue(release)
  speech.activeSpeech = { text: 'gg', profile: {}, kind: 'chat' }
  microphone.wish({ clipEnabled: true })
  // Speech goes on without a pause. After 14 seconds nothing is held yet; by 16 seconds chat is
  // held once.
  await pass(14_000)
  expect(speech.hold).not.toHaveBeenCalled()
  await pass(2000)
  expect(speech.hold).toHaveBeenCalledTimes(1)
  speech.activeSpeech = undefined
  await pass(300)
  // The hold lasts while the turn is open. Eight seconds later it is released although nobody said
  // a word.
  expect([turns(), release.mock.calls.length]).toEqual([1, 0])
  await pass(8000)
  expect(release).toHaveBeenCalled()
})

// The number is how many turns the first three messages allow. With an empty queue each pause
// gives one, so 3; with a message waiting, none.
test.each([
  ['nothing waits meanwhile', [], 3],
  ['the next message waits', [{ text: 'gg', profile: { chatCooldownSeconds: 5 }, kind: 'chat' }], 0],
])('a chat with pauses too short for a word lets the creator get one in, too, when %s', async (_, waiting, short) => {
  const { microphone, speech, pass, hear, turns } = open()
  const message: SpeechQueueItem = { text: 'gg', profile: {}, kind: 'chat' }
  speech.speechQueue = waiting
  // Each message takes five seconds, three of speech and two of pause. Three of them make 15
  // seconds, which isn't enough for a hold; the fourth brings it.
  const readChat = async (messages: number) => {
    for (let index = 0; index < messages; index += 1) {
      speech.activeSpeech = message
      void speech.beginning.tell(message)
      await pass(3000)
      speech.activeSpeech = undefined
      await pass(2000)
    }
  }
  microphone.wish({ clipEnabled: true })
  await readChat(3)
  expect([turns(), speech.hold.mock.calls.length]).toEqual([short, 0])
  await readChat(1)
  expect([turns(), speech.hold.mock.calls.length]).toEqual([short + 1, 1])
  await hear('what a comeback')
  await readChat(2)
  // A sentence was heard, so the wait starts over, and the ten seconds of two more messages bring
  // no second hold.
  expect(speech.hold).toHaveBeenCalledTimes(1)
})

test('what the creator asked for is answered before chat goes on', async () => {
  const { microphone, speech, chat, hear, pass } = open()
  const goOn = vi.fn()
  speech.hold.mockReturnValue(goOn)
  speech.activeSpeech = { text: 'Ada says, hello.', profile: {} }
  microphone.wish({ clipEnabled: true })
  await pass(16_000)
  speech.activeSpeech = undefined
  await pass(1000)
  await hear('clip that')
  // The call order is counted across all mocks, so the numbers of two different ones can be
  // compared.
  const [answered, wentOn] = [chat.tavrinReply, goOn].map(({ mock }) => mock.invocationCallOrder[0]!)
  expect(answered).toBeLessThan(wentOn!)
})

test('the next sentence is heard although what the last one asked for takes a minute', async () => {
  const { microphone, createUniversalClip, hear, pass, turns } = open()
  // This clip never finishes, so the microphone can't be waiting for its end when it listens
  // again.
  createUniversalClip.mockReturnValueOnce(new Promise(() => {}))
  microphone.wish({ clipEnabled: true })
  await hear('clip that')
  // Right after the request no new turn has begun. One has by the end of the next 11 seconds, or
  // the second sentence would go to the settled turn and make no clip.
  expect(turns()).toBe(1)
  await pass(11_000)
  await hear('clip that huge comeback')
  expect(createUniversalClip).toHaveBeenLastCalledWith('huge comeback')
})

test('chat doesn’t go on between a call and the question that follows', async () => {
  const { microphone, speech, hear, pass } = open()
  // Holds may overlap. Chat goes on only when the last is released, and releasing one twice counts
  // once, because the second `delete` finds nothing.
  const holds = new Set<symbol>()
  const goOn = vi.fn()
  speech.hold.mockImplementation(() => {
    const hold = Symbol()
    holds.add(hold)
    return () => void (holds.delete(hold) && holds.size === 0 && goOn())
  })
  // Mounting provides a hearer for clips only, so a conversation needs this one.
  microphone.provideHearer('conversation', { awaitsAnswer: () => true, hear: async () => {} })
  microphone.wish({ conversationEnabled: true, conversationRequested: true })
  await pass(1000)
  await hear('Hey Wisto')
  await pass(1000)
  expect(goOn).not.toHaveBeenCalled()
})

test('silence goes on at once, and a broken recognizer is tried ever more seldom and told of once', async () => {
  const { microphone, fail, pass, turns } = open()
  microphone.wish({ clipEnabled: true })
  await fail(NOTHING_HEARD)
  expect(turns()).toBe(2)
  // The rest doubles with each failure. One millisecond before its end no turn may have begun, and
  // at its end exactly one has.
  for (const rest of [1000, 2000, 4000]) {
    const before = turns()
    await fail('Could not start Windows microphone recognition.')
    await pass(rest - 1)
    expect(turns()).toBe(before)
    await pass(1)
    expect(turns()).toBe(before + 1)
  }
  // Gives false for a hidden element and its text otherwise, so one list checks both what is shown
  // and what isn't.
  const shown = (id: string) => !document.getElementById(id)!.hidden && document.getElementById(id)!.textContent
  const told = () => ['nativeCommandStatus', 'microphoneOpen', 'headerTrouble', 'liveMicrophone'].map(shown)
  expect(told()).toEqual([
    'Could not start Windows microphone recognition. Your Tavrin keeps trying.',
    false,
    'Your Tavrin can’t hear you. It keeps trying.Open Microphone & Commands',
    'Not heard',
  ])
  // Speech that begins tells nothing of it.
  await fail(LISTENING_ABORTED)
  expect(shown('headerTrouble')).not.toBe(false)
  // Silence proves that the recognizer works again, so the trouble goes away and the notice
  // returns.
  await fail(NOTHING_HEARD)
  expect(told()).toEqual([false, 'Microphone on · clipping only Turn off', false, 'Clips'])
})

test('what shows the microphone is drawn anew for another creator, not with every snapshot', () => {
  const { microphone, push } = open()
  const changed = vi.fn()
  microphone.changed.add(changed)
  // The creator is the same and only the name differs, so nothing is drawn anew.
  push({ ...nina, tavrinName: 'Robin' })
  expect(changed).not.toHaveBeenCalled()
  for (const next of [{ creatorId: 'omar' }, { paired: false }, { paired: true }]) {
    changed.mockClear()
    push(next)
    expect(changed).toHaveBeenCalledTimes(1)
  }
})

test('switched on again on the Live screen after a conversation, it goes on with that in the same session', () => {
  const { microphone, endSession } = open()
  const toggle = document.querySelector<HTMLButtonElement>('#liveMicrophone')!
  const press = () => {
    toggle.click()
    return microphone.mode
  }
  microphone.wish({ conversationEnabled: true, conversationRequested: true })
  // As after “stop listening”.
  microphone.wish({ conversationRequested: false })
  // The wish for conversations still stands, so the first press resumes one. The second closes the
  // microphone but keeps a copy of the wishes, and the third opens it for a conversation again.
  expect([press(), press(), press(), press()]).toEqual(['conversation', 'off', 'conversation', 'off'])
  // Closing from outside makes the toggle forget that copy, so it offers clips once more.
  endSession()
  expect([toggle.title, press()]).toEqual(['Let your Tavrin listen for “clip that”', 'clip'])
  expect(toggle.textContent).toBe('Clips')
})

test('a single turn ends with a sign-out, too', async () => {
  const { microphone, bridge, push, pass } = open()
  // The expectation is attached before the sign-out, so the rejection finds a handler as soon as
  // it comes.
  const turn = expect(microphone.listenOnce(() => {})).rejects.toThrow(LISTENING_ABORTED)
  await pass()
  push({ paired: false, creatorId: '' })
  await turn
  expect(bridge.stopListening).toHaveBeenCalledTimes(1)
})

test('one sentence may be asked for while the microphone is open for clips, and then it listens for them again', async () => {
  const { microphone, bridge, hear, pass, turns, createUniversalClip } = open()
  microphone.wish({ clipEnabled: true })
  await pass()
  const command = microphone.listenOnce(() => {})
  await hear('What needs my attention?')
  // The open clip turn is stopped once to make room. The turns are the one for clips, the single
  // one, and a new one for clips.
  expect([await command, bridge.stopListening.mock.calls.length, turns()]).toEqual(['What needs my attention?', 1, 3])
  await hear('clip that')
  expect(createUniversalClip).toHaveBeenCalledTimes(1)
})

test('whoever tries the microphone is asked to speak only once it hears them', async () => {
  const { microphone, speech, hear, turns, pass } = open()
  const told: string[] = []
  speech.activeSpeech = { text: 'A long message.', profile: {} }
  const heard = microphone.listenOnce((sentence) => told.push(sentence))
  await pass(5000)
  // While speech is active no turn begins, and the wait is told of once, however long it lasts.
  expect([turns(), told]).toEqual([0, ['One moment, until your Tavrin has finished speaking…']])
  speech.activeSpeech = undefined
  await pass(1000)
  expect([turns(), told[1]]).toEqual([1, 'Listening now. Say a few words…'])
  await hear('Hello')
  expect(await heard).toBe('Hello')
})

test.each([
  ['the creator stops it', ({ microphone }: ReturnType<typeof open>) => microphone.stopSingleTurn()],
  ['the creator signs out', ({ push }: ReturnType<typeof open>) => push({ paired: false, creatorId: '' })],
])('a turn that still waits for quiet never opens the microphone once %s', async (_, happen) => {
  const all = open()
  const { microphone, speech, turns, pass } = all
  speech.activeSpeech = { text: 'A long message.', profile: {} }
  const turn = expect(microphone.listenOnce(() => {})).rejects.toThrow(LISTENING_ABORTED)
  await pass(500)
  // Happens while the turn is still waiting, so there is nothing in the recognizer to stop. When
  // speech ends, the abandoned turn must not begin after all.
  happen(all)
  speech.activeSpeech = undefined
  await pass(1000)
  await turn
  expect(turns()).toBe(0)
})

test('the test of the microphone remembers how it went', async () => {
  const { microphone, bridge, hear, fail, pass } = open()
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Test microphone')!
  button.click()
  await hear('Hello <b>there</b>')
  expect([localStorage.getItem('qiv-microphone-ready'), button.disabled]).toEqual(['yes', false])
  // A second turn is refused, and the first goes on.
  button.click()
  await pass()
  await expect(microphone.test(() => {})).rejects.toThrow(ALREADY_LISTENING)
  // The refused test leaves the remembered result alone. A single turn is asked for as not
  // conversational.
  expect([localStorage.getItem('qiv-microphone-ready'), bridge.listenSystem.mock.lastCall]).toEqual(['yes', [false]])
  await fail('No device.')
  // A failure removes the entry instead of storing another word, so an absent one covers both
  // failed and never tested.
  expect(localStorage.getItem('qiv-microphone-ready')).toBeNull()
})
