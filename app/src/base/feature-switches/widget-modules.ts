import { isRecord } from '../core/normalize.ts'
import { MODULE_IDS, type ModuleId, type WidgetModulePreference } from '../core/service-contract.ts'

/** The service may not know the newest games yet. A game that its list doesn't name has this state. */
const arcadeDefaults: Partial<Record<ModuleId, boolean>> = { pointgames: true, crowdrace: false }

/** The first services named only these features, and their lists count as complete. */
const firstModules: readonly ModuleId[] = ['queue', 'poll', 'giveaways', 'alerts', 'rewards', 'chat']

function moduleOf(value: unknown): WidgetModulePreference | undefined {
  if (!isRecord(value)) return undefined
  const { id, enabled, revision, changedAt } = value
  const known = MODULE_IDS.find((module) => module === id)
  if (!known || typeof enabled !== 'boolean' || typeof revision !== 'string') return undefined
  if (changedAt !== null && typeof changedAt !== 'string') return undefined
  return { id: known, enabled, revision, changedAt }
}

/** The creator's complete list of feature switches; nothing when the service's answer isn't one. */
export function acceptedWidgetModules(value: unknown): WidgetModulePreference[] | undefined {
  if (!Array.isArray(value)) return undefined
  const modules = value.flatMap((entry) => moduleOf(entry) ?? [])
  const has = (id: ModuleId) => modules.some((module) => module.id === id)
  const missing = (id: ModuleId, enabled: boolean) => {
    if (!has(id)) modules.push({ id, enabled, revision: '', changedAt: null })
  }
  const others = MODULE_IDS.filter((id) => !(id in arcadeDefaults))
  if (firstModules.every(has)) for (const id of others) missing(id, false)
  if (others.every(has)) for (const id of MODULE_IDS) missing(id, arcadeDefaults[id] ?? false)
  return modules.length === MODULE_IDS.length && MODULE_IDS.every(has) ? modules : undefined
}

/** Whether the creator has switched a feature off. One of which nobody knows yet isn't off. */
export function isSwitchedOff(modules: readonly Pick<WidgetModulePreference, 'id' | 'enabled'>[], id: string): boolean {
  return modules.some((module) => module.id === id && !module.enabled)
}

/** Whether an event happened after its feature was switched on. What happened before is never shown later. */
export function happenedSinceSwitch({ changedAt }: WidgetModulePreference, createdAt: unknown): boolean {
  if (!changedAt || createdAt === undefined || createdAt === '') return true
  const at = typeof createdAt === 'number' ? createdAt : Date.parse(String(createdAt))
  return at >= Date.parse(changedAt)
}

const timeOf = ({ changedAt }: WidgetModulePreference) => Date.parse(changedAt ?? '')

function isNewer(arriving: WidgetModulePreference, held: WidgetModulePreference | undefined): boolean {
  if (!held) return true
  if (held.revision === arriving.revision || (held.revision && !arriving.revision)) return false
  return Number.isNaN(timeOf(held)) || timeOf(arriving) > timeOf(held)
}

/** The switches as they are known after a snapshot came, which can be older than what was read or changed meanwhile. */
export function mergeProjectModuleSnapshot(
  held: readonly WidgetModulePreference[] = [],
  arriving: readonly WidgetModulePreference[] = [],
): WidgetModulePreference[] {
  const known = new Map(held.map((module) => [module.id, module]))
  const decided = arriving.map((module) => ({
    ...(isNewer(module, known.get(module.id)) ? module : known.get(module.id)!),
  }))
  const left = held.filter(({ id }) => arriving.every((module) => module.id !== id))
  return [...decided, ...left.map((module) => ({ ...module }))]
}
