import {
  boundedNumber,
  flag,
  label,
  list,
  listed,
  record,
  type UnknownRecord,
  wholeNumber,
  withoutAbsent,
} from '../../base/core/normalize.ts'
import {
  canvasFormats,
  normalizeWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

export const overlayStudioThemes = [
  'brand-match',
  'qiv-purple',
  'clean-dark',
  'neon',
  'glass',
  'bold-broadcast',
  'soft-gradient',
] as const
export type OverlayStudioTheme = (typeof overlayStudioThemes)[number]

export const overlayStudioLayouts = ['clean-corner', 'sidebar'] as const
export const overlayStudioTransitions = ['instant', 'fade', 'slide', 'zoom'] as const

/**
 * What a project shows in one of its two formats. A new field has to say in `project-fields.ts` what it is. Those of
 * unknown form belong to other features: whoever reads one brings it into form. What only a newer release knows travels
 * with the layout as it is.
 */
export interface ProjectLayout {
  canvasFormat: OverlayStudioCanvasFormat
  layout: (typeof overlayStudioLayouts)[number]
  theme: OverlayStudioTheme
  /** The transition with which the stream changes to this project. */
  transition: (typeof overlayStudioTransitions)[number]
  transitionDurationMs: number
  creatorBannerEnabled: boolean
  creatorLabel: string
  chatEnabled: boolean
  eventFeedEnabled: boolean
  goalEnabled: boolean
  countdownEnabled: boolean
  countdownDesign?: 'qiv-countdown-neon'
  watermarkEnabled: boolean
  goalMetric?: 'manual' | 'subscriptions'
  goalLabel: string
  goalCurrent: number
  goalTarget: number
  charityEnabled: boolean
  charityLabel?: string
  charityCurrent?: number
  charityTarget?: number
  /** ISO text; empty while no countdown runs. */
  countdownEndsAt: string
  countdownStartedAt?: string
  countdownMinutes?: number
  /** The countdown starts when the streaming software shows the project. Older releases read the second name. */
  countdownStartOnScene?: boolean
  countdownStartOnMeldScene?: boolean
  widgets: OverlayStudioWidgetPlacement[]
  /** Widgets that keep their box but aren't shown. */
  hiddenWidgetIds: OverlayStudioWidgetId[]
  streamPanels?: unknown
  sceneKit?: unknown
  design?: unknown
  goalDesign?: unknown
  charityDesign?: unknown
  charityGoal?: unknown
  credits?: unknown
}

/** Widgets that a field of the layout switches on. Every other widget is shown by having a box. */
export const widgetSwitches = {
  creator: 'creatorBannerEnabled',
  chat: 'chatEnabled',
  events: 'eventFeedEnabled',
  charity: 'charityEnabled',
  goal: 'goalEnabled',
  countdown: 'countdownEnabled',
  watermark: 'watermarkEnabled',
} as const satisfies Partial<Record<OverlayStudioWidgetId, keyof ProjectLayout>>

/** The name of the field that switches a widget on; nothing for one that is shown by having a box. */
export function widgetSwitch(
  id: OverlayStudioWidgetId,
): (typeof widgetSwitches)[keyof typeof widgetSwitches] | undefined {
  return Object.hasOwn(widgetSwitches, id) ? widgetSwitches[id as keyof typeof widgetSwitches] : undefined
}

const LONGEST_LABEL = 120
const LARGEST_GOAL = 1_000_000_000
const LONGEST_TRANSITION = 5000
const LONGEST_COUNTDOWN = 240
/** A layout holds a widget once. */
const MOST_PLACEMENTS = 100

export const usualLayout: ProjectLayout = {
  canvasFormat: 'landscape',
  layout: 'clean-corner',
  theme: 'qiv-purple',
  transition: 'fade',
  transitionDurationMs: 500,
  creatorBannerEnabled: true,
  creatorLabel: '',
  chatEnabled: true,
  eventFeedEnabled: true,
  goalEnabled: false,
  countdownEnabled: false,
  watermarkEnabled: false,
  goalLabel: 'Community goal',
  goalCurrent: 0,
  goalTarget: 100,
  charityEnabled: false,
  countdownEndsAt: '',
  widgets: [],
  hiddenWidgetIds: [],
}

/** The text of a moment, or an empty text. */
function moment(value: unknown): string {
  return typeof value === 'string' && Number.isFinite(Date.parse(value)) ? value : ''
}

function normalizeWidgets(value: unknown): OverlayStudioWidgetPlacement[] {
  const known = new Set<string>()
  return list(value, MOST_PLACEMENTS, (entry) => {
    const placement = normalizeWidgetPlacement(entry)
    if (!placement || known.has(placement.id)) return undefined
    known.add(placement.id)
    return placement
  })
}

function normalizeGoal(saved: UnknownRecord, usual: ProjectLayout) {
  const goalTarget = boundedNumber(saved.goalTarget, 1, LARGEST_GOAL, usual.goalTarget)
  return {
    goalMetric: listed(saved.goalMetric, ['manual', 'subscriptions', undefined], undefined),
    goalLabel: label(saved.goalLabel, LONGEST_LABEL, usual.goalLabel),
    goalCurrent: Math.min(goalTarget, boundedNumber(saved.goalCurrent, 0, LARGEST_GOAL, usual.goalCurrent)),
    goalTarget,
  }
}

function normalizeCharity({ charityEnabled, charityLabel, charityCurrent, charityTarget }: UnknownRecord) {
  const amount = (value: unknown) => (Number.isFinite(value) ? boundedNumber(value, 0, LARGEST_GOAL, 0) : undefined)
  return {
    charityEnabled: charityEnabled === true,
    charityLabel: typeof charityLabel === 'string' ? label(charityLabel, LONGEST_LABEL) : undefined,
    charityCurrent: amount(charityCurrent),
    charityTarget: amount(charityTarget),
  }
}

function normalizeCountdown(saved: UnknownRecord) {
  const { countdownMinutes, countdownStartOnScene, countdownStartOnMeldScene } = saved
  const starts = countdownStartOnScene ?? countdownStartOnMeldScene
  const onScene = typeof starts === 'boolean' ? starts : undefined
  return {
    countdownDesign: listed(saved.countdownDesign, ['qiv-countdown-neon', undefined], undefined),
    countdownEndsAt: moment(saved.countdownEndsAt),
    countdownStartedAt: moment(saved.countdownStartedAt) || undefined,
    countdownMinutes: Number.isFinite(countdownMinutes)
      ? boundedNumber(countdownMinutes, 1, LONGEST_COUNTDOWN, 5)
      : undefined,
    countdownStartOnScene: onScene,
    countdownStartOnMeldScene: onScene,
  }
}

/** Before a fundraiser had a widget of its own, it stood in the place of the goal. */
function withOwnCharity(saved: UnknownRecord): UnknownRecord {
  const { charityGoal, charityEnabled, goalEnabled, goalLabel, goalDesign } = saved
  if (!charityGoal || charityEnabled !== undefined || goalEnabled !== true) return saved
  const { widgets, hiddenWidgetIds } = saved
  // The goal finds a place of its own when it comes back.
  const idOf = (id: unknown) => (id === 'goal' ? 'charity' : id)
  return {
    ...saved,
    charityEnabled: true,
    charityLabel: goalLabel,
    charityDesign: goalDesign,
    goalEnabled: false,
    widgets: Array.isArray(widgets)
      ? widgets.map((widget) => ({ ...record(widget), id: idOf(record(widget).id) }))
      : [],
    hiddenWidgetIds: Array.isArray(hiddenWidgetIds) ? hiddenWidgetIds.map(idOf) : hiddenWidgetIds,
  }
}

/** What must be there comes from `usual` where it is missing. What may be absent stays absent. */
export function normalizeProjectLayout(value: unknown, usual: ProjectLayout = usualLayout): ProjectLayout {
  const saved = withOwnCharity(record(value))
  const hidden = saved.hiddenWidgetIds ?? usual.hiddenWidgetIds
  return withoutAbsent({
    ...saved,
    canvasFormat: listed(saved.canvasFormat, canvasFormats, usual.canvasFormat),
    layout: listed(saved.layout, overlayStudioLayouts, 'layout' in saved ? 'clean-corner' : usual.layout),
    theme: listed(saved.theme, overlayStudioThemes, usual.theme),
    transition: listed(saved.transition, overlayStudioTransitions, usual.transition),
    transitionDurationMs: wholeNumber(saved.transitionDurationMs, 0, LONGEST_TRANSITION, usual.transitionDurationMs),
    creatorBannerEnabled: flag(saved.creatorBannerEnabled, usual.creatorBannerEnabled),
    creatorLabel: label(saved.creatorLabel, LONGEST_LABEL, usual.creatorLabel),
    chatEnabled: flag(saved.chatEnabled, usual.chatEnabled),
    eventFeedEnabled: flag(saved.eventFeedEnabled, usual.eventFeedEnabled),
    goalEnabled: flag(saved.goalEnabled, usual.goalEnabled),
    countdownEnabled: flag(saved.countdownEnabled, usual.countdownEnabled),
    watermarkEnabled: saved.watermarkEnabled === true,
    ...normalizeGoal(saved, usual),
    ...normalizeCharity(saved),
    ...normalizeCountdown(saved),
    widgets: normalizeWidgets(saved.widgets ?? usual.widgets),
    hiddenWidgetIds: overlayWidgetIds.filter((id) => Array.isArray(hidden) && hidden.includes(id)),
  })
}
