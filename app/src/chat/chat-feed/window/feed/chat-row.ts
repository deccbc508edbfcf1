import { appendChatDisplay } from '@qiv/events/chat-display'
import { isViewerArrival } from '@qiv/events/viewer-arrival'
import { text } from '../../../../base/core/normalize.ts'
import { platformNames } from '../../../../base/core/platforms.ts'
import type { ChatRole } from '../../../../base/core/service-contract.ts'
import {
  createIcon,
  createStatusLine,
  element,
  type StatusLine,
  setAttribute,
} from '../../../../base/page-tools/window/index.ts'
import { chatDisplayMessage } from '../../../chat-readers/chat-display-name.ts'
import { shownRole, type TavrinChatMessage } from '../../../chat-readers/chat-message.ts'
import type { ShownChat } from './shown-chat.ts'

const roleNames: Readonly<Record<ChatRole, string>> = {
  broadcaster: 'Creator',
  owner: 'Creator',
  moderator: 'Mod',
  vip: 'VIP',
  subscriber: 'Sub',
}

export type QuickAction = 'delete' | 'timeout'

function quickButton(action: QuickAction, label: string): HTMLButtonElement {
  const icon = createIcon(action === 'delete' ? 'bin' : 'clock')
  return element(
    'button',
    { class: 'quiet', title: label, 'aria-label': label, 'data-action': action, tabIndex: -1 },
    icon,
  )
}

/** What is done with a message most often, within reach of whoever points at its row. */
export function createQuickActions(): HTMLElement {
  return element(
    'div',
    { class: 'chatQuickActions' },
    quickButton('timeout', 'Time out this viewer'),
    quickButton('delete', 'Delete message'),
  )
}

/** Copied for every row, since a busy chat makes a hundred of them in one go. */
const blank = element(
  'div',
  { class: 'chatMessage' },
  element('span', { class: 'badge' }),
  element(
    'div',
    { class: 'chatBody' },
    element('p', { class: 'chatLine' }, element('bdi', { class: 'chatName' }), ' ', element('bdi')),
  ),
)

/** The part of a row that holds the message, and below it whatever else is said of it. */
export function bodyOf(row: Element): HTMLElement {
  return row.querySelector<HTMLElement>('.chatBody')!
}

/** A line in a row for the outcome of an action. */
export function createRowLine(): StatusLine {
  const line = createStatusLine()
  line.root.classList.add('moderationActionStatus')
  return line
}

/** One message as the creator sees it. Names and text are isolated, so that no writing direction spills over. */
export function createChatRow({ message, mark }: ShownChat): HTMLElement {
  const shown = chatDisplayMessage(message)
  const { platform, id, action, authorName } = shown
  const row = blank.cloneNode(true) as HTMLElement
  const badge = row.querySelector<HTMLElement>('.badge')!
  const [name, words] = row.querySelectorAll<HTMLElement>('bdi') as unknown as [HTMLElement, HTMLElement]
  const role = shownRole(shown)
  const arrived = isViewerArrival(message)

  row.dataset.platform = platform
  row.dataset.messageId = id
  setAttribute(row, 'data-mark', mark)
  setAttribute(badge, 'data-platform', mark === 'assistant' ? undefined : platform)
  badge.textContent = mark === 'assistant' ? 'Tavrin' : platformNames[platform]
  name.textContent = authorName
  name.title = authorName
  if (role) name.after(' ', element('span', { class: 'badge', 'data-role': role, text: roleNames[role] }))
  words.className = arrived || action ? 'chatText chatDeed' : 'chatText'
  if (arrived) words.textContent = 'joined'
  else appendChatDisplay(words, shown)
  return row
}

/** The message that this one answers. */
export function createReplyLine({ reply }: TavrinChatMessage): HTMLElement | undefined {
  if (!reply) return undefined
  const quoted = text(reply.message, 500) || 'Original message text unavailable'
  const [name, words] = [text(reply.authorName, 100), quoted].map((said) => element('bdi', { text: said }))
  return element('p', { class: 'chatReplyContext' }, 'Replying to ', name, ': ', words)
}
