/** What the shell's part of a page's own world gets from the shell's world beside it. */
export interface PageServices {
  /** Whether this page may embed others. */
  webViews: boolean
  invoke(channel: string, ...input: unknown[]): Promise<unknown>
  send(channel: string, ...input: unknown[]): void
  listen(channel: string, listener: (...input: unknown[]) => void): void
  /** Holds the page until the main process has answered. Undefined when the page's policy forbids the question. */
  askNow(channel: string, input: unknown): unknown
}

/** What a page wants to show of the screen. */
export interface ScreenWish {
  audio: boolean
  video: boolean
  /** The app named the source itself. */
  chosen: boolean
}

/** The name under which they cross. No app exposes anything under it. */
export const SERVICES = 'qiv:services'

/** The channel of a guest's methods. An app reads this name in the errors of a failed call, as in the real shell. */
export const GUEST_CALL = 'GUEST_VIEW_MANAGER_CALL'
