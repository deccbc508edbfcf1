import type { QueueOnStream } from './game-queue.ts'

/** The live part that holds the queue as viewers may see it. */
export const STREAM_QUEUE = 'queue'
/** The queue's own browser source, and where it reads. */
export const QUEUE_PAGE = '/browser/game-queue'
export const QUEUE_STATE = '/game-queue-state'

export const queueSample: QueueOnStream = {
  title: 'Play with the community',
  enabled: true,
  mode: 'open',
  join: '!join',
  count: 4,
  partySize: 1,
  called: [{ name: 'Robin', platform: 'twitch' }],
  waiting: [
    { name: 'Ada', platform: 'youtube', position: 1 },
    { name: 'Sam', platform: 'kick', position: 2 },
    { name: 'Avery', platform: 'tiktok', position: 3 },
  ],
}
