import { isRecord, type UnknownRecord } from '../../base/core/normalize.ts'

function keepEntries(before: unknown, value: readonly unknown[]): readonly unknown[] {
  const former: readonly unknown[] = Array.isArray(before) ? before : []
  const entries = value.map((entry, place) => keepSame(former[place], entry))
  const same =
    before === former && former.length === entries.length && entries.every((entry, at) => entry === former[at])
  return same ? former : Object.freeze(entries)
}

function keepFields(before: unknown, value: UnknownRecord): UnknownRecord {
  const former = isRecord(before) ? before : {}
  const fields: UnknownRecord = {}
  let same = before === former
  let left = Object.keys(former).length
  for (const name of Object.keys(value)) {
    if (value[name] === undefined) continue
    fields[name] = keepSame(former[name], value[name])
    same &&= fields[name] === former[name]
    left -= 1
  }
  return same && left === 0 ? former : Object.freeze(fields)
}

/**
 * The value, made of the parts of `before` that are the same: whoever draws it sees by identity what has changed. It is
 * frozen, so that earlier states stay what they were. Fields without a value are left out.
 */
export function keepSame<Value>(before: unknown, value: Value): Value {
  if (before === value || Object.isFrozen(value)) return value
  if (Array.isArray(value)) return keepEntries(before, value) as Value
  return isRecord(value) ? (keepFields(before, value) as Value) : value
}
