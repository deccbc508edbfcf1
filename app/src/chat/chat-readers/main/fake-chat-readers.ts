import { join } from 'node:path'
import { createFakeAccount, type FakeAccount } from '../../../base/account/main/fake-account.ts'
import { creatorFileName } from '../../../base/core/main/index.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import type { ChatMessage, ChatPage, ObservedPlatform } from '../../../base/core/service-contract.ts'
import type { ChatReaderHealth } from '../../../base/core/status.ts'
import { chatReadersBridge } from '../bridge.ts'
import { type ChatReaders, startChatReaders } from './index.ts'

export interface FakeReaders extends FakeAccount {
  readers: ChatReaders
  /** The ids of the lines that reached the main window, in order. */
  shown(): string[]
  health(platform: ObservedPlatform): ChatReaderHealth | undefined
}

/** Where it is written down how far the chat of "ada" was delivered. */
export const progressFile = join('/data', 'chat-progress', `${creatorFileName('ada')}.jsonl`)

/** The readers of a computer that is paired with "ada", on a service whose chats are quiet until a test says more. */
export async function createFakeReaders(saved: Partial<SavedSettings> = {}): Promise<FakeReaders> {
  const fake = await createFakeAccount({ creatorId: 'ada', ...saved })
  Object.assign(fake.service, {
    'chat/enable': () => ({ profile: { chatReaderEnabled: true } }),
    'chat/twitch/start': () => ({}),
    'chat/kick/start': () => ({}),
    'chat-bots': () => ({ accounts: [] }),
  })
  for (const platform of ['twitch', 'kick', 'youtube', 'rumble'] as const) {
    fake.service[`chat/${platform}/poll`] = () => page()
    fake.service[`chat/${platform}/stop`] = () => ({})
  }
  const readers = startChatReaders(fake.core, fake.account)
  return {
    ...fake,
    readers,
    shown: () => fake.core.valuesOf(chatReadersBridge.onChatMessage).map(({ id }) => id),
    health: (platform) => fake.core.status.status().readerHealth[platform],
  }
}

export function page(messages: readonly Partial<ChatMessage>[] = [], more: Partial<ChatPage> = {}): Partial<ChatPage> {
  return { messages: messages as ChatMessage[], moderationEvents: [], nextPageToken: '', ...more }
}

export function line(id: string, fields: Partial<ChatMessage> = {}): Partial<ChatMessage> {
  return { id, authorId: 'viewer', authorName: 'Viewer', message: `Line ${id}`, ...fields }
}

/** Answers each call with the next entry, and with quiet pages after the last. A function in the list may throw. */
export function inTurn(...answers: (Partial<ChatPage> | (() => unknown))[]): () => unknown {
  return () => {
    const next = answers.shift() ?? page()
    return typeof next === 'function' ? next() : next
  }
}
