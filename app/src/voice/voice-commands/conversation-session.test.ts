/*
 * Checks how spoken sentences become an action, a question or nothing, with the clock passed in as
 * a number so that no test waits for real time. Most cases go through `talk`, which hands each
 * returned session to the next sentence and stops at the first action or the first sentence the
 * conversation doesn't take. The later tests call the helpers for names, requests and details
 * directly, since the conversation builds on what those return.
 */
import { expect, test } from 'vitest'
import {
  advanceConversation,
  type ConversationOptions,
  finishConversationAction,
  newConversationSession,
} from './conversation-session.ts'
import { shoutoutFromVoice } from './shoutout-command.ts'
import { eventFrom, isNo, isYes, keywordFrom, platformFrom } from './spoken-details.ts'
import { isInPassing, spokenRequest } from './spoken-request.ts'

/** Says these sentences one after another; answers what came of the last, with every reply. */
function talk(sentences: string[], options: ConversationOptions = {}) {
  let session = newConversationSession()
  const replies: (string | undefined)[] = []
  let now = 1
  for (const sentence of sentences) {
    const step = advanceConversation(session, sentence, {
      now,
      scenes: ['Gameplay', 'Be right back', 'Game Capture'],
      ...options,
    })
    // Steps are pure: the open question, its count and its deadline live only in the returned
    // session, so the old one would forget them.
    session = step.session
    replies.push(step.reply)
    // Sentences after this point are never said. A row must therefore reach its action with its
    // last sentence, or the remainder proves nothing.
    if (step.action || !step.handled) return { action: step.action, replies, session }
    // Ten seconds stay well inside the 45 seconds a question is open, and each new question starts
    // that time afresh, so no conversation here lapses by itself.
    now += 10_000
  }
  return { action: undefined, replies, session }
}

// The replies run: prize?, keyword?, confirmation, confirmation again. "maybe" is neither yes nor
// no, so `replies[3]` repeats the question with its "Please say yes or no" opening and the
// giveaway stays pending.
test('a giveaway is opened in a few short sentences, and only after a yes', () => {
  const { action, replies } = talk(['Start a giveaway.', 'It’s a gift card.', 'Gift card.', 'maybe', 'Yes.'])
  expect(action).toEqual({ type: 'start_giveaway', prizeName: 'a gift card', keyword: '!giftcard' })
  expect(replies[2]).toBe('Open a giveaway for a gift card, with the keyword !giftcard?')
  expect(replies[3]).toMatch(/^Please say yes or no/)
})

