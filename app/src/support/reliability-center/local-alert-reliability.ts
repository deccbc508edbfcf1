import { isRecord, list, listed, record, text } from '../../base/core/normalize.ts'
import {
  auditIdOf,
  deliveryActions,
  deliveryStatuses,
  type LocalAlertReliabilityDelivery,
  type LocalAlertReliabilityEvent,
  type ReliabilityActivity,
  type ReliabilityState,
  reliabilityStates,
} from './alert-delivery.ts'

const MOST_EVENTS = 100
const MOST_DELIVERIES = 100
const LONGEST_ID = 100
const LONGEST_DETAIL = 180
const LONGEST_LABEL = 50
const LONGEST_TIME = 40

/** An event as its trail begins. */
export interface TrailStart {
  id: string
  platform: string | undefined
  type: string | undefined
  occurredAt?: string
}

/** What was found for an alert when it was handed to a browser source. */
export interface AlertReceipt extends TrailStart {
  ruleMatched: boolean
  soundConfigured: boolean
  soundAvailable: boolean
  visualConfigured: boolean
  visualAvailable: boolean
}

function label(value: unknown, fallback: string): string {
  const words = String(value ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9._-]+/g, '_')
    .replace(/^_+|_+$/g, '')
  return words.slice(0, LONGEST_LABEL) || fallback
}

/** A report must never carry a path: folder names hold people's names. They may hold spaces too, so the rest goes. */
function safeDetail(value: unknown): string {
  const line = String(value ?? '').replace(/[\r\n]+/g, ' ')
  return text(line.replace(/(?:[a-z]:\\|\\\\|(?<![\w<])\/(?=\S)).*/i, 'local asset'), LONGEST_DETAIL)
}

function stateOf(deliveries: readonly LocalAlertReliabilityDelivery[]): ReliabilityState {
  const source = (status: string) =>
    deliveries.some((step) => step.action === 'browser_source' && step.status === status)
  if (deliveries.some(({ status }) => status === 'failed')) return 'needs_attention'
  if (source('delivered')) return 'delivered'
  return source('skipped') ? 'skipped' : 'received'
}

function storedDelivery(value: unknown, occurredAt: string): LocalAlertReliabilityDelivery | undefined {
  if (!isRecord(value)) return undefined
  const action = listed(value.action, [...deliveryActions, undefined], undefined)
  const status = listed(value.status, [...deliveryStatuses, undefined], undefined)
  if (!action || !status) return undefined
  return {
    action,
    status,
    detail: safeDetail(value.detail),
    updatedAt: text(value.updatedAt, LONGEST_TIME) || occurredAt,
  }
}

function storedEvent(value: unknown): LocalAlertReliabilityEvent | undefined {
  if (!isRecord(value) || !value.id || typeof value.occurredAt !== 'string' || !value.occurredAt) return undefined
  const occurredAt = text(value.occurredAt, LONGEST_TIME)
  const deliveries = list(value.deliveries, MOST_DELIVERIES, (step) => storedDelivery(step, occurredAt))
  return {
    id: text(String(value.id), LONGEST_ID),
    type: label(value.type, 'alert'),
    platform: label(value.platform, 'stream'),
    occurredAt,
    state: stateOf(deliveries),
    deliveries,
  }
}

/** The trails of one creator's newest alerts. */
export class LocalAlertReliabilityStore {
  readonly #maximumEvents: number
  #activity: LocalAlertReliabilityEvent[]

  constructor(stored: unknown = {}, maximumEvents = MOST_EVENTS) {
    this.#maximumEvents = maximumEvents
    this.#activity = list(isRecord(stored) ? stored.activity : [], maximumEvents, storedEvent)
  }

  /** Begins an alert's trail. Every further browser source gets the same alert and changes nothing. */
  receive(receipt: AlertReceipt): void {
    this.#begin(receipt, receiptSteps(receipt))
  }

  /** Begins and ends the trail of an event that no browser source is given. */
  leaveOut(event: TrailStart, detail: string): void {
    this.#begin(event, [{ action: 'browser_source', status: 'skipped', detail }])
  }

  /** Adds a step that a browser source reports. False for an unknown alert, action or status. */
  report(report: Record<string, unknown>): boolean {
    const event = this.#find(text(String(report.id ?? ''), LONGEST_ID))
    const step = storedDelivery(report, new Date().toISOString())
    if (!event || !step) return false
    const last = event.deliveries.at(-1)
    const repeated = last?.action === step.action && last.status === step.status && last.detail === step.detail
    if (!repeated && event.deliveries.length < MOST_DELIVERIES) event.deliveries.push(step)
    event.state = stateOf(event.deliveries)
    return true
  }

