import { isRecord } from './normalize.ts'

/** Whether a saved value is one that this field can hold. */
export type Check = (value: unknown) => boolean

/**
 * What people paid for is never brought into bounds, as settings are: a record with a field that can't be true is refused
 * as a whole and left as it is.
 */
export function holds<Fields extends object>(
  value: unknown,
  checks: { [Name in keyof Required<Fields>]: Check },
): value is Fields {
  return isRecord(value) && Object.entries<Check>(checks).every(([name, check]) => check(value[name]))
}

export const isFlag: Check = (value) => typeof value === 'boolean'

export const whole =
  (least = 0, most = Number.MAX_SAFE_INTEGER): Check =>
  (value) =>
    Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most

export const words =
  (most: number, least = 0): Check =>
  (value) =>
    typeof value === 'string' && value.length <= most && value.trim().length >= least

export const oneOf =
  (values: readonly unknown[]): Check =>
  (value) =>
    values.includes(value)

export const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value)

/** A list without two entries of the same kind; `identity` tells them apart. */
export const listOf =
  (most: number, check: Check, identity?: (entry: never) => unknown): Check =>
  (value) =>
    Array.isArray(value) &&
    value.length <= most &&
    value.every(check) &&
    (!identity || new Set(value.map((entry) => identity(entry as never))).size === value.length)
