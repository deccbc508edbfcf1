import { join } from 'node:path'
import { type Core, json } from '../../core/main/index.ts'
import { localServerTrustedOrigins } from '../local-server-access.ts'
import { createDispatch, type OverlayServerOptions } from './dispatch.ts'
import { LocalOverlayServer } from './local-overlay-server.ts'
import { servePageFiles } from './page-files.ts'
import { createRequestHandler } from './request-handler.ts'

export { RUN_HEADER } from './dispatch.ts'
export { overlayPage } from './overlay-page.ts'

/** The address of an old link that switched scenes in the streaming software. */
const RETIRED_SCENE_SWITCH = '/scene-switch'

const RETRY_MS = 5000

/** Serves the overlay pages. The app goes on without them while the port is taken, and says so as long as it lasts. */
export async function startLocalOverlayServer(core: Core, options: OverlayServerOptions = {}): Promise<void> {
  servePageFiles(core.server, join(core.host.folders.app, 'overlay'))
  core.server.any(RETIRED_SCENE_SWITCH, () =>
    json({ error: 'Scene links are retired. Switch scenes in your streaming software.' }, 410),
  )
  const startedAt = new Date().toISOString()
  // Tells a page whether the app behind it is still the same.
  core.server.get('/runtime', () => json({ version: core.host.version, startedAt }))
  const server = new LocalOverlayServer(
    createRequestHandler(createDispatch(core.server, options), localServerTrustedOrigins(core.apiBase)),
  )
  core.quit.onQuit('overlay server', () => {
    clearTimeout(retry)
    server.close()
  })

  const port = core.profile.overlayPort
  let retry: NodeJS.Timeout | undefined
  const state = core.status.trouble('overlayTrouble')

  async function listen(): Promise<void> {
    const trouble = await server.start(port).then(
      () => '',
      (error) => cannotListen(error, port),
    )
    if (trouble) retry = setTimeout(listen, RETRY_MS)
    state(trouble, 'Your overlays can be shown again.')
  }
  await listen()
}

function cannotListen({ code }: NodeJS.ErrnoException, port: number): string {
  const why = code === 'EADDRINUSE' ? `another program uses port ${port}` : `port ${port} could not be opened`
  return `Your overlays can't be shown because ${why}. Close that program, and they come back by themselves.`
}
