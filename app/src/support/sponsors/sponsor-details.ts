import { counted } from '../../base/core/counted.ts'
import { localDay } from '../../base/core/local-day.ts'
import { readMoney } from '../../base/core/money-text.ts'
import { flag, label, listed, record, text, wholeNumber } from '../../base/core/normalize.ts'
import { readNumber } from '../../base/core/written-number.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import type { SponsorBanner } from './sponsor-banner.ts'

export const goalUnits = ['money', 'orders'] as const
export type SponsorGoalUnit = (typeof goalUnits)[number]
export const currencies = ['$', '€', '£'] as const
export const goalStyles = ['card', 'slim', 'theme'] as const
export const reminderMinutes = [15, 30, 45, 60] as const
export const readTimes = ['once20', 'hourly', 'manual'] as const

/** A million in cents, or as many orders. */
export const LARGEST_GOAL = 100_000_000

/** What a sponsor's sales shall reach. How far they are is in the ledger, which no save of a project rolls back. */
export interface SponsorGoal {
  enabled: boolean
  name: string
  reward: string
  unit: SponsorGoalUnit
  currency: (typeof currencies)[number]
  /** Cents or orders; without it, no bar is drawn. */
  target: number
  style: (typeof goalStyles)[number]
  showLandscape: boolean
  showPortrait: boolean
}

export interface SponsorChat {
  /** What viewers type after "!". */
  command: string
  /** Empty: the reply is made of the banner's texts. */
  reply: string
  /** The reply is also posted every so many minutes. */
  timed: boolean
  everyMinutes: (typeof reminderMinutes)[number]
  /** The creator alone is asked to read the script aloud. */
  readReminder: boolean
  script: string
  readWhen: (typeof readTimes)[number]
}

export interface SponsorDetails {
  version: 1
  goal: SponsorGoal
  chat: SponsorChat
  /** The first and last day, as "2026-12-01" where the creator lives; empty without one. */
  campaignStart: string
  campaignEnd: string
  /** Lowest first; those without one come last. */
  rotationOrder?: number
}

/** Words that the assistant or the service answers itself. */
export const reservedSponsorCommands: readonly string[] = [
  'sponsors',
  'sponsorgoal',
  'vote',
  'tavrin',
  'leavetavrin',
  'join',
  'leave',
  'position',
  'charity',
  'giveaway',
  'drop',
  'spin',
  'race',
]

export const LONGEST_REPLY = 200
export const LONGEST_SCRIPT = 240
const LONGEST_COMMAND = 24

/** The stored form of what a creator typed as a command. */
export function normalizeSponsorCommand(typed: unknown): string {
  return String(typed ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '')
    .slice(0, LONGEST_COMMAND)
}

/** Why a command can't be used; empty when it can. */
export function sponsorCommandProblem(command: string, others: readonly string[] = []): string {
  if (!command) return ''
  if (command.length < 2) return 'Use at least 2 letters or numbers.'
  if (reservedSponsorCommands.includes(command)) return `!${command} is already used by Tavrin. Choose another name.`
  return others.includes(command) ? `Another sponsor already uses !${command}.` : ''
}

function campaignDay(value: unknown): string {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(value)) return ''
  return localDay(`${value}T00:00`) === value ? value : ''
}

const isPlace = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 999

function paragraph(value: unknown, most: number): string {
  return typeof value === 'string' ? text(value.replace(/[\u0000-\u0009\u000b-\u001f\u007f]/g, '').trim(), most) : ''
}

function normalizeGoal(value: unknown): SponsorGoal {
  const saved = record(value)
  return {
    enabled: flag(saved.enabled),
    name: label(saved.name, 48),
    reward: label(saved.reward, 80),
    unit: listed(saved.unit, goalUnits, 'money'),
    currency: listed(saved.currency, currencies, '$'),
    target: wholeNumber(saved.target, 0, LARGEST_GOAL, 0),
    style: listed(saved.style, goalStyles, 'card'),
    showLandscape: flag(saved.showLandscape, true),
    showPortrait: flag(saved.showPortrait, true),
  }
}

/** Whether viewers see the goal beneath its sponsor. */
export function showsGoal(goal: SponsorGoal, format: OverlayStudioCanvasFormat): boolean {
  return goal.enabled && goal.target > 0 && (format === 'portrait' ? goal.showPortrait : goal.showLandscape)
}

function normalizeChat(value: unknown): SponsorChat {
  const saved = record(value)
  const command = normalizeSponsorCommand(saved.command)
  return {
    command: sponsorCommandProblem(command) ? '' : command,
    reply: label(saved.reply, LONGEST_REPLY),
    timed: flag(saved.timed),
    everyMinutes: listed(saved.everyMinutes, reminderMinutes, 30),
    readReminder: flag(saved.readReminder),
    script: paragraph(saved.script, LONGEST_SCRIPT),
    readWhen: listed(saved.readWhen, readTimes, 'once20'),
  }
}

export function normalizeSponsorDetails(value?: unknown): SponsorDetails {
  const saved = record(value)
  const campaignStart = campaignDay(saved.campaignStart)
  const campaignEnd = campaignDay(saved.campaignEnd)
  const { rotationOrder } = saved
  return {
    version: 1,
    goal: normalizeGoal(saved.goal),
    chat: normalizeChat(saved.chat),
    campaignStart,
    campaignEnd: campaignEnd < campaignStart ? '' : campaignEnd,
    ...(isPlace(rotationOrder) && { rotationOrder }),
  }
}

/** Both days belong to the campaign. */
export function sponsorInCampaign(
  { campaignStart, campaignEnd }: Pick<SponsorDetails, 'campaignStart' | 'campaignEnd'>,
  now = Date.now(),
): boolean {
  const day = localDay(now)
  return day >= campaignStart && (!campaignEnd || day <= campaignEnd)
}

type Amounts = Pick<SponsorGoal, 'unit' | 'currency'>

/** An amount as people read it. */
export function sponsorGoalAmount({ unit, currency }: Amounts, value: number): string {
  const whole = Math.max(0, Math.round(value))
  if (unit === 'orders') return counted(whole, 'order')
  const digits = whole % 100 === 0 ? 0 : 2
  const amount = (whole / 100).toLocaleString('en-US', { minimumFractionDigits: digits, maximumFractionDigits: digits })
  return currency + amount
}

/** What somebody typed, in cents or orders; nothing when no goal can have that amount. */
export function parseSponsorGoalAmount({ unit }: Pick<SponsorGoal, 'unit'>, typed: string): number | undefined {
  const amount = unit === 'orders' ? readNumber(typed) : Math.round(readMoney(typed) * 100)
  return Number.isInteger(amount) && amount >= 0 && amount <= LARGEST_GOAL ? amount : undefined
}

/** What to say when nothing can be made of what was typed. */
export function noGoalAmount({ unit }: Pick<SponsorGoal, 'unit'>, example: number): string {
  return unit === 'orders' ? 'Enter a whole number of orders.' : `Enter an amount like ${example} or 49.99.`
}

/** What the sponsor's command answers; empty when there is nothing to say. */
export function sponsorCommandReply(
  { chat }: Pick<SponsorDetails, 'chat'>,
  { name, offer, code, website }: SponsorBanner,
): string {
  if (chat.reply) return chat.reply
  if (!name && !code) return ''
  const opening = name && offer ? `${name}: ${offer}` : name || offer
  return text([opening, code && `(code ${code})`, website].filter(Boolean).join(' '), LONGEST_REPLY)
}
