/*
 * Posts one action as JSON to the control center, trusting the certificate in the given file, and
 * returns the parsed answer.
 */
import { readFile } from 'node:fs/promises'
import { askCenter } from '../packages/control-center/src/ask-center.ts'
import type { LocalControlCenter } from './launch.ts'

/** Asks the control center's hand for something, as a person would on its page. */
export async function askHand(
  { origin, certificate }: Pick<LocalControlCenter, 'origin' | 'certificate'>,
  action: object,
): Promise<Record<string, unknown>> {
  const trusting = { ca: await readFile(certificate), headers: { 'content-type': 'application/json' } }
  const { status, text } = await askCenter(`${origin}/hand`, { ...trusting, method: 'POST' }, JSON.stringify(action))
  // Parsed before the status is looked at, because the error below takes its words from the same
  // JSON.
  const answer = JSON.parse(text) as Record<string, unknown>
  if (status !== 200) throw new Error(String(answer.error))
  return answer
}
