import { boundedNumber, isRecord } from '../core/normalize.ts'

const switches = ['on', 'frame', 'lights', 'ornaments', 'snow', 'sparkles'] as const
const amounts = ['snowAmount', 'sparkleAmount'] as const

/** Which parts of the project's stream design decorate an alert. What is missing follows the design. */
export type AlertDecoration = Partial<
  Record<(typeof switches)[number], boolean> & Record<(typeof amounts)[number], number>
>

/** The valid fields alone; nothing when there are none, and the alert keeps its plain look. */
export function normalizeAlertDecoration(value: unknown): AlertDecoration | undefined {
  if (!isRecord(value)) return undefined
  const decoration: AlertDecoration = {}
  for (const name of switches) {
    const chosen = value[name]
    if (typeof chosen === 'boolean') decoration[name] = chosen
  }
  for (const name of amounts) {
    if (Number.isFinite(value[name])) decoration[name] = Math.round(boundedNumber(value[name], 0, 100, 0))
  }
  return Object.keys(decoration).length > 0 ? decoration : undefined
}
