import type { StreamNote } from '../stream-session/stream-report.ts'
import type { ClipResult } from './bridge.ts'

export interface ClipWords {
  sentence: string
  state: 'good' | 'waiting' | 'bad'
  /** What the stream report keeps of it. */
  note?: StreamNote
}

/** What became of a clip, in the order of its destinations. */
export function clipWords(results: readonly ClipResult[], now = Date.now()): ClipWords {
  const done = results.flatMap(({ ok, message }) => (ok ? [message] : [])).join(' ')
  const failed = results.flatMap(({ ok, target, message }) => (ok ? [] : [`${target}: ${message}`])).join(' ')
  const outcome = done
    ? `✓ ${done}`
    : 'No clip command was confirmed successful. Check your destinations before retrying.'
  return {
    sentence: failed ? `${outcome} Needs attention: ${failed}` : outcome,
    state: !done ? 'bad' : failed ? 'waiting' : 'good',
    ...(done && {
      note: { type: 'clip', title: 'Clip command completed', detail: done, referenceId: `clip:${now}` },
    }),
  }
}
