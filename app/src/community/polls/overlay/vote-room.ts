import { overlayWidgetIds } from '../../../stream/overlay-projects/widget-placement.ts'
import { createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'

/**
 * On a full picture, the queue has its place where votes are. Behind a vote only a torn edge would be left of it, and its
 * names would show through the answers.
 */
export const voteRoom = createSharedRoom({
  topic: 'vote ',
  className: 'underVote',
  staying: overlayWidgetIds.filter((id) => id !== 'queue'),
  share: 0.5,
})
