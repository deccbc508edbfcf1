/*
 * Shows the session's log as a list that is drawn anew whenever the shared `Interactions` object
 * tells of a change. Either the list or the sentence for an empty log is visible, never both.
 */
import {
  clockTime,
  containHistory,
  createCard,
  element,
  replaceKeyedChildren,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { InteractionActivity, Interactions } from './interactions.ts'

const createRow = ({ kind, detail, time }: InteractionActivity) =>
  element(
    'li',
    { class: 'row savedAlertRule' },
    element('div', {}, element('b', { text: kind }), element('p', { class: 'help', dir: 'auto', text: detail })),
    element('span', { class: 'caption', text: clockTime(time) }),
  )

/** What the assistant did with viewers during this session. */
export function createActivityCard(interactions: Interactions): HTMLElement {
  const list = element('ul', { id: 'interactionActivity', class: 'rows' })
  const empty = element('p', { class: 'help', text: 'No Tavrin interactions yet this session.' })
  function draw(): void {
    const { activity } = interactions
    // Entries have no id, so the whole entry as JSON is the key: two with the same time, kind and
    // detail would share one.
    replaceKeyedChildren(list, activity, (entry) => JSON.stringify(entry), createRow)
    show(list, activity.length > 0)
    show(empty, activity.length === 0)
  }
  interactions.recorded.add(draw)
  // `recorded` is told by `record` and `forgetActivity`; this first call shows what stands there
  // before either runs.
  draw()
  const card = createCard(
    { id: 'interactionActivityCard', title: 'What your Tavrin did', findBy: 'activity, log' },
    list,
    empty,
  )
  containHistory(list, 'Tavrin activity')
  return card
}
