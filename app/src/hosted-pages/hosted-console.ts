import { onOrigin } from './control-center-paths.ts'

export interface ConsoleLine {
  /** 0 to 3: verbose, info, warning, error. */
  level: number
  message: string
  /** The address of the script that wrote the line; empty for the page itself. */
  sourceId: string
}

export type ConsoleAction = 'open-chat-length' | 'open-tiktok-setup' | 'broken-page'

const WARNING = 2
const FAULT = /uncaught|syntaxerror|referenceerror/i

/**
 * What a console line of the hosted page asks for. Only the control center's own lines count: providers' sign-in pages
 * and foreign frames write to the same console.
 */
export function consoleAction(line: ConsoleLine, shown: string, origin: string): ConsoleAction | undefined {
  if (!onOrigin(shown, origin) || (line.sourceId && !onOrigin(line.sourceId, origin))) return undefined
  if (line.message === 'QIV_OPEN_CHAT_LENGTH') return 'open-chat-length'
  if (line.message === 'QIV_OPEN_TIKTOK_COMPATIBILITY') return 'open-tiktok-setup'
  return line.level >= WARNING && FAULT.test(line.message) ? 'broken-page' : undefined
}
