import { join } from 'node:path'
import { type Core, confirmed, creatorFileName } from '../../../base/core/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { auditIdOf, type ReliabilityActivity } from '../alert-delivery.ts'
import { type AlertReceipt, LocalAlertReliabilityStore, mergeReliabilityActivity } from '../local-alert-reliability.ts'

const QUIET_MS = 150

interface OpenStore {
  creatorId: string
  file: string
  store: LocalAlertReliabilityStore
}

/** What happened to the creator's newest alerts, kept over restarts. */
export class ReliabilityRecord {
  readonly #core: Core
  #open: Promise<OpenStore> | undefined
  #openFor = ''
  /** Stores whose newest steps aren't written yet. */
  readonly #unsaved = new Map<OpenStore, NodeJS.Timeout>()

  constructor(core: Core) {
    this.#core = core
    core.quit.beforeQuitSave('alert trails', { needed: () => this.#unsaved.size > 0, save: () => this.#flush() })
  }

  async receive(receipts: readonly AlertReceipt[]): Promise<void> {
    const open = await this.alertReliabilityStore()
    for (const receipt of receipts) open.store.receive(receipt)
    this.#scheduleAlertReliabilityPersistence(open)
  }

  /** Says of events that no browser source is given why that is so. */
  async leaveOut(events: readonly AlertEvent[], why: string): Promise<void> {
    if (events.length === 0) return
    const open = await this.alertReliabilityStore()
    for (const { id, platform, eventType, createdAt } of events) {
      const occurredAt = createdAt && { occurredAt: createdAt }
      if (id !== undefined) open.store.leaveOut({ id: auditIdOf(id), platform, type: eventType, ...occurredAt }, why)
    }
    this.#scheduleAlertReliabilityPersistence(open)
  }

  async report(report: Record<string, unknown>): Promise<void> {
    const open = await this.alertReliabilityStore()
    if (open.store.report(report)) this.#scheduleAlertReliabilityPersistence(open)
  }

  /** This computer's trails, with those of the service's own deliveries. */
  async activity(): Promise<ReliabilityActivity> {
    if (!this.#core.settings.token()) throw new Error('Connect this computer to view reliability activity.')
    const scope = this.#core.account.scope()
    const [service, { store }] = await Promise.all([
      this.#core.api('reliability-activity', {}).then(confirmed),
      this.alertReliabilityStore(),
    ])
    scope.check()
    return mergeReliabilityActivity(service, store.snapshot())
  }

  /** The store of the creator in force. */
  alertReliabilityStore(): Promise<OpenStore> {
    const { creatorId } = this.#core.account
    if (!this.#open || this.#openFor !== creatorId) {
      this.#openFor = creatorId
      this.#open = this.#read(creatorId)
    }
    return this.#open
  }

  async #read(creatorId: string): Promise<OpenStore> {
    const file = join(this.#core.profile.userData, 'reliability', `${creatorFileName(creatorId)}.json`)
    const { value } = creatorId ? await this.#core.files.read(file) : {}
    return { creatorId, file, store: new LocalAlertReliabilityStore(value) }
  }

  /** A burst of steps is written once, when it is over. */
  #scheduleAlertReliabilityPersistence(open: OpenStore): void {
    if (!open.creatorId) return
    clearTimeout(this.#unsaved.get(open))
    this.#unsaved.set(
      open,
      setTimeout(() => void this.#write(open), QUIET_MS),
    )
  }

  /** The trail stays in memory when this fails, and the next step tries again. */
  async #write(open: OpenStore): Promise<void> {
    clearTimeout(this.#unsaved.get(open))
    this.#unsaved.delete(open)
    await this.#core.files.writeCompact(open.file, open.store.snapshot()).catch(() => {})
  }

  async #flush(): Promise<void> {
    await Promise.all([...this.#unsaved.keys()].map((open) => this.#write(open)))
  }
}
