import type { Core, Said } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { ServiceAnswer, ServiceRequest } from '../../../base/core/service-contract.ts'
import type { LocalAlertRule } from '../local-alert-config.ts'
import {
  activeLocalSharedAlerts,
  normalizeSharedAlertRule,
  normalizeSharedAlertRules,
  type SharedAlertRule,
} from '../shared-alert-rules.ts'

const LIMIT = 10_000
const notConnected = 'Connect this computer in Connection Center to change alerts for single events.'
const accountChanged = 'Your account changed. Reopen alerts before saving.'
const notUnderstood = 'The QIV service did not answer with your alerts. Try again in a moment.'

export interface RegistryAnswer {
  /** Every alert for a single event that the service knows. */
  rules: SharedAlertRule[]
  /** The one that was saved, as the service keeps it. */
  rule?: SharedAlertRule
}

/** Which events the creator's single alerts are for, as the service last confirmed it. */
export class SharedAlertRegistry {
  readonly #core: Core
  readonly #connected: () => boolean
  #creatorId = ''
  #rules: readonly SharedAlertRule[] = []
  /** Counts what was asked, and says which question was the last to be answered. */
  #asked = 0
  #answered = 0

  constructor(core: Core, connected: () => boolean) {
    this.#core = core
    this.#connected = connected
  }

  get rules(): readonly SharedAlertRule[] {
    return this.#creatorId === this.#core.account.creatorId ? this.#rules : []
  }

  activeRules(rules: readonly LocalAlertRule[]): LocalAlertRule[] {
    return activeLocalSharedAlerts(rules, this.rules)
  }

  /** Asks only once: when the answer is lost, the change may have been made all the same. */
  async sharedAlertOperation(request: ServiceRequest<'individual-alerts'>): Promise<RegistryAnswer> {
    const scope = this.#core.account.scope()
    if (!scope.creatorId || !this.#connected()) throw new Error(notConnected)
    this.#asked += 1
    const asked = this.#asked
    const answer = await this.#core.api('individual-alerts', request, { limit: LIMIT })
    if (!scope.current()) throw new Error(accountChanged)
    return this.#take(scope.creatorId, answer, asked)
  }

  /** The settings of every alert feed answer name the alerts in force, too. */
  registryUpdate(creatorId: string, settings: unknown): void {
    const { individualAlerts } = record(settings)
    if (creatorId && Array.isArray(individualAlerts)) {
      this.#hold(creatorId, normalizeSharedAlertRules(individualAlerts))
    }
  }

  #take(creatorId: string, answer: Said<ServiceAnswer<'individual-alerts'>>, asked: number): RegistryAnswer {
    const { activeRuleIds } = answer
    if (!Array.isArray(answer.rules) || !Array.isArray(activeRuleIds)) throw new Error(notUnderstood)
    const rules = normalizeSharedAlertRules(answer.rules)
    const active = new Set(activeRuleIds)
    // An answer that was overtaken knows less.
    if (asked > this.#answered) {
      this.#answered = asked
      this.#hold(
        creatorId,
        rules.filter(({ id }) => active.has(id)),
      )
    }
    const rule = normalizeSharedAlertRule(answer.rule)
    return { rules, ...(rule && { rule }) }
  }

  #hold(creatorId: string, rules: readonly SharedAlertRule[]): void {
    this.#creatorId = creatorId
    this.#rules = rules
  }
}
