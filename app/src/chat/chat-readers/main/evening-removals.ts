import { join } from 'node:path'
import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import { list, record, text } from '../../../base/core/normalize.ts'
import { normalizeRemovedViewer, type RemovedViewer } from '../../chat-rules/removed-viewer.ts'
import { RemovedViewers } from '../../chat-rules/removed-viewers.ts'
import type { Viewer } from '../../chat-rules/viewer.ts'

const MOST = 5000

/** Whom platforms have removed this evening, also before the app was started anew. The next stream begins without them. */
export class EveningRemovals {
  readonly #core: Pick<Core, 'account' | 'files' | 'profile'>
  readonly #openReport: () => string
  readonly #viewers = new RemovedViewers()
  #creator = ''
  /** The report of the stream in which they were removed; empty until one is open. */
  #evening = ''
  #unsaved = false
  #saving = false

  constructor(core: Pick<Core, 'account' | 'files' | 'profile'>, openReport: () => string) {
    this.#core = core
    this.#openReport = openReport
  }

  /** Reads what was kept for the creator in force. Until then, and without the file, nobody counts as removed. */
  async restore(): Promise<void> {
    const { creatorId } = this.#core.account
    if (!creatorId || creatorId === this.#creator) return
    this.#keepToEvening()
    const { value } = await this.#core.files.read(this.#file(creatorId)).catch(() => ({ value: undefined }))
    if (this.#creator !== creatorId) return
    const { evening, viewers } = record(value)
    const since = this.#viewers.list
    this.#evening ||= text(evening, 100)
    this.#viewers.replace([...list(viewers, MOST, normalizeRemovedViewer), ...since])
  }

  get list(): readonly RemovedViewer[] {
    this.#keepToEvening()
    return this.#viewers.list
  }

  get revision(): number {
    this.#keepToEvening()
    return this.#viewers.revision
  }

  has(viewer: Viewer): boolean {
    this.#keepToEvening()
    return this.#viewers.has(viewer)
  }

  took(words: string, viewer: Viewer): boolean {
    this.#keepToEvening()
    return this.#viewers.took(words, viewer)
  }

  add(viewer: RemovedViewer): void {
    this.#keepToEvening()
    this.#viewers.add(viewer)
    this.#keep()
  }

  wrote(viewer: Viewer): boolean {
    this.#keepToEvening()
    const isBack = this.#viewers.wrote(viewer)
    if (isBack) this.#keep()
    return isBack
  }

  #keep(): void {
    this.#unsaved = true
    if (!this.#saving) void this.#save()
  }

  /** A raid of bots ends in hundreds of bans, which are written together. Nobody waits for the disk. */
  async #save(): Promise<void> {
    this.#saving = true
    while (this.#unsaved) {
      this.#unsaved = false
      const kept = { evening: this.#evening, viewers: this.#viewers.list }
      // A write that fails is made up for by the next one.
      await this.#core.files.writeCompact(this.#file(this.#creator), kept).catch(() => {})
    }
    this.#saving = false
  }

  #keepToEvening(): void {
    const { creatorId } = this.#core.account
    const open = this.#openReport()
    const isNext = open !== '' && this.#evening !== '' && open !== this.#evening
    if (creatorId !== this.#creator || isNext) this.#viewers.replace([])
    if (creatorId !== this.#creator) this.#evening = ''
    this.#creator = creatorId
    this.#evening = open || this.#evening
  }

  #file(creatorId: string): string {
    return join(this.#core.profile.userData, 'removed-viewers', `${creatorFileName(creatorId)}.json`)
  }
}
