import { platformNames } from '../../base/core/platforms.ts'
import { steadyNow } from '../../base/core/steady-time.ts'
import { kickRaidDestinationFromVoice } from '../../community/raids/raid-command.ts'
import { asksForClip, asksToClipThat, isClipRequest, voiceClipTitle } from '../listening/clip-voice.ts'
import { shoutoutFromVoice, type VoiceShoutout } from './shoutout-command.ts'
import {
  type AlertEvent,
  type AlertPlatform,
  canonicalScene,
  declines,
  eventFrom,
  isYes,
  keywordFrom,
  platformFrom,
  spokenValue,
  takesBack,
} from './spoken-details.ts'
import { withoutPlease } from './spoken-request.ts'

/** What a conversation comes to. The window carries it out. */
export type ConversationAction =
  | { type: 'start_giveaway'; prizeName: string; keyword: string }
  | { type: 'test_alert'; platform: AlertPlatform; eventType: AlertEvent }
  | { type: 'switch_scene'; sceneName: string }
  | { type: 'clip'; title?: string }
  | { type: 'spin_giveaway' }
  | ({ type: 'shout_out' } & VoiceShoutout)
  | { type: 'record_raid'; channel: string }
  | { type: 'end_session' }
  /** What no conversation takes, such as quiet. */
  | { type: 'act_alone'; request: string }

/** What was asked for, with the details known so far. */
type Wish =
  | { kind: 'start_giveaway'; prizeName?: string }
  | { kind: 'test_alert'; platform: AlertPlatform }
  | { kind: 'switch_scene' }
  /** It can't be taken back, or viewers notice it at once: the creator says yes first. */
  | { kind: 'confirm'; action: ConversationAction }

/** The creator was asked for the rest so many times, and is asked `again` when they say something else. */
type Task = Wish & { again: string; asked: number }

export interface ConversationSession {
  readonly phase: 'idle' | 'speaking' | 'awaiting_followup' | 'executing' | 'listening'
  readonly task: Task | null
  /** What the latest exchange was about. */
  readonly lastTopic: string | null
  /** When the open window has lapsed, by `steadyNow`; 0 when none is open. */
  readonly expiresAt: number
}

export interface ConversationStep {
  /** False for a sentence that isn't part of the conversation. */
  handled: boolean
  session: ConversationSession
  reply?: string
  /** The reply is a question. */
  expectsFollowUp?: true
  action?: ConversationAction
}

export interface ConversationOptions {
  now?: number
  /** As OBS spells them. */
  scenes?: readonly string[]
  /** Where a test alert comes from unless another platform is named. */
  platform?: AlertPlatform
  /** Viewers are watching, so a test alert is asked first. */
  live?: boolean
  /** The name came up in the middle of what was said, perhaps to somebody else. */
  inPassing?: boolean
}

export const FOLLOW_UP = 45_000
const AFTER_ACTION = 30_000
const LONGEST_PRIZE = 160
const MOST_SCENES_NAMED = 5
/** The creator may be talking to their viewers all the while. */
const MOST_ASKED = 3

const LEFT = 'Okay, I left it.'
const WHICH_WORD = 'Which word should viewers type to enter?'
const ONE_WORD = 'I need one word of at least two letters or digits. Which one?'
const WHICH_ALERT = 'Which alert? Say follower, subscriber, gift or raid.'

export function newConversationSession(): ConversationSession {
  return { phase: 'idle', task: null, lastTopic: null, expiresAt: 0 }
}

export function finishConversationAction(session: ConversationSession, now = steadyNow()): ConversationSession {
  return { ...session, phase: 'listening', task: null, expiresAt: now + AFTER_ACTION }
}

/** What the creator was asked about; nothing once they left it unanswered for too long. */
export function openTask({ task, expiresAt }: ConversationSession, now = steadyNow()): Task | null {
  return expiresAt >= now ? task : null
}

/** Asks the creator something. */
function waiting(
  wish: Wish,
  lastTopic: string | null,
  reply: string,
  now: number,
  again = reply,
  asked = 1,
): ConversationStep {
  const task = { ...wish, again, asked }
  const session = { phase: 'awaiting_followup', task, lastTopic, expiresAt: now + FOLLOW_UP } as const
  return { handled: true, reply, expectsFollowUp: true, session }
}

function completed(session: ConversationSession, action: ConversationAction): ConversationStep {
  return { handled: true, action, session: { ...session, phase: 'executing', task: null, expiresAt: 0 } }
}

function confirmFirst(action: ConversationAction, question: string, now: number): ConversationStep {
  return waiting({ kind: 'confirm', action }, action.type, question, now, `Please say yes or no. ${question}`)
}

