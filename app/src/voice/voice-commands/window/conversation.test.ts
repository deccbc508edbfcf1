/*
 * Plays spoken dialogues through the real Conversation, createConversationActions and
 * createSpokenActions, with spies in place of the neighbours that would touch chat, OBS, alerts or
 * the service. The open helper builds that set anew for each test and returns the spies along with
 * say, which speaks sentences in turn. Tests then look at two things: which neighbour was called
 * with what, and which sentences the assistant replied with. State such as waiting questions,
 * attention items and being on air is set by hand on the returned objects.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { ViewerQuestion } from '../../../chat/chat-feed/window/index.ts'
import type { LiveAttentionItem } from '../../../evening/live-attention/live-attention.ts'
import { Conversation, type ConversationOptions } from './conversation.ts'
import { createConversationActions } from './conversation-actions.ts'
import { createSpokenActions, type SpokenActionOptions } from './spoken-actions.ts'

/** The assistant's commands in a window whose neighbours do at once what they are asked. */
function open() {
  const { shell, push } = openFakeWindow()
  for (const route of ['guide', 'live'])
    shell.navigation.provide({ key: route, label: route, area: 'home', description: '' }, { panel: 'localPanel' })
  // Read anew by the scope given to the microphone below. Once stopListening makes it false, a
  // reply still under way counts as out of date.
  let listening = true
  // An object and not a plain boolean, because it is returned: a test can change onAir.now and the
  // conversation sees it, while a returned boolean would be a copy.
  const onAir = { now: false }
  const said: string[] = []
  const reply = (text: string) => void said.push(text)
  const bridge = {
    startGiveaway: vi.fn(async () => ({ message: 'The giveaway is open.' })),
    spinGiveaway: vi.fn(async () => ({ winner: 'Ada', entrantCount: 1 })),
    setObsScene: vi.fn(async () => ({ message: '' })),
    shoutout: vi.fn(async () => ({ message: 'friendlyone got a shout-out.' })),
  }
  const questions = {
    viewerQuestions: [] as ViewerQuestion[],
    latest: undefined as ViewerQuestion | undefined,
    read: vi.fn((heard: ViewerQuestion) => {
      // Keeps the question as the latest one heard, which “that question” refers to afterwards.
      // The other spies change no state.
      questions.latest = heard
      return ''
    }),
    remove: vi.fn(),
  }
  const attention = {
    liveAttentionItems: [] as LiveAttentionItem[],
    resolveAttentionWhere: vi.fn(),
    showAttention: vi.fn(),
  }
  // pauseSpeech is only recorded and doesn't change speechPaused, so a test that needs paused
  // speech sets the field itself.
  const speech = { pauseSpeech: vi.fn(), readAloud: vi.fn(), speechPaused: false }
  const stream = { end: vi.fn(), read: vi.fn(async () => {}) }
  const recordKick = vi.fn(async () => 'Recorded.')
  const createUniversalClip = vi.fn(async (_title?: string) => ({
    message: '',
    results: [{ target: 'OBS', ok: true, message: '' }],
  }))
  const sendStudioTest = vi.fn(async () => true)
  const suggestAnswer = vi.fn(async () => {})
  const answer = vi.fn(async () => ({ response: 'Your new keyboard.' }))
  const end = vi.fn()
  // Spelled with capitals on purpose: “gameplay” is said, and “Gameplay” must reach setObsScene.
  const obsScenes = vi.fn(async () => ({ scenes: ['Gameplay', 'Ending'] }))
  // The same function goes to the conversation directly and to the actions, where it carries out a
  // request that was confirmed first.
  const actAlone = createSpokenActions({
    shell,
    questions,
    attention,
    speech,
    stream,
    suggestAnswer,
    reply,
    hasAlertSource: () => true,
    guideRoute: 'guide',
  } as unknown as SpokenActionOptions)
  const conversation = new Conversation({
    status: shell.status,
    microphone: { scope: () => () => listening },
    obsScenes,
    onAir: () => onAir.now,
    act: createConversationActions({
      bridge,
      alerts: { sendStudioTest },
      raids: { recordKick },
      stream,
      microphone: { close() {} },
      createUniversalClip,
      actAlone,
      sayOfAlert() {},
    }),
    actAlone,
    answer,
    reply,
    end,
    say() {},
  } as unknown as ConversationOptions)
  // Gives the assistant the name that the sentences call, and one connected platform. A follower
  // alert without a named platform therefore goes to twitch.
  push({ paired: true, creatorId: 'nina', tavrinName: 'Wisto', connectedPlatforms: ['twitch'] })
  return {
    conversation,
    said,
    bridge,
    questions,
    attention,
    speech,
    stream,
    recordKick,
    createUniversalClip,
    sendStudioTest,
    suggestAnswer,
    answer,
    end,
    obsScenes,
    onAir,
    shell,
    push,
    stopListening() {
      // Changes the variable inside open; a returned copy of it could not do that.
      listening = false
    },
    /** Says one sentence after another, each once the assistant has spoken. */
    async say(...sentences: string[]) {
      for (const sentence of sentences) {
        // Tells the conversation that the assistant has finished speaking, so it can take the next
        // sentence. Tests about waiting times call hear or run themselves, to control when this
        // happens.
        conversation.ready()
        await conversation.hear(sentence)
      }
    },
  }
}

