/*
 * Handles requests to attach, remove, open or reveal a video file for one marker or clip of a
 * report. The returned function picks the action, notes who is signed in, loads the reports and
 * builds `check`, which looks up the report and the moment anew on each call. The actions repeat
 * that check between their waiting steps, because the creator, the report or the attachment may
 * change meanwhile. Dialogs, storage and the opening of files are left to the host.
 */
import { realpath, stat } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import type { AccountScope } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { ClipReviewRequest } from '../bridge.ts'
import type { ClipFile, RecapMoment, StoredRecaps, StreamRecap } from '../stream-recap.ts'

export const clipExtensions = ['mp4', 'mkv', 'mov', 'webm', 'avi']
const MOST_ATTACHED = 100

/** Its message is a sentence for the creator. */
export class ClipReviewError extends Error {}

/** What is known of a video file. Links are followed first, so its name can't hide what it is. */
export async function inspectClipFile(chosen: string): Promise<ClipFile> {
  const path = await realpath(chosen)
  // `win.MP4` passes, since the extension loses its dot and its capitals before the comparison.
  if (!clipExtensions.includes(extname(path).slice(1).toLowerCase())) {
    throw new Error('Choose an MP4, MKV, MOV, WebM or AVI video file.')
  }
  const file = await stat(path)
  if (!file.isFile() || file.size === 0) throw new Error('Choose a saved, nonempty video file.')
  // The resolved path is stored, not the chosen one, so later comparisons are made against the
  // file's true place.
  return { path, name: basename(path), size: file.size, modifiedAt: file.mtimeMs }
}

export interface ClipReviewHost {
  scope(): Pick<AccountScope, 'creatorId' | 'current'>
  load(): Promise<StoredRecaps>
  /** Waits while a report is being ended: a change in that moment would keep it open. */
  settled(): Promise<void>
  /** Changes a report and saves it. */
  keep(recapId: string, change: (recap: StreamRecap) => StreamRecap): Promise<void>
  /** Nothing when the creator chose no file. */
  choose(): Promise<string | undefined>
  inspect(path: string): Promise<ClipFile>
  open(path: string): Promise<unknown>
  reveal(path: string): void
}

export interface ClipReviewAnswer {
  detail: string
  /** Empty once there is no file any more; missing when nothing changed. */
  fileName?: string
}

interface Reviewed {
  recap: StreamRecap
  moment: RecapMoment
}

function withFile(recap: StreamRecap, { type, referenceId }: RecapMoment, clipFile?: ClipFile): StreamRecap {
  const moments = recap.moments.map((known) => {
    // Type and reference must both match, so a marker and a clip that share a reference stay
    // apart.
    if (known.type !== type || known.referenceId !== referenceId) return known
    // The old file is taken out first, so without a new one the key is gone rather than undefined.
    const { clipFile: _before, ...bare } = known
    return clipFile ? { ...bare, clipFile } : bare
  })
  return { ...recap, moments }
}

