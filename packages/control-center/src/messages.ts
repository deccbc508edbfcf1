import { randomUUID } from 'node:crypto'
import type { Message } from './contract.ts'
import type { Creator } from './creator.ts'

const MOST_MESSAGES = 10

/** A message of the service, which the assistant shows until it is taken back. */
export function addMessage(creator: Creator, content: Omit<Message, 'id'>): Message {
  const message = { id: randomUUID(), ...content }
  creator.messages = [message, ...creator.messages].slice(0, MOST_MESSAGES)
  return message
}
