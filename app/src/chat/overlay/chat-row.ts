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

/**
 * One line as the audience sees it. The words run the way the message is written, whatever the name is written in: a
 * `bdi` has no say in `dir="auto"`.
 */
export function createChatRow(line: ChatWidgetLine): HTMLElement {
  const { platform, authorName, role } = line
  const joined = isViewerArrival(line)
  const copy = part('span', 'copy')
  if (joined) copy.textContent = ' joined'
  else appendChatDisplay(copy, line)
  const words = part(
    'p',
    'words',
    part('bdi', 'author', ...(role ? [drawIcon(roleMarks[role])] : []), part('strong', 'name', authorName)),
    ...(joined ? [] : [part('span', 'dot', ' · ')]),
    copy,
  )
  words.dir = 'auto'
  const row = part(
    'div',
    joined ? 'row joinNotice' : 'row',
    part('span', 'platform', drawIcon(platformMarks[platform])),
    words,
  )
  row.dataset.platform = platform
  if (role) row.dataset.role = role
  return row
}
