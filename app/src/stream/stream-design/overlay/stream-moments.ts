import { boundedNumber, record } from '../../../base/core/normalize.ts'
import { channelName, LARGEST_MOMENT, MOMENT_EVENT, type StreamMoment } from '../stream-moment.ts'

const LONGEST_KIND = 32
const CHANNEL_MESSAGE = 'qiv-stream-moment'
export const FOLLOWED_MOMENT = 'qiv-design-moment'

/** Tells everything on a page of a moment. Decorations hear the event; no widget is reached by name. */
export function tellMoment(page: Document, kind: string, size?: unknown): void {
  const larger = boundedNumber(size, 1, LARGEST_MOMENT, 1)
  const event = new CustomEvent(MOMENT_EVENT, { detail: kind })
  page.dispatchEvent(larger > 1 ? Object.assign(event, { qivSize: larger }) : event)
}

/** Raises a moment on this page, and in the frames that follow its design. */
export function raiseStreamMoment(kind: unknown, page: Document = document, size?: number): void {
  if (typeof kind !== 'string' || kind === '' || kind.length > LONGEST_KIND) return
  tellMoment(page, kind, size)
  const larger = boundedNumber(size, 1, LARGEST_MOMENT, 1)
  const message = { type: FOLLOWED_MOMENT, kind, ...(larger > 1 && { size: larger }) }
  for (const frame of page.querySelectorAll<HTMLIFrameElement>('iframe[data-qiv-design-follow]')) {
    try {
      frame.contentWindow?.postMessage(message, location.origin)
    } catch {
      // It is just being replaced.
    }
  }
}

/** Leads to the project's other page. Whatever isn't a moment has a topic, and with it a channel of its own. */
export function openProjectChannel(topic = ''): BroadcastChannel {
  return new BroadcastChannel(topic + channelName(location.pathname, location.search, innerWidth, innerHeight))
}

/** For the page that plays alerts: raises a moment there and on the project's other page. A preview keeps it to itself. */
export function createMomentSender(preview: boolean): (moment: StreamMoment) => void {
  let channel: BroadcastChannel | undefined
  return ({ kind, size }) => {
    if (!preview) {
      channel ??= openProjectChannel()
      channel.postMessage(size > 1 ? { type: CHANNEL_MESSAGE, kind, size } : kind)
    }
    raiseStreamMoment(kind, document, size)
  }
}

/** For the other page. */
export function hearStreamMoments(): void {
  openProjectChannel().onmessage = ({ data }) => {
    if (typeof data === 'string') raiseStreamMoment(data)
    const { type, kind, size } = record(data)
    if (type === CHANNEL_MESSAGE) raiseStreamMoment(kind, document, Number(size))
  }
}
