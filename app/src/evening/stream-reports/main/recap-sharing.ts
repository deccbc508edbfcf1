/*
 * Wires two bridge requests to their controllers: one reviews video files attached to a report,
 * the other shares thanks with supporters. The controllers get functions instead of values, so
 * account, store and shelf are asked at the time of each request. What differs here from plain
 * forwarding is how failures are told and which supporters' data is handed on.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import { streamReportsBridge } from '../bridge.ts'
import { thankable } from '../thankable.ts'
import { ClipReviewError, clipExtensions, clipReviewController, inspectClipFile } from './clip-review.ts'
import type { ReportShelf } from './report-shelf.ts'
import type { RunningReport } from './running-report.ts'
import { createSupporterSharing } from './stream-thanks-sharing.ts'

const CHANGE_IN_DOUBT =
  'Could not confirm the attachment change. Refresh recaps before retrying. Your video file has not been deleted.'
const NOT_OPENED = 'Could not open the video or folder. Check your default player or choose the file again.'

/** Ties a report to what the creator has elsewhere: videos on this computer, and places to say thank you. */
export function shareRecaps(
  core: Core,
  report: RunningReport,
  shelf: ReportShelf,
  words: Pick<StreamWords, 'isRemoved' | 'posted'>,
): void {
  const { account, bridge, desktop } = core

  const review = clipReviewController({
    scope: () => account.scope(),
    load: () => report.store.load(),
    settled: () => report.settled(),
    keep: (recapId, change) => shelf.keep(recapId, change),
    choose: () => core.chooseFile('Choose a saved video', { name: 'Videos', extensions: clipExtensions }),
    inspect: inspectClipFile,
    async open(path) {
      // A failure to open comes back as text, not as a rejection, so it has to be thrown to reach
      // the handler's catch below.
      const failure = await desktop.shell.openPath(path)
      if (failure) throw new Error(failure)
    },
    reveal: (path) => desktop.shell.showItemInFolder(path),
  })
  bridge.handle(streamReportsBridge.reviewClipFile, (request) =>
    review(request).catch((error: unknown) => {
      // These errors already carry a message for the creator; others are replaced by a general one
      // and stay as its cause.
      if (error instanceof ClipReviewError) throw error
      const { action } = record(request)
      // An attach or remove may have been stored before it failed, so its message asks for a
      // refresh before another try. Other actions get the message about opening.
      throw new Error(action === 'attach' || action === 'remove' ? CHANGE_IN_DOUBT : NOT_OPENED, { cause: error })
    }),
  )

  const share = createSupporterSharing({
    creator: () => account.creatorId,
    async find(recapId) {
      const recap = await shelf.find(recapId)
      // A report that isn't found is passed on as it is; a found one goes through the chat's
      // removed and posted words first.
      return recap && thankable(recap, words)
    },
    copy: (text) => desktop.clipboard.writeText(text),
    async open(address) {
      // A relative address is resolved against the service's base, while an absolute one keeps its
      // own host. A browser that wasn't opened becomes an error, so the share can't pass for done.
      if (!(await core.openInBrowser(new URL(address, core.apiBase).href))) throw new Error('No secure address.')
    },
  })
  bridge.handle(streamReportsBridge.shareStreamThanks, share)
}
