import './arcade-widget.css'
import { element } from '@qiv/events/element'
import { list } from '../../../base/core/normalize.ts'
import type { OverlayStudioWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { wearOwnStyle } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import { placeItem, shiftInside } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { reportAlert } from '../../../support/alerts/overlay/alert-reports.ts'
import { normalizePageAlert } from '../../../support/alerts/overlay/page-alert.ts'
import { normalizeRevisions } from '../../../support/alerts/overlay/revise-alert.ts'
import { gameModule } from '../arcade-games.ts'
import { arcadeResultOf, dropRound, entrantsLine, joinLine, normalizeRound } from '../arcade-round.ts'
import { type ArcadeScene, createArcadeStageHost } from './arcade-stage-host.ts'

const MOST_EVENTS = 500
const LETTERS_ACROSS = 26
const SMALLEST_LETTERS = { landscape: 28, portrait: 34 } as const
const taken = { action: 'browser_source', status: 'delivered', detail: 'The arcade’s stage shows it.' } as const

/** While it is set on the page, the wheel of a giveaway steps back as it does for an alert. */
const OVER_WHEEL = 'arcadeLive'

/** What the month's points wear while a game stands before them. */
const UNDER_GAME = 'underGame'

/** Games stand where the month's points do and, without those, where alerts do. */
function placeOf(state: StudioState): OverlayStudioWidgetPlacement | undefined {
  const host = (['monthly', 'alert'] as const).find((id) => projectWidgetShown(state, id))
  return state.widgets.find(({ id }) => id === host)
}

function sceneRows(scene: NonNullable<ArcadeScene>): HTMLElement[] {
  const row = (kind: string, text: string) => element('p', { class: kind, dir: 'auto', text })
  if (scene.kind === 'round') {
    const { round, secondsLeft } = scene
    return [
      row('arcadeTitle', round.label),
      row('arcadeJoin', joinLine(round, secondsLeft)),
      row('arcadeEntrants', entrantsLine(round)),
    ]
  }
  const { title, placements, entrants } = scene.result
  // A name stays whole behind its number, also at a line's end and when it is written from right to left.
  const places = placements
    .map(({ place, name }) => `${place}. \u2068${name}\u2069`.replaceAll(' ', '\u00a0'))
    .join('   ')
  return [
    row('arcadeTitle', title),
    places ? row('arcadePlaces', places) : row('arcadeEntrants', `${entrants} entrants`),
  ]
}

/** The round that viewers can join, and who won the last one. */
export const arcadeWidget: WidgetEntry = {
  events: ['events', 'revised', 'arcadeRound', 'pointDropEntry', 'providerRead'],
  create(stage) {
    const panel = element('section', { class: 'panel solid arcade', id: 'qiv-arcade-stage', 'aria-live': 'polite' })
    const place = element('div', { class: 'widgetPlace arcadePlace', hidden: true }, panel)
    stage.canvas.append(place)
    let state: StudioState | undefined
    let known = ''

    function draw(scene: ArcadeScene): void {
      const placement = state && placeOf(state)
      const hidden = !scene || !placement
      // Written anew, even the same value makes the page lay itself out again.
      if (place.hidden !== hidden) place.hidden = hidden
      document.body.classList.toggle(OVER_WHEEL, !hidden && placement.id === 'alert')
      const points = stage.canvas.querySelector('[data-widget="monthly"]')
      points?.classList.toggle(UNDER_GAME, !hidden && placement.id === 'monthly')
      if (!scene || !placement || !state) return
      const words = JSON.stringify(scene)
      if (words === known) return
      known = words
      panel.replaceChildren(...sceneRows(scene))
      placeItem(place, placement)
      wearOwnStyle(place, placement, state)
      const letters = (stage.width * placement.widthPercent) / 100 / LETTERS_ACROSS
      place.style.fontSize = `${Math.max(letters, SMALLEST_LETTERS[stage.format])}px`
      panel.style.top = '0'
      panel.style.top = `${shiftInside(stage, place)}px`
    }
    const host = createArcadeStageHost({
      now: Date.now,
      blocked: () => document.body.classList.contains('alertLive'),
      draw,
    })
    return {
      update(next) {
        state = next
        known = ''
      },
      show({ events, revised, arcadeRound, pointDropEntry, providerRead }) {
        const revisions = normalizeRevisions(revised)
        host.revise((result) => (revisions.has(result.id) ? arcadeResultOf(revisions.get(result.id)) : result))
        const round = normalizeRound(arcadeRound) ?? dropRound(pointDropEntry)
        // Nobody sees what a hidden source shows, and it is never made up for.
        host.update(
          providerRead === true ? round : undefined,
          document.hidden ? [] : list(events, MOST_EVENTS, arcadeResultOf),
        )
      },
      keeps(event) {
        if (!arcadeResultOf(event)) return false
        const alert = normalizePageAlert(event)
        if (alert) reportAlert(alert, taken)
        return true
      },
      drop(isOver) {
        if (['pointdrop', 'crowdrace'].some((game) => isOver(gameModule(game)!))) host.stop()
      },
      lost: () => host.stop(),
      dispose() {
        host.stop()
        place.remove()
      },
    }
  },
}
