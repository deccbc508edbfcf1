/*
 * Tells the hosted page what the session reads and which platforms are on standby. Page loads,
 * session changes and status draws all run the same sync, which sends only what differs from the
 * last telling.
 */
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import { executeRemoteControlScript, type HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import readerNotice from './hosted/reader-notice.ts?script'

/** What the hosted page says in place of its own switches; empty without a session. */
function readerNoticeText(running: boolean, reading: readonly PlatformId[]): string {
  if (!running) return ''
  const names = reading.map((platform) => platformNames[platform]).join(', ')
  // Without platforms `names` is empty and `&&` passes that on, so the sentence simply lacks this
  // part.
  const what = names && ` and reading ${names} chat`
  return `Dazivo Dirududov is active${what}. Use End Dazivo Dirududov to stop the session, or manage individual readers in Audience & Chat.`
}

/** Keeps the reader switches of the hosted page in step with the session. */
export function followRemoteChatControls({ status, session }: Shell, { page }: Pick<HostedPages, 'page'>): void {
  let told = ''

  function syncRemoteChatControls(): void {
    // Leaves `told` untouched, so the news still goes out once the page is ready.
    if (!page.remotePageReady) return
    const { activePlatforms = [], standbyPlatforms: elsewhere = [] } = status.current ?? {}
    const reading = activePlatforms.filter((platform) => !elsewhere.includes(platform))
    const sentence = readerNoticeText(status.assistantRunning, reading)
    // The revision is part of the comparison, so the same sentence is sent again after it changes.
    const news = JSON.stringify([page.state.revision, sentence, elsewhere])
    if (news === told) return
    told = news
    void executeRemoteControlScript(page.view, readerNotice, 'showReaderNotice', sentence, elsewhere)
  }

  page.view.addEventListener('did-finish-load', syncRemoteChatControls)
  session.changed.add(syncRemoteChatControls)
  status.draw(syncRemoteChatControls)
}
