/** What lies at a path inside the page's own objects; nothing where the path leads nowhere. */
export function valueAt(from: unknown, path: readonly string[]): unknown {
  let value = from
  for (const name of path) {
    if (value === null || value === undefined) return undefined
    value = (value as Record<string, unknown>)[name]
  }
  return value
}

/** The record's fields as texts, since TikTok's long numbers must not lose digits. */
export function fieldsAt<Field extends string>(
  from: unknown,
  fields: Record<Field, readonly string[]>,
): Partial<Record<Field, string>> {
  const found: Partial<Record<Field, string>> = {}
  for (const [name, path] of Object.entries<readonly string[]>(fields)) {
    const value = valueAt(from, path)
    if (typeof value === 'string' || typeof value === 'number' || typeof value === 'bigint') {
      found[name as Field] = String(value)
    } else if (typeof value === 'boolean') found[name as Field] = value ? '1' : '0'
  }
  return found
}
