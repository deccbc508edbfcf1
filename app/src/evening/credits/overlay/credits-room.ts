import './credits-room.css'
import { record } from '../../../base/core/normalize.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { openProjectChannel } from '../../../stream/stream-design/overlay/stream-moments.ts'

const TOPIC = 'credits '

/** Milliseconds after which both pages look again for widgets that have come since. */
const TOLD_EVERY = 2000
/** A page that hears nothing for so long shows everything again. */
const FORGOTTEN_AFTER = 10_000

/** The share of the roll's height, above and below, in which names fade away. What only touches that stays. */
const FADES = 0.05

/** These stay over the names: alerts and winners are news, and the others show no words. */
const staying: readonly unknown[] = ['credits', 'camera', 'gameplay', 'alert', 'wheel', 'entry']

/** In shares of the picture. */
interface Area {
  left: number
  top: number
  right: number
  bottom: number
}

function areaIn(canvas: HTMLElement, box: HTMLElement): Area {
  const { left: x, top: y, width, height } = canvas.getBoundingClientRect()
  const { left, top, right, bottom } = box.getBoundingClientRect()
  return {
    left: (left - x) / width,
    top: (top - y) / height,
    right: (right - x) / width,
    bottom: (bottom - y) / height,
  }
}

function rollIn(canvas: HTMLElement, box: HTMLElement): Area {
  const { top, bottom, ...sides } = areaIn(canvas, box)
  const faded = (bottom - top) * FADES
  return { ...sides, top: top + faded, bottom: bottom - faded }
}

/** Names can't be read over a chat or a goal, so these leave for as long as the roll passes them. */
function leaveRoom(canvas: HTMLElement, roll: Area | undefined): void {
  for (const other of canvas.querySelectorAll<HTMLElement>(':scope > [data-widget]')) {
    const own = areaIn(canvas, other)
    const meets =
      roll && own.left < roll.right && own.right > roll.left && own.top < roll.bottom && own.bottom > roll.top
    other.classList.toggle('underCredits', meets === true && !staying.includes(other.dataset.widget))
  }
}

/** Makes room for the credits on their own page, and tells the page that lies over it. */
export function createCreditsRoom(canvas: HTMLElement, box: HTMLElement, preview: boolean): (rolls: boolean) => void {
  let channel: BroadcastChannel | undefined
  let telling: ReturnType<typeof setInterval> | undefined
  function makeRoom(area?: Area): void {
    leaveRoom(canvas, area)
    channel?.postMessage({ area })
  }
  return (rolls) => {
    const area = rolls && box.isConnected ? rollIn(canvas, box) : undefined
    if (area && !preview) channel ??= openProjectChannel(TOPIC)
    clearInterval(telling)
    makeRoom(area)
    if (area) telling = setInterval(() => makeRoom(rollIn(canvas, box)), TOLD_EVERY)
  }
}

/** For the page that lies over the credits: what covers their names leaves it, too. */
export const creditsRoomWidget: WidgetEntry = {
  create({ canvas, preview }) {
    let forgetting: ReturnType<typeof setTimeout> | undefined
    const channel = preview ? undefined : openProjectChannel(TOPIC)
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
}
