import './queue-widget.css'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { EDGE, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { normalizeQueueOnStream, type QueueOnStream } from '../game-queue.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { createQueueLines, isParty } from './queue-lines.ts'

/** So many names leave those above and below the queue their room. */
const mostNames = { landscape: 5, portrait: 4 } as const

/** A tall picture has no width for two names side by side, as long as a party of four finds room without. */
const columns = { landscape: 3, portrait: 4 } as const

/** Whoever plays takes the room of those who wait. Who isn't named is counted. */
function withFewNames(queue: QueueOnStream, format: OverlayStudioCanvasFormat): QueueOnStream {
  const most = mostNames[format]
  const playing = queue.called.length
  const rows = isParty(queue, columns[format]) ? Math.ceil(playing / 2) : playing
  const names = playing === 0 ? most : Math.max(0, most - 1 - rows)
  return { ...queue, waiting: queue.waiting.slice(0, names) }
}

/** Who plays with the creator, and who comes next. */
export const queueWidget = placedWidget({
  id: 'queue',
  module: 'queue',
  live: [STREAM_QUEUE],
  lettersAcross: 17,
  needsApp: true,
  create({ stage, panel, keepFree }) {
    keepFree(EDGE)
    const lines = createQueueLines(columns[stage.format])
    panel.append(lines.root)
    return ({ live }) => {
      const queue = stage.preview ? queueSample : normalizeQueueOnStream(live[STREAM_QUEUE])
      if (!queue?.enabled) return false
      lines.draw(withFewNames(queue, stage.format))
      return true
    }
  },
})
