/*
 * Lists the recent time additions from the desk's snapshot, and draws them again whenever the desk
 * changes. While there is no snapshot the history counts as empty, so the empty state shows
 * instead of the list.
 */
import { isPlatform, platformNames } from '../../../base/core/platforms.ts'
import {
  createCard,
  createEmptyState,
  element,
  replaceKeyedChildren,
  show,
} from '../../../base/page-tools/window/index.ts'
import { supportLabels } from '../../support-feed/support-kinds.ts'
import { type TimerAddition, timerText } from '../subathon-timer.ts'
import type { TimerDesk } from './timer-desk.ts'

const intro =
  'Review recent time additions for this creator on this computer. Viewing history does not change the timer.'

function createRow({ platform, kind, addedMs }: TimerAddition): HTMLElement {
  // A platform or kind without a known label is shown by its raw name, so such an entry still gets
  // a readable row.
  const name = isPlatform(platform) ? platformNames[platform] : platform
  const label = (supportLabels as Record<string, string>)[kind] ?? kind
  return element(
    'li',
    { class: 'row' },
    element(
      'span',
      { class: 'subathonKind' },
      element('span', { class: 'badge', 'data-platform': platform, text: name }),
      label,
    ),
    element('strong', { class: 'subathonAdded', text: addedMs > 0 ? `+${timerText(addedMs)}` : 'At the limit' }),
  )
}

/** What added time last, the newest first. */
export function createHistoryCard(desk: TimerDesk): HTMLElement {
  const rows = element('ul', { id: 'subathonHistory', class: 'rows' })
  const empty = createEmptyState('Nothing has added time yet', 'The last 20 additions of this subathon stand here.')
  function draw(): void {
    const history = desk.snapshot?.state.history ?? []
    // The copy matters: reverse works in place and would turn round the snapshot's own array at
    // every draw. The key is the whole entry as JSON, so an entry with any changed field counts as
    // a new row.
    replaceKeyedChildren(rows, [...history].reverse(), (row) => JSON.stringify(row), createRow)
    show(rows, history.length > 0)
    show(empty, history.length === 0)
  }
  desk.onChange(draw)
  draw()
  return createCard(
    { title: 'The last 20', findBy: 'subathon history' },
    element('p', { class: 'help', text: intro }),
    rows,
    empty,
  )
}
