import './crowd-widget.css'
import { createCrowdStage } from '@qiv/events/crowd/crowd-stage'
import type { CrowdView } from '@qiv/events/crowd/tavrin-looks'
import { tavrinSample } from '@qiv/events/crowd/tavrin-sample'
import { element } from '@qiv/events/element'
import { EndlessBand } from '../../../stream/overlay-widgets/overlay/endless-band.ts'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { tickerEdge } from '../../../support/goals/overlay/lower-edge.ts'
import { STREAM_GOALS } from '../../../support/goals/stream-goals.ts'
import { STREAM_CROWD } from '../crowd-on-stream.ts'

/** Of the picture's height; a tall stream is watched on a telephone. */
const SHARE = { landscape: 0.08, portrait: 0.06 } as const

/** How fast help runs through its line, in pixels a second: the longest is read once while it shows. */
const READING = 230

/** In pixels of the canvas. A narrow place makes its members smaller. */
function artWidth({ format, height, width }: Stage, sizePercent: number, widthPercent: number): number {
  const usual = (height * SHARE[format] * sizePercent) / 100 / 1.2
  return Math.round(Math.min(usual, (width * widthPercent * 0.16) / 100))
}

/** The viewers' characters, and for a moment the answer to whoever asked how they work. */
export const crowdWidget = placedWidget({
  id: 'tavrins',
  module: 'tavrins',
  live: [STREAM_CROWD, STREAM_GOALS],
  lettersAcross: 48,
  sampled: true,
  needsApp: true,
  create({ stage, panel, keepFree }) {
    panel.id = 'viewer-tavrins-output'
    panel.classList.add('bare')
    const crowd = createCrowdStage(panel)
    const help = new EndlessBand(() => READING)
    const card = element('div', { class: 'panel tavrinHelp endlessRoom', hidden: true }, help.root)
    panel.append(card)
    let helps = ''

    return ({ state, live }) => {
      const view = (live[STREAM_CROWD] as CrowdView | undefined) ?? (stage.preview ? tavrinSample() : undefined)
      const { players = [], helpCard, sizePercent = 100 } = view ?? {}
      const place = state.widgets.find(({ id }) => id === 'tavrins')
      // They walk on top of the ticker, where they and their names can be seen.
      keepFree(tickerEdge(state, live, stage))
      if (view) crowd.update(view, artWidth(stage, sizePercent, place?.widthPercent ?? 100))
      card.hidden = !helpCard
      if (helpCard && helpCard.text !== helps) help.show([helpCard.text])
      helps = helpCard?.text ?? ''
      return players.length > 0 || helpCard !== undefined
    }
  },
})
