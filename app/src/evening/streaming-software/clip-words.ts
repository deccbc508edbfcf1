import type { ClipResult } from './bridge.ts'

export interface ClipWords {
  sentence: string
  state: 'good' | 'waiting' | 'bad'
}

/** What worked, in the order of the destinations; empty when nothing did. */
export function clipsMade(results: readonly ClipResult[]): string {
  return results.flatMap(({ ok, message }) => (ok ? [message] : [])).join(' ')
}

/** What became of a clip. */
export function clipWords(results: readonly ClipResult[]): ClipWords {
  const done = clipsMade(results)
  const failed = results.flatMap(({ ok, target, message }) => (ok ? [] : [`${target}: ${message}`])).join(' ')
  const outcome = done
    ? `✓ ${done}`
    : 'No clip command was confirmed successful. Check your destinations before retrying.'
  return {
    sentence: failed ? `${outcome} Needs attention: ${failed}` : outcome,
    state: !done ? 'bad' : failed ? 'waiting' : 'good',
  }
}
