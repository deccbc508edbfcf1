import type { Core } from '../../../base/core/main/index.ts'
import { list, record, text, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { ObsConnection, ObsScenes } from '../bridge.ts'
import { askObs } from './obs-request.ts'

const THIS_COMPUTER = '127.0.0.1'
const USUAL_PORT = 4455
const LONGEST_SCENE_NAME = 200

/** The saved file may have been edited, so the host is checked again whenever it is used. */
function checkedHost(value: unknown): string {
  const host = String(value || THIS_COMPUTER).trim()
  if (host !== 'localhost' && host !== THIS_COMPUTER) throw new Error('OBS must be running on this computer.')
  return host
}

function checkedPort(value: unknown): number {
  return Math.min(65_535, Math.max(1, Math.round(Number(value)) || USUAL_PORT))
}

/** OBS Studio on the creator's own computer. */
export class ObsLink {
  readonly #core: Pick<Core, 'settings' | 'storage'>

  constructor(core: Pick<Core, 'settings' | 'storage'>) {
    this.#core = core
  }

  /** The creator has set it up. */
  get wanted(): boolean {
    return Boolean(this.#core.settings.saved?.obsHost)
  }

  get connection(): ObsConnection {
    const { obsHost, obsPort, obsPasswordEncrypted } = this.#core.settings.saved ?? {}
    return {
      ...(obsHost && { host: obsHost }),
      ...(obsPort && { port: obsPort }),
      passwordSaved: Boolean(obsPasswordEncrypted),
    }
  }

  /** An empty password keeps the one that is saved. */
  async save(asked: unknown): Promise<ObsConnection> {
    const { storage, settings } = this.#core
    const { host, port, password } = record(asked)
    const obsHost = checkedHost(host)
    if (!storage.available()) throw new Error('Secure password storage is unavailable.')
    await settings.change({
      obsHost,
      obsPort: checkedPort(port),
      ...(typeof password === 'string' && password && { obsPasswordEncrypted: storage.protect(password) }),
    })
    return this.connection
  }

  async request(requestType: string, requestData?: UnknownRecord): Promise<UnknownRecord> {
    const { obsHost, obsPort, obsPasswordEncrypted = '' } = this.#core.settings.saved ?? {}
    const password = this.#core.storage.reveal(obsPasswordEncrypted)
    return askObs({ host: checkedHost(obsHost), port: checkedPort(obsPort), password }, requestType, requestData)
  }

  async version(): Promise<string> {
    const { obsVersion } = await this.request('GetVersion')
    return text(obsVersion, 40)
  }

  async scenes(): Promise<ObsScenes> {
    const { currentProgramSceneName, scenes } = await this.request('GetSceneList')
    return {
      currentScene: text(currentProgramSceneName, Infinity),
      scenes: list(scenes, Infinity, record)
        .map(({ sceneName }) => text(sceneName, Infinity))
        .filter(Boolean),
    }
  }

  /** Answers what happened, in a sentence. */
  async switchTo(scene: unknown): Promise<string> {
    const sceneName = text(String(scene ?? ''), LONGEST_SCENE_NAME)
    await this.request('SetCurrentProgramScene', { sceneName })
    return `OBS switched to ${sceneName}.`
  }
}
