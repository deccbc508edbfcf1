/*
 * Draws the list it was last given as one card with two lists, waiting and handled. `render`
 * stores that list, and `draw` splits it by `isOpen`, sets the summary and hands both halves to
 * `renderList`. While the pointer is in the open list, `render` only stores; the draw then comes
 * when pointing ends or when the creator finishes a row. The card changes no item itself: `open`
 * and `done` pass it to the caller.
 */
import {
  createButton,
  createCard,
  createStateWord,
  element,
  leaveRow,
  momentInWords,
  replaceKeyedChildren,
  type StateName,
  setText,
  show,
  watchPointing,
} from '../../../base/page-tools/window/index.ts'
import {
  type AttentionPriority,
  attentionSummary,
  isOpen,
  type LiveAttentionItem,
  liveAttentionRowKey,
} from '../live-attention.ts'

const HANDLED_SHOWN = 15

const tones: Record<AttentionPriority, StateName> = { urgent: 'bad', high: 'waiting', normal: 'info' }

export interface AttentionDeeds {
  open(item: LiveAttentionItem): void
  done(item: LiveAttentionItem): void
}

export interface AttentionCard {
  readonly root: HTMLElement
  /** Waits while somebody points into the list, so that no other row slides under their click. */
  render(items: readonly LiveAttentionItem[]): void
}

/**
 * With the detail " Reconnect " and 3 occurrences this gives "Reconnect · 3 updates · " and the
 * time. A blank detail or a single occurrence is filtered out together with its dot.
 */
function detailLine({ detail, occurrences, updatedAt }: LiveAttentionItem): string {
  const facts = [detail.trim(), occurrences > 1 && `${occurrences} updates`, momentInWords(updatedAt)]
  // Where the text breaks, no dot is left alone at the end of a line.
  return facts.filter(Boolean).join('\u00a0·\u00a0')
}

/** What needs the creator now, and what was handled lately. */
export function createAttentionCard({ open, done }: AttentionDeeds): AttentionCard {
  // Without the role "status": a screen reader would read every new question of a busy chat aloud.
  const summary = element('p', { class: 'help' })
  const openList = element('ul', { class: 'rows containedHistory', 'aria-label': 'Needs your attention' })
  const handledList = element('ul', { class: 'rows containedHistory', 'aria-label': 'Handled' })
  const history = element('div', { class: 'advancedSection' }, element('h4', { text: 'Handled lately' }), handledList)
  let latest: readonly LiveAttentionItem[] = []
  const pointing = watchPointing(openList, (on) => {
    if (!on) draw()
  })

  // Draws directly instead of relying on `render`, which holds back while the pointer is still in
  // the list. `done` has to come first, so that a list it passes to `render` is already in
  // `latest`.
  function finish(item: LiveAttentionItem): void {
    done(item)
    draw()
  }

  function attentionRow(item: LiveAttentionItem, handled: boolean): HTMLElement {
    const word = handled ? createStateWord('quiet', 'Handled') : createStateWord(tones[item.priority], item.priority)
    const lead = item.kind === 'connection' ? 'Repair' : 'Open'
    const finished = createButton('Done', 'quiet', () => leaveRow(finished, () => finish(item)), {
      'aria-label': `Done: ${item.title}`,
    })
    const actions = element(
      'div',
      { class: 'rowActions' },
      createButton(lead, 'secondary', () => open(item), { 'aria-label': `${lead}: ${item.title}` }),
      finished,
    )
    return element(
      'li',
      { class: 'row', 'data-priority': item.priority },
      element(
        'div',
        {},
        element('p', { class: 'attentionTitle' }, element('b', { text: item.title }), word),
        element('p', { class: 'help', text: detailLine(item) }),
      ),
      !handled && actions,
    )
  }

  function renderList(list: HTMLElement, items: readonly LiveAttentionItem[], handled: boolean): void {
    // What was written yesterday names its day.
    const today = new Date().toDateString()
    // The day is part of the key, so after midnight an unchanged item counts as a new row and its
    // time is worded afresh.
    const key = (item: LiveAttentionItem) => `${today} ${liveAttentionRowKey(item, handled)}`
    replaceKeyedChildren(list, items, key, (item) => attentionRow(item, handled))
    show(list, items.length > 0)
  }

  function draw(): void {
    const waiting = latest.filter(isOpen)
    // Cuts after the filter, so waiting items don't use up any of the 15.
    const handled = latest.filter((item) => !isOpen(item)).slice(0, HANDLED_SHOWN)
    setText(summary, attentionSummary(waiting.length))
    renderList(openList, waiting, false)
    renderList(handledList, handled, true)
    show(history, handled.length > 0)
  }

  return {
    root: createCard({ id: 'liveAttentionCard', title: 'Needs your attention' }, summary, openList, history),
    render(items) {
      latest = items
      if (!pointing.on) draw()
    },
  }
}
