import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type Electron from 'electron'
import { Chromium, type HeldPage, type WindowPlace } from '../chromium/chromium.ts'
import { VirtualScreen } from '../chromium/virtual-screen.ts'
import { hasDisplay } from '../display.ts'
import type { ScreenWish } from '../page/services.ts'
import { paths } from '../paths.ts'
import { Cookies } from './cookies.ts'
import { KeptStorage } from './kept-storage.ts'
import { Permissions } from './permissions.ts'
import type { WebContents } from './web-contents.ts'
import type { WebFrameMain } from './web-frame-main.ts'
import { WebRequest } from './web-request.ts'

type ScreenHandler = Parameters<Electron.Session['setDisplayMediaRequestHandler']>[0]

const PERSISTENT = 'persist:'

/** The protocol's names, where they differ from the shell's. */
const STORAGE_NAMES: Record<string, string> = {
  filesystem: 'file_systems',
  indexdb: 'indexeddb',
  localstorage: 'local_storage',
  shadercache: 'shader_cache',
  serviceworkers: 'service_workers',
  cachestorage: 'cache_storage',
}

const browsers = new Map<string, Chromium>()

interface PagePlace {
  /** A window that a person sees. Guests and offscreen windows are only ever drawn. */
  visible: boolean
  /** An offscreen window, whose pictures the app wants. */
  painted?: boolean
  window?: WindowPlace
}

/** How finely pages are drawn that are shown in another's window: device pixels per page pixel, as on the screen. */
export const drawing = { scale: 1 }

function browserFor(profile: string, visible: boolean, screen?: VirtualScreen): Chromium {
  const running = browsers.get(profile)
  if (running) return running
  const headless = !visible || !hasDisplay
  const scale = screen ? 1 : headless ? drawing.scale : undefined
  // Only the app's own windows get the port that was named; the others find a free one.
  const devtoolsPort = browsers.size === 0 ? process.env.QIV_DEVTOOLS_PORT : process.env.QIV_DEVTOOLS_PORT && '0'
  const browser = new Chromium({ profile, headless, scale, devtoolsPort, screen })
  browsers.set(profile, browser)
  browser.ended.then(() => {
    browsers.delete(profile)
    screen?.close()
  })
  return browser
}

export async function closeBrowsers(): Promise<void> {
  await Promise.all([...browsers.values()].map((browser) => browser.close()))
  for (const { storage } of sessions.values()) storage.forget()
}

