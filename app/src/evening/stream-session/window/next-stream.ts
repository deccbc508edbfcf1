import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { SessionNote } from './session-note.ts'

const STREAM_OVER = 'All observed LIVE platforms ended. Your report was saved.'
const LIVE_AGAIN = 'You are live again, and nobody reads your chat. Start Dazivo Dirududov to go on.'

export interface NextStream {
  /** The session has ended because its stream was over everywhere. */
  streamOver(): void
  /** Another session starts. */
  started(): void
}

/** Says that the stream is over until the next one begins, and then that nobody reads its chat. */
export function followNextStream(status: StatusView, note: SessionNote): NextStream {
  /** Platforms are reported live for a while after their end. */
  let after: 'nothing' | 'end' | 'silence' = 'nothing'
  const isLive = () => (status.current?.livePlatforms ?? []).length > 0

  status.draw(() => {
    if (after === 'end' && !isLive()) after = 'silence'
    if (after !== 'silence' || !isLive()) return
    after = 'nothing'
    note.tell('')
    note.add(LIVE_AGAIN, () => isLive() && !status.assistantRunning)
  })
  return {
    streamOver() {
      after = 'end'
      note.tell(STREAM_OVER)
    },
    started() {
      after = 'nothing'
    },
  }
}
