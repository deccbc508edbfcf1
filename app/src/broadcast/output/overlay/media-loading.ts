/*
 * Waits until a media element has data for its current position, and fails on cancellation, on a
 * load error or after ten seconds. The first of these settles the promise and later ones change
 * nothing; the cleanup then drops the timer and all listeners.
 */
import { SCENE_MEDIA_BROKEN } from '../../shared/scene-media-error.ts'

const LOADED_WITHIN = 10_000

/** Settles when the file has something to show or to play. */
export function mediaLoaded(media: HTMLMediaElement, signal: AbortSignal): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const canceled = () => reject(new Error('Scene media preparation was canceled.'))
  // An abort or a `loadeddata` that already happened fires no event again, so both states are
  // checked before listening.
  if (signal.aborted) canceled()
  else if (media.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) resolve()
  const settled = new AbortController()
  const once = { once: true, signal: settled.signal }
  const timer = setTimeout(reject, LOADED_WITHIN, new Error('Scene media did not become ready in time.'))
  signal.addEventListener('abort', canceled, once)
  media.addEventListener('loadeddata', () => resolve(), once)
  media.addEventListener('error', () => reject(new Error(SCENE_MEDIA_BROKEN)), once)
  return promise.finally(() => {
    clearTimeout(timer)
    settled.abort()
  })
}
