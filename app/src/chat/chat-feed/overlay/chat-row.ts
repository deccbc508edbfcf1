import { appendChatDisplay } from '@qiv/events/chat-display'
import { element } from '@qiv/events/element'
import { isViewerArrival } from '@qiv/events/viewer-arrival'
import { drawIcon } from '../../../base/overlay-server/overlay/draw-icon.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { platformMarks, roleMarks } from './chat-marks.ts'

function mark(className: string, icon: string): HTMLElement {
  return element('span', { class: className }, drawIcon(icon))
}

/**
 * One line as the audience sees it. Its words run the way the message is written, whatever the name is written in: a
 * `bdi` has no say in `dir="auto"`.
 */
export function createChatRow(line: ChatWidgetLine): HTMLElement {
  const { platform, authorName, role } = line
  const joined = isViewerArrival(line)
  const author = element('span', { class: 'author' }, mark('platform', platformMarks[platform]))
  if (role) author.append(mark('role', roleMarks[role]))
  author.append(element('bdi', { class: 'name' }, authorName))
  const copy = element('span', { class: 'copy' })
  if (joined) copy.textContent = ' joined'
  else appendChatDisplay(copy, line)
  const words = element(
    'p',
    { class: 'words' },
    author,
    ...(joined ? [] : [element('span', { class: 'dot' }, ' · ')]),
    copy,
  )
  words.dir = 'auto'
  const row = element('div', { class: joined ? 'row joinNotice' : 'row' }, words)
  row.dataset.platform = platform
  if (role) row.dataset.role = role
  return row
}
