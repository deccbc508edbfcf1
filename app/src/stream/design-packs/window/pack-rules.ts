/*
 * Derives the card's words and the state of its buttons from the connection, the last status and
 * the chosen project, without keeping anything itself.
 */
import { countdownPackId, type DesignPackStatus } from '../design-pack.ts'

export interface PackContext {
  paired: boolean
  creatorId: string
  /** The last answer; nothing while none is known. */
  status?: DesignPackStatus | undefined
  busy: boolean
  project: string
}

/** What the pack's card says and offers. */
export function packControls({ paired, creatorId, status, busy, project }: PackContext) {
  // A status that belongs to another creator doesn't count, even if it is still at hand.
  const ready = paired && status?.creatorId === creatorId && !busy
  const installed = status?.installed.find(({ id }) => id === countdownPackId)
  // Without a status both sides are undefined and this is true, which does no harm to the words,
  // and installing needs `ready` anyway.
  const current = installed?.version === status?.available.version
  const words = !paired
    ? 'Connect this computer to install and manage packs. The private preview works before setup.'
    : !status
      ? 'Load pack status to continue.'
      : installed
        ? `Installed · version ${installed.version} · verified QIV pack`
        : 'Not installed · optional design pack included with Tavrin.'
  return {
    words,
    installed: installed !== undefined,
    install: installed && !current ? 'Update pack' : 'Install pack',
    can: {
      install: ready && !current,
      manage: ready,
      refresh: paired && !busy,
      apply: ready && installed !== undefined && project !== '',
      customize: ready && project !== '',
    },
  }
}
