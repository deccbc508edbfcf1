/** Where a project's page tells that it came on air, or left it. */
export const COUNTDOWN_ACTIVATION = '/countdown-activation'

/** The live part that lets a page tell so: for whom, and with which key. */
export const COUNTDOWN_ACCESS = 'countdownAccess'

export interface CountdownAccess {
  /** Stands for the creator whose project the page shows. */
  creator: string
  /** Opens this one route, for as long as the app runs. */
  token: string
}
