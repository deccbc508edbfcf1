import { createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'

/**
 * While a giveaway takes entries, its wheel stands over whatever has its place there. Of a list that it hides for the most
 * part, only torn edges would be left.
 */
export const wheelRoom = createSharedRoom({
  topic: 'wheel ',
  className: 'underWheel',
  staying: ['wheel', 'entry', 'alert', 'credits', 'sponsor', 'camera', 'gameplay', 'watermark'],
  share: 0.5,
  narrowed: ['chat', 'events'],
})
