import { openHiddenWindow } from '../../../base/app-window/main/index.ts'
import { inTurn } from '../../../base/core/in-turn.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { within } from '../../../base/core/wait.ts'
import type { CapturePermits } from './capture-permits.ts'
import type { DiscoveredBroadcastDevice } from './device-catalog.ts'

const PATH = '/broadcast-device-discovery'
/** A computer that is busy starting a game takes long to open a page. */
const LIMIT = 45_000

/**
 * Asks for no stream. The system lists its default devices a second time under other names, which would come to mean
 * another device whenever the default changes.
 */
const LISTING = `navigator.mediaDevices.enumerateDevices().then((devices) => devices
  .filter(({ kind, deviceId }) => kind !== 'audiooutput' && !['default', 'communications'].includes(deviceId))
  .map(({ kind, deviceId, label }) => ({ key: deviceId, kind: kind === 'videoinput' ? 'camera' : 'audio-input', label })))`

interface MediaDevicesOptions {
  readonly origin: string
  readonly permits: CapturePermits
  readonly session: Electron.Session
  /** Throws while nobody may broadcast. */
  check(): void
}

/** Lists cameras and microphones. Only a page can, so a hidden one opens for it and is gone right after. */
export class MediaDevices {
  readonly #core: Core
  readonly #options: MediaDevicesOptions
  /** Only one page at a time is trusted with the names of devices. */
  readonly #inTurn = inTurn()

  constructor(core: Core, options: MediaDevicesOptions) {
    this.#core = core
    this.#options = options
    const { server } = core
    const body = '<!doctype html><title>QIV Broadcast Devices</title>'
    server.get(PATH, () => ({ type: 'text/html; charset=utf-8', body }), { token: server.controlToken })
  }

  discover(): Promise<DiscoveredBroadcastDevice[]> {
    return this.#inTurn(() => this.#list())
  }

  async #list(): Promise<DiscoveredBroadcastDevice[]> {
    const { origin, permits, session, check } = this.#options
    check()
    const window = openHiddenWindow(this.#core, {
      session,
      size: { width: 64, height: 64 },
      painted: true,
      permits: permits.rule,
      mayShow: (address) => address === origin + PATH,
    })
    const page = window.webContents
    const list = async (): Promise<DiscoveredBroadcastDevice[]> => {
      await page.loadURL(origin + PATH, { extraHeaders: `x-qiv-local-token: ${this.#core.server.controlToken}\r\n` })
      return page.executeJavaScript(LISTING)
    }
    try {
      const devices = await permits.whileListing(page, () =>
        within(LIMIT, list(), 'Media devices could not be listed.'),
      )
      check()
      return devices
    } finally {
      if (!window.isDestroyed()) window.destroy()
    }
  }
}
