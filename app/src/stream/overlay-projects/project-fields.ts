import { isRecord, record, type UnknownRecord, withoutAbsent } from '../../base/core/normalize.ts'
import type { ProjectLayout } from './layout-record.ts'
import type { OverlayStudioSceneLayer } from './overlay-studio-asset.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** One project's layout in one of the two formats. */
export interface OverlayStudioFormatLayout extends ProjectLayout {
  id: string
  name: string
  /** Stands for the project in the addresses of its browser sources. */
  browserSlug?: string
  layers: OverlayStudioSceneLayer[]
  /** On a copy of a project that is shown while nothing is played. */
  betweenGames?: unknown
  /** What a broadcast draws into the project. */
  captureLayers?: unknown
  captureSources?: unknown
  mediaLayers?: unknown
}

/** What a field of a project is, from which follows what may change it and where else it holds. */
interface Field {
  /** How it looks, what stands where, or the creator's own matter, which no design changes. */
  is: 'look' | 'place' | 'own'
  /**
   * Whose it is: each format's, both formats', or the project's, which never had more than one. Where both formats of an
   * older file say something else, they do so until it is changed.
   */
  of: 'each' | 'both' | 'project'
  /** Of a record that both formats share, what each keeps for itself. */
  apart?: readonly string[]
  /** The widget that takes it along to the other format. */
  widget?: OverlayStudioWidgetId
  /** It belongs to this very project: a copy has its own. */
  stays?: true
}

const look = { is: 'look', of: 'each' } as const
const place = { is: 'place', of: 'each' } as const
const own = { is: 'own', of: 'both' } as const
const ownOfEach = { is: 'own', of: 'each' } as const
const ofProject = { is: 'own', of: 'project' } as const

/** What stands at the top of a configuration as well, for the layout that is open. */
const layoutFields = {
  canvasFormat: place,
  layout: look,
  theme: look,
  transition: look,
  transitionDurationMs: look,
  streamPanels: look,
  design: look,
  goalDesign: look,
  charityDesign: { ...look, widget: 'charity' },
  countdownDesign: { ...look, widget: 'countdown' },
  sceneKit: { is: 'look', of: 'project' },

  creatorBannerEnabled: place,
  chatEnabled: place,
  eventFeedEnabled: place,
  goalEnabled: place,
  countdownEnabled: place,
  watermarkEnabled: place,
  widgets: place,
  hiddenWidgetIds: place,

  creatorLabel: { ...own, widget: 'creator' },
  goalMetric: { ...ofProject, widget: 'goal' },
  goalLabel: { ...own, widget: 'goal' },
  goalCurrent: { ...own, widget: 'goal' },
  goalTarget: { ...own, widget: 'goal' },
  // Without it, nobody is reminded of the fundraiser or thanked.
  charityEnabled: ownOfEach,
  // It also says how each format shows it: `withCharity` shares the rest.
  charityGoal: { ...ownOfEach, widget: 'charity' },
  charityLabel: { ...own, widget: 'charity' },
  charityCurrent: { ...own, widget: 'charity' },
  charityTarget: { ...own, widget: 'charity' },
  credits: { ...own, widget: 'credits', apart: ['enabled', 'onlyByPlay'] },
  countdownMinutes: ofProject,
  countdownStartOnScene: ofProject,
  countdownStartOnMeldScene: ofProject,
  countdownStartedAt: { ...ofProject, stays: true },
  countdownEndsAt: { ...ofProject, stays: true },
} as const satisfies Record<keyof ProjectLayout, Field>

const fields: Readonly<Record<string, Field>> = {
  ...layoutFields,
  ...({
    id: { ...ofProject, stays: true },
    name: { ...ofProject, stays: true },
    browserSlug: { ...ofProject, stays: true },
    betweenGames: ofProject,
    // The creator's pictures and videos. Sponsors among them are no part of a design.
    layers: place,
    captureLayers: { ...ownOfEach, stays: true },
    captureSources: ownOfEach,
    mediaLayers: { ...ownOfEach, stays: true },
  } as const satisfies Record<Exclude<keyof OverlayStudioFormatLayout, keyof typeof layoutFields>, Field>),
}

type Layout = Partial<OverlayStudioFormatLayout>

const namesOf = (isSo: (field: Field) => boolean) => Object.keys(fields).filter((name) => isSo(fields[name]!))

