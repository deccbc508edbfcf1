/*
 * Starts the control center as a process of its own, prints where it listens as one line of JSON,
 * and closes it on a signal or a lost parent channel.
 */
import { join } from 'node:path'
import { LOCAL_CONTROL_CENTER } from './contract.ts'
import { startControlCenter } from './server.ts'

/**
 * An empty variable falls back to the default, while the text `0` counts and asks for a free port.
 */
const port = Number(process.env.QIV_CONTROL_CENTER_PORT || new URL(LOCAL_CONTROL_CENTER).port)
const data = process.env.QIV_CONTROL_CENTER_DATA || join(process.cwd(), '.run', 'control-center')

try {
  const center = await startControlCenter({ port, data })
  const { origin, certificate, spki } = center
  console.log(JSON.stringify({ origin, certificate, spki }))
  // Exits even if closing fails.
  const stop = () => center.close().finally(() => process.exit())
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, stop)
  // Whoever started it through a channel of theirs has ended.
  process.once('disconnect', stop)
} catch (error) {
  console.error(sentenceOf(error))
  process.exitCode = 1
}

function sentenceOf(error: unknown): string {
  if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') {
    return `Port ${port} is taken, perhaps by another control center. Stop that one, or set QIV_CONTROL_CENTER_PORT to a free port.`
  }
  return `The control center could not start: ${error instanceof Error ? error.message : error}`
}