const ended = (session: ConversationSession, reply: string): ConversationStep => ({
  handled: true,
  reply,
  session: { ...newConversationSession(), lastTopic: session.lastTopic },
})

function askAgain(session: ConversationSession, task: Task, now: number): ConversationStep {
  const { again, asked } = task
  return asked < MOST_ASKED ? waiting(task, session.lastTopic, again, now, again, asked + 1) : ended(session, LEFT)
}

const withoutStop = (sentence: string) => sentence.replace(/[\s.!?]+$/, '')

function askForGiveaway(prize: string, keyword: string, now: number): ConversationStep {
  const prizeName = withoutStop(spokenValue(prize, LONGEST_PRIZE))
  const topic = 'start_giveaway'
  if (!prizeName) return waiting({ kind: topic }, topic, 'What are you giving away?', now)
  if (!keyword) return waiting({ kind: topic, prizeName }, topic, WHICH_WORD, now, ONE_WORD)
  const question = `Open a giveaway for ${prizeName}, with the keyword ${keyword}?`
  return confirmFirst({ type: topic, prizeName, keyword }, question, now)
}

function switchScene(session: ConversationSession, name: string, scenes: readonly string[], now: number) {
  const sceneName = canonicalScene(name, scenes)
  if (sceneName) return completed(session, { type: 'switch_scene', sceneName })
  if (scenes.length === 0) return ended(session, 'I can’t see your OBS scenes. Check the connection to OBS.')
  const known = scenes.slice(0, MOST_SCENES_NAMED).join(', ')
  return waiting({ kind: 'switch_scene' }, 'switch_scene', `Which scene? You have ${known}.`, now)
}

function testAlert(
  session: ConversationSession,
  platform: AlertPlatform,
  eventType: AlertEvent | '',
  { live, now }: { live: boolean; now: number },
): ConversationStep {
  if (!eventType) return waiting({ kind: 'test_alert', platform }, 'test_alert', WHICH_ALERT, now)
  const action = { type: 'test_alert', platform, eventType } as const
  if (!live) return completed(session, action)
  return confirmFirst(action, `You are live, so viewers would see the ${eventType} test. Play it now?`, now)
}

function clip(session: ConversationSession, sentence: string): ConversationStep {
  const title = voiceClipTitle(sentence) || titledClip.exec(withoutStop(sentence))?.[1]
  return completed(session, { type: 'clip', ...(title && { title }) })
}

/**
 * The word alone saves the moment, after all else was tried: a scene, a prize or a question may hold it, too.
 */
export function clipByWord(session: ConversationSession, sentence: string): ConversationStep | undefined {
  return asksForClip(sentence) ? clip(session, sentence) : undefined
}

/** What an answer to the open question comes to; nothing for a sentence that is none. */
function answered(
  session: ConversationSession,
  task: Task,
  sentence: string,
  { scenes, live, now }: Required<ConversationOptions>,
): ConversationStep | undefined {
  const said = withoutPlease(sentence)
  switch (task.kind) {
    case 'start_giveaway': {
      if (!task.prizeName) return askForGiveaway(said, '', now)
      const keyword = keywordFrom(said)
      return keyword ? askForGiveaway(task.prizeName, keyword, now) : undefined
    }
    case 'test_alert': {
      const event = declines(said) ? '' : eventFrom(said)
      return event ? testAlert(session, platformFrom(said) || task.platform, event, { live, now }) : undefined
    }
    case 'switch_scene':
      return canonicalScene(said, scenes) || scenes.length === 0 ? switchScene(session, said, scenes, now) : undefined
    case 'confirm':
      return isYes(sentence) ? completed(session, task.action) : undefined
  }
}

function answer(
  session: ConversationSession,
  task: Task,
  sentence: string,
  options: Required<ConversationOptions>,
): ConversationStep {
  if (takesBack(withoutPlease(sentence))) return ended(session, LEFT)
  const step = answered(session, task, sentence, options)
  if (step) return step
  if (declines(sentence)) return ended(session, LEFT)
  // Whoever was misheard says it again.
  return begin(session, sentence, options) ?? clipByWord(session, sentence) ?? askAgain(session, task, options.now)
}

const giveaway =
  /^(?:start|open|begin|run|create|do)\s+(?:(?:a|an|the|our|another|new)\s+)*giveaway(?:\s+for\s+(.+?))?(?:,?\s+with\s+(?:the\s+)?keyword\s+(.+))?$/i
const scene =
  /^(?:switch|change|go)\b(?=.*\bscenes?\b)\s*(?:back\s+|over\s+)?(?:(?:the\s+)?(?:obs\s+)?scenes?\b\s*)?(?:to\s+)?(.*)$/i
