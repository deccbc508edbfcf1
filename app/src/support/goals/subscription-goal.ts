import { isRecord } from '../../base/core/normalize.ts'
import { holds, isFlag, listOf, oneOf, optional, whole, words } from '../../base/core/saved-fields.ts'
import { steadyNow } from '../../base/core/steady-time.ts'
import type { KeyedGiftReceipt } from '../../chat/tiktok/gift-receipts.ts'
import {
  type CountedGift,
  countGift,
  giftsOfEarlierRun,
  isGiftKey,
  isRecentGift,
  MOST_COUNTED_GIFTS,
} from '../support-feed/counted-gifts.ts'
import { type StopReason, stopReasons } from '../support-feed/counter-standing.ts'
import { countable, subscriptionUnits } from '../support-feed/support-kinds.ts'
import { newSupport, type Support, type SupportBatch } from '../support-feed/support-page.ts'
import { type SubValues, subEquivalent, subValues } from '../support-feed/support-value.ts'
import { requireRevision } from './goal-revision.ts'
import {
  type CompletedMilestone,
  isCompletedMilestones,
  isMilestones,
  LARGEST_TARGET,
  LONGEST_LABEL,
  type MilestoneDisplay,
  type MilestoneMode,
  milestoneDisplays,
  milestoneModes,
  milestonesFromInput,
  type SubscriptionMilestone,
  withCleanLabel,
} from './milestone-record.ts'
import {
  addEquivalent,
  convertSupport,
  type EquivalentRule,
  equivalentProgress,
  equivalentRules,
  isSubFraction,
  noFraction,
  type SubFraction,
} from './sub-equivalents.ts'

/** Subscriptions of every platform toward one target, and what else the creator lets count as parts of one. */
export interface SubscriptionGoal {
  version: 1
  /** Whole subscriptions; `equivalentFraction` is the rest. */
  total: number
  target: number
  label: string
  cursor: number
  collecting: boolean
  /** Why the app stopped it; missing where the creator did. */
  stoppedFor?: StopReason
  initialized: boolean
  /** By the service's time, which the next run can compare. */
  lastFeedAt: number
  /** The revision of the feature's switch when counting began. */
  moduleRevision: string | null
  /** Rises with what the creator changes, never with support. A page that saves names the one that it showed. */
  revision: number
  milestoneMode: MilestoneMode
  milestoneDisplay: MilestoneDisplay
  /** The first is the one that the goal is on its way to. */
  milestones: SubscriptionMilestone[]
  completedMilestones: CompletedMilestone[]
  manualCountAt?: number
  manualCountValue?: number
  equivalentRules?: EquivalentRule[]
  equivalentFraction?: SubFraction
  /** What support is worth, as the creator saved it with the subathon's timer. */
  subValues?: SubValues
  /** Of the latest subscriptions that were added by hand, so that none is added twice. */
  quickAdds?: string[]
  directStartedAt?: number
  tiktokReceivingSource?: 'direct' | 'tikfinity'
  directReceipts?: CountedGift[]
}

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/
const CONTROL = /[\u0000-\u001f\u007f]/
export const MOST_QUICK_ADDS = 50
const MOST_SUBS = 1000

const isOperation = (value: unknown) => typeof value === 'string' && UUID.test(value)

export const isCountedGifts = listOf(
  MOST_COUNTED_GIFTS,
  (value) => holds<CountedGift>(value, { key: isGiftKey, at: whole() }),
  ({ key }: CountedGift) => key,
)

function isRules(value: unknown): boolean {
  try {
    return equivalentRules(value).length >= 0
  } catch {
    return false
  }
}

const isGoal = (value: unknown) =>
  holds<SubscriptionGoal>(value, {
    version: oneOf([1]),
    total: whole(),
    target: whole(1, LARGEST_TARGET),
    label: (label) => words(LONGEST_LABEL)(label) && !CONTROL.test(String(label)),
    cursor: whole(),
    collecting: isFlag,
    stoppedFor: optional(oneOf(stopReasons)),
    initialized: isFlag,
    lastFeedAt: whole(),
    moduleRevision: (revision) => revision === null || words(100)(revision),
    revision: whole(),
    milestoneMode: oneOf(milestoneModes),
    milestoneDisplay: oneOf(milestoneDisplays),
    milestones: isMilestones,
    completedMilestones: isCompletedMilestones,
    manualCountAt: optional(whole()),
    manualCountValue: optional(whole()),
    equivalentRules: optional(isRules),
    equivalentFraction: optional(isSubFraction),
    subValues: optional((values) => isRecord(values) && values.version === 2),
    quickAdds: optional(listOf(MOST_QUICK_ADDS, isOperation)),
    directStartedAt: optional(whole()),
    tiktokReceivingSource: optional(oneOf(['direct', 'tikfinity'])),
    directReceipts: optional(isCountedGifts),
  })

