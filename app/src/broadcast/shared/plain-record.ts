/**
 * Diagnostics leave the main process, and creators paste them into a chat for help. So they are read through exact
 * copies: a value with one field too many, or one that would have to be computed, counts as none at all.
 */
export function plainRecord<const Field extends string, const Extra extends string = never>(
  value: unknown,
  fields: readonly Field[],
  extras: readonly Extra[] = [],
): (Record<Field, unknown> & Partial<Record<Extra, unknown>>) | undefined {
  try {
    if (typeof value !== 'object' || value === null || !isPlain(value)) return undefined
    const keys = Reflect.ownKeys(value)
    if (!fields.every((field) => keys.includes(field))) return undefined
    const known: readonly unknown[] = [...fields, ...extras]
    const copy: Record<PropertyKey, unknown> = {}
    for (const key of keys) {
      const field = Object.getOwnPropertyDescriptor(value, key)
      if (!known.includes(key) || !field?.enumerable || !('value' in field)) return undefined
      copy[key] = field.value
    }
    return copy as Record<Field, unknown> & Partial<Record<Extra, unknown>>
  } catch {
    // Some objects throw when they are looked at.
    return undefined
  }
}

function isPlain(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value)
  return !Array.isArray(value) && (prototype === null || Object.getPrototypeOf(prototype) === null)
}

/** These fields of any value, as far as it holds them itself. One that would have to be computed counts as absent. */
export function plainFields<const Field extends string>(
  value: unknown,
  fields: readonly Field[],
): Partial<Record<Field, unknown>> {
  try {
    if (typeof value !== 'object' || value === null) return {}
    const own = fields.map((field) => [field, Object.getOwnPropertyDescriptor(value, field)?.value] as const)
    return Object.fromEntries(own) as Partial<Record<Field, unknown>>
  } catch {
    return {}
  }
}

/** The entries of an ordinary list that holds nothing else. */
export function plainList(value: unknown, most: number): unknown[] | undefined {
  try {
    if (!Array.isArray(value) || value.length > most) return undefined
    const fields = Object.getOwnPropertyDescriptors(value)
    if (Reflect.ownKeys(fields).length !== value.length + 1) return undefined
    const entries = Array.from({ length: value.length }, (_, place) => fields[place])
    return entries.every((entry) => entry?.enumerable && 'value' in entry)
      ? entries.map((entry) => entry!.value)
      : undefined
  } catch {
    return undefined
  }
}