// Several rows guard an order of checks. A clip request wins over an open question, since the
// moment would be lost. "Now" is dropped from "Switch to gameplay now" but kept in the prize
// "Wordle Now", because the giveaway pattern sees the full sentence first. "Shout out Ida" isn't
// an answer about Eda, so it replaces that question, and the yes goes to Ida.
test.each([
  [['Clip that huge comeback'], { type: 'clip', title: 'huge comeback' }],
  [['Start a giveaway', 'clip that'], { type: 'clip' }],
  [['Clip it'], { type: 'clip' }],
  [['clip that and stop streaming'], { type: 'clip' }],
  [['Save that!'], { type: 'clip' }],
  [['I’m done, clip that!'], { type: 'clip' }],
  [['Spin the wheel', 'take a clip of that!'], { type: 'clip' }],
  [['Switch the scene', 'Game Capture'], { type: 'switch_scene', sceneName: 'Game Capture' }],
  [['switch to the Game Capture scene'], { type: 'switch_scene', sceneName: 'Game Capture' }],
  [
    ['start a giveaway for a capture card', 'card', 'yes'],
    { type: 'start_giveaway', prizeName: 'a capture card', keyword: '!card' },
  ],
  [
    ['Start a giveaway for a mug with the keyword mug', 'yes'],
    { type: 'start_giveaway', prizeName: 'a mug', keyword: '!mug' },
  ],
  [['Switch to the gameplay scene.'], { type: 'switch_scene', sceneName: 'Gameplay' }],
  [['change scene to be right back'], { type: 'switch_scene', sceneName: 'Be right back' }],
  [['switch to the ending scene', 'gameplay'], { type: 'switch_scene', sceneName: 'Gameplay' }],
  [['Test my follower alert.'], { type: 'test_alert', platform: 'twitch', eventType: 'follow' }],
  [['test an alert', 'a Kick raid'], { type: 'test_alert', platform: 'kick', eventType: 'raid' }],
  [['Test a raid alert on Kick'], { type: 'test_alert', platform: 'kick', eventType: 'raid' }],
  [['Switch the scene', 'Gameplay, please'], { type: 'switch_scene', sceneName: 'Gameplay' }],
  [['Spin the giveaway wheel.', 'do it'], { type: 'spin_giveaway' }],
  [['Pick a winner for the giveaway right now', 'yes'], { type: 'spin_giveaway' }],
  [['Switch to gameplay now'], { type: 'switch_scene', sceneName: 'Gameplay' }],
  [
    ['Start a giveaway for Wordle Now', 'film', 'yes'],
    { type: 'start_giveaway', prizeName: 'Wordle Now', keyword: '!film' },
  ],
  [['Give a shout-out to FriendlyOne', 'yes'], { type: 'shout_out', handle: 'friendlyone' }],
  [['Shout out FriendlyOne on Twitch', 'yes'], { type: 'shout_out', handle: 'friendlyone', platform: 'twitch' }],
  [['Shout out Eda', 'Shout out Ida', 'Sounds good.'], { type: 'shout_out', handle: 'ida' }],
  [['Spin the wheel', 'Okay.', 'yes please', 'That’s right!'], { type: 'spin_giveaway' }],
  [['so we are raiding out to CreatorName on Kick', 'yes'], { type: 'record_raid', channel: 'CreatorName' }],
])('%o comes to %o', (sentences, action) => expect(talk(sentences).action).toEqual(action))

// An undefined action covers both a question still open and a sentence not taken. In the "behind
// you" row the question is asked a first time, then again after two stray remarks; the third
// remark ends it, so the final "yes" finds nothing to confirm. "a clip on light" becomes the
// prize, because an answer is tried before the lone word "clip".
test.each([
  [['Spin the giveaway wheel']],
  [['Spin the giveaway wheel', 'no']],
  [['Spin the giveaway wheel', 'not yet', 'yes']],
  [['Spin the giveaway wheel', 'yeah that was crazy']],
  [['Spin the giveaway wheel', 'behind you', 'he is low', 'got him', 'yes']],
  [['Start a giveaway', 'a mug', 'never mind', 'yes']],
  [['Start a giveaway', 'forget it', 'mug', 'yes']],
  [['Start a giveaway', 'No, cancel the giveaway', 'mug', 'yes']],
  [['Don’t spin the wheel']],
  [['we should shout out creators more often']],
  [['I said start a giveaway yesterday']],
  [['Start a giveaway', 'a clip on light']],
  [['Spin the giveaway wheel', 'Okay.', 'sure, go ahead', 'Yes, spin it']],
  [['switch to the boss']],
])('%o does nothing', (sentences) => expect(talk(sentences).action).toBeUndefined())

// These rows are flat, unlike those above, so the rest parameter gathers them. "a mug" belongs to
// the request: it answers the first question and opens the one about the keyword, whose count
// starts at one again.
test.each([['Spin the wheel'], ['Switch the scene'], ['Test an alert'], ['Start a giveaway', 'a mug']])(
  '%o is asked three times at most, and “no thanks” ends it',
  (...request) => {
    // It must count as no answer to any of the four questions, neither a keyword, a scene, an
    // alert nor a yes; otherwise the count of three would not be reached.
    const toViewers = 'he came out of nowhere and then he simply ran away from all of us'
    const { replies, session } = talk([...request, toViewers, toViewers, toViewers])
    expect([replies.at(-1), session.task]).toEqual(['Okay, I left it.', null])
    expect(talk([...request, 'No thanks!']).session.task).toBeNull()
  },
)

