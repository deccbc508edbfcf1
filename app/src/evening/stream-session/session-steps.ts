/**
 * What belongs to the start and the end of a stream session, in the order in which it happens. A feature adds its part
 * from its own folder, with `atStart` and `atEnd` of the session in the main window or in the main process.
 */

/** The main window; "main-process" stands for the lists of the main process below. */
export const startSteps = ['main-process', 'stream-report', 'chat-readers', 'microphone', 'compact-live'] as const

/**
 * The report has been saved by then, or nothing ends. Readers take leave of the service, which can keep them waiting; the
 * timer ends with the press.
 */
export const endSteps = [
  'main-process',
  'chat-readers',
  'speech',
  'microphone',
  'goals',
  'games',
  'chat',
  'sponsors',
  'compact-live',
  'after-stream',
] as const

export type StartStep = (typeof startSteps)[number]
export type EndStep = (typeof endSteps)[number]

export const mainStartSteps = ['alerts', 'tiktok', 'stream-report', 'sponsors', 'games', 'check-in'] as const

export const mainEndSteps = [
  'subathon',
  'goals',
  'stream-report',
  'sponsors',
  'charity',
  'games',
  'credits',
  'check-in',
] as const

export type MainStartStep = (typeof mainStartSteps)[number]
export type MainEndStep = (typeof mainEndSteps)[number]
