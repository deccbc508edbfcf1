import { listed, record } from '../core/normalize.ts'
import type { Message as AppMessage } from '../core/service-contract.ts'

export type { AppMessage }

const MOST_SHOWN = 3
const MOST_READ = 10

/** Text on one line, trimmed; nothing when it is blank, too long or holds control characters. */
function line(value: unknown, most: number): string {
  if (typeof value !== 'string' || value.length > most || /[\0-\x1f\x7f]/.test(value)) return ''
  return value.trim()
}

function parseAppMessage(value: unknown): AppMessage | undefined {
  const { id, title, body, tone, action } = record(value)
  const message = { title: line(title, 80), body: line(body, 400) }
  if (typeof id !== 'string' || !/^[0-9a-f-]{36}$/.test(id) || !message.title || !message.body) return undefined
  return {
    id,
    ...message,
    tone: listed(tone, ['info', 'warning'], 'info'),
    action: listed(action, ['', 'connections', 'account'], ''),
  }
}

/** The first well-formed messages of whatever the service sent, each id once. */
export function parseAppMessages(value: unknown): AppMessage[] {
  const messages = new Map<string, AppMessage>()
  for (const entry of Array.isArray(value) ? value.slice(0, MOST_READ) : []) {
    const message = parseAppMessage(entry)
    if (message && !messages.has(message.id)) messages.set(message.id, message)
    if (messages.size === MOST_SHOWN) break
  }
  return [...messages.values()]
}