/**
 * The author's name is also the message id, so an expected id such as “Ada” shows at once whose
 * question it is.
 */
const asked = (authorName: string) =>
  ({ message: { platform: 'twitch', authorName, id: authorName } }) as ViewerQuestion
const question = asked('Bob')
/**
 * A raid with id 1 unless told otherwise; tests with several items must give them different ids.
 */
const item = (more: Partial<LiveAttentionItem>) =>
  ({ id: '1', kind: 'raid', title: 'A raid', detail: 'From Ada.', ...more }) as LiveAttentionItem

// A row holds the dialogue, a function that picks the calls to look at, and the arguments expected
// in one of them. The first sentence is the command, said without the name; whatever follows
// answers the assistant's questions. An empty list as the last entry means a call without
// arguments.
test.each<[string[], (all: ReturnType<typeof open>) => unknown[][], unknown[]]>([
  [
    ['Shout out FriendlyOne on Twitch', 'Yes'],
    ({ bridge }) => bridge.shoutout.mock.calls,
    [{ handle: 'friendlyone', platform: 'twitch' }],
  ],
  [['Record our Kick raid to CreatorName', 'Yes'], ({ recordKick }) => recordKick.mock.calls, ['CreatorName']],
  [
    ['Start a giveaway.', 'A gift card.', 'Gift card.', 'Yes.'],
    ({ bridge }) => bridge.startGiveaway.mock.calls,
    [{ prizeName: 'A gift card', keyword: '!giftcard' }],
  ],
  [['Spin the giveaway wheel.', 'Yes'], ({ bridge }) => bridge.spinGiveaway.mock.calls, []],
  [['Spin the wheel again!', 'Sounds good.'], ({ bridge }) => bridge.spinGiveaway.mock.calls, []],
  [['Read the next viewer question.'], ({ questions }) => questions.read.mock.calls, [question]],
  [['Next question, please.'], ({ questions }) => questions.read.mock.calls, [question]],
  [['Suggest an answer to the viewer question.'], ({ suggestAnswer }) => suggestAnswer.mock.calls, [question]],
  [['Answer that question.'], ({ suggestAnswer }) => suggestAnswer.mock.calls, [question]],
  [['Dismiss the next question.'], ({ questions }) => questions.remove.mock.calls, [question]],
  [['Pause chat reading.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Turn chat reading off.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Resume chat reading.'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Read the chat out loud.'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Mute the chat.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Pause the chat.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Stop reading messages.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Be quiet!'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Quiet down.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Stop!'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Pause all chats for a moment.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Start talking again.'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Mute yourself.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Resume.'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Unpause!'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Unmute!'], ({ speech }) => speech.pauseSpeech.mock.calls, [false]],
  [['Turn off TTS.'], ({ speech }) => speech.pauseSpeech.mock.calls, [true]],
  [['Mute Kick.'], ({ speech }) => speech.readAloud.mock.calls, ['kick', false]],
  [['Turn off Twitch chat reading.'], ({ speech }) => speech.readAloud.mock.calls, ['twitch', false]],
  [['Turn chat reading off on Twitch.'], ({ speech }) => speech.readAloud.mock.calls, ['twitch', false]],
  [['Stop reading Twitch chat.'], ({ speech }) => speech.readAloud.mock.calls, ['twitch', false]],
  [['Turn Twitch chat back on.'], ({ speech }) => speech.readAloud.mock.calls, ['twitch', true]],
  [['Switch to the gameplay scene.'], ({ bridge }) => bridge.setObsScene.mock.calls, ['Gameplay']],
  [['Go back to gameplay.'], ({ bridge }) => bridge.setObsScene.mock.calls, ['Gameplay']],
  [['Save the last thirty seconds.'], ({ createUniversalClip }) => createUniversalClip.mock.calls, ['']],
  [
    ['Test my follower alert.'],
    ({ sendStudioTest }) => sendStudioTest.mock.calls.map(([test]: unknown[]) => [test]),
    [{ platform: 'twitch', eventType: 'follow' }],
  ],
  [['End Dazivo Dirududov.', 'Yes'], ({ stream }) => stream.end.mock.calls, []],
  [['What should we talk about next?'], ({ answer }) => answer.mock.calls, ['Wisto, What should we talk about next?']],
  [
    ['Answer this question: how far is the moon?'],
    ({ answer }) => answer.mock.calls,
    ['Wisto, Answer this question: how far is the moon?'],
  ],
])('%o does what the guide says', async ([first, ...answers], calls, expected) => {
  const all = open()
  all.questions.viewerQuestions = [question]
  all.shell.session.requestStreamAssistant(true)
  await all.say(first!, `Wisto, don’t ${first}`, `I told Wisto to ${first}`)
  // Only the expected call must be missing. Other calls are allowed, since a sentence that is no
  // command may still be answered. The JSON text compares arguments by value.
  expect(calls(all).filter((call) => JSON.stringify(call) === JSON.stringify(expected))).toEqual([])
  await all.say(`Wisto, ${first}`, ...answers)
  // Now the name is called, so the same dialogue has to lead to the call. This also proves that
  // the check above looked in the right place.
  expect(calls(all)).toContainEqual(expected)
  all.shell.session.requestStreamAssistant(false)
})

test.each([
  ['What a shot! Wisto, clip that!', ['']],
  ['Wisto, clip my reaction', ['']],
  ['Wisto, capture the boss fight', ['']],
  ['Wisto, make a clip called Boss Down.', ['Boss Down']],
  ['Wisto, clip the last thirty seconds', ['']],
  ['Wisto, dismiss the question about the capture card', undefined],
  ['I don’t believe it Wisto clip that huge comeback', ['huge comeback']],
  ['I told Wisto to clip that', ['']],
  ['Wisto, don’t clip that', undefined],
  ['Wisto, you never clip anything, so clip that!', ['']],
  ['Never make a clip, Wisto', undefined],
])('“%s” clips %o', async (sentence, title) => {
  const { say, createUniversalClip } = open()
  await say(sentence)
  expect(createUniversalClip.mock.calls[0]).toEqual(title)
})

test('whoever calls it in the middle of a question may want something else', async () => {
  const all = open()
  // Muting chat takes the place of the open shout-out question, so the “yes” afterwards has
  // nothing left to confirm and no shout-out is sent.
  await all.say('Wisto, shout out Ada', 'Wisto, mute chat!', 'Wisto, yes')
  expect([all.speech.pauseSpeech.mock.calls, all.bridge.shoutout.mock.calls]).toEqual([[[true]], []])
  await all.say('Wisto, start a giveaway', 'Wisto, go back to gameplay')
  expect(all.bridge.setObsScene).toHaveBeenCalledWith('Gameplay')
  // While the prize is being asked for, “it’s a clip on light” is an answer and not a wish for a
  // clip. The lead-in “it’s” is dropped, which leaves “a clip on light”; “light” then becomes the
  // keyword “!light”.
  await all.say('Wisto, start a giveaway', 'Wisto, it’s a clip on light', 'light', 'Wisto, yes')
  expect(all.bridge.startGiveaway).toHaveBeenCalledWith({ prizeName: 'a clip on light', keyword: '!light' })
})

test('whoever is asked something can have quiet instead, without calling its name', async () => {
  const all = open()
  // The wish for quiet also ends the question about the scene: “Gameplay” comes right after it and
  // must not switch anything.
  await all.say('Wisto, switch the scene', 'Oh, stop talking', 'Gameplay')
  // The first reply is the question about the scene, which is skipped here.
  expect(all.said.slice(1)).toEqual(['Chat reading is paused until you say “resume chat reading”.'])
  expect(all.bridge.setObsScene).not.toHaveBeenCalled()
})

test('what viewers would see is asked first when the name came up in the middle of a sentence', async () => {
  const all = open()
  // “Ada wrote” is more than a greeting, so isInPassing holds. It is not among the words in
  // onlyTold either, so the request survives as “switch to ending” and is put to the creator
  // instead of being dropped.
  await all.say('Ada wrote Wisto switch to ending')
  expect(all.bridge.setObsScene).not.toHaveBeenCalled()
  await all.say('yes')
  expect([all.said[0], all.bridge.setObsScene.mock.calls]).toEqual([
    'Was “switch to ending” meant for me?',
    [['Ending']],
  ])
  // Asking for quiet gets the same check when somebody else's words are read out.
  await all.say('Ada wrote Wisto shut up')
  expect(all.speech.pauseSpeech).not.toHaveBeenCalled()
  await all.say('yes')
  expect(all.speech.pauseSpeech).toHaveBeenCalledWith(true)
})

test('a test alert is asked first also while the own broadcast runs', async () => {
  const all = open()
  // The table above sends this alert at once with onAir false; here the same sentence has to wait
  // for a yes.
  all.onAir.now = true
  await all.say('Wisto, test my follower alert')
  expect(all.sendStudioTest).not.toHaveBeenCalled()
})

test('a question about what was done in another way is over', async () => {
  const all = open()
  await all.say('Wisto, spin the wheel')
  // Settling another kind of action leaves the question open. Settling its own kind closes it, and
  // after that neither a bare “yes” nor one with the name may spin the wheel.
  all.conversation.settle('start_giveaway')
  expect(all.conversation.awaitsAnswer()).toBe(true)
  all.conversation.settle('spin_giveaway')
  await all.say('yes', 'Wisto, yes')
  expect(all.bridge.spinGiveaway).not.toHaveBeenCalled()
})

// The number is the position in the list of waiting questions; undefined means that nobody matches
// and nothing is removed, not even the oldest question.
test.each([
  ['dismiss Ada’s question', 1],
  ['dismiss the question from friendly one', 2],
  ['skip the next viewer’s question', 0],
  ['dismiss Eve’s question', undefined],
])('“%s” takes the question of whom it names', async (request, index) => {
  const all = open()
  // The names are written as chat shows them: “Ada” has to find “Ada_99”, and “friendly one” has
  // to find “FriendlyOne”. Bob stands first, so he is the one removed if the name is ignored.
  all.questions.viewerQuestions = [question, asked('Ada_99'), asked('FriendlyOne')]
  await all.say(`Wisto, ${request}`)
  expect(all.questions.remove.mock.calls).toEqual(index === undefined ? [] : [[all.questions.viewerQuestions[index]]])
})

test('“that question” is the one that the creator heard last', async () => {
  const all = open()
  const [ada, friendly] = [asked('Ada'), asked('FriendlyOne')]
  all.questions.viewerQuestions = [question, ada, friendly]
  // Bob and Ada have an attention item that refers to their question, FriendlyOne has none. The id
  // links the two lists.
  all.attention.liveAttentionItems = [question, ada].map(({ message: { id, platform } }) =>
    item({ id, kind: 'question', platform, referenceId: id }),
  )
  // Bob has waited longest, yet both follow-ups must take FriendlyOne's question, because it was
  // the one read aloud.
  await all.say('Wisto, read Friendly One’s question', 'Wisto, answer that question', 'Wisto, dismiss that question')
  expect([all.suggestAnswer.mock.calls, all.questions.remove.mock.calls]).toEqual([[[friendly]], [[friendly]]])
  // Nobody else's is dismissed in its place.
  all.questions.viewerQuestions = [question, ada]
  // FriendlyOne's question has left the queue but is still the latest one heard, so the assistant
  // says that it is gone. The count stays at 1 from the earlier removal.
  await all.say('Wisto, dismiss that question')
  expect([all.said.at(-1), all.questions.remove.mock.calls.length]).toEqual(['That question is no longer waiting.', 1])
  await all.say('Wisto, read Ada’s question', 'Wisto, mark that question as done')
  // The spy receives a test function and marks nothing. Running that function over the items shows
  // which ones would have been marked: Ada's and not Bob's.
  const [isMarked] = all.attention.resolveAttentionWhere.mock.calls[0]!
  expect(all.attention.liveAttentionItems.filter(isMarked)).toMatchObject([{ id: 'Ada' }])
  // Hearing what needs attention moves “that question” on. Bob's item comes first in the list, so
  // his question is meant now, although Ada's was the last one read.
  await all.say('Wisto, what needs my attention?', 'Wisto, dismiss that question')
  expect(all.questions.remove).toHaveBeenLastCalledWith(question)
})

test('a yes doesn’t wait for OBS, which may be closed', async () => {
  const { say, bridge, obsScenes } = open()
  // Neither the command nor the yes names a scene, so the list of scenes must not be fetched at
  // all; with OBS closed, that could hold up the answer.
  await say('Wisto, spin the wheel.', 'Go ahead.')
  expect(bridge.spinGiveaway).toHaveBeenCalledOnce()
  expect(obsScenes).not.toHaveBeenCalled()
})

test('it says what needs attention without reading a flagged message aloud, and “that” is what it said', async () => {
  const all = open()
  await all.say('Wisto, what needs my attention?')
  // The detail “bad words” must not turn up in the reply, which points to Chat Moderation instead.
  all.attention.liveAttentionItems = [
    item({ kind: 'moderation', title: 'Check a message', detail: 'bad words' }),
    item({ id: '2' }),
  ]
  await all.say('Wisto, what needs my attention?')
  // A new item moves to the front after the assistant has spoken. “That” must still mean “Check a
  // message”, the item it named, and not whatever is first by now.
  all.attention.liveAttentionItems = [item({ id: '3' }), ...all.attention.liveAttentionItems]
  await all.say('Great, Wisto, mark that as done')
  expect(all.said).toEqual([
    'Nothing needs your attention right now.',
    '2 items need your attention. First: Check a message. A message needs review. Open Chat Moderation to inspect it privately.',
    'Check a message is marked handled.',
  ])
})

test('a sentence that names a question touches nothing else', async () => {
  const all = open()
  all.attention.liveAttentionItems = [item({ kind: 'connection', title: 'Rumble needs you' })]
  all.questions.viewerQuestions = [question]
  // Politeness is stripped before matching: “could you maybe” leaves “dismiss the next question”.
  // The waiting item is about a connection, so marking a question must not fall back to it.
  await all.say('Wisto, could you maybe dismiss the next question', 'Wisto, would you mark that question as done')
  expect(all.questions.remove.mock.calls).toEqual([[question]])
  expect(all.attention.resolveAttentionWhere).not.toHaveBeenCalled()
})

// All three contain words of a command, such as “dismiss”, “handled” or “done”, but say the
// opposite.
test.each(['don’t dismiss that', 'I haven’t handled that item yet', 'that’s not done, what’s next?'])(
  '“%s” marks nothing as handled',
  async (request) => {
    const all = open()
    all.attention.liveAttentionItems = [item({})]
    await all.say(`Wisto, ${request}`)
    expect(all.attention.resolveAttentionWhere).not.toHaveBeenCalled()
  },
)

test('it says why chat stays silent when it can’t be read again', async () => {
  const all = open()
  // The team's pause lies a minute ahead, so the creator's own “resume” can't lift it and the
  // reply has to say so.
  all.push({ teamSpeechPausedUntil: Date.now() + 60_000 })
  await all.say('Wisto, pause chat reading', 'Wisto, resume chat reading')
  // The team's pause is over, but now the profile has the chat reader switched off, which calls
  // for a different explanation.
  all.push({ teamSpeechPausedUntil: 0, activePlatforms: ['twitch'], tavrinProfile: { chatReaderEnabled: false } })
  await all.say('Wisto, turn Twitch chat on')
  all.push({ tavrinProfile: {} })
  // Set by hand, because the spy for pauseSpeech doesn't change it. Turning on one platform
  // doesn't end the pause of all reading, and the fourth reply has to mention that.
  all.speech.speechPaused = true
  await all.say('Wisto, read Twitch chat aloud')
  expect(all.said).toEqual([
    'Chat reading is paused until you say “resume chat reading”.',
    expect.stringMatching(/^Your team paused chat until /),
    expect.stringMatching(/“Chat access”/),
    'Twitch chat reading is on, but all chat reading is paused. Say “resume chat reading”.',
  ])
})

test('it opens the guide and names what it can do now', async () => {
  const all = open()
  await all.say('Wisto, what can you do?')
  expect(all.shell.navigation.route).toBe('guide')
  expect(all.said[0]).toMatch(
    /^I can answer questions.*, read and manage your connected chats, test your stream alerts, clip moments/,
  )
})

test('called by its name alone, it takes the next sentence, and only that', async () => {
  const all = open()
  // The bare name opens the way for one sentence without it. The third sentence has no name either
  // and comes too late, so speech is paused but not resumed.
  await all.say('Hey Wisto!', 'pause chat reading', 'resume chat reading')
  expect(all.speech.pauseSpeech.mock.calls).toEqual([[true]])
})

test('it listens for an answer no longer because the computer sets its clock back', async () => {
  vi.useFakeTimers()
  const all = open()
  await all.say('Hey Wisto!')
  all.conversation.ready()
  // The clock goes back an hour while only 31 seconds pass. If the wait were measured by the time
  // of day, the assistant would go on listening for that whole hour.
  vi.setSystemTime(Date.now() - 3_600_000)
  await vi.advanceTimersByTimeAsync(31_000)
  // Calls hear directly, because say would call ready first and so disturb the wait that is being
  // tested.
  await all.conversation.hear('pause chat reading')
  // Real timers come back before the expectation, so a failure there doesn't leave fake ones to
  // the tests that follow.
  vi.useRealTimers()
  expect(all.speech.pauseSpeech).not.toHaveBeenCalled()
})

test('a question that nobody answered is forgotten, and the next command may be polite', async () => {
  vi.useFakeTimers()
  const all = open()
  // run takes a command without the name being called. It leaves a question open, which has lapsed
  // after the 46 seconds below.
  await all.conversation.run('Spin the wheel')
  await vi.advanceTimersByTimeAsync(46_000)
  await all.conversation.run('Could you pause chat reading, please?')
  vi.useRealTimers()
  expect(all.speech.pauseSpeech).toHaveBeenCalledWith(true)
})

test('a question that lapsed isn’t open again because the assistant is called', async () => {
  vi.useFakeTimers()
  const all = open()
  await all.say('Wisto, spin the wheel')
  all.conversation.ready()
  await vi.advanceTimersByTimeAsync(60_000)
  // Calling the name opens the way for a new sentence but must not revive the old question. The
  // “yes” is therefore passed to answer like any other remark, and the wheel stays still.
  await all.say('Hey Wisto', 'yes')
  vi.useRealTimers()
  expect([all.bridge.spinGiveaway.mock.calls, all.answer.mock.calls]).toEqual([[], [['yes']]])
})

test('an answer that got lost is no reason to do it twice, and what comes after the end is not said', async () => {
  const all = open()
  // A timeout leaves it open whether the wheel was spun, so the reply must advise checking, not
  // claim a failure.
  all.bridge.spinGiveaway.mockRejectedValue(new DOMException('late', 'TimeoutError'))
  await all.say('Wisto, spin the wheel', 'yes')
  expect(all.said.at(-1)).toMatch(/don’t know whether it was done/)
  const late = Promise.withResolvers<{ response: string }>()
  all.answer.mockReturnValue(late.promise)
  const before = all.said.length
  // Not awaited yet, because it can't finish before the answer below is released. Listening ends
  // in between, so the late “Fine.” must not be added to what was said.
  const asked = all.say('Wisto, how are you?')
  all.stopListening()
  late.resolve({ response: 'Fine.' })
  await asked
  expect(all.said).toHaveLength(before)
})

test('a deed that takes its time disturbs nothing that the creator speaks of meanwhile', async () => {
  const all = open()
  const late = Promise.withResolvers<Awaited<ReturnType<typeof all.createUniversalClip>>>()
  all.createUniversalClip.mockReturnValue(late.promise)
  // Left running on purpose: the clip is still being saved when the question about the wheel is
  // asked.
  const saved = all.say('Wisto, clip that')
  await all.say('Wisto, spin the wheel')
  late.resolve({ message: '', results: [{ target: 'OBS', ok: true, message: '' }] })
  await saved
  expect(all.said.at(-1)).toBe('I saved the moment using OBS.')
  // The clip's reply came after the question about the wheel but must not replace it, so this
  // “yes” still spins.
  await all.say('yes')
  expect(all.bridge.spinGiveaway).toHaveBeenCalledOnce()
})

// “Stop listening” works without the name, while “Goodbye!” alone does not, as it may be meant for
// the viewers. Telling others about the command ends nothing.
test.each([
  ['Hey Wisto, stop listening.', 1],
  ['Wisto, that’s enough', 1],
  ['Okay, stop listening please!', 1],
  ['Goodbye!', 0],
  ['I told Wisto to stop listening', 0],
])('“%s” ends it %i times', async (sentence, times) => {
  const all = open()
  await all.say(sentence)
  expect(all.end).toHaveBeenCalledTimes(times)
})
