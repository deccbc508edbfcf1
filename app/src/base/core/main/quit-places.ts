/**
 * Everything that may have to happen before the app ends, in the order in which it happens. A feature takes its place by
 * name; a place whose feature isn't there, or has nothing to do, is passed over.
 */
export const quitPlaces = {
  /** Each must be confirmed closed, or the app stays open. */
  close: ['broadcast setup', 'live session', 'preview', 'recording', 'prepared graphics', 'frame designer'],
  /**
   * Each must be safely written, or the app stays open. The report pauses first and is written last, with the support of
   * a stream's last seconds. Whoever won a draw is told before the chats are left to another computer.
   */
  save: [
    'sign-out',
    'overlay edits',
    'report pause',
    'subathon',
    'sponsors',
    'winner',
    'chat position',
    'alert trails',
    'follows',
    'last support',
    'reports',
  ],
  /** Nothing keeps the app open any more, and no page is left. */
  release: [
    'countdown link',
    'check-ins',
    'charity',
    'chat',
    'tiktok',
    'speech recognition',
    'local conversation',
    'voices',
    'overlay server',
    'programs',
  ],
  /** The very last, synchronous writes. */
  end: ['polls', 'support counters', 'crowd', 'shortcuts', 'tray'],
} as const

export type QuitPlace<Step extends keyof typeof quitPlaces> = (typeof quitPlaces)[Step][number]
