import './queue-widget.css'
import { EDGE, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { normalizeQueueOnStream } from '../game-queue.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { createQueueLines } from './queue-lines.ts'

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
      lines.draw(queue)
      return true
    }
  },
})
