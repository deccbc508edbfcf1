import { createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'

/**
 * An alert is read alone. Sponsors have paid to be seen, and the others that stay show no words to read. What
 * only touches the card's edge stands beside it, and can be read as well.
 */
export const alertRoom = createSharedRoom({
  topic: 'alerts ',
  className: 'underAlert',
  staying: ['alert', 'wheel', 'entry', 'credits', 'sponsor', 'camera', 'gameplay', 'tavrins', 'watermark'],
  share: 0.1,
})