/** Ties videos on this computer to moments of a report, and opens them. The videos themselves are never touched. */
export function clipReviewController(host: ClipReviewHost): (request: unknown) => Promise<ClipReviewAnswer> {
  function inspect(path: string, otherwise: string): Promise<ClipFile> {
    // The original error stays attached as the cause, while the creator reads the sentence the
    // caller passed in.
    return host.inspect(path).catch((cause: unknown) => {
      throw new ClipReviewError(otherwise, { cause })
    })
  }

  async function attach(check: () => Reviewed): Promise<ClipReviewAnswer> {
    const path = await host.choose()
    // The dialog may stay open for long. Checking before looking at the path reports a change of
    // creator even when no file was chosen.
    check()
    if (!path) return { detail: 'No file selected. The existing attachment is unchanged.' }
    const file = await inspect(path, 'Could not read that video file. Choose a saved MP4, MKV, MOV, WebM or AVI file.')
    await host.settled()
    // Looked up after the waiting, because a report that ended meanwhile may be another object
    // under the same id.
    const { recap, moment } = check()
    const attached = recap.moments.filter(({ clipFile }) => clipFile).length
    // A moment that already has a file is let through at 100, since replacing it leaves the count
    // the same; one without would make 101.
    if (!moment.clipFile && attached >= MOST_ATTACHED) {
      throw new ClipReviewError('This recap already has 100 attached files. Remove an attachment first.')
    }
    // The change is applied to the report the host passes in, not to the one found by the check.
    await host.keep(recap.id, (known) => withFile(known, moment, file))
    // Saving comes first, so a failure here is reported but doesn't undo what was kept.
    check()
    return { detail: 'File attached. Open it to check playback. Nothing was uploaded.', fileName: file.name }
  }

  async function remove(check: () => Reviewed): Promise<ClipReviewAnswer> {
    await host.settled()
    const { recap, moment } = check()
    await host.keep(recap.id, (known) => withFile(known, moment))
    check()
    return { detail: 'Attachment removed. The video file was not deleted.', fileName: '' }
  }

  async function show(check: () => Reviewed, action: 'open' | 'reveal'): Promise<ClipReviewAnswer> {
    const { clipFile } = check().moment
    if (!clipFile) throw new ClipReviewError('Choose a saved video file first.')
    const missing = 'The attached file is missing or unreadable. Choose it again if it was moved.'
    const { path, size, modifiedAt } = await inspect(clipFile.path, missing)
    // The path is compared as well, because a link put in the file's place resolves to somewhere
    // else.
    if (path !== clipFile.path || size !== clipFile.size || modifiedAt !== clipFile.modifiedAt) {
      throw new ClipReviewError('This file has changed since it was attached. Choose it again before opening.')
    }
    // Compares objects, not contents: attaching the same file anew during the inspection counts as
    // a change. The host must therefore leave the object in place while nothing is attached.
    if (check().moment.clipFile !== clipFile) {
      throw new ClipReviewError('The attachment changed. Refresh recaps before opening.')
    }
    if (action === 'reveal') {
      host.reveal(path)
      return { detail: 'Opened the file’s folder.', fileName: clipFile.name }
    }
    await host.open(path)
    return { detail: 'Opened in your default video player. Check playback there.', fileName: clipFile.name }
  }

  const actions: Record<ClipReviewRequest['action'], (check: () => Reviewed) => Promise<ClipReviewAnswer>> = {
    attach,
    remove,
    open: (check) => show(check, 'open'),
    reveal: (check) => show(check, 'reveal'),
  }

  return async (request) => {
    const { recapId, referenceId, action } = record(request)
    // Own keys only, so inherited names such as `toString` are refused.
    if (typeof action !== 'string' || !Object.hasOwn(actions, action)) {
      throw new ClipReviewError('Choose a clip review action.')
    }
    // Taken before the first wait, so the request stays bound to whoever was signed in when it
    // came.
    const scope = host.scope()
    const state = await host.load()
    // Reads `state` afresh on each call, so it notices changed reports only when the host alters
    // the loaded object in place.
    const check = (): Reviewed => {
      if (!scope.creatorId || !scope.current()) {
        throw new ClipReviewError('The creator changed. Reopen the current creator’s recap.')
      }
      const recap = [state.active, ...state.history].find((known) => known?.id === recapId)
      // A report that isn't found fails here too: its creator is undefined, while the scope's was
      // just found not to be empty.
      if (recap?.creatorId !== scope.creatorId) {
        throw new ClipReviewError('This recap is no longer available for this creator.')
      }
      const moment = recap.moments.find(
        (known) => (known.type === 'marker' || known.type === 'clip') && known.referenceId === referenceId,
      )
      // Without the test for an empty reference, a request lacking one could match a moment that
      // lacks one too.
      if (!referenceId || !moment) throw new ClipReviewError('This moment is no longer available. Refresh recaps.')
      return { recap, moment }
    }
    // Refuses a hopeless request before a file dialog opens.
    check()
    return actions[action as ClipReviewRequest['action']](check)
  }
}
