import { isRecord, type UnknownRecord, withoutAbsent } from '../../base/core/normalize.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withMediaOf } from './saved-media.ts'

interface Entry extends UnknownRecord {
  id: string
}

export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (Array.isArray(one) && Array.isArray(other))
    return one.length === other.length && one.every((entry, place) => isSame(entry, other[place]))
  if (!isRecord(one) || !isRecord(other)) return false
  for (const name in one) if (!isSame(one[name], other[name])) return false
  for (const name in other) if (other[name] !== undefined && one[name] === undefined) return false
  return true
}

/** Projects, widgets, pictures: what is told apart by its id, wherever it stands in the list. */
function isNamedList(value: unknown): value is readonly Entry[] {
  return Array.isArray(value) && value.every((entry) => isRecord(entry) && typeof entry.id === 'string')
}

/** What holds where both have changed the same. */
type Winner = 'edited' | 'saved'

function mergeLists(
  base: readonly Entry[],
  edited: readonly Entry[],
  saved: readonly Entry[],
  winner: Winner,
): Entry[] {
  const [before, now] = [base, saved].map((entries) => new Map(entries.map((entry) => [entry.id, entry])))
  const kept = edited.flatMap((entry) => {
    // What somebody else removed meanwhile comes back only if it was edited.
    const isKnown = winner === 'saved' ? before!.has(entry.id) : isSame(before!.get(entry.id), entry)
    const goneSince = isKnown && !now!.has(entry.id)
    return goneSince ? [] : [merge(before!.get(entry.id), entry, now!.get(entry.id), winner)]
  })
  const known = new Set([...base, ...edited].map(({ id }) => id))
  return [...kept, ...saved.filter(({ id }) => !known.has(id))]
}

function merge<Value>(base: unknown, edited: Value, saved: unknown, winner: Winner): Value {
  if (isSame(edited, base)) return saved as Value
  if (isSame(saved, base)) return edited
  if (isNamedList(base) && isNamedList(edited) && isNamedList(saved))
    return mergeLists(base, edited, saved, winner) as Value
  if (!isRecord(base) || !isRecord(edited) || !isRecord(saved)) return winner === 'saved' ? (saved as Value) : edited
  const names = new Set([...Object.keys(edited), ...Object.keys(saved)])
  const fields = [...names].map((name) => [name, merge(base[name], edited[name], saved[name], winner)])
  return withoutAbsent(Object.fromEntries(fields))
}

/** The open format's fields stand in the project as well. */
function withOpenFormat({ id, name, canvasFormat, formatLayouts }: OverlayStudioScene): OverlayStudioScene {
  return { ...formatLayouts[canvasFormat], id, name, formatLayouts }
}

/**
 * What is saved now, with what an edit changed of `base`. Whoever edits may have missed what the app's features, or
 * another window, have changed since.
 */
export function withEdit(
  saved: OverlayStudioConfig,
  edit: Partial<OverlayStudioConfig>,
  base: OverlayStudioConfig = saved,
  winner: Winner = 'edited',
): OverlayStudioConfig {
  const before = withMediaOf(base, saved)
  const edited = withMediaOf({ ...saved, ...edit }, saved)
  const merged = merge(before, edited, saved, winner)
  const untouched = new Set([...saved.scenes, ...edited.scenes])
  const scenes = merged.scenes.map((scene) => (untouched.has(scene) ? scene : withOpenFormat(scene)))
  return { ...merged, scenes }
}
