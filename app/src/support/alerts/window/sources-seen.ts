import type { AlertSourcesSeen } from '../bridge.ts'
import { sourceConnected } from '../browser-source.ts'
import type { AlertsBridge } from './alerts-bridge.ts'

/** Who showed alerts to viewers when the window last looked. */
export class SourcesSeen {
  readonly #bridge: Pick<AlertsBridge, 'alertSources'>
  seen: AlertSourcesSeen = { landscape: 0, portrait: 0, broadcast: 0 }

  constructor(bridge: Pick<AlertsBridge, 'alertSources'>) {
    this.#bridge = bridge
  }

  get connected(): boolean {
    return Object.values(this.seen).some((seenAt) => sourceConnected(seenAt, Date.now()))
  }

  /** After a failure the last answer holds until the next one. */
  async look(): Promise<void> {
    this.seen = await this.#bridge.alertSources().catch(() => this.seen)
  }
}
