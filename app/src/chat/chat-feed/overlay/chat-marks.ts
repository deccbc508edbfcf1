import type { PlatformId } from '../../../base/core/platforms.ts'
import type { ChatRole } from '../../../base/core/service-contract.ts'

/** Filled shapes on a square of 24, plain enough to be told apart at the height of a letter. */

export const platformMarks: Readonly<Record<PlatformId, string>> = {
  // A speech bubble, a K, a play button, a note and a play button in a frame.
  twitch: 'M6 4h13v9.5L15.5 17H12l-3 3v-3H5V7zM10 7.5v4.5h1.8V7.5zm4.4 0v4.5h1.8V7.5z',
  kick: 'M6 4h4.4v5h1.8V7h1.9V4H19v4.6h-1.9v1.9h-1.8v3h1.8v1.9H19V20h-4.9v-3h-1.9v-2h-1.8v5H6z',
  youtube: 'M8 5.2v13.6c0 .8.9 1.3 1.6.9l11-6.8c.6-.4.6-1.4 0-1.8l-11-6.8C8.9 3.9 8 4.4 8 5.2z',
  tiktok:
    'M12.2 3.5h3.2c.3 2.3 1.7 3.9 4.1 4.1v3.2c-1.5 0-2.9-.5-4.1-1.3v6.1a5.2 5.2 0 1 1-5.9-5.1v3.3a2 2 0 1 0 2.7 1.9z',
  rumble:
    'M7 3.8c-1.2 2.6-1.8 5.3-1.8 8.2S5.8 17.6 7 20.2c5.3-1.2 9.4-3.9 12.2-8.2C16.4 7.7 12.3 5 7 3.8zM10 8.6l5.2 3.4-5.2 3.4z',
}

const crown = 'M2.5 7.2l4.6 3.4L12 3.5l4.9 7.1 4.6-3.4-1.8 11.3H4.3z'

export const roleMarks: Readonly<Record<ChatRole, string>> = {
  broadcaster: crown,
  owner: crown,
  moderator:
    'M12 1.8l8.5 3v6.3c0 5.2-3.4 8.9-8.5 11.1-5.1-2.2-8.5-5.9-8.5-11.1V4.8zm4.2 6.6l-5.4 5.4-2.6-2.6-1.8 1.8 4.4 4.4 7.2-7.2z',
  vip: 'M6.6 3.5h10.8L22 9.3 12 21.5 2 9.3z',
  subscriber: 'M12 1.8l3.1 6.5 7.1.9-5.2 4.9 1.4 7.1L12 17.7l-6.4 3.5L7 14.1 1.8 9.2l7.1-.9z',
}
