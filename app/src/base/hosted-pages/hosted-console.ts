import { onOrigin } from './control-center-paths.ts'

export interface ConsoleLine {
  /** 0 to 3: verbose, info, warning, error. */
  level: number
  message: string
  /** The address of the script that wrote the line; empty for the page itself. */
  sourceId: string
}

export type ConsoleAction = (typeof markers)[keyof typeof markers] | 'broken-page'

/** What the page writes when it asks for something of the window. */
const markers = {
  QIV_OPEN_SEARCH: 'open-search',
  QIV_OPEN_CHAT_LENGTH: 'open-chat-length',
  QIV_CONFIRM_LEAVING: 'confirm-leaving',
  QIV_OPEN_TIKTOK_COMPATIBILITY: 'open-tiktok-setup',
} as const

const WARNING = 2
const FAULT = /uncaught|syntaxerror|referenceerror/i

/**
 * What a console line of the hosted page asks for. Only the control center's own lines count: providers' sign-in pages
 * and foreign frames write to the same console.
 */
export function consoleAction(line: ConsoleLine, shown: string, origin: string): ConsoleAction | undefined {
  if (!onOrigin(shown, origin) || (line.sourceId && !onOrigin(line.sourceId, origin))) return undefined
  if (Object.hasOwn(markers, line.message)) return markers[line.message as keyof typeof markers]
  return line.level >= WARNING && FAULT.test(line.message) ? 'broken-page' : undefined
}
