import { createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'

/** An alert is read alone. Sponsors have paid to be seen, and the others that stay show no words to read. */
export const alertRoom = createSharedRoom({
  topic: 'alerts ',
  className: 'underAlert',
  staying: ['alert', 'wheel', 'entry', 'credits', 'sponsor', 'camera', 'gameplay', 'tavrins', 'watermark'],
})
