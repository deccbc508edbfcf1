/**
 * The pieces from which every record's `normalize…` function is built. What comes from a file, the service, page
 * storage or the window passes through one of those functions; code behind it trusts the type.
 */

export { colour } from '@qiv/events/colour'

export type UnknownRecord = Record<string, unknown>

/** The fields that a type names, without its index signature. */
export type Known<Fields> = { [Name in keyof Fields as string extends Name ? never : Name]: Fields[Name] }

export function isRecord(value: unknown): value is UnknownRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The value as a record; anything else counts as an empty one. */
export function record(value: unknown): UnknownRecord {
  return isRecord(value) ? value : {}
}

/** Leaves out the fields without a value, as a record looks after it was written and read again. */
export function withoutAbsent<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields
}

export function flag(value: unknown, fallback = false): boolean {
  return typeof value === 'boolean' ? value : fallback
}

/** A moment as text, such as ISO time: kept as it is written, but surely one. */
export function isMoment(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value))
}

/** A number of things that can be added up: whole, exact, and never below zero. */
export function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}

/** Some services and programs write their numbers as text. Whatever else comes stays as it is. */
export function numberFromText(value: unknown): unknown {
  return typeof value === 'string' && value.trim() ? Number(value) : value
}

/** A finite number, brought within the bounds; the fallback for anything else. */
export function boundedNumber(value: unknown, least: number, most: number, fallback: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return fallback
  return Math.min(most, Math.max(least, value))
}

export function wholeNumber(value: unknown, least: number, most: number, fallback: number): number {
  return Math.round(boundedNumber(value, least, most, fallback))
}

/** Text of at most `most` UTF-16 units. A cut never goes through a pair of surrogates, and leaves no blank at its end. */
export function text(value: unknown, most: number, fallback = ''): string {
  if (typeof value !== 'string') return fallback
  if (value.length <= most) return value
  const last = value.charCodeAt(most - 1)
  return value.slice(0, last >= 0xd800 && last <= 0xdbff ? most - 1 : most).trimEnd()
}

/** The text without the marks that set the direction of writing: in a name, they would reverse the words around it. */
export function upright(words: string): string {
  return words.replace(/[\u202a-\u202e\u2066-\u2069]/g, '')
}

/** The text without the signs that nobody sees. What joins emoji stays: a family would fall into its members. */
export function visibleText(words: string): string {
  return words.replace(/\u200d(?!\p{Extended_Pictographic})|(?!\u200d)[\p{Cc}\p{Cf}]/gu, '')
}

/**
 * A message without the marks that show text backwards: a blocked word that was typed backwards behind one would pass
 * every filter and still be read by everybody. Another mark takes their place, since emotes are found by their position.
 */
export function asTyped(words: string): string {
  return words.replace(/[\u202d\u202e]/g, '\u200b')
}

export function personName(value: unknown, most: number): string {
  return text(upright(text(value, Infinity)), most)
}

export function listed<const T>(value: unknown, allowed: readonly T[], fallback: NoInfer<T>): T {
  return allowed.includes(value as T) ? (value as T) : fallback
}

/** At most `most` entries, each through `each`; entries for which it gives nothing are left out. */
export function list<T>(value: unknown, most: number, each: (entry: unknown) => T | undefined): T[] {
  if (!Array.isArray(value)) return []
  const kept: T[] = []
  for (const entry of value) {
    if (kept.length >= most) break
    const normal = each(entry)
    if (normal !== undefined) kept.push(normal)
  }
  return kept
}

/** One line of what a person typed: no control characters, nothing around it. */
export function label(value: unknown, most: number, fallback = ''): string {
  return text(typeof value === 'string' ? value.replace(/[\u0000-\u001f\u007f]/g, '').trim() : fallback, most)
}

/** A viewer's name in a small place of the stream. One that is cut says so. */
export function shortName(value: unknown, most: number): string {
  const name = label(upright(text(value, Infinity)), Infinity)
  return name.length > most ? `${text(name, most - 1)}…` : name
}

export function texts(value: unknown, most: number, longest: number): string[] {
  return list(value, most, (entry) => (typeof entry === 'string' && entry ? text(entry, longest) : undefined))
}