test('a test alert is asked first while viewers watch', () => {
  expect(talk(['test my follower alert'], { live: true }).action).toBeUndefined()
  expect(talk(['test my follower alert', 'yes'], { live: true }).action).toMatchObject({ type: 'test_alert' })
})

// Asked at 1, the question is open up to and including 45_001, so 45_002 is the first moment too
// late.
test('a question that was left open for too long is forgotten', () => {
  const { session } = advanceConversation(newConversationSession(), 'spin the wheel', { now: 1 })
  expect(advanceConversation(session, 'yes', { now: 45_002 })).toMatchObject({
    handled: false,
    session: { task: null },
  })
  // The time after an action is shorter: 5 + 30_000. The topic survives through the spread while
  // the task is dropped.
  expect(finishConversationAction(session, 5)).toEqual({
    ...session,
    phase: 'listening',
    task: null,
    expiresAt: 30_005,
  })
})

const wisto = { tavrinName: 'Wisto' }

// An empty string means that nothing was asked. "don’t" has to stay in the request, or a refusal
// would turn into the command itself.
test.each([
  ['Hey Wisto, can you please spin the wheel?', 'spin the wheel?'],
  ['That was great! Misto, clip that', 'clip that'],
  ['clip that, Wisto', 'clip that'],
  ['I told Wisto to spin the wheel', ''],
  ['What a shot! Wisto, spin the wheel', 'spin the wheel'],
  ['I said it before, Wisto, spin the wheel', 'spin the wheel'],
  ['Wisto, don’t spin the wheel', 'don’t spin the wheel'],
  ['Let’s start a giveaway', 'start a giveaway'],
  ['Wisto, spin the wheel for me, please.', 'spin the wheel.'],
])('“%s” asks for “%s”', (said, request) => expect(spokenRequest(said, wisto)).toBe(request))

// True makes the conversation ask whether the sentence was meant for it before acting, except for
// clips. A greeting before the name, or the name at the very end, still counts as direct address.
test.each([
  ['Hello Wisto, switch to gameplay', false],
  ['switch to gameplay, Wisto', false],
  ['Ada wrote Wisto switch to gameplay', true],
  ['stop spamming Wisto switch to gameplay', true],
])('“%s” may be for somebody else: %s', (said, expected) => {
  expect(isInPassing(said, wisto)).toBe(expected)
})

// An overlong handle gives undefined instead of being cut, as a shortened one could name another
// channel.
test.each([
  ['Wisto, shout out @FriendlyOne on Twitch', { handle: 'friendlyone', platform: 'twitch' }],
  ['Please give Creator-Two a shoutout on Kick', { handle: 'creator-two', platform: 'kick' }],
  ['shout out O’Brien', { handle: 'obrien' }],
  [`shout out ${'x'.repeat(26)}`, undefined],
  ['my good friend, shout out FriendlyOne', undefined],
])('“%s” presents %o', (said, channel) => expect(shoutoutFromVoice(said)).toEqual(channel))

// Callers take the empty string as "not found": a missing platform falls back to the default, a
// missing keyword or event leads to a question. `map` also passes the index, so an optional second
// parameter on these functions would receive it here.
test('details are found in what people say', () => {
  expect(['the keyword is Join Now', 'x', '!ENTER'].map(keywordFrom)).toEqual(['!joinnow', '', '!enter'])
  expect(['Kick please', 'Twitch or Kick', 'kicked'].map(platformFrom)).toEqual(['kick', 'twitch', ''])
  expect(['a super chat', 'new sub', 'one raider', 'subway'].map(eventFrom)).toEqual([
    'gift',
    'subscription',
    'raid',
    '',
  ])
  // Only a whole sentence of consent counts. "Yes, go on" may be said to viewers, so it leaves a
  // confirmation open.
  expect(['That’s right!', 'Yes, go on', 'Okay'].map(isYes)).toEqual([true, false, false])
  expect(isNo('Don’t.')).toBe(true)
})
