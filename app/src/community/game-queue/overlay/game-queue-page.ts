import './game-queue-page.css'
import { element } from '@qiv/events/element'
import { pollFeeds, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { normalizeQueueOnStream } from '../game-queue.ts'
import { QUEUE_STATE, queueSample } from '../queue-on-stream.ts'
import { createQueueLines } from './queue-lines.ts'

const EVERY_MS = 1000

/** The queue's own browser source, which looks the same in every project. With `preview=1` it shows a sample. */
const lines = createQueueLines()
const panel = element('main', { class: 'queuePage' }, lines.root)
document.body.append(panel)

if (new URLSearchParams(location.search).get('preview') === '1') {
  document.body.classList.add('sample')
  lines.draw(queueSample)
} else {
  panel.hidden = true
  let drawn = ''
  pollFeeds([
    {
      everyMs: EVERY_MS,
      async read() {
        try {
          const answer = await readText(QUEUE_STATE)
          if (answer === drawn) return
          drawn = answer
          const queue = normalizeQueueOnStream(JSON.parse(answer))
          panel.hidden = !queue?.enabled
          if (queue?.enabled) lines.draw(queue)
        } catch (error) {
          // A name that a platform has removed meanwhile must not stay.
          panel.hidden = true
          drawn = ''
          throw error
        }
      },
    },
  ])
}
