import './shared-room.css'
import { record } from '../../../base/core/normalize.ts'
import { openProjectChannel } from '../../stream-design/overlay/stream-moments.ts'
import { type Area, shared, sizeOf } from '../../widget-places/area.ts'
import type { Stage } from './stage.ts'
import type { WidgetEntry } from './widget.ts'

/** Milliseconds after which both pages look again for widgets that have come since. */
const TOLD_EVERY = 2000
/** A page that hears nothing for so long shows everything again. */
const FORGOTTEN_AFTER = 10_000

/** Where a box stands, in shares of the picture. */
export function areaIn(canvas: HTMLElement, box: HTMLElement): Area {
  const { left: x, top: y, width, height } = canvas.getBoundingClientRect()
  const { left, top, right, bottom } = box.getBoundingClientRect()
  return {
    left: (left - x) / width,
    top: (top - y) / height,
    right: (right - x) / width,
    bottom: (bottom - y) / height,
  }
}

export interface SharedRoomOptions {
  /** Names the channel between the two pages. */
  topic: string
  /** What a widget wears that gives way. */
  className: string
  /** The widgets that never do. */
  staying: readonly string[]
  /** The share of a widget that has to be covered before it gives way. Without it, any touch will do. */
  share?: number
  /** Lists that are only covered at one side, and write beside that meanwhile. */
  narrowed?: readonly string[]
}

/** Less than this share of its width is too little for a list. */
const NARROWEST = 0.6

/** What a list leaves free at its sides, as its padding, so that it isn't covered there. */
function besideArea(own: Area, area: Area): string {
  if (shared(own, area) === 0) return ''
  const [left, right] = [area.right - own.left, own.right - area.left]
  if (Math.min(left, right) > (1 - NARROWEST) * (own.right - own.left)) return ''
  return left < right ? `0 0 0 ${(100 * left).toFixed(1)}%` : `0 ${(100 * right).toFixed(1)}% 0 0`
}

/** Leads to the page beside this one: on stream, or in the very preview that shows both. */
function openRoomChannel(topic: string, preview: boolean): BroadcastChannel | undefined {
  const view = new URLSearchParams(location.search).get('view')
  if (view) return openProjectChannel(`view ${view} ${topic}`)
  return preview ? undefined : openProjectChannel(topic)
}

export interface SharedRoom {
  /**
   * For the page of whoever needs the room: takes it where that stands now, and gives it back when nothing is said. Of the
   * widgets on that very page, those that lie `above` may stay for this time.
   */
  create(stage: Pick<Stage, 'canvas' | 'preview'>): (where?: () => Area, above?: readonly string[]) => void
  /** For the project's other page. */
  readonly widget: WidgetEntry
}

/** Lets something that comes for a while be read alone: widgets that it meets give way, on both pages of a project. */
export function createSharedRoom({
  topic,
  className,
  staying,
  share = 0,
  narrowed = [],
}: SharedRoomOptions): SharedRoom {
  const isCovered = (own: Area, area: Area) => shared(own, area) > share * sizeOf(own)

  function leaveRoom(canvas: HTMLElement, area: Area | undefined, above: readonly string[] = []): void {
    for (const other of canvas.querySelectorAll<HTMLElement>(':scope > [data-widget]')) {
      const mayLeave = area !== undefined && ![...staying, ...above].includes(other.dataset.widget ?? '')
      const own = areaIn(canvas, other)
      other.classList.toggle(className, mayLeave && isCovered(own, area))
      if (narrowed.includes(other.dataset.widget ?? '')) other.style.padding = area ? besideArea(own, area) : ''
    }
  }

  return {
    create({ canvas, preview }) {
      let channel: BroadcastChannel | undefined
      let telling: ReturnType<typeof setInterval> | undefined
      function makeRoom(area?: Area, above?: readonly string[]): void {
        leaveRoom(canvas, area, above)
        channel?.postMessage({ area })
      }
      return (where, above) => {
        clearInterval(telling)
        if (where) channel ??= openRoomChannel(topic, preview)
        makeRoom(where?.(), above)
        if (where) telling = setInterval(() => makeRoom(where(), above), TOLD_EVERY)
      }
    },
    widget: {
      create({ canvas, preview }) {
        let forgetting: ReturnType<typeof setTimeout> | undefined
        const channel = openRoomChannel(topic, preview)
        if (channel) {
          channel.onmessage = ({ data }) => {
            const { area } = record(data)
            leaveRoom(canvas, area as Area | undefined)
            clearTimeout(forgetting)
            forgetting = setTimeout(() => leaveRoom(canvas, undefined), FORGOTTEN_AFTER)
          }
        }
        return { update() {}, show() {}, lost() {}, dispose: () => channel?.close() }
      },
    },
  }
}
