import './queue-widget.css'
import { EDGE, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { normalizeQueueOnStream, type QueueOnStream } from '../game-queue.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { createQueueLines, isParty } from './queue-lines.ts'

/** So many names leave those above and below the queue their room. */
const mostNames = { landscape: 5, portrait: 4 } as const

/** Whoever plays takes the room of those who wait. Who isn't named is counted. */
function withFewNames(queue: QueueOnStream, most: number): QueueOnStream {
  const playing = queue.called.length
  const rows = isParty(queue) ? Math.ceil(playing / 2) : playing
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
    const lines = createQueueLines()
    panel.append(lines.root)
    return ({ live }) => {
      const queue = stage.preview ? queueSample : normalizeQueueOnStream(live[STREAM_QUEUE])
      if (!queue?.enabled) return false
      lines.draw(withFewNames(queue, mostNames[stage.format]))
      return true
    }
  },
})
