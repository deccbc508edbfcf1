import { isRecord, label, list, record, text, withoutAbsent } from '../../base/core/normalize.ts'
import { normalizeBroadcastCaptureSources } from './capture-sources.ts'
import { normalizeProjectLayout, type ProjectLayout } from './layout-record.ts'
import {
  layerOf,
  normalizeSceneLayer,
  type OverlayStudioAsset,
  type OverlayStudioSceneLayer,
} from './overlay-studio-asset.ts'
import {
  fundraiserFieldsOf,
  layoutFieldsOf,
  type OverlayStudioFormatLayout,
  projectFieldsOf,
} from './project-fields.ts'
import { canvasFormats, type OverlayStudioCanvasFormat, type OverlayStudioWidgetId } from './widget-placement.ts'

export type { OverlayStudioFormatLayout } from './project-fields.ts'

/**
 * One of the creator's overlay projects. The fields of the format that was edited last stand in the record itself, and
 * once more among `formatLayouts`; `withLayoutFields` keeps the two alike.
 */
export interface OverlayStudioScene extends OverlayStudioFormatLayout {
  formatLayouts: Record<OverlayStudioCanvasFormat, OverlayStudioFormatLayout>
}

export const builtInProjects = {
  live: 'Live',
  starting: 'Starting Soon',
  brb: 'Be Right Back',
  ending: 'Ending',
} as const

/** What these say until their creator writes something else: between games there is nothing else to see. */
const firstWords = { starting: 'Starting soon', brb: 'Be right back', ending: 'Thanks for watching' } as const

/** The name of a project that its creator has given none. */
export const UNNAMED = 'Custom Scene'

const LONGEST_ID = 80
const LONGEST_NAME = 120
const MOST_LAYERS = 1000
const SLUG = /^[a-z0-9][a-z0-9-]{0,63}$/

export type Assets = ReadonlyMap<string, OverlayStudioAsset>

export function isBrowserSlug(value: string): boolean {
  return SLUG.test(value)
}

export function projectId(value: unknown): string {
  return text(value, LONGEST_ID)
}

function nameOf(id: string): string {
  return Object.hasOwn(builtInProjects, id) ? builtInProjects[id as keyof typeof builtInProjects] : UNNAMED
}

/** The greeting of a project that is shown between games; empty for any other. */
export function firstWordsOf(id: unknown): string {
  return Object.hasOwn(firstWords, String(id)) ? firstWords[id as keyof typeof firstWords] : ''
}

/** Whether a project is shown while nothing is played. `betweenGames` says so of a copy. */
export function isBetweenGames(id: string, { betweenGames }: { betweenGames?: unknown }): boolean {
  return firstWordsOf(id) !== '' || betweenGames === true
}

function normalizeLayers(value: unknown, assets: Assets): OverlayStudioSceneLayer[] {
  const known = new Set<string>()
  return list(value, MOST_LAYERS, (entry) => {
    const layer = normalizeSceneLayer(entry, assets)
    if (!layer || known.has(layer.id)) return undefined
    known.add(layer.id)
    return layer
  })
}

function normalizeFormatLayout(value: unknown, usual: OverlayStudioFormatLayout, assets: Assets) {
  const { formatLayouts: _, ...saved } = record(value)
  const slug = String(saved.browserSlug ?? '')
  return withoutAbsent<OverlayStudioFormatLayout>({
    ...normalizeProjectLayout(saved, usual),
    id: usual.id,
    name: label(saved.name, LONGEST_NAME) || usual.name,
    browserSlug: isBrowserSlug(slug) ? slug : undefined,
    layers: normalizeLayers(saved.layers ?? usual.layers, assets),
    captureSources: normalizeBroadcastCaptureSources(saved.captureSources),
  })
}

/**
 * What a project has once. In older files each format could have a countdown of its own: the one that started last is
 * kept, and it starts with the scene when it did so in either format.
 */
function sharedFields(layouts: readonly OverlayStudioFormatLayout[]): Partial<OverlayStudioFormatLayout> {
  const startOf = ({ countdownStartedAt }: ProjectLayout) => Date.parse(countdownStartedAt ?? '') || 0
  const [own] = layouts
  const running = layouts.reduce((latest, layout) => (startOf(layout) > startOf(latest) ? layout : latest))
  const startsOnScene = layouts.some(({ countdownStartOnScene }) => countdownStartOnScene) || own?.countdownStartOnScene
  return {
    ...projectFieldsOf(layouts),
    countdownStartedAt: running.countdownStartedAt,
    countdownEndsAt: running.countdownEndsAt,
    countdownMinutes: own?.countdownMinutes,
    countdownStartOnScene: startsOnScene,
    countdownStartOnMeldScene: startsOnScene,
    goalMetric: own?.goalMetric,
    sceneKit: layouts.find(({ sceneKit }) => isRecord(sceneKit))?.sceneKit,
  }
}

function completeScene(current: OverlayStudioFormatLayout, stored: unknown, assets: Assets): OverlayStudioScene {
  const layoutOf = (format: OverlayStudioCanvasFormat): OverlayStudioFormatLayout => {
    if (format === current.canvasFormat) return current
    const other = record(stored)[format]
    const turned = { ...current, canvasFormat: format }
    if (!other) return turned
    const own = { ...record(other), canvasFormat: format, name: current.name }
    return normalizeFormatLayout(own, turned, assets)
  }
  const formats = canvasFormats.map(layoutOf)
  const layouts = [current, ...formats]
  const [fundraiser, shared] = [fundraiserFieldsOf(layouts), sharedFields(layouts)]
  // Older releases kept the creator's words in the format in which they were typed. A greeting was in both from the start:
  // where it is missing, its creator has removed it.
  const typed = isBetweenGames(current.id, current) ? undefined : layouts.find(({ creatorLabel }) => creatorLabel)
  const words = typed?.creatorLabel ?? ''
  const complete = (layout: OverlayStudioFormatLayout) =>
    withoutAbsent({ ...fundraiser, ...layout, creatorLabel: layout.creatorLabel || words, ...shared })
  const [landscape, portrait] = formats.map((layout) => structuredClone(complete(layout)))
  return { ...complete(current), formatLayouts: { landscape: landscape!, portrait: portrait! } }
}

/** A stored project; `usual` supplies what it lacks. Nothing without an id. */
export function normalizeScene(
  value: unknown,
  usual: (id: string) => OverlayStudioFormatLayout,
  assets: Assets,
): OverlayStudioScene | undefined {
  const saved = record(value)
  const id = projectId(saved.id)
  if (!id) return undefined
  return completeScene(normalizeFormatLayout(saved, usual(id), assets), saved.formatLayouts, assets)
}

/** Widgets that only the Live project takes over from the open layout. */
const placedByHand: readonly OverlayStudioWidgetId[] = ['subathon', 'monthly', 'poll', 'queue', 'tavrins', 'credits']

/** A project made from the open layout. The built-in ones differ a little, by their id. */
export function sceneFromCurrent(
  id: string,
  current: ProjectLayout,
  assets: Iterable<OverlayStudioAsset>,
): OverlayStudioFormatLayout {
  const layout = withoutAbsent(layoutFieldsOf(current))
  const widgets = layout.widgets.filter((widget) => id === 'live' || !placedByHand.includes(widget.id))
  return structuredClone({
    ...layout,
    widgets,
    creatorLabel: layout.creatorLabel || firstWordsOf(id),
    ...(id === 'starting' && { countdownEnabled: true }),
    ...(id === 'ending' && { watermarkEnabled: false }),
    id,
    name: nameOf(id),
    layers: Array.from(assets, layerOf),
  })
}
