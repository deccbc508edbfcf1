import './queue-widget.css'
import { EDGE, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { normalizeQueueOnStream, type QueueOnStream } from '../game-queue.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { createQueueLines } from './queue-lines.ts'

/** On a tall picture other widgets stand close above and below. Whoever isn't named there is counted. */
function withFewNames(queue: QueueOnStream): QueueOnStream {
  const names = queue.called.length === 0 ? 4 : Math.max(0, 3 - queue.called.length)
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
    const lines = createQueueLines()
    panel.append(lines.root)
    return ({ live }) => {
      const queue = stage.preview ? queueSample : normalizeQueueOnStream(live[STREAM_QUEUE])
      if (!queue?.enabled) return false
      lines.draw(stage.format === 'portrait' ? withFewNames(queue) : queue)
      return true
    }
  },
})