/** "Switch to gameplay" means a scene where there is one of that name. */
const change = /^(?:switch|change|go)\s+(?:back\s+|over\s+)?to\s+(.+)$/i
const test = /^(?:test|try|play|send|run)\b.*\balerts?(?:\s+(?:on|for)\s+(?:an?\s+)?\w+)*$/i
const spin =
  /^(?:spin(?:\s+it|\b.*\bwheel)?|(?:draw|pick|choose)\s+(?:a|the|our|another|a\s+new)\s+(?:giveaway\s+)?winner(?:\s+(?:for|of|from)\s+(?:the|our)\s+giveaway)?)(?:\s+again)?$/i
const endOfSession = /^(?:end|stop)\b.*\b(?:dazivo dirududov|session)$/i
const savedMoment = /^save\s+(?:it|that|the\s+(?:last|moment)\b.*)$/i
const titledClip = /\bclip\s+(?:called|titled|named)\s+(.+)$/i
/** The other order of "give Ada a shout-out". */
const shoutoutTo = /^(?:(?:give|send|do)\s+(?:a\s+)?shout[\s-]*out\s+(?:to|for)|shout-out)\s+/i
/** A prize may end with this word, a deed is only urgent. */
const atOnce = /\s+(?:right\s+)?now$/i

/** Whether nobody can understand it without the names of the scenes, which OBS may take seconds to tell. */
export function speaksOfScenes({ task }: ConversationSession, request: string): boolean {
  return task?.kind === 'switch_scene' || scene.test(request) || change.test(request)
}

/** The first sentence of a task. */
function begin(
  session: ConversationSession,
  sentence: string,
  { scenes, platform, live, now }: Required<ConversationOptions>,
): ConversationStep | undefined {
  const wish = withoutStop(sentence.trim())
  const request = wish.replace(atOnce, '')
  const opened = giveaway.exec(wish) ?? giveaway.exec(request)
  if (opened) return askForGiveaway(opened[1] ?? '', keywordFrom(opened[2] ?? ''), now)
  const switched = scene.exec(request)
  if (switched) return switchScene(session, switched[1]!, scenes, now)
  const sceneName = canonicalScene(change.exec(request)?.[1] ?? '', scenes)
  if (sceneName) return completed(session, { type: 'switch_scene', sceneName })
  if (test.test(request)) {
    return testAlert(session, platformFrom(request) || platform, eventFrom(request), { live, now })
  }
  if (spin.test(request)) {
    return confirmFirst(
      { type: 'spin_giveaway' },
      'That locks the entries and draws a winner. Spin the wheel now?',
      now,
    )
  }
  if (endOfSession.test(request)) {
    const question = 'Your report is closed then, and this computer stops reading your chats. End Dazivo Dirududov now?'
    return confirmFirst({ type: 'end_session' }, question, now)
  }
  const shoutout = shoutoutFromVoice(request.replace(shoutoutTo, 'shout out '))
  if (shoutout) {
    const where = shoutout.platform ? ` on ${platformNames[shoutout.platform]}` : ''
    return confirmFirst({ type: 'shout_out', ...shoutout }, `Shout out ${shoutout.handle}${where}?`, now)
  }
  const channel = kickRaidDestinationFromVoice(request)
  if (channel) return confirmFirst({ type: 'record_raid', channel }, `Record your Kick raid to ${channel}?`, now)
  return asksToClipThat(sentence) ? clip(session, sentence) : undefined
}

function advanced(
  session: ConversationSession,
  sentence: string,
  options: Required<ConversationOptions>,
): ConversationStep {
  const task = openTask(session, options.now)
  if (isClipRequest(sentence) || savedMoment.test(withoutStop(sentence))) return clip(session, sentence)
  if (task) return answer(session, task, sentence, options)
  const current = { ...newConversationSession(), lastTopic: session.lastTopic }
  return begin(current, sentence, options) ?? { handled: false, session: current }
}

/** Takes one sentence of the creator's. Pure, and never fails. */
export function advanceConversation(
  session: ConversationSession,
  sentence: string,
  { now = steadyNow(), scenes = [], platform = 'twitch', live = false, inPassing = false }: ConversationOptions = {},
): ConversationStep {
  const step = advanced(session, sentence, { now, scenes, platform, live, inPassing })
  // A moment that isn't saved at once is lost.
  return inPassing && step.action && step.action.type !== 'clip' ? askIfMeant(step.action, sentence, now) : step
}

/** For what may have been said to somebody else. */
export function askIfMeant(action: ConversationAction, sentence: string, now = steadyNow()): ConversationStep {
  return confirmFirst(action, `Was “${withoutStop(sentence)}” meant for me?`, now)
}
