import { join } from 'node:path'
import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../../base/core/platforms.ts'
import { type DeliveryProgress, normalizeDeliveryProgress } from '../chat-checkpoint-policy.ts'
import type { ChatLine } from '../chat-message.ts'
import { retainChatAcknowledgements } from '../chat-poll-policy.ts'

/** A longer log is written anew, as the few entries that it comes to. */
const MOST_ENTRIES = 2000

type Parts = Pick<Core, 'account' | 'files' | 'profile' | 'settings'>

interface Reading {
  progress: DeliveryProgress
  /** What was delivered since the last entry. */
  unsaved: string[]
}

/**
 * How far a creator's chats were delivered. A busy chat moves on several times a second, so each step is one line of a log,
 * which outlives the sudden end of the app. It holds nothing that anybody wrote.
 */
export class CreatorReading {
  readonly creatorId: string
  readonly #core: Parts
  readonly #readings = new Map<PlatformId, Reading>()
  #loading: Promise<void> | undefined
  #entries = 0

  constructor(core: Parts, creatorId: string) {
    this.#core = core
    this.creatorId = creatorId
  }

  get path(): string {
    return join(this.#core.profile.userData, 'chat-progress', `${creatorFileName(this.creatorId)}.jsonl`)
  }

  get unsaved(): boolean {
    return [...this.#readings.values()].some(({ unsaved }) => unsaved.length > 0)
  }

  /** The platform's progress, which its reader changes in place. */
  async open(platform: PlatformId): Promise<DeliveryProgress> {
    this.#loading ??= this.#load()
    await this.#loading
    return this.#of(platform).progress
  }

  /** Each line is remembered at once, so that a failure further down the page brings none of them a second time. */
  remember(line: Pick<ChatLine, 'platform' | 'id'>): void {
    const { progress, unsaved } = this.#of(line.platform)
    progress.acknowledgedMessageIds = retainChatAcknowledgements(progress.acknowledgedMessageIds, [line])
    if (line.id) unsaved.push(line.id)
  }

  async save(platform: PlatformId): Promise<void> {
    const reading = this.#of(platform)
    const acknowledgedMessageIds = reading.unsaved.splice(0)
    try {
      await this.#core.files.append(this.path, { platform, ...reading.progress, acknowledgedMessageIds })
    } catch (error) {
      reading.unsaved.unshift(...acknowledgedMessageIds)
      throw error
    }
    this.#entries += 1
    if (this.#entries > MOST_ENTRIES) await this.saveAll()
  }

  /** Writes the log anew. */
  async saveAll(): Promise<void> {
    const entries = [...this.#readings].map(([platform, { progress, unsaved }]) => {
      unsaved.length = 0
      return `${JSON.stringify({ platform, ...progress })}\n`
    })
    this.#entries = entries.length
    await this.#core.files.writeParts(this.path, [Buffer.from(entries.join(''))])
  }

  /**
   * A stopped reader begins anew with the chat of the moment. Some platforms then show their last lines once more, so the
   * ids of those that were delivered stay, for as long as the creator comes back to this computer.
   */
  async stop(platform: PlatformId): Promise<void> {
    const reading = this.#readings.get(platform)
    if (!reading) return
    const { acknowledgedMessageIds } = reading.progress
    reading.progress = normalizeDeliveryProgress({ acknowledgedMessageIds })
    await this.save(platform)
  }

  #of(platform: PlatformId): Reading {
    const known = this.#readings.get(platform)
    if (known) return known
    const fresh = { progress: normalizeDeliveryProgress(undefined), unsaved: [] }
    this.#readings.set(platform, fresh)
    return fresh
  }

  async #load(): Promise<void> {
    const entries = await this.#core.files.readLog(this.path)
    this.#entries = entries.length
    for (const entry of entries) this.#take(record(entry))
    if (entries.length === 0) await this.#takeOver()
  }

  #take({ platform, ...saved }: Record<string, unknown>): void {
    if (!isPlatform(platform)) return
    const reading = this.#of(platform)
    const next = normalizeDeliveryProgress(saved)
    const ids = next.acknowledgedMessageIds.map((id) => ({ id }))
    next.acknowledgedMessageIds = retainChatAcknowledgements(reading.progress.acknowledgedMessageIds, ids)
    reading.progress = next
  }

  /** Earlier releases kept it in the computer's own record. */
  async #takeOver(): Promise<void> {
    const { account, settings } = this.#core
    if (!settings.saved?.chatDeliveryCheckpoints || account.creatorId !== this.creatorId) return
    for (const [platform, saved] of Object.entries(settings.saved.chatDeliveryCheckpoints)) {
      this.#take({ ...record(saved), platform })
    }
    await this.saveAll().then(
      () => delete settings.saved?.chatDeliveryCheckpoints,
      // The old record stays until there is room for the log.
      () => {},
    )
  }
}

/** The reading of the creator who is connected. */
export class ReadingProgress {
  readonly #core: Parts
  #reading: CreatorReading | undefined

  constructor(core: Parts) {
    this.#core = core
  }

  of(creatorId: string): CreatorReading {
    if (this.#reading?.creatorId !== creatorId) this.#reading = new CreatorReading(this.#core, creatorId)
    return this.#reading
  }

  get unsaved(): boolean {
    return this.#reading?.unsaved ?? false
  }

  async save(): Promise<void> {
    await this.#reading?.saveAll()
  }
}
