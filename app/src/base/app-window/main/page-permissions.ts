import type { Session, WebContents } from 'electron'
import { isAppPage } from '../../core/external-links.ts'
import type { Core } from '../../core/main/index.ts'

export interface PermissionQuestion {
  /** The page that asks; often only its origin. */
  address: string
  permission: string
  /** What holds the page. A frame asks in the name of the window around it. */
  contents: WebContents | null
  isMainFrame: boolean
  /** A "media" question that wants pictures, not only sound. */
  camera: boolean
  /** False when the page asks only whether it could, which also tells it the names of devices. */
  begins: boolean
}

export type PermissionRule = (question: PermissionQuestion) => boolean

/** Lets the pages of a session do what the rule allows and nothing else. Without a rule, the shell allows everything. */
export function permitOnly(session: Session, allowed: PermissionRule): void {
  session.setPermissionCheckHandler((contents, permission, origin, { requestingUrl, isMainFrame, mediaType }) => {
    const address = requestingUrl ?? origin
    return allowed({ address, permission, contents, isMainFrame, camera: mediaType === 'video', begins: false })
  })
  session.setPermissionRequestHandler((contents, permission, answer, details) => {
    const { requestingUrl: address, isMainFrame } = details
    const camera = 'mediaTypes' in details && details.mediaTypes?.includes('video') === true
    answer(allowed({ address, permission, contents, isMainFrame, camera, begins: true }))
  })
}

const refusing = new WeakSet<Session>()

/** Lets no page of a session save a file. The app's own page has another one, and may. */
export function refuseDownloads(session: Session): void {
  if (refusing.has(session)) return
  refusing.add(session)
  session.on('will-download', (event) => event.preventDefault())
}

/** Microphones and sound outputs, copying, and the overlay server on this computer, which has three names. */
const granted = new Set([
  'media',
  'speaker-selection',
  'clipboard-sanitized-write',
  'local-network',
  'local-network-access',
  'loopback-network',
])

/** The app's own page shares its session with the overlay pages that it shows in frames: those may do nothing. */
export function permitAppPage({ desktop, appPageUrl }: Core): void {
  permitOnly(
    desktop.session.defaultSession,
    ({ address, permission, camera }) => granted.has(permission) && !camera && isAppPage(address, appPageUrl),
  )
}
