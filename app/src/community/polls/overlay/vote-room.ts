import { createSharedRoom } from '../../../stream/overlay-widgets/overlay/shared-room.ts'

/**
 * On a full picture, a vote stands where others do. Of what it hides for the most part only torn edges would be left, so it
 * comes back after the vote. Whoever pays for the stream stays.
 */
export const voteRoom = createSharedRoom({
  topic: 'vote ',
  className: 'underVote',
  staying: ['poll', 'alert', 'wheel', 'entry', 'credits', 'sponsor', 'camera', 'gameplay'],
  share: 0.5,
})
