import { listed, record } from '../../base/core/normalize.ts'
import type { WidgetModulePreference } from '../../base/core/service-contract.ts'
import type { ProjectLayout } from '../overlay-projects/layout-record.ts'
import { overlayStarters } from '../overlay-projects/overlay-starters.ts'
import { lastingWidgets } from '../overlay-projects/present-widgets.ts'
import type {
  OverlayStudioCanvasFormat,
  OverlayStudioWidgetId,
  OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'
import { firstPlacement, sharersOfPlace, standsAsUsual } from '../overlay-projects/widget-places.ts'
import { projectWidgetShown } from '../overlay-widgets/widget-visibility.ts'

export const panelStyles = ['clean', 'balanced', 'detailed'] as const
export type StreamPanelStyle = (typeof panelStyles)[number]

export const communityMembers = ['chat', 'events', 'monthly'] as const
export type CommunityMember = (typeof communityMembers)[number]

/** How a project groups widgets into panels. Without it each widget stands for itself. */
export interface StreamPanels {
  style: StreamPanelStyle
  /** What the community panel shows. */
  community: 'rotate' | CommunityMember | 'off'
  /** How long each member shows while they take turns. */
  seconds: number
}

const communityChoices = ['rotate', ...communityMembers, 'off'] as const
export const USUAL_SECONDS = 15
export const secondsBounds = { least: 8, most: 60 }

function rotationSeconds(value: unknown): number {
  const seconds = Math.round(Number(value) || USUAL_SECONDS)
  return Math.min(secondsBounds.most, Math.max(secondsBounds.least, seconds))
}

export function normalizeStreamPanels(value: unknown): StreamPanels | undefined {
  const { style, community, seconds } = record(value)
  const known = listed(style, [...panelStyles, undefined], undefined)
  return (
    known && {
      style: known,
      community: listed(community, communityChoices, 'rotate'),
      seconds: rotationSeconds(seconds),
    }
  )
}

type Layout = Pick<
  ProjectLayout,
  'canvasFormat' | 'widgets' | 'hiddenWidgetIds' | 'chatEnabled' | 'eventFeedEnabled' | 'goalEnabled' | 'charityEnabled'
> & { streamPanels?: unknown; panelPreviewItem?: unknown }

type ModuleSwitches = readonly Pick<WidgetModulePreference, 'id' | 'enabled'>[]

export interface StreamPanelPolicy {
  enabled: boolean
  rotating: boolean
  rotationSeconds: number
  /** In percent of the canvas. */
  communityHeightPercent: number
  /** The charity widget also shows the donors' names. */
  charity: boolean
  charityVisible: boolean
  /** The goal also shows the subathon's timer. */
  event: boolean
  /** Those who take part in the community panel, in the order of their turns. */
  candidates: readonly CommunityMember[]
  /** Whose turn it is. */
  selected: CommunityMember | ''
  /** The widget in whose box the community panel stands. */
  communityHost: CommunityMember | ''
  communityPlacement: OverlayStudioWidgetPlacement | undefined
}

const landscapeHeights: Readonly<Record<StreamPanelStyle, number>> = { clean: 14, balanced: 18, detailed: 24 }
const PORTRAIT_HEIGHT = 14

/**
 * Which panels a project has, and who shows in them now. It follows from the clock alone, so all pages of a project
 * agree without a word.
 */
export function streamPanelPolicy(
  layout: Layout,
  modules: ModuleSwitches = [],
  preview = false,
  now = Date.now(),
): StreamPanelPolicy {
  const panels = normalizeStreamPanels(layout.streamPanels)
  const enabled = panels !== undefined
  const { community, seconds } = panels ?? { community: 'rotate', seconds: USUAL_SECONDS }
  const isOn = (id: WidgetModulePreference['id']) =>
    modules.some((module) => module.id === id && module.enabled === true)
  const placementOf = (id: OverlayStudioWidgetId) => layout.widgets.find((widget) => widget.id === id)
  /** Also true of a widget without a box, unless it is hidden. */
  const isVisible = (id: OverlayStudioWidgetId) =>
    !layout.hiddenWidgetIds.includes(id) && (placementOf(id)?.opacity ?? 1) > 0

  const takesPart: Record<CommunityMember, boolean> = {
    chat: layout.chatEnabled && isOn('chat'),
    events: layout.eventFeedEnabled && isOn('supporters'),
    monthly: isOn('rewards'),
  }
  const eligible = communityMembers.filter((id) => enabled && takesPart[id] && placementOf(id))
  const candidates = eligible.filter(isVisible)
  const [communityHost = ''] = eligible

  function selected(): CommunityMember | '' {
    if (!communityHost || !isVisible(communityHost)) return ''
    const edited = candidates.find((id) => id === layout.panelPreviewItem)
    if (preview && edited) return edited
    if (community !== 'rotate') return candidates.find((id) => id === community) ?? ''
    const turn = Math.floor(Math.max(0, now) / (1000 * seconds))
    return candidates[turn % candidates.length] ?? ''
  }

  const showsGoal = layout.goalEnabled && isVisible('goal')
  const charity = enabled && layout.charityEnabled && isOn('charity')
  return {
    enabled,
    rotating: community === 'rotate',
    rotationSeconds: seconds,
    communityHeightPercent:
      layout.canvasFormat === 'portrait' ? PORTRAIT_HEIGHT : landscapeHeights[panels?.style ?? 'detailed'],
    charity,
    charityVisible: charity && isVisible('charity'),
    event: enabled && showsGoal && isOn('goal') && isOn('subathon') && projectWidgetShown(layout, 'subathon'),
    candidates,
    selected: selected(),
    communityHost,
    communityPlacement: communityHost ? placementOf(communityHost) : undefined,
  }
}

/** The widget in whose box another one stands; itself, when it has its own. */
export function streamPanelHost(
  id: OverlayStudioWidgetId,
  layout: Layout,
  modules: ModuleSwitches = [],
  preview = false,
): OverlayStudioWidgetId {
  const { charity, event, candidates, communityHost } = streamPanelPolicy(layout, modules, preview, 0)
  if (id === 'donor-scroller' && charity) return 'charity'
  if (id === 'subathon' && event) return 'goal'
  return (candidates.some((member) => member === id) && communityHost) || id
}

/** What the creator calls the panel that stands in a widget's box; nothing while the widget stands for itself. */
export function panelWidgetLabel(
  id: OverlayStudioWidgetId,
  { enabled, charity, event, communityHost }: StreamPanelPolicy,
): string | undefined {
  if (id === 'charity' && charity) return 'Charity & donor recognition'
  if (id === 'goal' && event) return 'Event panel · timer & goal'
  return enabled && id === communityHost ? 'Community panel' : undefined
}

type Slot = readonly [x: number, y: number, width: number]

/** Panels at the picture's sides; the more they say, the wider they are. */
function landscapeSlots(side: number): Partial<Record<OverlayStudioWidgetId, Slot>> {
  const left = 2 + side / 2
  return {
    sponsor: [50, 7, 36],
    gameplay: [50, 50, 100],
    camera: [84, 79, 29],
    charity: [left, 79, side],
    goal: [100 - left, 16, side],
    chat: [left, 20, side],
    watermark: [50, 97, 20],
  }
}

function portraitSlots(camera: Slot, row: number): Partial<Record<OverlayStudioWidgetId, Slot>> {
  return {
    sponsor: [50, 4.5, 92],
    gameplay: [50, 22.7, 86],
    camera,
    charity: [75, row, 46],
    goal: [50, 43, 94],
    chat: [25, row, 44],
    watermark: [50, 97, 40],
  }
}

const presets: Readonly<
  Record<OverlayStudioCanvasFormat, Record<StreamPanelStyle, Partial<Record<OverlayStudioWidgetId, Slot>>>>
> = {
  landscape: { clean: landscapeSlots(25), balanced: landscapeSlots(28), detailed: landscapeSlots(31) },
  portrait: {
    clean: portraitSlots([50, 84.5, 68], 59),
    balanced: portraitSlots([50, 85, 64], 60),
    detailed: portraitSlots([50, 86, 60], 60),
  },
}
const chatHeights: Readonly<Record<OverlayStudioCanvasFormat, number>> = { landscape: 22, portrait: 14 }

/** Whether nobody has moved a widget from where a starter had it, or the app, beside those who were there before it. */
function standsAsPlaced(project: ProjectLayout, widget: OverlayStudioWidgetPlacement): boolean {
  const { canvasFormat, widgets } = project
  const { id, xPercent, yPercent, widthPercent, locked } = widget
  if (locked || standsAsUsual(widget, canvasFormat)) return !locked
  const earlier = widgets.slice(0, widgets.indexOf(widget))
  const found = [project, { ...project, widgets: earlier }].map((layout) => firstPlacement(layout, id))
  const begun = overlayStarters.filter(({ format }) => format === canvasFormat).flatMap(({ positions }) => positions)
  const places = [...begun, ...found.map((box) => [id, box.xPercent, box.yPercent, box.widthPercent])]
  return places.some((place) => String(place) === String([id, xPercent, yPercent, widthPercent]))
}

/** The layout with a free place for what nobody has moved, where it stands on a panel or under one. */
function withRoom<Project extends ProjectLayout>(
  before: Project,
  project: Project,
  slots: Partial<Record<string, Slot>>,
): Project {
  const grouped: readonly string[] = [...Object.keys(slots), ...communityMembers]
  let next = project
  for (const widget of lastingWidgets(project)) {
    const { id } = widget
    const mayMove = !grouped.includes(id) && standsAsPlaced(before, widget)
    const isInTheWay = mayMove && sharersOfPlace(next, id, widget).length > 0
    if (!isInTheWay || sharersOfPlace(next, id).length > 0) continue
    const { xPercent, yPercent, widthPercent } = firstPlacement(next, id)
    const moved = { ...widget, xPercent, yPercent, widthPercent }
    next = { ...next, widgets: next.widgets.map((box) => (box === widget ? moved : box)) }
  }
  return next
}

/** Groups the widgets and gives them their places. What the creator has moved or locked stays where it is. */
export function applyStreamPanelPreset<Project extends ProjectLayout>(
  project: Project,
  style: StreamPanelStyle,
): Project & { streamPanels: StreamPanels } {
  const { canvasFormat } = project
  const slots = presets[canvasFormat][style]
  const widgets = project.widgets.map((widget): OverlayStudioWidgetPlacement => {
    const slot = slots[widget.id]
    if (!slot || widget.locked) return widget
    const [xPercent, yPercent, widthPercent] = slot
    return {
      ...widget,
      xPercent,
      yPercent,
      widthPercent,
      ...(widget.id === 'gameplay' && { borderStyle: 'off' }),
      ...(widget.id === 'chat' && { heightPercent: chatHeights[canvasFormat] }),
    }
  })
  const seconds = style === 'clean' ? 20 : USUAL_SECONDS
  return {
    ...structuredClone(withRoom(project, { ...project, widgets }, slots)),
    streamPanels: { style, community: 'rotate', seconds },
  }
}
