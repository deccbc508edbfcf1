/*
 * Joins the typed talk, its card and the microphone, and places the card on the listening page.
 * The talk writes its lines to the card, while the card starts and ends the talk. A change in the
 * microphone or the talk redraws the card, and a closed microphone ends the talk. Callers get back
 * only the means to end it aloud.
 */
import './conversation.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat } from '../../../chat/chat-feed/window/index.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import { listeningPage, type Microphone } from '../../listening/window/index.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { localConversationBridge } from '../bridge.ts'
import { createConversationCard } from './conversation-card.ts'
import { LocalTalk } from './local-talk.ts'

export interface LocalConversationOptions {
  microphone: Microphone
  speech: Pick<MountedSpeech, 'pauseSpeech'>
  chat: Pick<MountedChat, 'tavrinReply'>
  alerts: Pick<MountedAlerts, 'sendStudioTest'>
}

/** The card in which the creator starts a conversation, and types when they would rather not speak. */
export function mountLocalConversation(
  { status, frame, navigation }: Pick<Shell, 'status' | 'frame' | 'navigation'>,
  bridge: BridgeOf<typeof localConversationBridge>,
  { microphone, speech, chat, alerts }: LocalConversationOptions,
): Pick<LocalTalk, 'endAloud'> {
  const talk = new LocalTalk({
    status,
    microphone,
    bridge,
    alerts,
    speech,
    reply: chat.tavrinReply,
    // The card is created after the talk, since it needs it. These arrows look it up only when
    // called; reading card.addLine here directly would throw, as the constant has no value yet.
    addLine: (speaker, text) => card.addLine(speaker, text),
    clear: () => card.clear(),
  })
  const card = createConversationCard({ status, microphone, bridge, talk })
  microphone.changed.add(card.update)
  talk.changed.add(card.update)
  // Passes true, so the lines of the closed session go as well.
  microphone.closed.add(() => talk.end(true))
  frame.place(card.root, { panel: listeningPage.panel, routes: [listeningPage.route], order: 110 })
  navigation.onRoute((route) => {
    if (route === listeningPage.route) card.opened()
  })
  return talk
}
