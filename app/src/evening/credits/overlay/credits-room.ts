import { areaIn, createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'
import type { Area } from '../../../stream/widget-places/area.ts'

/** The share of the roll's height, above and below, that its panel leaves free. What only touches that stays. */
const FREE = 0.03

/** Names can't be read over a chat, a goal or a giveaway that takes entries. Alerts are news, and the others show no words. */
const creditsRoom = createSharedRoom({
  topic: 'credits ',
  className: 'underCredits',
  staying: ['credits', 'camera', 'gameplay', 'alert'],
})

function rollIn(canvas: HTMLElement, box: HTMLElement): Area {
  const { top, bottom, ...sides } = areaIn(canvas, box)
  const free = (bottom - top) * FREE
  return { ...sides, top: top + free, bottom: bottom - free }
}

/** Makes room for the credits on their own page, and tells the page that lies over it. */
export function createCreditsRoom(canvas: HTMLElement, box: HTMLElement, preview: boolean): (rolls: boolean) => void {
  const take = creditsRoom.create({ canvas, preview })
  return (rolls) => take(rolls && box.isConnected ? () => rollIn(canvas, box) : undefined)
}

/** For the page that lies over the credits: what covers their names leaves it, too. */
export const creditsRoomWidget = creditsRoom.widget
