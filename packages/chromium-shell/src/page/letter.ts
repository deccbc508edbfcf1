/** What goes between a page and the main process. */
export interface Letter {
  box: string
  /** Present when somebody waits for an answer. */
  id?: number
  channel: string
  input: unknown[]
  /** The names of the message ports that come along. */
  ports?: string[]
  error?: string
}

/** The box of message ports. Each port is a channel; a letter without input closes it. */
export const PORTS = 'port'
