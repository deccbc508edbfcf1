/*
 * Puts off making the Electron session until the function that captureSession returns is first
 * called. That call builds the session, its permits and its media listing together, and later
 * calls get the same three. The permits look up screens and windows through callbacks when asked,
 * so they hold no list of their own.
 */
import type { Session } from 'electron'
import type { Core } from '../../../base/core/main/index.ts'
import { CapturePermits } from './capture-permits.ts'
import { desktopSources, primaryScreenSource } from './device-listing.ts'
import { MediaDevices } from './media-devices.ts'

/** What the hidden pages of the broadcaster share. */
export interface CaptureSession {
  readonly session: Session
  readonly permits: CapturePermits
  readonly media: MediaDevices
}

/** Answers the session, which the shell can make only once it is ready. */
export function captureSession(core: Core, check: () => void): () => CaptureSession {
  const { desktop, overlayOrigin: origin } = core
  let made: CaptureSession | undefined

  function make(): CaptureSession {
    const session = desktop.session.fromPartition('persist:qiv-broadcast-output')
    const permits = new CapturePermits({
      session,
      origin,
      check,
      anyScreen: () => primaryScreenSource(desktop),
      async desktopSource(key) {
        // Sources are listed afresh here, so a key whose window has closed since gives undefined.
        const sources = await desktopSources(desktop, 'screen', 'window')
        return sources.find(({ id }) => id === key)
      },
    })
    return { session, permits, media: new MediaDevices(core, { session, origin, permits, check }) }
  }
  return () => {
    // When make throws, `made` stays undefined and the next call tries again.
    made ??= make()
    return made
  }
}
