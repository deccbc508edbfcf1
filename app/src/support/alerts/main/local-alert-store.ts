import { dirname, join } from 'node:path'
import {
  type AccountScope,
  type Core,
  CreatorRecord,
  MediaFolder,
  type StoredRecord,
} from '../../../base/core/main/index.ts'
import { creatorFolder } from '../../../stream/overlay-projects/main/index.ts'
import {
  type LocalAlertAsset,
  type LocalAlertConfig,
  MOST_ALERT_ASSETS,
  normalizeLocalAlertConfig,
} from '../local-alert-config.ts'
import { type AlertFolders, alertFolders } from './alert-folders.ts'

const tooManyFiles = 'Your alerts hold as many sounds and pictures as this computer keeps.'
export const reopenAlerts = 'Creator changed. Reopen alerts before saving.'

const troubles: Readonly<Record<StoredRecord<LocalAlertConfig>['state'], string>> = {
  intact: '',
  damaged:
    'The file with your alerts is damaged, so they show without your own sounds and pictures. Set them up again on the Alerts page.',
  locked:
    'Another program keeps QIV Tavrin from reading your alerts, so they show without your own sounds and pictures.',
}

/** Each creator's alert rules, and the list of their media. */
export class LocalAlertStore {
  readonly media = new MediaFolder({
    folder: (creatorId) => this.folders(creatorId).assets,
    read: (creatorId) => this.read(creatorId),
  })
  readonly #core: Core
  readonly #record: CreatorRecord<LocalAlertConfig>

  constructor(core: Core) {
    this.#core = core
    this.#record = new CreatorRecord(core, {
      file: (creatorId) => this.folders(creatorId).config,
      normalize: normalizeLocalAlertConfig,
      // Only a creator who never saved anything gets the window of a new one.
      unread: {},
      unreadable:
        'Your saved alerts could not be read just now, so nothing was changed. Close other programs that may use them, then try again.',
      creatorChanged: reopenAlerts,
    })
  }

  folders(creatorId = this.#core.account.creatorId): AlertFolders {
    return alertFolders(this.#core.profile.userData, creatorId)
  }

  /** Never fails, and waits for no change. Alerts go on with their standard look while their file can't be read. */
  loadLocalAlertConfig(): Promise<LocalAlertConfig> {
    return this.#record.load()
  }

  /** Why the creator's own sounds and pictures can't play now, as a sentence; empty while they can. */
  async trouble(): Promise<string> {
    return troubles[(await this.#record.look()).state]
  }

  /** What a change builds on. */
  read(creatorId: string): Promise<StoredRecord<LocalAlertConfig>> {
    return this.#record.read(creatorId)
  }

  /** Whose alerts they are now. */
  scope(): AccountScope {
    return this.#core.account.scope()
  }

  /** Runs one task after another, so that each finds the alerts as the one before left them. */
  serializeLocalAlertRuleChange<Result>(
    task: (scope: AccountScope) => Promise<Result>,
    scope = this.scope(),
  ): Promise<Result> {
    return this.#record.inTurn(task, scope)
  }

  change(edit: (config: LocalAlertConfig) => LocalAlertConfig | Promise<LocalAlertConfig>): Promise<LocalAlertConfig> {
    return this.#record.change(edit)
  }

  /** The alerts with one more file, for a change. Where there is no room, the oldest file goes that nothing names. */
  async withAsset(config: LocalAlertConfig, asset: LocalAlertAsset): Promise<LocalAlertConfig> {
    const { assets } = config
    if (assets.length < MOST_ALERT_ASSETS) return { ...config, assets: [...assets, asset] }
    const { creatorId } = this.#core.account
    const named = [JSON.stringify({ ...config, assets: [] }), ...(await this.#projectFiles(creatorId))]
    const unused = assets.find(({ id }) => !named.some((words) => words.includes(id)))
    if (!unused) throw new Error(tooManyFiles)
    // Once this change is saved, nothing keeps it on the disk.
    void this.media.remove(creatorId, unused.fileName, () => this.#record.inTurn(async () => {})).catch(() => {})
    return { ...config, assets: [...assets.filter((known) => known !== unused), asset] }
  }

  /** Projects name files of alerts too, also in their restore points. */
  async #projectFiles(creatorId: string): Promise<string[]> {
    const { files, profile } = this.#core
    const folder = dirname(creatorFolder(profile.userData, creatorId).config)
    const names = (await files.names(folder)).filter((name) => name.endsWith('.json'))
    const read = await Promise.all(names.map((name) => files.read(join(folder, name), { parse: String })))
    if (read.some(({ state }) => state === 'unreadable')) throw new Error(tooManyFiles)
    return read.map(({ value }) => String(value))
  }

  saveLocalAlertConfig(scope: AccountScope, config: LocalAlertConfig): Promise<void> {
    return this.#record.write(scope, config)
  }
}
