import { appendChatDisplay } from '@qiv/events/chat-display'
import { isViewerArrival } from '@qiv/events/viewer-arrival'
import { drawIcon } from '../../overlay-server/overlay/draw-icon.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { platformMarks, roleMarks } from './chat-marks.ts'

function part<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, className: string, ...content: (Node | string)[]) {
  const made = document.createElement(tag)
  made.className = className
  made.append(...content)
  return made
}

function mark(className: string, icon: string): HTMLElement {
  return part('span', className, drawIcon(icon))
}

/**
 * One line as the audience sees it. Its words run the way the message is written, whatever the name is written in: a
 * `bdi` has no say in `dir="auto"`.
 */
export function createChatRow(line: ChatWidgetLine): HTMLElement {
  const { platform, authorName, role } = line
  const joined = isViewerArrival(line)
  const author = part('span', 'author', mark('platform', platformMarks[platform]))
  if (role) author.append(mark('role', roleMarks[role]))
  author.append(part('bdi', 'name', authorName))
  const copy = part('span', 'copy')
  if (joined) copy.textContent = ' joined'
  else appendChatDisplay(copy, line)
  const words = part('p', 'words', author, ...(joined ? [] : [part('span', 'dot', ' · ')]), copy)
  words.dir = 'auto'
  const row = part('div', joined ? 'row joinNotice' : 'row', words)
  row.dataset.platform = platform
  if (role) row.dataset.role = role
  return row
}
