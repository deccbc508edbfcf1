/*
 * Turns console calls and uncaught exceptions, as the debugging protocol reports them, into lines
 * of one shape and hands each to a single listener.
 */
import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { DevtoolsSession } from '../chromium/devtools.ts'

export type ConsoleLine = Pick<
  Electron.WebContentsConsoleMessageEventParams,
  'level' | 'message' | 'lineNumber' | 'sourceId'
>

/**
 * Types not listed here, such as log, become info.
 */
const LEVELS: Record<string, ConsoleLine['level']> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
}

function called({ type, args, stackTrace }: Protocol.Runtime.ConsoleAPICalledEvent): ConsoleLine {
  // The innermost frame is where the call was made. The protocol counts lines from zero, hence the
  // added one; without a stack the line is 1.
  const [place] = stackTrace?.callFrames ?? []
  return {
    level: LEVELS[type] ?? 'info',
    message: args.map(({ value, description }) => String(value ?? description)).join(' '),
    lineNumber: (place?.lineNumber ?? 0) + 1,
    sourceId: place?.url ?? '',
  }
}

function threw({ text, exception, lineNumber, url = '' }: Protocol.Runtime.ExceptionDetails): ConsoleLine {
  // Drops the stack below the first line, leaving for example "Uncaught Error: boom".
  const [reason = ''] = (exception?.description ?? String(exception?.value ?? '')).split('\n')
  return { level: 'error', message: `${text} ${reason}`, lineNumber: lineNumber + 1, sourceId: url }
}

/** Hears what a page's scripts write and what they fail to catch. */
export function watchConsole(session: DevtoolsSession, heard: (line: ConsoleLine) => void): void {
  session.on('Runtime.consoleAPICalled', (call) => heard(called(call)))
  session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => heard(threw(exceptionDetails)))
}