function fieldsOf<From extends Layout>(from: From, names: readonly string[]): From {
  return Object.fromEntries(names.map((name) => [name, from[name as keyof From]])) as unknown as From
}

/** The layout among the fields of a larger record; with `undefined` for what it doesn't have. */
export function layoutFieldsOf(from: ProjectLayout): ProjectLayout {
  return fieldsOf(from, Object.keys(layoutFields))
}

/** What an edit says of the layout itself. */
export function layoutFieldsAmong(edit: Layout): Partial<ProjectLayout> {
  return Object.fromEntries(Object.entries(edit).filter(([name]) => name in layoutFields))
}

/** The other format's record with what an edit of this one changes, but for what each keeps for itself. */
function withChanges(there: unknown, before: unknown, edited: unknown, apart: readonly string[]): unknown {
  if (!isRecord(edited)) return edited
  const old = record(before)
  const isChanged = (name: string) => JSON.stringify(edited[name]) !== JSON.stringify(old[name])
  const changed = Object.keys({ ...old, ...edited }).filter((name) => !apart.includes(name) && isChanged(name))
  if (changed.length === 0) return there
  return withoutAbsent({ ...record(there), ...Object.fromEntries(changed.map((name) => [name, edited[name]])) })
}

const common = Object.entries(fields).filter(([, { of }]) => of !== 'each')

/**
 * What an edit of one format changes in the other one, too. A sum goes along with its name and its target: older files may
 * have another goal there. What the creator has `entered` holds in both, even if this one said so before.
 */
export function sharedFieldsOf(edit: Layout, here: Layout, there: Layout, entered = false): Layout {
  const [before, edited, other] = [here, { ...here, ...edit }, there] as [UnknownRecord, UnknownRecord, UnknownRecord]
  const changed = common.filter(([name]) => edited[name] !== before[name] || (entered && name in edit))
  const goesAlong = (widget?: string) => widget && changed.some(([, field]) => field.widget === widget)
  const shared = common.filter((entry) => changed.includes(entry) || goesAlong(entry[1].widget))
  return Object.fromEntries(
    shared.map(([name, { apart }]) => [
      name,
      apart ? withChanges(other[name], before[name], edited[name], apart) : edited[name],
    ]),
  )
}

const placed = namesOf(({ is }) => is === 'place')
const designed = namesOf(({ is }) => is !== 'own')

/** What stands where, whatever it looks like. */
export function placeFieldsOf(layout: OverlayStudioFormatLayout): Layout {
  return fieldsOf(layout, placed)
}

/** All that a design is made of: places and looks. With `undefined` for what it doesn't have. */
export function designFieldsOf(layout: OverlayStudioFormatLayout): Layout {
  return fieldsOf(layout, designed)
}

/** What a widget says and counts, and a look of its own. */
export function contentOf(layout: OverlayStudioFormatLayout, id: OverlayStudioWidgetId): Layout {
  const content = namesOf(({ widget }) => widget === id)
  return structuredClone(withoutAbsent(fieldsOf<Layout>(layout, content)))
}

/** What a copy of the project takes along, also of what only a newer release knows. */
export function copiedFieldsOf(layout: OverlayStudioFormatLayout): OverlayStudioFormatLayout {
  // Layers have long replaced this choice: without them, it would switch another camera on.
  const isOver = (name: string) => name === 'captureSources' && layout.captureLayers !== undefined
  const copied = Object.entries(layout).filter(([name]) => !fields[name]?.stays && !isOver(name))
  return Object.fromEntries(copied) as OverlayStudioFormatLayout
}

function firstOf(layouts: readonly Layout[], names: readonly string[]): Layout {
  const first = (name: string) => layouts.map((layout) => layout[name as keyof Layout]).find((value) => value != null)
  return Object.fromEntries(names.map((name) => [name, first(name)]))
}

/** The fundraiser, whichever format shows it. Older files may have it in one format alone. */
export function fundraiserFieldsOf(layouts: readonly Layout[]): Layout {
  const names = namesOf(({ is, widget }) => is === 'own' && widget === 'charity')
  return firstOf(layouts, names)
}

/** What the project has once, whichever of its layouts says so. */
export function projectFieldsOf(layouts: readonly Layout[]): Layout {
  const names = namesOf(({ of }) => of === 'project')
  return firstOf(layouts, names)
}