export function newSubscriptionGoal(): SubscriptionGoal {
  return {
    version: 1,
    total: 0,
    target: 100,
    label: 'Subscription giveaway',
    cursor: 0,
    collecting: false,
    initialized: false,
    lastFeedAt: 0,
    moduleRevision: null,
    revision: 0,
    milestoneMode: 'single',
    milestoneDisplay: 'static',
    milestones: [],
    completedMilestones: [],
  }
}

const laterFields = { milestoneMode: 'single', milestoneDisplay: 'static', milestones: [], completedMilestones: [] }

export const invalidGoal = 'Saved subscription goal is invalid. Existing data was left unchanged.'

/** The goal as it was saved. Throws when it is none; what a newer release has added is kept. */
export function savedSubscriptionGoal(stored: unknown, now = steadyNow()): SubscriptionGoal {
  if (stored === undefined) return newSubscriptionGoal()
  const goal = { ...laterFields, ...(withCleanLabel(stored) as SubscriptionGoal) }
  // An earlier release saved a pasted tab in a title, and could then read none of it.
  if (Array.isArray(goal.milestones)) goal.milestones = goal.milestones.map(withCleanLabel) as SubscriptionMilestone[]
  if (!isGoal(goal)) throw new Error(invalidGoal)
  const { directStartedAt, directReceipts } = goal
  return {
    ...goal,
    ...(directStartedAt !== undefined && { directStartedAt: Math.min(directStartedAt, now) }),
    ...(directReceipts && { directReceipts: giftsOfEarlierRun(directReceipts, now) }),
  }
}

/** Whole subscriptions and the part of the next one, for eyes and ears. */
export function goalProgress({ total, equivalentFraction }: SubscriptionGoal): number {
  return total + equivalentProgress(equivalentFraction)
}

function raised(goal: SubscriptionGoal, added: number, sentence: string): Pick<SubscriptionGoal, 'total'> {
  const total = goal.total + added
  if (!Number.isSafeInteger(total)) throw new Error(sentence)
  return { total }
}

const tooMany = 'Goal total exceeds the supported number.'

/** What support adds: by its value where the creator counts values, else as subscriptions and by the creator's rates. */
function equivalentOf(
  { subValues: values, equivalentRules: rules }: SubscriptionGoal,
  platform: string,
  support: Support,
  carried: SubFraction | undefined,
): { whole: number; fraction: SubFraction | undefined } {
  if (values?.enabled) {
    const share = subEquivalent(subValues(values), platform, support)
    return share ? addEquivalent(carried, share.units, share.per) : { whole: 0, fraction: carried }
  }
  const converted = convertSupport(rules, platform, support, carried)
  return { ...converted, whole: converted.whole + subscriptionUnits(platform, support.kind, support.units) }
}

/** A quiet feed is noted once a minute: it shows that nothing was missed. */
const NOTED_MS = 60_000

export function feedSeen({ cursor, lastFeedAt }: { cursor: number; lastFeedAt: number }, reached: number, now: number) {
  const noted = reached !== cursor || Math.abs(now - lastFeedAt) >= NOTED_MS
  return { cursor: reached, lastFeedAt: noted ? now : lastFeedAt }
}

export function applySubscriptionBatch(goal: SubscriptionGoal, page: SupportBatch, now: number): SubscriptionGoal {
  if (!goal.collecting) return goal
  const events = newSupport(page, goal.cursor, {
    changed: 'Supporter history changed. Reconnect collection while keeping the saved total.',
    invalid: 'Invalid supporter-event batch.',
  })
  let added = 0
  let fraction = goal.equivalentFraction
  for (const { platform, support } of events) {
    const counted = equivalentOf(goal, platform, support, fraction)
    added += counted.whole
    fraction = counted.fraction
  }
  return {
    ...goal,
    ...raised(goal, added, 'Subscription total exceeds the supported number. Existing total was kept.'),
    ...(fraction && { equivalentFraction: fraction }),
    ...feedSeen(goal, Number(page.cursor), now),
  }
}

/** Whether TikTok's gifts move it: by their value, or as parts of a subscription. */
export function countsTikTokGifts({ subValues: values, equivalentRules: rules }: SubscriptionGoal): boolean {
  return values?.enabled === true || rules?.some(({ kind, enabled }) => kind === 'coins' && enabled) === true
}

