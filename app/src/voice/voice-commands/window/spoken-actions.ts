/*
 * Turns what the creator says into something done on this computer: viewer questions are counted,
 * read, answered or dismissed, attention items are told and marked handled, the command guide is
 * opened, and chat reading is switched. createSpokenActions normalises the words and offers them
 * to four actions in turn until one returns true. An action that finds no pattern of its own
 * returns false before it has said or changed anything, so the next one starts fresh. Two memories
 * outlast a request: `questions.latest`, which telling of a question item sets for a later "that
 * question", and the id of the item told last.
 */
import { counted } from '../../../base/core/counted.ts'
import { platformNames, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { clockTime } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { ViewerQuestion, WaitingQuestions } from '../../../chat/chat-feed/window/index.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import { chatAccessAdvice, chatAccessOff } from '../../../chat/chat-readers/chats-being-read.ts'
import type { LiveAttentionItem } from '../../../evening/live-attention/live-attention.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import { normalizeVoiceText, withoutDenied } from '../../listening/voice-text.ts'
import { soundsLike } from '../../listening/wake-phrases.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import { forNow, quiet } from '../spoken-details.ts'

export interface SpokenActionOptions {
  shell: Pick<Shell, 'status' | 'navigation'>
  questions: WaitingQuestions
  attention: Pick<LiveAttention, 'liveAttentionItems' | 'resolveAttentionWhere' | 'showAttention'>
  speech: Pick<MountedSpeech, 'pauseSpeech' | 'readAloud' | 'speechPaused'>
  stream: Pick<MountedStreamSession, 'read'>
  /** Prepares an answer to a viewer's question and says it. */
  suggestAnswer(question: ViewerQuestion): Promise<unknown>
  reply(text: string): void
  /** Alerts have a way onto the stream. */
  hasAlertSource(): boolean
  guideRoute: string
}

/** Takes a request, or leaves it to others. The request begins with what is wanted; `sentence` is all that was said. */
type SpokenAction = (request: string, sentence: string) => boolean | Promise<boolean>

const REVIEW = 'A message needs review. Open Chat Moderation to inspect it privately.'
const NO_QUESTIONS = 'No viewer questions are waiting.'
/**
 * Tested in three places: to choose the dealing, to refuse when the question meant has gone, and
 * in changesSomething. A verb added here takes effect in all three.
 */
const dismissal = /^(?:dismiss|remove|skip|clear|delete)\b.*\bquestion\b/
const NOT_THEIRS = 'I see no question of theirs.'
const HAS_GONE = 'That question is no longer waiting.'
const CHAT_PAUSED = 'Chat reading is paused until you say “resume chat reading”.'

/**
 * Written for normalised text, where "Ada's question" has become "ada s question". Up to three
 * words are taken on either side, and some of them may not belong to the name; askedBy tries the
 * possible cuts.
 */
const somebodys = /(\S+(?: \S+){0,2}) s question\b|\bquestion (?:from|by) (\S+(?: \S+){0,2})/
const anybody = /^(?:viewer|chat|somebody|someone)$/

/** Whether a question is of whom the creator names: "Ada's question" and "the question from Friendly One" do. */
function askedBy(request: string): ((question: ViewerQuestion) => boolean) | undefined {
  // With no match both parts are empty, and splitting an empty string gives one empty word, which
  // the check on `words[0]` turns into "nobody was named".
  const [, owner = '', source = ''] = somebodys.exec(request) ?? []
  const words = (owner || source).split(' ')
  // Before the "s" the name stands at the end of the words, after "from" or "by" at their start.
  // So "read ada s question" gives "readada" and "ada", while "question from friendly one please"
  // gives "friendly", "friendlyone" and "friendlyoneplease". One that matches is enough.
  const heard = words.map((_, at) => (owner ? words.slice(at) : words.slice(0, at + 1)).join(''))
  // "The viewer's question" names nobody in particular, so it falls back to whichever question
  // comes first instead of looking for an author called "viewer".
  if (!words[0] || heard.some((name) => anybody.test(name))) return undefined
  return ({ message: { authorName, authorUsername = '', platform } }) => {
    // Spaces and digits go from the names because the heard words are joined without spaces and a
    // creator seldom says the digits: "Friendly One 42" is compared as "friendlyone". The platform
    // counts as a name too, so a question can be asked for by the chat it came from.
    const names = [authorName, authorUsername, platform].map((name) => normalizeVoiceText(name).replace(/[ \d]/g, ''))
    return heard.some((each) => names.some((name) => soundsLike(each, name)))
  }
}

const thatOne = /\bth(?:at|is)\b.*\bquestion\b/

/**
 * The message id is compared together with its platform, so equal ids from two chats are not taken
 * for the same question.
 */
const isAbout = ({ kind, platform, referenceId }: LiveAttentionItem, { message }: ViewerQuestion) =>
  kind === 'question' && platform === message.platform && referenceId === message.id

function questionAction({ questions, suggestAnswer, reply }: SpokenActionOptions): SpokenAction {
  // The first form that fits decides, and each one receives a question that has been chosen
  // already. The forms begin with "^" because a request starts with what is wanted.
  const dealings: [RegExp, (question: ViewerQuestion) => unknown][] = [
    [
      /^(?:(?:read|what is|what s)\b.*\bquestion\b|(?:the )?next (?:viewer )?question$)/,
      (question) => {
        // A returned text is the reason why nothing is read, and it is told in place of the
        // question.
        const silent = questions.read(question)
        if (silent) reply(silent)
      },
    ],
    [
      /^(?:(?:suggest|prepare|draft)\b.*\b(?:answer|reply|response)\b|answer\b.*\bquestion(?: (?:from|in) .*)?$)/,
      suggestAnswer,
    ],
    [
      dismissal,
      (question) => {
        questions.remove(question)
        reply('The question is dismissed.')
      },
    ],
  ]
  return async (request) => {
    const { viewerQuestions } = questions
    // Counting comes before the dealings and needs no particular question, so it also answers when
    // none is waiting.
    if (/^(?:how many|(?:are there |do (?:i|we) have )?any)\b.*\bquestions?\b/.test(request)) {
      const waiting = counted(viewerQuestions.length, 'viewer question is', 'viewer questions are')
      reply(viewerQuestions.length > 0 ? `${waiting} waiting.` : NO_QUESTIONS)
      return true
    }
    const [, deal] = dealings.find(([form]) => form.test(request)) ?? []
    if (!deal) return false
    const theirs = askedBy(request)
    // A name outweighs "that" or "this": "read that question from Ada" looks for Ada's and ignores
    // the latest one.
    const latest = theirs || !thatOne.test(request) ? undefined : questions.latest
    const hasGone = latest && !viewerQuestions.includes(latest)
    // Without a name the first waiting question is taken. This also happens when the latest one
    // has gone, so "read that question" then reads another; the branch below keeps a dismissal
    // from doing the same.
    const question = latest && !hasGone ? latest : viewerQuestions.find(theirs ?? (() => true))
    // No other one is dismissed in the place of one that has gone already.
    if (hasGone && dismissal.test(request)) reply(HAS_GONE)
    else if (question) await deal(question)
    else reply(viewerQuestions.length > 0 ? NOT_THEIRS : NO_QUESTIONS)
    return true
  }
}

/**
 * Shared by the pattern below and by withoutDenied, so that both go by the same verbs.
 */
const handling = 'mark|clear|dismiss|resolve|handled?|done'
const clears = new RegExp(`\\b(?:${handling})\\b.*\\b(?:attention|item|that|next)\\b`)

function attentionAction({ attention, questions, reply }: SpokenActionOptions): SpokenAction {
  /** The item that was told last. Newer ones may stand before it by the time that the creator has dealt with it. */
  let told = ''
  return (_, sentence) => {
    // Worked out anew for each request, since items are added and resolved between two sentences.
    const open = attention.liveAttentionItems.filter(({ resolvedAt }) => !resolvedAt)
    const [next] = open
    if (/\b(?:what|anything|how many|read|tell me|show)\b.*\b(?:attention|needs? me|important)\b/.test(sentence)) {
      if (!next) {
        reply('Nothing needs your attention right now.')
        return true
      }
      // Both memories are set before the reply: "clear that" will find this item by its id, and
      // "answer that question" will find the question through `questions.latest`. For a question
      // that has left the waiting list, `latest` becomes undefined.
      told = next.id
      if (next.kind === 'question') questions.latest = questions.viewerQuestions.find((asked) => isAbout(next, asked))
      // Not where it is dealt with: beside a game, the chat would make way for another page.
      attention.showAttention()
      // A flagged message is never read aloud.
      const detail = next.kind === 'moderation' ? REVIEW : next.detail
      reply(`${counted(open.length, 'item needs', 'items need')} your attention. First: ${next.title}. ${detail}`)
      return true
    }
    // The denials are spelled as normalised text has them, so "don't" is looked for as "don t".
    // Requests such as "dismiss that question" don't get this far, because the question action is
    // tried earlier; "mark that question handled" does.
    if (!clears.test(withoutDenied(sentence, handling, '[a-z]+n t|not|never'))) return false
    // Whoever names a question means one of those.
    const named = /\bquestions?\b/.test(sentence) ? open.filter(({ kind }) => kind === 'question') : open
    const latest = thatOne.test(sentence) ? questions.latest : undefined
    // When "that question" refers to a known one, there is no falling back: if its item is no
    // longer open, nothing is marked. Otherwise the item told last is meant, and failing that the
    // first open one.
    const meant = latest
      ? named.find((item) => isAbout(item, latest))
      : (named.find(({ id }) => id === told) ?? named[0])
    if (meant) attention.resolveAttentionWhere(({ id }) => id === meant.id)
    // Forgotten whether or not something was marked, so the next "clear that" starts from the
    // first open item unless another has been told in between.
    told = ''
    reply(meant ? `${meant.title} is marked handled.` : 'There is no attention item to clear.')
    return true
  }
}

function helpAction({
  shell,
  questions,
  attention,
  reply,
  hasAlertSource,
  guideRoute,
}: SpokenActionOptions): SpokenAction {
  const asks =
    /what can you do|\bshow\b.*\bcommands|voice commands|what commands|\bhelp\b.*\bcommands|how do i talk to you|how can you help/
  return (_, sentence) => {
    if (!asks.test(sentence)) return false
    const { current } = shell.status
    // An ability whose condition fails leaves false or undefined in the list, and the filter drops
    // it. The first entry has no condition, so the sentence has something to name even before a
    // computer is paired.
    const abilities = [
      'answer questions and use what you have chosen to teach me',
      platformsTurnedOn(current).length > 0 && 'read and manage your connected chats',
      questions.viewerQuestions.length > 0 && 'read or help answer waiting viewer questions',
      attention.liveAttentionItems.some(({ resolvedAt }) => !resolvedAt) &&
        'prioritize what needs your attention while you are live',
      hasAlertSource() && 'test your stream alerts',
      current?.paired && 'clip moments and help operate your stream',
    ].filter(Boolean)
    shell.navigation.openSidebarRoute(guideRoute)
    reply(
      `I can ${abilities.join(', ')}. I opened the voice command guide so you can search every example. You can say the same idea naturally; you do not need exact wording.`,
    )
    return true
  }
}

/**
 * These fragments group without capturing. readingAction takes the first captured word as the
 * direction, so a capturing group added here could be found in its place: "turn twitch chat off"
 * would yield "twitch" before "off".
 */
const platformWord = `(?:${supportedSourcePlatforms.join('|')})`
const chat = `(?:(?:the|my|our|all) )*(?:${platformWord} )?(?:chats?|messages)`
const anyChat = `(?:${chat}|${platformWord})`
const loud = '(?: aloud| out loud)?'
const reading = `(?:${chat} (?:reading|voice)|(?:chat )?(?:tts|text to speech)|reading(?: ${anyChat})?${loud})`
/** "Pause chat reading", "be quiet" and "turn Twitch chat back on". The word that each holds says which way. */
const readingForms = [
  `(pause|stop|disable|resume|continue|start|enable) ${reading}`,
  `(mute|silence|unmute|pause|unpause|resume|read) ${anyChat}(?: reading| voice)?${loud}`,
  `turn (?:(on|off) )?(?:${reading}|${chat})(?: (?:back )?(on|off))?`,
  `(${quiet}|silence|(?:un)?pause|stop|resume|continue|start (?:talking|speaking)|(?:un)?mute)(?: yourself)?`,
]
/**
 * Anchored at both ends, so a sentence that merely mentions chat reading is left to others. A
 * platform may also follow at the end, as in "pause reading for twitch".
 */
const readingRequest = new RegExp(`^(?:${readingForms.join('|')})(?: (?:on|for|from) ${platformWord})?${forNow}$`)
/**
 * Tested against the captured word alone. Whatever doesn't match counts as wanting to hear:
 * "unmute" and "unpause" contain a silencing word but don't begin with one.
 */
const silencing = new RegExp(`^(?:pause|stop|disable|mute|silence|off|${quiet})\\b`)

/** Whether something is different afterwards, and not only told. */
export function changesSomething(request: string): boolean {
  // Both patterns expect normalised text, so a raw request has to pass through here first.
  const wish = normalizeVoiceText(request)
  return dismissal.test(wish) || readingRequest.test(wish)
}

/** What keeps chat silent although the creator wants to hear it; empty when nothing does. */
function whyUnheard(status: BridgeStatus | undefined): string {
  // The team's pause is told first, and a missing or past time counts as none.
  const { teamSpeechPausedUntil: until = 0 } = status ?? {}
  if (until > Date.now()) return `Your team paused chat until ${clockTime(until)}.`
  return status && chatAccessOff(status) ? chatAccessAdvice : ''
}

function readingAction({ shell, speech, stream, reply }: SpokenActionOptions): SpokenAction {
  return async (request) => {
    const wanted = readingRequest.exec(request)?.slice(1).find(Boolean)
    if (!wanted) return false
    const aloud = !silencing.test(wanted)
    // The reason is looked up when the reply is made, after the switches have been set. It
    // replaces the confirmation when the creator wants to hear chat; silencing is confirmed as it
    // is.
    const tell = (done: string) => reply((aloud && whyUnheard(shell.status.current)) || done)
    const platform = supportedSourcePlatforms.find((id) => request.split(' ').includes(id))
    // Without a platform the pause for all chats is switched, and the setting of each single chat
    // is left alone.
    if (!platform) {
      speech.pauseSpeech(!aloud)
      tell(aloud ? 'Chat reading is resumed.' : CHAT_PAUSED)
      return true
    }
    speech.readAloud(platform, aloud)
    // Whoever wants to hear a chat wants it read in the first place.
    if (aloud && !shell.status.current?.wantedPlatforms.includes(platform)) await stream.read(platform, true)
    const name = platformNames[platform]
    // Turning on one chat doesn't lift the pause for all, so the reply says that it still holds
    // and which words end it.
    const pausedAll = speech.speechPaused ? ', but all chat reading is paused. Say “resume chat reading”' : ''
    tell(`${name} chat reading is ${aloud ? `on${pausedAll}` : `off until you say “turn on ${name} chat reading”`}.`)
    return true
  }
}

/** What the assistant does on this computer beside its conversations, in the order in which they are tried. */
export function createSpokenActions(
  parts: SpokenActionOptions,
): (request: string, sentence: string) => Promise<boolean> {
  // The order decides where patterns overlap: "clear that question" fits both of the first two,
  // and it has to dismiss the question rather than mark an attention item.
  const actions = [questionAction, attentionAction, helpAction, readingAction].map((create) => create(parts))
  return async (request, sentence) => {
    const said = [request, sentence].map(normalizeVoiceText) as [string, string]
    // Each action is awaited before the next is tried, so no two of them deal with the same words.
    for (const action of actions) if (await action(...said)) return true
    return false
  }
}
