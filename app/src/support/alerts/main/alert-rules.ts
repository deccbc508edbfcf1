import { randomUUID } from 'node:crypto'
import { Listeners } from '../../../base/core/listeners.ts'
import type { AccountScope } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { wait } from '../../../base/core/wait.ts'
import { alreadyHave, sameTarget } from '../alert-cards.ts'
import { alertRuleFrom } from '../alert-rule-input.ts'
import {
  DEFAULT_SECONDS,
  DEFAULT_VOLUME,
  isGeneralAlert,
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

/** How long the page waits for the service's list. */
const PATIENCE = 1000

const deletedMeanwhile = 'This alert was deleted meanwhile. Add it again if you still want it.'
const nameless = 'Name what this alert is for: without a name, it is one of those under Every platform.'
const tooManyRules = 'You have as many alerts as this computer keeps. Delete some that you no longer use.'

/** Lists, saves and deletes alerts for the Alerts page, one request after the other. */
export class AlertRules {
  /** What the service's list changed after the page was answered without it. */
  readonly heardLate = new Listeners<LocalAlertConfig>()
  readonly #store: LocalAlertStore
  readonly #registry: SharedAlertRegistry
  /** Rises with every change, so that a list that was asked for before it knows that it is old. */
  #changes = 0

  constructor(store: LocalAlertStore, registry: SharedAlertRegistry) {
    this.#store = store
    this.#registry = registry
  }

  /**
   * The creator's alerts with what the service knows of them, or as they are stored while it can't be asked. Nobody waits
   * long for it: a late answer is taken over all the same, unless an alert was changed meanwhile.
   */
  async list(): Promise<LocalAlertConfig> {
    const scope = this.#store.scope()
    const changes = this.#changes
    const heard = this.#registry
      .sharedAlertOperation({ operation: 'list' })
      .then(({ rules }) => this.#withRegistered(scope, () => (changes === this.#changes ? rules : [])))
      .catch(() => undefined)
    const inTime = await Promise.race([heard, wait(PATIENCE)])
    if (inTime) return inTime
    void heard.then((config) => {
      if (config) void this.heardLate.tell(config)
    })
    return this.#withRegistered(scope, () => [])
  }

  #withRegistered(scope: AccountScope, registered: () => readonly SharedAlertRule[]): Promise<LocalAlertConfig> {
    return this.#store.serializeLocalAlertRuleChange(async () => {
      const { value: config, state } = await this.#store.read(scope.creatorId)
      const rules = registered()
      if (rules.length === 0 || state !== 'intact') return config
      const listed = { ...config, rules: withRegistered(config.rules, rules) }
      // A full disk must not keep the page from opening.
      await this.#store.saveLocalAlertConfig(scope, listed).catch((error) => {
        if (!scope.current()) throw error
      })
      return listed
    }, scope)
  }

  save(input: unknown): Promise<LocalAlertConfig> {
    return this.#store.change((config) => this.#keep(config, alertRuleFrom(input, randomUUID())))
  }

  /**
   * Two editors can be open on one alert, and an answer can be lost: only what was edited is laid over what is saved. A new
   * alert comes without an id.
   */
  edit(start: unknown, edits: unknown): Promise<LocalAlertConfig> {
    return this.#store.change((config) => {
      const fresh = alertRuleFrom(start, randomUUID())
      const saved = config.rules.find(({ id }) => id === fresh.id) ?? individualAlertFor(fresh, config.rules)
      if (!saved && record(start).id && !isGeneralAlert(fresh)) throw new Error(deletedMeanwhile)
      const rule = alertRuleFrom({ ...(saved ?? record(start)), ...record(edits) }, fresh.id)
      const moved = !sameTarget(rule, saved ?? fresh)
      if (moved && individualAlertFor(rule, config.rules)) throw new Error(alreadyHave)
      if (moved && rule.platform === 'all' && !rule.detail) throw new Error(nameless)
      return this.#keep(config, rule)
    })
  }

  async #keep(config: LocalAlertConfig, rule: LocalAlertRule): Promise<LocalAlertConfig> {
    this.#changes += 1
    const rules = withRule(config.rules, rule, await this.#register(rule, config.rules))
    if (rules.length > MOST_ALERT_RULES) throw new Error(tooManyRules)
    return { ...config, rules }
  }

  delete(id: string): Promise<LocalAlertConfig> {
    return this.#store.change(async (config) => {
      this.#changes += 1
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
    const before = stored.find(({ id }) => id === rule.id)
    // What the service goes on to know the alert for, it would bring back.
    if (before && isIndividualTrigger(before) && !isIndividualTrigger(rule))
      await this.#registry.sharedAlertOperation({ operation: 'delete', id: rule.id })
    if (!isIndividualTrigger(rule) || unchangedConfirmedAlertTrigger(rule, stored, this.#registry.rules)) return rule.id
    const answer = await this.#registry.sharedAlertOperation({ operation: 'save', rule: alertTriggerOf(rule) })
    return answer.rule?.id ?? rule.id
  }
}

function individualAlertFor(target: LocalAlertRule, rules: readonly LocalAlertRule[]): LocalAlertRule | undefined {
  if (isGeneralAlert(target)) return undefined
  return rules.find((rule) => !isGeneralAlert(rule) && sameTarget(rule, target))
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
