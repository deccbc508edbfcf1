/*
 * Builds the chat's parts, connects them with each other and with the neighbouring features, and
 * places their cards on the pages. A viewer's message goes from the bridge to `arrive`, which
 * shares the questions, welcomes, attention, speech and counts made here. A platform's removal is
 * remembered first and then passed to each part that may still hold the message. What changes
 * later, such as settings, bot names or the TikTok controls, is handed on as a function, so that
 * the parts read the current value at each use.
 */
import './chat.css'
import { Listeners } from '../../../base/core/listeners.ts'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { createCard, pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { Connections } from '../../../guide/connections/window/index.ts'
import type { Interactions } from '../../../voice/interactions/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import { shownName } from '../../chat-readers/chat-display-name.ts'
import { madeLine, type TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { platformsTurnedOn } from '../../chat-readers/chat-platforms.ts'
import { isKnownChatBot } from '../../chat-rules/chat-bots.ts'
import { ChatRemovals } from '../../chat-rules/chat-removals.ts'
import type { ChatBroadcast } from '../chat-broadcast.ts'
import type { ChatCounts } from '../chat-feed-texts.ts'
import { type AnswerLibrary, createAnswerLibrary } from './approved-answers.ts'
import { createChatAttention } from './chat-attention.ts'
import { type ChatBridge, createLiveChat, type TikTokChat } from './live-chat.ts'
import { placeChatPages } from './pages.ts'
import { createReadersCard } from './readers-card.ts'
import { createReceiveChat } from './receive-chat.ts'
import { followRemoteChatControls } from './remote-chat-controls.ts'
import { createReplies, type Replies } from './replies.ts'
import { createBotNames } from './settings/bot-names.ts'
import { createChatLength } from './settings/chat-length.ts'
import { createViewerQuestions, type WaitingQuestions } from './viewer-questions.ts'
import { createWelcomeCard } from './welcomes/welcome-card.ts'
import { Welcomes } from './welcomes/welcomes.ts'

export type { TikTokChat } from './live-chat.ts'
export type { AppendTikTokControls } from './moderation/message-options.ts'
export { type ChatFillControl, type ChatFillOptions, createChatFillControl } from './settings/chat-fill-control.ts'
export type { QuestionAnswerView, ViewerQuestion, WaitingQuestions } from './viewer-questions.ts'
export { mountChatWidget } from './widget/mount-chat-widget.ts'

/**
 * What the chat needs of the other features, narrowed to the members that it or its parts may
 * call.
 */
export interface ChatOptions {
  live: Pick<LiveScreen, 'place' | 'borrow'>
  speech: Pick<
    MountedSpeech,
    | 'queueChatSpeech'
    | 'queueTavrinSpeech'
    | 'queueWelcomeSpeech'
    | 'stopQueuedSpeech'
    | 'dropChat'
    | 'withdrawMessages'
    | 'whySilent'
    | 'speechPaused'
    | 'silentPlatforms'
    | 'names'
    | 'say'
    | 'leftOut'
  >
  attention: Pick<LiveAttention, 'addLiveAttention' | 'resolveAttentionWhere' | 'forgetAttentionWhere' | 'providePlace'>
  stream: Pick<MountedStreamSession, 'atEnd' | 'toggle' | 'read'>
  hosted: Pick<HostedPages, 'page'>
  connections: Pick<Connections, 'openConnectionControl'>
  interactions: Pick<Interactions, 'settings'>
}

/** Something that the assistant did with a viewer. */
export interface ChatActivity {
  kind: string
  /**
   * The details in one line, joined by " · ".
   */
  detail: string
}

const nothingYet: Readonly<ChatCounts> = { messages: 0, questions: 0, flagged: 0 }

/** Something that happened while viewers wrote, such as a gift. */
export interface ChatEvent {
  id: string
  platform: PlatformId
  /**
   * Becomes the `authorId` of the line, by which a removal of the viewer can find it.
   */
  viewerId?: string | undefined
  /**
   * `createFeedRows` calls this when the line has no row yet, and again if the line left the list
   * and came back, so it has to be repeatable.
   */
  card(): HTMLElement
  /** Only the last few small ones stay among the lines. */
  isSmall?(): boolean
}

export interface MountedChat extends Replies {
  /** Shows among the lines what happened on a platform. It goes with its viewer, when they are removed. */
  showEvent(event: ChatEvent): void
  readonly questions: WaitingQuestions
  /** True once a platform confirmed that the message is gone. */
  chatWasRemoved(message: TavrinChatMessage): boolean
  readonly approvedAnswers: AnswerLibrary
  /** Follows a line that another feature posts for the creator, so that it isn't read to them when it comes back. */
  readonly follow: ChatBroadcast['follow']
  readonly activity: Listeners<ChatActivity>
  provideTikTok(chat: TikTokChat): void
}

/** Shows every platform's chat in one feed, and lets the creator answer and moderate it. */
export function mountChat(shell: Shell, bridge: ChatBridge, neighbours: ChatOptions): MountedChat {
  const { status, chatView: view } = shell
  const { speech, stream, hosted, connections } = neighbours
  const storage = pageStorage()
  const removals = new ChatRemovals()
  const attention = createChatAttention(neighbours.attention)
  const activity = new Listeners<ChatActivity>()
  // For example, `record('Dismissed question', 'Mia', 'twitch', 'no response')` tells the kind
  // "Dismissed question" with the detail "Mia · twitch · no response".
  const record = (kind: string, ...details: string[]) => void activity.tell({ kind, detail: details.join(' · ') })
  // One object that the live chat and `createReceiveChat` hold as well. Change its fields and
  // never replace it, or they would go on with the old numbers.
  const counts: ChatCounts = { ...nothingYet }
  let tiktok: TikTokChat | undefined

  const chat = createLiveChat({
    shell,
    bridge,
    view,
    speech,
    attention,
    counts,
    record,
    // Still undefined at this point. The function lets the live chat find the controls once
    // `provideTikTok` has been called.
    tiktok: () => tiktok,
    startSession,
  })
  const questions = createViewerQuestions({
    // Queues the words first, then answers with what `whySilent` says about the same words, so
    // that the caller can tell why nothing is heard.
    read({ message }) {
      const { platform, profile } = message
      const words = `Question from ${speech.names.safeSenderName(message)} on ${platformNames[platform]}. ${message.message}`
      speech.queueTavrinSpeech(words, profile, 'question', message)
      return speech.whySilent(words)
    },
    dismissed: ({ message }) => record('Dismissed question', shownName(message), message.platform, 'no response'),
    // A question that is gone needs no attention any more, so its entry is resolved with it.
    removed: ({ message }) => attention.resolve('question', message),
  })
  const welcomeCard = createWelcomeCard({
    storage,
    // Read at each use, because the status may not be there yet and the profile can change.
    profile: () => status.current?.tavrinProfile,
    queueTavrinSpeech: speech.queueTavrinSpeech,
  })
  const botNames = createBotNames({ status, storage, setCreatorChatBots: bridge.setCreatorChatBots })
  const welcomes = new Welcomes({
    status,
    view,
    speech,
    settings: () => welcomeCard.settings,
    interactions: neighbours.interactions,
    customBots: () => botNames.names,
    welcomed: (name, platform, source) => record('Welcome', name, platform, source),
  })
  const chatLength = createChatLength(status, bridge.setChatLength)
  const readers = createReadersCard({
    status,
    openConnectionControl: connections.openConnectionControl,
    read: stream.read,
  })
  const { arrive, showReply } = createReceiveChat({
    view,
    removals,
    chat,
    counts,
    // Asked for again at each use, so that names saved later count without building this part
    // anew.
    customBots: () => botNames.names,
    moderation: () => status.current?.tavrinProfile.moderation,
    receiveQuestion: questions.add,
    welcomes,
    attention,
    speech,
  })

  // Hoisted, so that `createLiveChat` above can already be given it. Without a status, or with no
  // platform turned on, there is nothing to start, and the creator is led to the connections
  // instead.
  function startSession(): void {
    const connected = status.current && platformsTurnedOn(status.current).length > 0
    if (connected) stream.toggle()
    else shell.navigation.openSidebarRoute('connections')
  }

  // Drops what is remembered about viewers beyond single messages: the flagged ones and the
  // history of welcomes. It runs when the stream ends and when the creator signs out.
  function forgetViewers(): void {
    chat.flagged.forget()
    welcomes.forgetHistory()
  }

  view.onClear(() => {
    // Copies the zeros into the shared object, so that all who hold it see them. The view is
    // redrawn last, when the numbers are already zero.
    Object.assign(counts, nothingYet)
    void speech.stopQueuedSpeech()
    attention.clear()
    questions.clear()
    chat.updateChatView()
  })
  // A new evening clears the chat the same way as the button does, through `clearChatHistory`.
  shell.session.newEvening.add(view.clearChatHistory)
  // Removals belong to one creator's chat and are forgotten at each call, the viewers just when no
  // creator is left.
  view.onCreator((creator) => {
    removals.forget()
    // Signed out: the page that comes next knows nobody whom it could forget.
    if (!creator) forgetViewers()
  })
  // Someone just named as a bot may already wait to be read out or welcomed. Both queues are
  // searched with the names that were saved now. A queued entry without a sender is tested as an
  // empty name.
  botNames.saved.add((names) => {
    const isBot = (name: string) => isKnownChatBot(name, names)
    speech.dropChat(({ senderName = '' }) => isBot(senderName))
    welcomes.dropPending(({ authorName }) => isBot(authorName))
  })
  // Here the test answers true for each pending welcome, so none is spoken with a name from before
  // the change.
  speech.names.committed.add(() => welcomes.dropPending(() => true))
  stream.atEnd('chat', forgetViewers)
  neighbours.attention.providePlace('question', questions.root)
  neighbours.attention.providePlace('moderation', chat.root)
  status.draw(botNames.sync)
  status.draw(chatLength.syncChatLengthSettings)
  status.draw(readers.update)
  followRemoteChatControls(shell, hosted)

  bridge.onChatMessage((message) => void arrive(message))
  bridge.onChatModeration((removal) => {
    // Remembered before the other parts hear of it, because `createReceiveChat` and
    // `chatWasRemoved` consult the same removals.
    removals.remember(removal)
    questions.moderate(removal)
    welcomes.moderate(removal)
    attention.moderate(removal)
    // TikTok takes no message back from whom the creator mutes or blocks there.
    if (removal.platform !== 'tiktok') chat.moderate(removal)
  })

  // Comes after all parts are built, since it takes their finished root elements.
  placeChatPages(shell, neighbours.live, {
    feed: chat.root,
    clear: chat.clearButton,
    questions: questions.root,
    readers: readers.root,
    settings: createCard(
      { id: 'chatSettingsCard', title: 'Chat settings', findBy: 'bots, message length' },
      chatLength.root,
      botNames.root,
    ),
    welcomes: welcomeCard.root,
  })

  return {
    ...createReplies({
      status,
      showReply,
      sendChatResponse: bridge.sendChatResponse,
      broadcast: chat.broadcast,
      tiktok: () => tiktok,
    }),
    approvedAnswers: createAnswerLibrary(view),
    // Goes straight into the feed and not through `arrive`, so an event is neither taken for a
    // question nor counted. It carries no `counted`, so its removal takes nothing off the counts
    // either.
    showEvent({ id, platform, viewerId, card, isSmall }) {
      // Without a viewer, or with an empty id, the `authorId` key is left out altogether instead
      // of being set to undefined.
      const message = madeLine({ id, platform, ...(viewerId && { authorId: viewerId }) })
      chat.add({ message, scope: view.scope(), card, ...(isSmall && { isSmall }) })
    },
    questions,
    // Answers from the removals remembered since the creator last changed.
    chatWasRemoved: (message) => removals.has(message),
    follow: (platform, message, post) => chat.broadcast.follow(platform, message, post),
    activity,
    // The functions given to the live chat and the replies read this variable, so both have the
    // controls from now on.
    provideTikTok(given) {
      tiktok = given
    },
  }
}
