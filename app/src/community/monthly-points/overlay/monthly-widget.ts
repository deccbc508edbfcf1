/*
 * Draws the month's ranking, the current game and a notice on one board, and takes games for
 * points from the alerts. `show` receives both live parts and event answers and tells them apart
 * by whether `events` is there; `keeps` receives single events. They change the shared standings,
 * host and queues, and `redraw` brings the result to the board. The host has to arrive first:
 * until then `keeps` returns false, and notices become known without being shown.
 */
import './monthly-widget.css'
import { element } from '@qiv/events/element'
import { countText } from '../../../base/core/counted.ts'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { list } from '../../../base/core/normalize.ts'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { LIVE_MODULES } from '../../../stream/overlay-widgets/studio-state.ts'
import { reportAlert } from '../../../support/alerts/overlay/alert-reports.ts'
import { normalizePageAlert } from '../../../support/alerts/overlay/page-alert.ts'
import { normalizeRevisions } from '../../../support/alerts/overlay/revise-alert.ts'
import {
  type MonthlyPoints,
  normalizeNotice,
  normalizeStandings,
  POINT_GAME_HOST,
  type PointGame,
  pointGameOf,
  standingsSample,
} from '../monthly-points.ts'
import { inTurnFor } from './in-turn-for.ts'

const GAME_MS = 7000
const NOTICE_MS = 5000
const MOST_WAITING = 20
const MOST_NOTICES = 5
const MOST_KNOWN = 100

const shownHere = { action: 'browser_source', status: 'delivered', detail: 'The monthly standings show it.' } as const
const notHere = {
  action: 'browser_source',
  status: 'skipped',
  detail: 'Another project shows the games for points.',
} as const

function boardRows({ rows }: MonthlyPoints): HTMLElement[] {
  return rows.map(({ rank, viewer, score }) =>
    element(
      'li',
      {},
      element('span', { class: 'monthlyRank', text: String(rank) }),
      element('span', { class: 'monthlyName', dir: 'auto', text: viewer }),
      element('span', { class: 'monthlyScore', text: countText(score) }),
    ),
  )
}

/** The month's best viewers, and the games in which they win their points. */
export const monthlyWidget: WidgetEntry = {
  live: [LIVE_MODULES, POINT_GAME_HOST],
  events: ['standings', 'pointGameNotices', 'events', 'revised', 'providerRead'],
  create(stage) {
    const games = inTurnFor<PointGame>(GAME_MS, MOST_WAITING, () => redraw())
    const notices = inTurnFor<string>(NOTICE_MS, MOST_NOTICES, () => redraw())
    const known = new Set<string>()
    let standings = stage.preview ? standingsSample : undefined
    let host: unknown
    // Replaced when the board is created; the queues above call it through an arrow and so reach
    // the new one.
    let redraw = () => {}

    const board = placedWidget({
      id: 'monthly',
      module: 'rewards',
      lettersAcross: 15,
      needsApp: true,
      create(drawing) {
        redraw = drawing.redraw
        const title = element('p', { class: 'monthlyTitle' })
        const rows = element('ol', { class: 'monthlyRows' })
        const game = element('div', { class: 'monthlyGame' })
        const notice = element('p', { class: 'monthlyNotice', dir: 'auto' })
        drawing.panel.append(game, title, rows, notice)
        let drawn = ''
        return () => {
          // A draw can come without any change in these three, and then the elements stay as they
          // are.
          const words = JSON.stringify([standings, games.shown, notices.shown])
          if (words !== drawn) {
            drawn = words
            title.textContent = standings ? `${standings.month} · best viewers` : ''
            rows.replaceChildren(...(standings ? boardRows(standings) : []))
            const { shown } = games
            game.replaceChildren(
              ...(shown
                ? [
                    element('p', { dir: 'auto', text: shown.title }),
                    element('p', { class: 'monthlyResult', dir: 'auto', text: shown.result }),
                  ]
                : []),
            )
            notice.textContent = notices.shown ?? ''
          }
          // One of the three is enough, so a game counts also while there are no standings.
          return standings !== undefined || games.shown !== undefined || notices.shown !== undefined
        }
      },
    }).create(stage)

    /** Answers come every second, and a board that is drawn is measured anew. */
    function rank(next: MonthlyPoints | undefined): void {
      // Each answer is read into a new object, so only the content can tell whether the ranking
      // changed.
      if (JSON.stringify(next) === JSON.stringify(standings)) return
      standings = next
      redraw()
    }
    // Clearing a queue doesn't announce a change, so the redraw at the end is what takes the old
    // content away.
    function clear(): void {
      games.clear()
      notices.clear()
      standings = undefined
      redraw()
    }
    return {
      ...board,
      show(parts) {
        if (!Object.hasOwn(parts, 'events')) {
          // Also while the standings are hidden here: the games don't move elsewhere.
          host = parts[POINT_GAME_HOST]
          return board.show(parts)
        }
        const revisions = normalizeRevisions(parts.revised)
        // A revision that no longer reads as a game gives `undefined` and takes it out of the
        // queue. A game without a revision comes back as the same object, which lets `revise` skip
        // the redraw.
        games.revise((game) =>
          revisions.has(game.alertAuditId) ? pointGameOf(revisions.get(game.alertAuditId)) : game,
        )
        // Answers that only bring the creator's own tests say nothing of points.
        if (parts.providerRead === true) rank(normalizeStandings(parts.standings))
        for (const { id, message } of list(parts.pointGameNotices, MOST_NOTICES, normalizeNotice)) {
          if (!known.has(id) && !document.hidden && host === 'monthly') notices.add(message)
          // Also for a notice that wasn't shown, because the page was hidden or the games are
          // played elsewhere: a repeated answer must not bring it up late.
          known.add(id)
        }
        // Keeps the ids from piling up over a long stream.
        forgetOldest(known, MOST_KNOWN)
      },
      keeps(event) {
        const game = pointGameOf(event)
        // With the host 'alert', or none known yet, the event is left to the alerts. With 'none'
        // it is taken without being played, except in a preview.
        if (!game || (host !== 'monthly' && (host !== 'none' || stage.preview))) return false
        // A hidden page takes the game too but doesn't queue it, so it won't turn late when the
        // page is seen again.
        const isHere = host === 'monthly' && !document.hidden
        if (isHere) games.add(game)
        const alert = normalizePageAlert(event)
        if (alert) reportAlert(alert, isHere ? shownHere : notHere)
        return true
      },
      drop(isOver) {
        if (isOver('rewards') || isOver('pointgames')) clear()
      },
      // Replaces the `lost` that came with `...board`, so the board's own has to be called here.
      lost() {
        clear()
        board.lost()
      },
    }
  },
}
