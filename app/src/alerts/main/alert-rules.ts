import { randomUUID } from 'node:crypto'
import { alertRuleFrom } from '../alert-rule-input.ts'
import {
  DEFAULT_SECONDS,
  DEFAULT_VOLUME,
  type LocalAlertConfig,
  type LocalAlertRule,
  MOST_ALERT_RULES,
} from '../local-alert-config.ts'
import {
  activeLocalSharedAlerts,
  alertTriggerOf,
  isIndividualTrigger,
  type SharedAlertRule,
  unchangedConfirmedAlertTrigger,
} from '../shared-alert-rules.ts'
import type { LocalAlertStore } from './local-alert-store.ts'
import type { SharedAlertRegistry } from './shared-alert-registry.ts'

const tooManyRules = 'You have as many alerts as this computer keeps. Delete some that you no longer use.'

/** Lists, saves and deletes alerts for the Alerts page, one request after the other. */
export class AlertRules {
  readonly #store: LocalAlertStore
  readonly #registry: SharedAlertRegistry

  constructor(store: LocalAlertStore, registry: SharedAlertRegistry) {
    this.#store = store
    this.#registry = registry
  }

  /** The creator's alerts with what the service knows of them, or as they are stored while it can't be asked. */
  list(): Promise<LocalAlertConfig> {
    return this.#store.serializeLocalAlertRuleChange(async (scope) => {
      const answer = await this.#registry.sharedAlertOperation({ operation: 'list' }).catch((error) => {
        if (!scope.current()) throw error
      })
      const { value: config, state } = await this.#store.read(scope.creatorId)
      if (!answer || state !== 'intact') return config
      const listed = { ...config, rules: withRegistered(config.rules, answer.rules) }
      // A full disk must not keep the page from opening.
      await this.#store.saveLocalAlertConfig(scope, listed).catch((error) => {
        if (!scope.current()) throw error
      })
      return listed
    })
  }

  save(input: unknown): Promise<LocalAlertConfig> {
    return this.#store.change(async (config) => {
      const rule = alertRuleFrom(input, randomUUID())
      const rules = withRule(config.rules, rule, await this.#register(rule, config.rules))
      if (rules.length > MOST_ALERT_RULES) throw new Error(tooManyRules)
      return { ...config, rules }
    })
  }

  delete(id: string): Promise<LocalAlertConfig> {
    return this.#store.change(async (config) => {
      const rule = [...config.rules, ...this.#registry.rules].find((known) => known.id === id)
      // Asked also when the service may not know the alert: one that it kept would come back with the next list.
      if (rule && isIndividualTrigger(rule)) {
        await this.#registry.sharedAlertOperation({ operation: 'delete', id })
      }
      return { ...config, rules: config.rules.filter((known) => known.id !== id) }
    })
  }

  /** Tells the service of an event that has an alert of its own now. Answers the id under which it is kept. */
  async #register(rule: LocalAlertRule, stored: readonly LocalAlertRule[]): Promise<string> {
    if (!isIndividualTrigger(rule) || unchangedConfirmedAlertTrigger(rule, stored, this.#registry.rules)) return rule.id
    const answer = await this.#registry.sharedAlertOperation({ operation: 'save', rule: alertTriggerOf(rule) })
    return answer.rule?.id ?? rule.id
  }
}

/** Replaces the rule that was edited, also when the service keeps it under a new id. */
function withRule(rules: readonly LocalAlertRule[], rule: LocalAlertRule, id: string): LocalAlertRule[] {
  const replaced = (known: LocalAlertRule) => known.id === rule.id || known.id === id
  const place = rules.findIndex(replaced)
  const others = rules.filter((known) => !replaced(known))
  return others.toSpliced(place < 0 ? others.length : place, 0, { ...rule, id })
}

function withRegistered(rules: readonly LocalAlertRule[], registered: readonly SharedAlertRule[]): LocalAlertRule[] {
  const known = new Set(rules.map(({ id }) => id))
  const added = registered.filter(({ id }) => !known.has(id))
  const fresh = added.map((trigger) => ({ ...trigger, volume: DEFAULT_VOLUME, durationSeconds: DEFAULT_SECONDS }))
  return [...activeLocalSharedAlerts(rules, registered), ...fresh].slice(0, MOST_ALERT_RULES)
}
