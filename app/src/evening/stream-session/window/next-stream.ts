import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SessionNote } from './session-note.ts'

const STREAM_OVER = 'All observed LIVE platforms ended. Your report was saved.'
const UNREAD = 'You are live, and this computer doesn’t read your chat. Start Dazivo Dirududov to go on.'

export interface EarlierRun {
  /** It left its report open. */
  leftOpen(): Promise<boolean>
  /** The stream itself ended with it. */
  ended(): boolean
}

export interface NextStream {
  /** The session has ended because its stream was over everywhere. */
  streamOver(): void
  /** Another session starts. */
  started(): void
}

/**
 * Says that a stream goes on while this computer doesn't read its chat: the next one after a session that ended by
 * itself, and one in whose middle the app was closed.
 */
export function followNextStream(
  { status, provideTrouble }: Pick<Shell, 'status' | 'provideTrouble'>,
  note: SessionNote,
  earlier: EarlierRun,
): NextStream {
  /** Platforms are reported live for a while after their end. */
  let after: 'nothing' | 'end' | 'silence' = 'nothing'
  /** The creator who was live when this window first heard of it. */
  let seenLive = ''
  let isMissed = false
  const isLive = () => (status.current?.livePlatforms ?? []).length > 0
  const isSilent = () => isLive() && !status.assistantRunning && !earlier.ended()

  const tellHeader = provideTrouble(() => (isMissed ? { sentence: UNREAD, loses: 'chat' } : undefined))

  function tellSilence(): void {
    after = 'nothing'
    note.tell('')
    isMissed = isSilent()
    tellHeader()
  }

  async function lookForInterrupted(creator: string): Promise<void> {
    const interrupted = await earlier.leftOpen().catch(() => false)
    if (interrupted && status.creator === creator && isSilent()) tellSilence()
  }

  status.draw((_, { creator }) => {
    if (isMissed && !isSilent()) {
      isMissed = false
      tellHeader()
    }
    if (after === 'end' && !isLive()) after = 'silence'
    if (!isLive()) return
    if (after === 'silence') tellSilence()
    if (creator === seenLive) return
    seenLive = creator
    if (isSilent()) void lookForInterrupted(creator)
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
