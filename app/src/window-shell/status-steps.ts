/**
 * The order in which every status snapshot reaches the screen. A feature draws in the step that bears its name; a step
 * that nobody fills does nothing. Home comes before the other panels, so that a panel that fails never leaves it stale.
 */
export const statusSteps = [
  'chat-scope',
  'chat-composer',
  'authorization-recovery',
  'voices',
  'widget-inspector',
  'module-preferences',
  'guided-creator',
  'chat-audience',
  'spoken-names',
  'speech-output',
  'live-attention',
  'setup',
  'home',
  'connection-cards',
  'alert-delivery-scope',
  'header',
  'required-update',
  'service-messages',
  'team-speech-pause',
  'account',
  'beginner-setup',
  'feature-library',
  'countdown-packs',
  'subathon',
  'chat-widget',
] as const

export type StatusStep = (typeof statusSteps)[number]

/**
 * What happens once per snapshot that arrives (the first load and every push), before it is drawn: the session is
 * brought in line with it. Snapshots that an action returns are only drawn.
 */
export const arrivalSteps = [
  'chat-scope',
  'overlay-projects',
  'assistant-tiktok',
  'guided-creator',
  'chat-audience',
  'speech-output',
  'microphone',
  'stream-report',
  'stream-activity',
] as const

export type ArrivalStep = (typeof arrivalSteps)[number]

export interface StatusChange {
  /** The creator whose data the window may show: the creator id while paired, else an empty text. */
  readonly creator: string
  /** That creator differs from the one whom these steps saw before. */
  readonly creatorChanged: boolean
}
