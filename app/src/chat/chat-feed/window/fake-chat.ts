/*
 * Mounts the real chat on a fake window and returns the means to drive it. The listeners that the
 * chat registers at the bridge are kept in one object; say and remove call them as if a platform
 * had sent something, and the result is read from the page. The outgoing side consists of mocks
 * that a test can inspect or give answers to. Because say moves the clock, fake timers have to be
 * on before it is called.
 */
import { vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import type { ModerationSettings } from '../../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { Interactions } from '../../../voice/interactions/window/index.ts'
import type { Speech } from '../../../voice/speech/window/index.ts'
import { createSpokenNames } from '../../../voice/speech/window/spoken-names.ts'
import { type ChatModerationEvent, madeLine, type TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { type ChatOptions, mountChat } from './index.ts'
import type { ChatBridge } from './live-chat.ts'

const online: Partial<BridgeStatus> = {
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  connectedPlatforms: ['twitch', 'kick', 'youtube'],
  activePlatforms: ['twitch', 'kick', 'youtube'],
}

/** The window's chat with a bridge that answers nothing by itself. Tests advance the timers. */
export function openFakeChat(moderation: Partial<ModerationSettings> = { mode: 'off' }) {
  const { shell, push } = openFakeWindow()
  // Both do nothing until the chat registers its own listeners. A later registration replaces the
  // earlier one.
  const heard = { message: (_message: TavrinChatMessage) => {}, removal: (_removal: ChatModerationEvent) => {} }
  // `satisfies` demands every method of the bridge but keeps the mock types, so tests can still
  // give answers with mockResolvedValue.
  const bridge = {
    onChatMessage(listener) {
      heard.message = listener
      return () => {}
    },
    onChatModeration(listener) {
      heard.removal = listener
      return () => {}
    },
    setCreatorChatBots: vi.fn(),
    startChat: vi.fn(),
    stopChat: vi.fn(),
    chatFollower: vi.fn(),
    setChatLength: vi.fn(),
    setChatReaderSettings: vi.fn(),
    sendChatResponse: vi.fn<ChatBridge['sendChatResponse']>(),
    moderationAction: vi.fn<ChatBridge['moderationAction']>(),
    fillChatCommand: vi.fn(),
    openViewerChannel: vi.fn(),
    openOriginalChat: vi.fn(),
  } satisfies ChatBridge
  const speech = {
    queueChatSpeech: vi.fn(),
    queueTavrinSpeech: vi.fn(),
    queueWelcomeSpeech: vi.fn(),
    stopQueuedSpeech: vi.fn(async () => {}),
    dropChat: vi.fn(),
    withdrawMessages: vi.fn<Speech['withdrawMessages']>(async () => {}),
    whySilent: vi.fn(() => ''),
    speechPaused: false,
    silentPlatforms: new Set<string>(),
    names: createSpokenNames(shell.status, memoryStorage()),
    say: vi.fn(),
    leftOut: vi.fn(),
  }
  const attention = {
    addLiveAttention: vi.fn(),
    resolveAttentionWhere: vi.fn(),
    forgetAttentionWhere: vi.fn(),
    providePlace() {},
  }
  // The cast turns off the type check of these parts, so whatever else the chat begins to use has
  // to be added here by hand.
  const chat = mountChat(shell, bridge, {
    live: fakeLiveScreen(shell),
    speech,
    attention,
    stream: { atEnd: vi.fn(), toggle: vi.fn(), read: vi.fn() },
    hosted: { page: { view: document.createElement('div') } },
    connections: { openConnectionControl: vi.fn() },
    interactions: new Interactions(memoryStorage()),
  } as unknown as ChatOptions)
  const profile = { moderation } as Partial<BridgeStatus['tavrinProfile']>
  // Pushed after mounting, so the chat meets it as a change of status. Apart from `moderation`,
  // the profile's fields are undefined.
  push({ ...online, tavrinProfile: profile as BridgeStatus['tavrinProfile'] })

  // `change` is spread last and wins. With say({}, { message: 'hi' }) both lines come from Ada on
  // twitch, and random ids keep them apart.
  const line = (change: Partial<TavrinChatMessage>) =>
    madeLine({
      id: crypto.randomUUID(),
      platform: 'twitch',
      authorId: 'ada',
      authorName: 'Ada',
      message: 'hello everybody',
      ...change,
    })

  return {
    chat,
    shell,
    push,
    bridge,
    speech,
    attention,
    /** Lets lines come in, and the feed take its next step. */
    async say(...changes: Partial<TavrinChatMessage>[]): Promise<TavrinChatMessage[]> {
      const messages = changes.map(line)
      for (const message of messages) heard.message(message)
      // The lines must have reached the feed and set its timer before the clock moves. The feed
      // waits 60 to 1000 ms for a step, so 1000 covers the longest wait.
      await settled()
      vi.advanceTimersByTime(1000)
      return messages
    },
    remove: (removal: ChatModerationEvent) => heard.removal(removal),
    /** The newest row first, each with what somebody finds who points at it. */
    rows() {
      const rows = [...document.querySelectorAll<HTMLElement>('.chatMessage')]
      for (const row of rows) row.dispatchEvent(new Event('pointerover', { bubbles: true }))
      return rows
    },
    texts: () => [...document.querySelectorAll('.chatText')].map(({ textContent }) => textContent),
  }
}

/** Once the messages between the page's own parts have been heard. */
export async function settled(): Promise<void> {
  const { port1, port2 } = new MessageChannel()
  // Each round posts only after the one before arrived, which leaves time for messages that set
  // off others. Message events aren't timers, so this works while timers are faked.
  for (let turn = 0; turn < 3; turn += 1) {
    await new Promise((resolve) => {
      port1.onmessage = resolve
      port2.postMessage('')
    })
  }
  port1.close()
}