/** Storage, permissions and network rules of the pages that share a partition. */
export class Session extends EventEmitter {
  readonly partition: string
  readonly cookies = new Cookies(() => this.#place())
  readonly permissions = new Permissions()
  readonly webRequest = new WebRequest(() => this.emit('rules-changed'))
  readonly storage = new KeptStorage(() => join(this.#profile, 'page-storage.json'))
  #screenHandler: ScreenHandler = null
  #context: Promise<string> | undefined
  /** Settled unless this partition's Chromium is just moving to a virtual screen. */
  #settled = Promise.resolve()

  constructor(partition: string) {
    super()
    this.partition = partition
  }

  isPersistent(): boolean {
    return !this.partition || this.partition.startsWith(PERSISTENT)
  }

  setPermissionCheckHandler(handler: Permissions['check']): void {
    this.permissions.check = handler
  }

  setPermissionRequestHandler(handler: Permissions['request']): void {
    this.permissions.request = handler
  }

  setDisplayMediaRequestHandler(handler: ScreenHandler): void {
    this.#screenHandler = handler
  }

  /** Asks the app whether a page may show the screen. Without a handler, none may. */
  async showsScreen(frame: WebFrameMain, { audio, video }: ScreenWish): Promise<boolean> {
    const handler = this.#screenHandler
    if (!handler) return false
    const wish = { videoRequested: video, audioRequested: audio, userGesture: true }
    const request = { ...wish, frame: frame as unknown as Electron.WebFrameMain, securityOrigin: frame.origin }
    return new Promise((answer) => handler(request, (streams) => answer(Boolean(streams?.video))))
  }

  flushStorageData(): void {
    this.storage.write().catch(() => {})
  }

  async clearStorageData({ origin = '*', storages }: Electron.ClearStorageDataOptions = {}): Promise<void> {
    // The protocol clears storage through a page that has it.
    const { session, begin, close } = await this.openPage({ visible: false })
    begin()
    const storageTypes = storages?.map((name) => STORAGE_NAMES[name] ?? name).join(',') ?? 'all'
    await session.send('Storage.clearDataForOrigin', { origin, storageTypes })
    close()
  }

  /** Tells Chromium what the app lets this page's site do. */
  async permit(contents: WebContents, address: string): Promise<void> {
    const { browser, browserContextId } = await this.#place()
    const { origin, protocol } = new URL(address)
    // A page from a file has no origin of its own, but Chromium grants permissions to all of them together.
    const site = protocol === 'file:' ? 'file://' : origin
    for (const setting of await this.permissions.settings(contents, address)) {
      browser.tell('Browser.setPermission', { ...setting, origin: site, browserContextId })
    }
  }

  /** Starts this partition's Chromium, unless it runs. */
  start(visible: boolean): Chromium {
    return browserFor(this.#profile, visible)
  }

  async openPage(place: PagePlace): Promise<HeldPage> {
    const page = await this.#openPage(place)
    if (place.visible) this.storage.follow(page)
    return page
  }

  async #openPage(place: PagePlace): Promise<HeldPage> {
    if (place.painted) this.#settled = this.#settled.then(() => this.#moveToVirtualScreen())
    await this.#settled
    const browser = this.start(place.visible)
    const { browserContextId } = await this.#place()
    // Who listens to downloads refuses them. Anybody else's go where Chromium puts them.
    if (this.listenerCount('will-download') > 0) {
      browser.browser.tell('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId })
    }
    const { width = 0, height = 0 } = place.window ?? {}
    const surface = place.painted ? browser.screen?.take(width, height) : undefined
    if (surface) {
      // Without a window manager, such a window is nothing but its page.
      const page = await browser.openAppWindow()
      await surface.fill({ session: page.session, width, height })
      return Object.assign(page, { surface })
    }
    if (place.visible && place.window && !browser.headless && !browserContextId) return browser.openAppWindow()
    return browser.openPage({ ...(place.window && { width, height }), newWindow: true, browserContextId })
  }

  get #profile(): string {
    return this.#ownProfile ?? paths.get('sessionData')
  }

  /** A context inside a running Chromium forgets everything at its end, so a partition that lasts has one of its own. */
  get #ownProfile(): string | undefined {
    if (!this.partition || !this.isPersistent()) return undefined
    return join(paths.get('sessionData'), 'Partitions', encodeURIComponent(this.partition.slice(PERSISTENT.length)))
  }

  /** Only a Chromium that starts there can paint there, so one that shows a page stays where it is. */
  async #moveToVirtualScreen(): Promise<void> {
    const profile = this.#ownProfile
    if (!profile || !VirtualScreen.available) return
    const running = browsers.get(profile)
    if (running && (running.screen || !running.idle)) return
    await running?.close()
    const screen = await VirtualScreen.start().catch(() => undefined)
    if (screen) browserFor(profile, false, screen)
  }

  async #place(): Promise<{ browser: Chromium['browser']; browserContextId: string | undefined }> {
    await this.#settled
    const { browser } = this.start(false)
    if (!this.isPersistent()) {
      this.#context ??= browser.send('Target.createBrowserContext').then((made) => made.browserContextId)
    }
    return { browser, browserContextId: await this.#context }
  }
}

const sessions = new Map<string, Session>()

export const session = {
  get defaultSession(): Session {
    return session.fromPartition('')
  },
  fromPartition(partition: string): Session {
    const known = sessions.get(partition)
    if (known) return known
    const made = new Session(partition)
    sessions.set(partition, made)
    return made
  },
}