  /** A copy that later steps don't change. */
  snapshot(): { activity: LocalAlertReliabilityEvent[] } {
    return structuredClone({ activity: this.#activity })
  }

  #begin(start: TrailStart, steps: readonly Step[]): void {
    const id = text(start.id, LONGEST_ID)
    if (this.#find(id)) return
    const occurredAt = text(start.occurredAt, LONGEST_TIME) || new Date().toISOString()
    const deliveries = steps.map((step) => ({ ...step, updatedAt: occurredAt }))
    const event: LocalAlertReliabilityEvent = {
      id,
      type: label(start.type, 'alert'),
      platform: label(start.platform, 'stream'),
      occurredAt,
      state: stateOf(deliveries),
      deliveries,
    }
    this.#activity = [event, ...this.#activity].slice(0, this.#maximumEvents)
  }

  #find(id: string): LocalAlertReliabilityEvent | undefined {
    return this.#activity.find((event) => event.id === id)
  }
}

type Step = Omit<LocalAlertReliabilityDelivery, 'updatedAt'>

function receiptSteps(receipt: AlertReceipt): Step[] {
  const steps: Step[] = [
    receipt.ruleMatched
      ? { action: 'rule_matching', status: 'delivered', detail: 'A matching alert rule was applied.' }
      : {
          action: 'rule_matching',
          status: 'skipped',
          detail: 'No custom rule matched; the standard alert presentation was used.',
        },
  ]
  if (receipt.soundConfigured) steps.push(mediaStep('sound_asset', 'sound', receipt.soundAvailable))
  if (receipt.visualConfigured) steps.push(mediaStep('visual_asset', 'visual', receipt.visualAvailable))
  return steps
}

function mediaStep(action: Step['action'], medium: string, available: boolean): Step {
  return available
    ? { action, status: 'delivered', detail: `The configured ${medium} is available locally.` }
    : { action, status: 'failed', detail: `The configured ${medium} is missing or cannot be opened.` }
}

/** A trail of the service, which names its own types and actions. */
function serviceEvent(value: unknown): LocalAlertReliabilityEvent | undefined {
  if (!isRecord(value)) return undefined
  const { id, type, platform, occurredAt, state, deliveries } = value
  return {
    id: text(id, LONGEST_ID),
    type: text(type, LONGEST_LABEL),
    platform: text(platform, LONGEST_LABEL),
    occurredAt: text(occurredAt, LONGEST_TIME),
    state: listed(state, reliabilityStates, 'received'),
    deliveries: list(deliveries, MOST_DELIVERIES, (step) => {
      const { action, status, detail, updatedAt } = record(step)
      return {
        action: text(action, LONGEST_LABEL),
        status: listed(status, deliveryStatuses, 'pending'),
        detail: text(detail, LONGEST_DETAIL),
        updatedAt: text(updatedAt, LONGEST_TIME),
      }
    }),
  }
}

function newestFirst(one: LocalAlertReliabilityEvent, other: LocalAlertReliabilityEvent): number {
  return (Date.parse(other.occurredAt) || 0) - (Date.parse(one.occurredAt) || 0)
}

/** One alert's steps on both sides. What a browser source says of it holds, unless the service has trouble to report. */
function joined(served: LocalAlertReliabilityEvent, local: LocalAlertReliabilityEvent): LocalAlertReliabilityEvent {
  const servedHolds = served.state === 'needs_attention' || local.state === 'received'
  const state = servedHolds ? served.state : local.state
  return { ...local, state, deliveries: [...served.deliveries, ...local.deliveries] }
}

/** The service's trails and this computer's as one list, each alert once. */
export function mergeReliabilityActivity(
  service: { activity?: unknown },
  local: { activity: LocalAlertReliabilityEvent[] },
): ReliabilityActivity {
  const served = list(service.activity, MOST_EVENTS, serviceEvent)
  const own = new Map(local.activity.map((trail) => [trail.id, trail]))
  const trails = served.map((trail) => {
    const id = auditIdOf(trail.id)
    const known = own.get(id)
    own.delete(id)
    return known ? joined(trail, known) : trail
  })
  const activity = [...trails, ...own.values()].sort(newestFirst).slice(0, MOST_EVENTS)
  const count = (state: ReliabilityState) => activity.filter((event) => event.state === state).length
  return {
    checkedAt: new Date().toISOString(),
    summary: {
      total: activity.length,
      needsAttention: count('needs_attention'),
      delivered: count('delivered'),
      received: count('received'),
      skipped: count('skipped'),
    },
    activity,
  }
}
