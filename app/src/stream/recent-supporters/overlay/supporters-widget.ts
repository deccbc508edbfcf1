import './supporters-widget.css'
import { element } from '@qiv/events/element'
import { replaceKeyedChildren } from '@qiv/events/keyed-children'
import { alertHeadline } from '../../../support/alerts/overlay/alert-headline.ts'
import { normalizePageAlert } from '../../../support/alerts/overlay/page-alert.ts'
import { isBetweenGames } from '../../overlay-projects/overlay-project.ts'
import { takenAround } from '../../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import { EDGE, placedWidget } from '../../overlay-widgets/overlay/placed-widget.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { normalizeSupporterLines, RECENT_SUPPORTERS, type SupporterLine } from '../supporter-line.ts'

/** Without a height of its own the list has so many rows. */
const USUAL_ROWS = 4

const samples: readonly Partial<SupporterLine>[] = [
  { platform: 'Twitch', eventType: 'Gift', title: 'Avery gifted 5 subscriptions' },
  {
    platform: 'YouTube',
    eventType: 'Super Chat',
    title: 'Jonas Weber sent a $5.00 Super Chat',
  },
  { platform: 'Kick', eventType: 'Subscription', title: 'River subscribed' },
]

function createRow(line: SupporterLine): HTMLElement {
  const { before, name, after } = alertHeadline(normalizePageAlert(line)!)
  const said = element('span', { class: 'supporterName', dir: 'auto', text: before + name })
  return element('li', { class: 'supporter' }, said, element('span', { dir: 'auto', text: after.trim() }))
}

/** How high the list may grow from its middle before it meets what stands above or below it, in percent of the canvas. */
function roomIn(state: StudioState, { yPercent }: OverlayStudioWidgetPlacement): number {
  const [above, below] = takenAround({ ...state, layers: state.assets }, 'events')
  return 2 * Math.min(above ? yPercent - above : 50, below ? 100 - below - yPercent : 50)
}

/** Those who supported the stream last. */
export const supportersWidget = placedWidget({
  id: 'events',
  module: 'supporters',
  live: [RECENT_SUPPORTERS],
  lettersAcross: 22,
  create({ stage, panel, keepFree }) {
    const rows = element('ul', { class: 'supporters' })
    panel.append(rows)
    return ({ state, live }) => {
      const lines = normalizeSupporterLines(stage.preview ? samples : live[RECENT_SUPPORTERS])
      panel.classList.toggle('besideChat', isBetweenGames(state.activeScene, state))
      const place = state.widgets.find(({ id }) => id === 'events')
      const high = place?.heightPercent !== undefined
      // Long names take two lines each, so that the list comes out higher than its place.
      keepFree(high ? 0 : EDGE)
      rows.style.maxHeight = high || !place ? '' : `calc(${(roomIn(state, place) * stage.height) / 100}px - 0.85em)`
      const shown = high ? lines : lines.slice(0, USUAL_ROWS)
      replaceKeyedChildren(rows, shown, (line) => JSON.stringify(line), createRow)
      return lines.length > 0
    }
  },
})
