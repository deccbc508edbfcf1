import type { SelectionKey } from './canvas-item.ts'

/** From front to back, as the stream draws them. */
export const sceneLayerGroups = [
  { id: 'alerts', label: 'Alerts & Giveaways', note: 'Always on top' },
  { id: 'foreground', label: 'Foreground & Sponsors', note: 'Widgets stay in front' },
  { id: 'scene', label: 'Scene', note: 'Behind your widgets' },
  { id: 'background', label: 'Background', note: 'Behind your game' },
  { id: 'guides', label: 'Guides', note: 'Not on stream' },
] as const
export type SceneGroup = (typeof sceneLayerGroups)[number]['id']

/** What can trade places with its like. */
export type SceneRun = 'pieces' | 'media-foreground' | 'media-background'

export interface SceneListEntry {
  key: SelectionKey
  label: string
  kind: 'widget' | 'media' | 'piece' | 'effect' | 'guide'
  group?: SceneGroup
  /** Without one, an entry keeps the layer that the stream gives it. */
  run?: SceneRun
  meta?: string
  /** Not drawn in the open format. */
  notShown?: boolean
  locked?: boolean
}

export type GroupedEntry = SceneListEntry & { group: SceneGroup }

const usualGroups: Partial<Record<SceneListEntry['kind'], SceneGroup>> = { guide: 'guides', effect: 'scene' }

export function groupOf({ group, kind }: SceneListEntry): SceneGroup {
  return group ?? usualGroups[kind] ?? 'foreground'
}

/** In the order of the list: group after group. */
export function orderSceneEntries(entries: readonly SceneListEntry[]): GroupedEntry[] {
  return sceneLayerGroups.flatMap(({ id }) =>
    entries.filter((entry) => groupOf(entry) === id).map((entry) => ({ ...entry, group: id })),
  )
}

export function runOf(entries: readonly SceneListEntry[], { run }: SceneListEntry): SelectionKey[] {
  return run ? entries.filter((entry) => entry.run === run).map(({ key }) => key) : []
}

/** The new order of the entry's run once it stands at `index` in it; nothing when that changes nothing. */
export function moveInRun(
  entries: readonly SceneListEntry[],
  key: SelectionKey,
  index: number,
): SelectionKey[] | undefined {
  const moved = entries.find((entry) => entry.key === key)
  const keys = moved ? runOf(entries, moved) : []
  const from = keys.indexOf(key)
  const to = Math.min(keys.length - 1, Math.max(0, index))
  return from === to ? undefined : keys.toSpliced(from, 1).toSpliced(to, 0, key)
}

/** Why one entry can't be dropped on another; nothing when it can. */
export function dropRefusal(dragged: SceneListEntry, target: SceneListEntry): string | undefined {
  if (dragged.run && dragged.run === target.run) return undefined
  const place = (entry: SceneListEntry) => sceneLayerGroups.findIndex(({ id }) => id === groupOf(entry))
  const [from, to] = [place(dragged), place(target)]
  if (from === to) return 'This item keeps its own layer; move it among items of the same kind.'
  const way = from < to ? 'in front of' : 'behind'
  return `Items stay in their own group: ${sceneLayerGroups[from]!.label} draws ${way} ${sceneLayerGroups[to]!.label}.`
}
