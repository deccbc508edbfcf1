/*
 * Shows the reports as rows that can be searched and filtered, and passes the id of a pressed one
 * to the open callback. draw remembers its arguments, so a changed filter can run it again with
 * the same recaps, while browseRecaps decides what matches. Rows are reused between draws by
 * keyOf, and the mark of the open report is set on them afterwards.
 */
import { counted } from '../../../base/core/counted.ts'
import {
  clockTime,
  createButton,
  createEmptyState,
  createField,
  createSelect,
  element,
  replaceKeyedChildren,
  setAttribute,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { browseRecaps, type RecapFilter } from '../recap-browsing.ts'
import { recapStreamTitle } from '../recap-title.ts'
import { dayOf, platformsOf, readableDuration, supportOf } from '../recap-words.ts'
import type { StreamRecap } from '../stream-recap.ts'

const filters: readonly { value: RecapFilter; label: string }[] = [
  { value: 'all', label: 'All streams' },
  { value: 'moments', label: 'With marked moments' },
  { value: 'ended', label: 'Ended' },
  { value: 'unfinished', label: 'Not ended' },
]

/** A report changes only as a whole, and every letter of a search asks for all of them. */
const keys = new WeakMap<StreamRecap, string>()

/**
 * The key holds what a row shows and may change, so a message count going from 12 to 13 gives a
 * new key and a new row. It is remembered per object: a recap altered in place would keep its old
 * key and its old row.
 */
function keyOf(recap: StreamRecap): string {
  const { id, totals } = recap
  const known = keys.get(recap)
  const key =
    known ?? JSON.stringify([id, recapStreamTitle(recap), readableDuration(recap), totals.chat, supportOf(recap)])
  keys.set(recap, key)
  return key
}

function createRow(recap: StreamRecap, open: (recapId: string) => void): HTMLElement {
  const { chat } = recap.totals
  const support = supportOf(recap)
  const about = [readableDuration(recap), ...platformsOf(recap)].join(' · ')
  // Without support the second entry is false and is filtered out, so no separator is left behind
  // the messages.
  const brought = [counted(chat, 'message'), support > 0 && counted(support, 'support event')].filter(Boolean)
  return element(
    'li',
    {},
    element(
      'button',
      { class: 'recapRow', 'data-recap': recap.id, onclick: () => open(recap.id) },
      element('span', { class: 'caption', text: `${dayOf(recap.startedAt, true)}, ${clockTime(recap.startedAt)}` }),
      element('span', { class: 'recapRowTitle', text: recapStreamTitle(recap) }),
      element('span', { class: 'caption', text: about }),
      element('span', { class: 'caption', text: brought.join(' · ') }),
    ),
  )
}

export interface RecapList {
  readonly root: HTMLElement
  /** `shown`: the report that is open beside the list. */
  draw(recaps: readonly StreamRecap[], shown: string | undefined): void
  /** Forgets what was searched for. */
  clear(): void
  focus(): void
}

/** All reports, and what finds one of them. */
export function createRecapList(open: (recapId: string) => void): RecapList {
  // Starts empty so that a filter changed before the first draw has something to draw from.
  let drawn: { recaps: readonly StreamRecap[]; shown: string | undefined } = { recaps: [], shown: undefined }
  const redraw = () => draw(drawn.recaps, drawn.shown)
  const search = element('input', {
    id: 'streamHistorySearch',
    type: 'search',
    placeholder: 'Title, platform or moment',
    oninput: redraw,
  })
  const kind = createSelect(filters, redraw, { id: 'streamHistoryKind' })
  const from = element('input', { id: 'streamHistoryFrom', type: 'date', oninput: redraw })
  const to = element('input', { id: 'streamHistoryTo', type: 'date', oninput: redraw })
  const found = element('p', { class: 'caption', role: 'status' })
  const rows = element('ul', { id: 'afterStreamHistory', class: 'recapRows' })
  // Clearing by code fires no input events, so the list has to be redrawn here. The button sits in
  // the empty state, which that redraw may hide, so the focus moves to the search field.
  const showAll = createButton('Show all streams', 'secondary', () => {
    clear()
    redraw()
    search.focus()
  })
  const none = createEmptyState('No stream matches', 'Try fewer words or other days.', showAll)

  function draw(recaps: readonly StreamRecap[], shown: string | undefined): void {
    drawn = { recaps, shown }
    const filter = kind.value as RecapFilter
    const matching = browseRecaps(recaps, { query: search.value, from: from.value, to: to.value, filter })
    replaceKeyedChildren(rows, matching, keyOf, (recap) => createRow(recap, open))
    for (const row of rows.querySelectorAll('button')) {
      // Set on each row at every draw, since a reused row still carries the mark from before and
      // the open report is no part of its key.
      setAttribute(row, 'aria-current', row.dataset.recap === shown ? 'true' : undefined)
    }
    // When the filters leave out nothing, the plain count is shown even if some are set. With 3 of
    // 12 matching it reads as 3 of 12 streams.
    const all = matching.length === recaps.length
    setText(found, all ? counted(recaps.length, 'stream') : `${matching.length} of ${counted(recaps.length, 'stream')}`)
    // Stays hidden when there are no reports at all, because other words or days wouldn't bring up
    // any.
    show(none, matching.length === 0 && recaps.length > 0)
  }

  // Only resets the fields. The rows stay as they are until the next draw, which the caller has to
  // start.
  function clear(): void {
    search.value = ''
    from.value = ''
    to.value = ''
    kind.value = 'all'
  }

  return {
    root: element(
      'div',
      { class: 'recapList' },
      element(
        'div',
        { class: 'recapSearch' },
        createField('Search', search),
        createField('Show', kind),
        createField('From', from),
        createField('To', to),
      ),
      found,
      rows,
      none,
    ),
    draw,
    clear,
    focus: () => search.focus(),
  }
}
