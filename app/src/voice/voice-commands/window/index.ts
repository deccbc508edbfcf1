/*
 * Wires spoken requests to the rest of the app and places their controls on the page. One
 * Conversation is shared by the open microphone and the single command, so a question asked
 * through one entry is remembered by the other until it is forgotten. It is built after the spoken
 * actions, which it falls back on, and before the single command, which runs sentences through it.
 * The listeners then keep it in step with changes of mode and creator, a closing microphone and
 * giveaways handled elsewhere.
 */
import './voice-commands.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createCard, createStatusLine, element, setText } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat, ViewerQuestion } from '../../../chat/chat-feed/window/index.ts'
import type { giveawaysBridge } from '../../../community/giveaways/bridge.ts'
import type { ControlDeck } from '../../../evening/control-deck/window/index.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { streamingSoftwareBridge } from '../../../evening/streaming-software/bridge.ts'
import { hasAlertSource, type SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import { type CreateClip, listeningPage, type MountedListening } from '../../listening/window/index.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { VoiceCommandReply, voiceCommandsBridge } from '../bridge.ts'
import { type CommandStatus, commandAvailable, tavrinCommands } from '../tavrin-commands.ts'
import { createCommandGuide } from './command-guide.ts'
import { Conversation } from './conversation.ts'
import { type ConversationActionOptions, createConversationActions } from './conversation-actions.ts'
import { createSingleCommand } from './single-command.ts'
import { createSpokenActions } from './spoken-actions.ts'

export interface VoiceCommandsOptions
  extends Pick<ConversationActionOptions, 'alerts' | 'raids'>,
    Pick<MountedListening, 'microphone' | 'say'> {
  setup: Pick<SetupRecord, 'done'>
  speech: MountedSpeech
  chat: Pick<MountedChat, 'tavrinReply' | 'questions'>
  attention: LiveAttention
  stream: MountedStreamSession
  deck: ControlDeck
  onStream: Pick<OnStream, 'onAir'>
  createUniversalClip: CreateClip
  suggestAnswer(question: ViewerQuestion): Promise<unknown>
  /** Ends the conversation, as the creator asked. */
  end(): void
}

type VoiceCommandsBridge = ConversationActionOptions['bridge'] &
  BridgeOf<typeof voiceCommandsBridge> &
  Pick<BridgeOf<typeof giveawaysBridge>, 'onGiveawayOpened'> &
  Pick<BridgeOf<typeof streamingSoftwareBridge>, 'obsScenes'>

const GUIDE = 'voice-command-guide'

/** Does what the creator says: in a conversation, or with a single command. */
export function mountVoiceCommands(shell: Shell, bridge: VoiceCommandsBridge, parts: VoiceCommandsOptions): void {
  const { status, frame, navigation } = shell
  const { setup, microphone, say, speech, chat, attention, stream, deck } = parts
  const standing = element('p', { id: 'conversationState', class: 'caption' })
  const tell = (state: string) => setText(standing, `Conversation state: ${state}`)
  const reply = (text: string, from?: VoiceCommandReply) => chat.tavrinReply(text, { from })
  const alertLine = createStatusLine()

  // Built anew at each call, because both the status and the setup record can change. It stays
  // undefined until a status is there, and callers have to allow for that.
  function commandStatus(): CommandStatus | undefined {
    const { current } = status
    return current && { ...current, alertSource: hasAlertSource(current, setup) }
  }

  // Used twice below: by the conversation for requests it does not handle itself, and by the
  // conversation actions.
  const actAlone = createSpokenActions({
    shell,
    attention,
    speech,
    stream,
    questions: chat.questions,
    suggestAnswer: parts.suggestAnswer,
    reply,
    // The comparison turns a missing status into false, so an unknown alert source counts as none.
    hasAlertSource: () => commandStatus()?.alertSource === true,
    guideRoute: GUIDE,
  })
  const conversation = new Conversation({
    status,
    microphone,
    obsScenes: bridge.obsScenes,
    // Read at the moment of the question, so a broadcast that began after mounting is noticed.
    onAir: () => parts.onStream.onAir !== undefined,
    act: createConversationActions({ bridge, ...parts, actAlone, sayOfAlert: alertLine.say }),
    actAlone,
    answer: bridge.voiceCommand,
    reply,
    end: parts.end,
    say,
  })
  const single = createSingleCommand({ status, microphone, conversation, answer: bridge.voiceCommand, reply, say })
  microphone.provideHearer('conversation', conversation)
  conversation.standing.add(tell)
  // Remembers the last mode seen, since the listener below must tell a real change of mode from
  // any other change of the microphone.
  let { mode } = microphone
  microphone.changed.add(() => {
    // Runs before the early return, so the button is refreshed even when the mode stayed the same.
    single.update()
    if (microphone.mode === mode) return
    mode = microphone.mode
    // A yes for viewers must not answer what was asked before.
    conversation.forget()
    // Comes after forgetting, so the line does not keep showing a state of the dropped
    // conversation.
    if (mode === 'off') tell('idle')
  })
  microphone.closed.add(() => conversation.forget())
  // Another creator must not inherit an open question, or a yes would answer what the previous one
  // was asked.
  status.draw((_, { creatorChanged }) => creatorChanged && conversation.forget())
  // Once a giveaway is open, the question about starting one is pointless. settle() forgets only
  // if that is the last topic and its task is still open, so other questions survive.
  bridge.onGiveawayOpened(() => conversation.settle('start_giveaway'))
  // The end of the draw seen at the last status, or 0 when there was none.
  let shownUntil = 0
  status.draw(({ streamRounds }) => {
    // Without a giveaways round this gives 0, which also resets the remembered end, so the next
    // draw counts as new. With 0 remembered, an end of 50000 exceeds 1000 and settles the spin
    // question; a later status with 42000 does not, and 42000 becomes the new mark.
    const { until = 0 } = streamRounds.find(({ feature }) => feature === 'giveaways') ?? {}
    // A draw that is on stream already only leaves it earlier.
    if (until > shownUntil + 1000) conversation.settle('spin_giveaway')
    shownUntil = until
  })
  tell('idle')

  /** A key interrupts the assistant to ask it something else, or begins a single command. */
  deck.provideSpeaking(() => {
    // Outside conversation mode there is no talk to interrupt, so the key starts a single command.
    // begin() does its own checks and returns early if it is already listening.
    if (microphone.mode !== 'conversation') {
      void single.begin()
      return 'Listening for one voice command…'
    }
    // Opened before the speech is stopped, so the wait for a follow-up is already in place when
    // ready() runs. ready() then turns the endless wait into 30 seconds; without it, the next
    // sentence would need the name again.
    conversation.openFollowUp()
    void speech.stopQueuedSpeech()
    return 'Tavrin speech interrupted. Listening for your follow-up…'
  })

  const guide = createCommandGuide({
    status: commandStatus,
    // Passed as functions, like the mode below, so the guide reads present values at each drawing
    // and not those from mounting.
    questions: () => chat.questions.viewerQuestions.length,
    mode: () => microphone.mode,
    openMicrophone: () => navigation.openSidebarRoute(listeningPage.route),
  })
  // The guide depends on the microphone's mode, the status and the waiting questions, so a change
  // in any of the three draws it again.
  microphone.changed.add(guide.renderCommandCenter)
  status.draw(guide.renderCommandCenter)
  chat.questions.changed.add(guide.renderCommandCenter)

  frame.place(
    createCard(
      {
        id: 'singleCommandCard',
        title: 'Try a command',
        help: 'One sentence, without its name. The microphone closes after it.',
        findBy: 'voice command, test',
      },
      element('div', { class: 'actions' }, single.button),
      standing,
      alertLine.root,
    ),
    { panel: listeningPage.panel, routes: [listeningPage.route], order: 120 },
  )
  // Shares its route with the navigation entry below and with the guide route given to the spoken
  // actions; the three must stay equal.
  frame.place(guide.root, { panel: 'voiceGuidePanel', routes: [GUIDE] })
  navigation.provide(
    {
      key: GUIDE,
      label: 'Voice Commands',
      area: 'customize',
      parent: 'advanced',
      description: 'Everything that you can say to your Tavrin.',
    },
    {
      panel: 'voiceGuidePanel',
      // Counts with the same status and waiting questions that the guide uses, worked out at each
      // call.
      headline() {
        const waiting = chat.questions.viewerQuestions.length
        const known = commandStatus()
        const ready = tavrinCommands.filter((command) => commandAvailable(command, known, waiting)).length
        return `${ready} of ${tavrinCommands.length} commands are ready`
      },
    },
  )
}
