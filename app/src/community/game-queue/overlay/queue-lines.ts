/*
 * Builds the queue's elements once and hands back their root with a draw function that refills
 * them from a queue. The caller chooses from what party size names stand side by side, and has to
 * cut the waiting list beforehand, since everybody in it gets a row. Whoever was cut still shows
 * up as a number in the foot.
 */
import './queue-lines.css'
import { element } from '@qiv/events/element'
import { replaceKeyedChildren } from '@qiv/events/keyed-children'
import { counted } from '../../../base/core/counted.ts'
import type { QueueOnStream } from '../game-queue.ts'

/**
 * The count covers everybody who waits, the list only those named: a count of 9 with 3 names gives
 * "6 more waiting". At zero that half is dropped, and its dot with it.
 */
function footer({ mode, join, count, waiting }: QueueOnStream): string {
  const more = count - waiting.length
  const entries = { open: `Type ${join} to join`, paused: 'Entries are paused', closed: 'Entries are closed' }[mode]
  return [entries, more > 0 && `${counted(more, 'more', 'more')} waiting`].filter(Boolean).join(' · ')
}

/** How many players stand one below another. More stand side by side, two in a row, with half of the width for each name. */
const COLUMN = 3

/**
 * With the usual column of 3, a party of four is the first to stand side by side.
 */
export const isParty = ({ called }: QueueOnStream, column = COLUMN) => called.length > column

/** The party that plays now and who comes next, wherever the stream shows them. */
export function createQueueLines(column = COLUMN): { root: HTMLElement; draw(queue: QueueOnStream): void } {
  const title = element('p', { class: 'queueTitle', dir: 'auto' })
  const heading = element('p', { class: 'queueHeading', text: 'Playing now' })
  const called = element('ul', { class: 'queueCalled' })
  const waiting = element('ol', { class: 'queueWaiting' })
  const foot = element('p', { class: 'queueFoot', dir: 'auto' })
  return {
    root: element('div', { class: 'queueLines' }, title, heading, called, waiting, foot),
    draw(queue) {
      title.textContent = queue.title
      heading.hidden = queue.called.length === 0
      replaceKeyedChildren(
        called,
        queue.called,
        ({ name, platform }) => `${platform} ${name}`,
        ({ name }) => element('li', { dir: 'auto', text: name }),
      )
      called.classList.toggle('queueParty', isParty(queue, column))
      // The position belongs to the key because a row's number is written only when the row is
      // made. Somebody who moves from 3 to 2 thus gets a new row.
      replaceKeyedChildren(
        waiting,
        queue.waiting,
        ({ name, platform, position }) => `${position} ${platform} ${name}`,
        ({ name, position }) =>
          element(
            'li',
            {},
            element('span', { class: 'queuePosition', text: String(position) }),
            element('span', { class: 'queueName', dir: 'auto', text: name }),
          ),
      )
      foot.textContent = footer(queue)
    },
  }
}
