import { isRecord } from '../core/normalize.ts'

/**
 * The value, made of the parts of `before` that are the same: whoever draws it sees by identity what has changed. It is
 * frozen, so that earlier states stay what they were.
 */
export function keepSame<Value>(before: unknown, value: Value): Value {
  if (before === value || Object.isFrozen(value)) return value
  if (Array.isArray(value)) {
    const former: unknown[] = Array.isArray(before) ? before : []
    const entries = value.map((entry, place) => keepSame(former[place], entry))
    const same =
      before === former && former.length === entries.length && entries.every((each, at) => each === former[at])
    return (same ? before : Object.freeze(entries)) as Value
  }
  if (!isRecord(value)) return value
  const former = isRecord(before) ? before : {}
  const fields = Object.entries(value).flatMap(([name, field]) =>
    field === undefined ? [] : [[name, keepSame(former[name], field)] as const],
  )
  const same = before === former && Object.keys(former).length === fields.length
  if (same && fields.every(([name, field]) => Object.hasOwn(former, name) && field === former[name]))
    return before as Value
  return Object.freeze(Object.fromEntries(fields)) as Value
}
