import type { DevtoolsSession } from '../chromium/devtools.ts'

/** How often a page is asked for a sign of life, and how long it may take to give one. */
const INTERVAL = 1000
const PATIENCE = 4000

/** Notices a page that hangs, and when it goes on. */
export function watchPulse(session: DevtoolsSession, changed: (responsive: boolean) => void): () => void {
  let late: NodeJS.Timeout | undefined
  let hangs = false
  const answered = () => {
    clearTimeout(late)
    late = undefined
    if (hangs) changed(true)
    hangs = false
  }
  const ask = () => {
    if (late) return
    late = setTimeout(() => {
      hangs = true
      changed(false)
    }, PATIENCE)
    // A page that crashed hangs no more; its end is told elsewhere.
    session.send('Runtime.evaluate', { expression: '0' }).then(answered, answered)
  }
  const timer = setInterval(ask, INTERVAL)
  return () => {
    clearInterval(timer)
    clearTimeout(late)
  }
}
