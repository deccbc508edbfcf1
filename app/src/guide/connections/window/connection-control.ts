import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import { HOSTED_PAGES } from '../../../base/core/service-contract.ts'
import { executeRemoteControlScript, type HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { connectionControls } from '../../../chat/chat-readers/chat-reader-reconnect.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import connectionControl from './hosted/connection-control.ts?script'

const ROUTE = 'connections'

/**
 * Leads to the control that connects a platform, on the hosted part of the Connection Center. Where that page can't be
 * shown, the window says why in its place, with the button that mends it; once it is there, the way goes on.
 */
export class ConnectionControls {
  readonly #navigation: Shell['navigation']
  readonly #live: Pick<LiveScreen, 'openPage'>
  readonly #status: Shell['status']
  readonly #hosted: HostedPages
  /** The platform whose control wasn't reached yet. */
  #aim: PlatformId | undefined
  #leading = false

  constructor(
    { navigation, status }: Pick<Shell, 'navigation' | 'status'>,
    hosted: HostedPages,
    live: Pick<LiveScreen, 'openPage'>,
  ) {
    this.#navigation = navigation
    this.#live = live
    this.#status = status
    this.#hosted = hosted
    hosted.page.view.addEventListener('did-finish-load', () => {
      if (this.#aim && !this.#leading && this.#isReady()) void this.open(this.#aim)
    })
    navigation.onRoute((route) => {
      if (route !== ROUTE) this.#aim = undefined
    })
  }

  async open(platform: PlatformId): Promise<void> {
    await this.#live.openPage(ROUTE)
    // The window beside the game couldn’t become the full app.
    if (this.#navigation.route !== ROUTE) return
    this.#aim = platform
    this.#leading = true
    try {
      await this.#hosted.routeOpened()
      if (this.#aim !== platform) return
      if (this.#isReady()) await this.#focus(platform)
      else this.#hosted.focusProblem()
    } finally {
      this.#leading = false
    }
  }

  #isReady(): boolean {
    const { page } = this.#hosted
    return page.remotePageReady && page.remotePath === HOSTED_PAGES.dashboard
  }

  async #focus(platform: PlatformId): Promise<void> {
    this.#aim = undefined
    const { page } = this.#hosted
    await this.#hosted.applyRemoteArea('platforms')
    page.view.focus()
    const loader = `load${platformNames[platform]}Connection`
    const isLinked = this.#status.current?.connectedPlatforms.includes(platform)
    // There is nothing to refresh yet.
    const signIn = isLinked ? [] : [`a[href^="/auth/${platform}/start"]`]
    const controls = [...signIn, connectionControls[platform]]
    await executeRemoteControlScript(page.view, connectionControl, 'focusConnectionControl', controls, loader)
  }
}
