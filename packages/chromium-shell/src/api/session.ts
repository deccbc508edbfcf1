/*
 * Maps partitions to Chromium processes and opens pages in them. The empty partition and all
 * partitions without the `persist:` prefix share the process on the session data folder, while a
 * named persistent one gets a folder and process of its own. Sessions and processes are made at
 * first use and kept in module-wide maps, so asking for a partition again gives the same
 * `Session`.
 */
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type { Protocol } from 'devtools-protocol'
import { Chromium, type HeldPage } from '../chromium/chromium.ts'
import { paths } from './paths.ts'

const PERSISTENT = 'persist:'

const browsers = new Map<string, Chromium>()

/** Is there a screen to put windows on? */
export const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY) || Boolean(process.env.WAYLAND_DISPLAY)

/**
 * `visible` counts only for the call that starts the browser; later callers get the running one as
 * it is.
 */
function browserFor(profile: string, visible: boolean): Chromium {
  const running = browsers.get(profile)
  if (running) return running
  const port = Number(process.env.QIV_DEVTOOLS_PORT)
  // Each browser needs its own port: with 9000 set, the first gets 9000 and the second 9001. Unset
  // or not a number is falsy and means no port.
  const options = { profile, headless: !visible || !hasDisplay, devtoolsPort: port ? port + browsers.size : undefined }
  const browser = new Chromium(options)
  browsers.set(profile, browser)
  return browser
}

export async function closeBrowsers(): Promise<void> {
  await Promise.all([...browsers.values()].map((browser) => browser.close()))
}

/** Storage, permissions and network of the pages that share a partition. */
export class Session extends EventEmitter {
  readonly partition: string
  #context: Promise<string> | undefined

  constructor(partition: string) {
    super()
    this.partition = partition
  }

  isPersistent(): boolean {
    return !this.partition || this.partition.startsWith(PERSISTENT)
  }

  /** Starts this partition's Chromium, unless it runs. */
  start(visible = true): Chromium {
    // The partition's name is encoded so that it stays a single folder: `persist:a/b` is kept in
    // `Partitions/a%2Fb`.
    const folder = paths.get('sessionData')
    if (!this.partition || !this.isPersistent()) return browserFor(folder, visible)
    // One profile folder belongs to one Chromium, and a page context made inside one forgets everything at its end.
    return browserFor(join(folder, 'Partitions', encodeURIComponent(this.partition.slice(PERSISTENT.length))), visible)
  }

  async openPage(size: Omit<Protocol.Target.CreateTargetRequest, 'url'>, visible: boolean): Promise<HeldPage> {
    const browser = this.start(visible)
    if (!this.isPersistent()) {
      // The promise is kept, not the id, so pages opened at the same time share one context. For a
      // persistent partition it stays undefined, which means the browser's default context.
      this.#context ??= browser.browser.send('Target.createBrowserContext').then((made) => made.browserContextId)
    }
    return browser.openPage({ ...size, newWindow: true, browserContextId: await this.#context })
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
