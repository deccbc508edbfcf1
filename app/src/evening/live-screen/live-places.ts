/** The parts of the Live screen, from top to bottom. `doing`, `needing` and `happening` stand beside the chat. */
export type LivePart = 'heading' | 'actions' | 'chat' | 'doing' | 'needing' | 'happening' | 'secondary'

/**
 * Where things stand on the Live screen, in the order in which they are read. A feature takes the place that bears its
 * name. The last ones show beside the game alone.
 */
export const livePlaces = {
  'chat-voice': 'heading',
  'clip-news': 'heading',
  'speech-pause': 'actions',
  clips: 'actions',
  chat: 'chat',
  'sender-names': 'chat',
  tools: 'doing',
  counters: 'needing',
  'earned-giveaways': 'needing',
  attention: 'needing',
  questions: 'needing',
  events: 'happening',
  'tiktok-gifts': 'happening',
  scenes: 'happening',
  'desktop-voice': 'happening',
  viewers: 'secondary',
  'pinned-widgets': 'secondary',
  'clear-chat': undefined,
  'required-update': undefined,
} as const satisfies Record<string, LivePart | undefined>

export type LivePlace = keyof typeof livePlaces

/** How the screen is shown: in its page, in the broadcast studio's dock, or as a narrow window beside the game. */
export type LiveView = 'page' | 'dock' | 'compact'