/** Counts a completed gift from TikTok once. It has no place in the feed, and moves no position. */
export function applyDirectSubscriptionGift(
  goal: SubscriptionGoal,
  receipt: KeyedGiftReceipt,
  now: number,
): SubscriptionGoal {
  const { collecting, initialized, directStartedAt, tiktokReceivingSource } = goal
  const { key, quantity, coins } = receipt
  if (!collecting || !initialized || !directStartedAt || tiktokReceivingSource !== 'direct') return goal
  if (!countsTikTokGifts(goal)) return goal
  if (!isGiftKey(key) || !countable(quantity) || !countable(coins)) return goal
  if (!isRecentGift(receipt, directStartedAt, now)) return goal
  const limit = 'Direct TikTok goal receipt safety limit reached. Review missed support before continuing.'
  const directReceipts = countGift(goal.directReceipts, key, now, limit)
  if (!directReceipts) return goal
  const gift = { kind: 'gift', units: quantity, coins }
  const { whole: added, fraction } = equivalentOf(goal, 'tiktok', gift, goal.equivalentFraction)
  return {
    ...goal,
    ...raised(goal, added, tooMany),
    ...(fraction && { equivalentFraction: fraction }),
    directReceipts,
  }
}

export function configureSubscriptionGoal(
  goal: SubscriptionGoal,
  { target, label }: { target?: unknown; label?: unknown },
  expectedRevision: unknown,
): SubscriptionGoal {
  requireRevision(goal, expectedRevision, 'Giveaway settings changed. Refresh before saving again.')
  if (!whole(1, LARGEST_TARGET)(target) || !words(LONGEST_LABEL, 1)(label) || CONTROL.test(String(label))) {
    throw new Error('Enter a title and a whole-number target from 1 to 1,000,000,000.')
  }
  const next = { label: String(label).trim(), target: Number(target) }
  const [active, ...upcoming] = goal.milestones
  const leads = goal.milestoneMode === 'queue' && active
  const milestones = leads ? milestonesFromInput([{ ...active, ...next }, ...upcoming]) : goal.milestones
  return { ...goal, ...next, milestones, revision: goal.revision + 1 }
}

/** New rates only while nothing counts; what was counted at the old ones stays. */
export function configureSubscriptionEquivalents(
  goal: SubscriptionGoal,
  rules: unknown,
  expectedRevision: unknown,
): SubscriptionGoal {
  requireRevision(goal, expectedRevision, 'Goal settings changed. Refresh before saving conversions.')
  if (goal.collecting) {
    throw new Error('Pause counting before changing conversion rates. Your total and partial progress are kept.')
  }
  return { ...goal, equivalentRules: equivalentRules(rules), revision: goal.revision + 1 }
}

export function configureGoalSubValues(goal: SubscriptionGoal, values: unknown): SubscriptionGoal {
  return { ...goal, subValues: subValues(values), revision: goal.revision + 1 }
}

/** The creator sets the whole subscriptions right. The part of the next one stays: only a reset clears it. */
export function correctSubscriptionTotal(
  goal: SubscriptionGoal,
  total: unknown,
  expectedRevision: unknown,
  now: number,
): SubscriptionGoal {
  requireRevision(goal, expectedRevision)
  if (goal.collecting) throw new Error('Pause counting before correcting the total.')
  if (!whole(0, LARGEST_TARGET)(total)) throw new Error('Enter a whole-number total from 0 to 1,000,000,000.')
  const corrected = { total: Number(total), manualCountAt: now, manualCountValue: Number(total) }
  return { ...goal, ...corrected, revision: goal.revision + 1 }
}

/** Counts from this position on. Only a reset clears what was counted. */
export function baselineSubscriptionGoal(
  goal: SubscriptionGoal,
  cursor: number,
  now: number,
  moduleRevision: string | null,
  reset = false,
): SubscriptionGoal {
  const { stoppedFor: _over, ...before } = goal
  return {
    ...before,
    cursor,
    directStartedAt: now,
    initialized: true,
    collecting: true,
    moduleRevision,
    revision: goal.revision + 1,
    ...(reset && { total: 0, equivalentFraction: noFraction, directReceipts: [] }),
  }
}

export function stopSubscriptionGoal(goal: SubscriptionGoal, stoppedFor?: StopReason): SubscriptionGoal {
  const { stoppedFor: _before, ...counted } = goal
  return { ...counted, collecting: false, revision: goal.revision + 1, ...(stoppedFor && { stoppedFor }) }
}

/** Adds subscriptions that a platform didn't report: once, however often it is asked. */
export function quickAddSubscriptionGoal(
  goal: SubscriptionGoal,
  subs: unknown,
  operationId: unknown,
): SubscriptionGoal {
  if (!whole(1, MOST_SUBS)(subs)) throw new Error('Add 1 to 1,000 subs at a time.')
  if (!isOperation(operationId)) throw new Error('This quick add is missing its identity. Refresh and try again.')
  const quickAdds = goal.quickAdds ?? []
  if (quickAdds.includes(operationId as string)) return goal
  return {
    ...goal,
    ...raised(goal, Number(subs), tooMany),
    quickAdds: [...quickAdds, operationId as string].slice(-MOST_QUICK_ADDS),
    revision: goal.revision + 1,
  }
}
