/** A main process's sentence, without what the bridge puts before it. */
export function bareMessage(error: unknown, otherwise: string): string {
  const message = error instanceof Error ? error.message : ''
  return message.replace(/^Error invoking remote method '[^']*': (?:Error: )?/, '') || otherwise
}
