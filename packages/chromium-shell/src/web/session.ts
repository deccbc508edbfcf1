import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type Electron from 'electron'
import { Chromium, type HeldPage, type WindowPlace } from '../chromium/chromium.ts'
import { hasDisplay } from '../display.ts'
import { paths } from '../paths.ts'
import { Cookies } from './cookies.ts'
import { Permissions } from './permissions.ts'
import type { WebContents } from './web-contents.ts'
import { WebRequest } from './web-request.ts'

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
  window?: WindowPlace
}

/** How finely pages are drawn that are shown in another's window: device pixels per page pixel, as on the screen. */
export const drawing = { scale: 1 }

function browserFor(profile: string, visible: boolean): Chromium {
  const running = browsers.get(profile)
  if (running) return running
  const headless = !visible || !hasDisplay
  const scale = headless ? drawing.scale : undefined
  // Only the app's own windows get the port that was named; the others find a free one.
  const devtoolsPort = browsers.size === 0 ? process.env.QIV_DEVTOOLS_PORT : process.env.QIV_DEVTOOLS_PORT && '0'
  const browser = new Chromium({ profile, headless, scale, devtoolsPort })
  browsers.set(profile, browser)
  browser.ended.then(() => browsers.delete(profile))
  return browser
}

export async function closeBrowsers(): Promise<void> {
  await Promise.all([...browsers.values()].map((browser) => browser.close()))
}

/** Storage, permissions and network rules of the pages that share a partition. */
export class Session extends EventEmitter {
  readonly partition: string
  readonly cookies = new Cookies(() => this.#place())
  readonly permissions = new Permissions()
  readonly webRequest = new WebRequest(() => this.emit('rules-changed'))
  #context: Promise<string> | undefined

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
    const folder = paths.get('sessionData')
    if (!this.partition || !this.isPersistent()) return browserFor(folder, visible)
    // A context inside a running Chromium forgets everything at its end, so what lasts has a Chromium of its own.
    return browserFor(join(folder, 'Partitions', encodeURIComponent(this.partition.slice(PERSISTENT.length))), visible)
  }

  async openPage(place: PagePlace): Promise<HeldPage> {
    const browser = this.start(place.visible)
    const { browserContextId } = await this.#place()
    if (place.visible && place.window && !browser.headless && !browserContextId) return browser.openAppWindow()
    const { width, height } = place.window ?? {}
    return browser.openPage({ width, height, newWindow: true, browserContextId })
  }

  async #place(): Promise<{ browser: Chromium['browser']; browserContextId: string | undefined }> {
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
