import { record } from '../../base/core/normalize.ts'

/** The live part that a project's page shows of its sponsors. */
export const STREAM_SPONSORS = 'sponsors'

/** How far each sponsor's goal is, by the sponsor's id: cents or orders. */
export type SponsorsOnStream = Readonly<Record<string, { current: number }>>

/** Nothing while the totals can't be read. */
export function goalCurrent(sponsors: unknown, id: string): number | undefined {
  if (sponsors === null) return undefined
  const { current } = record(record(sponsors)[id])
  return typeof current === 'number' ? current : 0
}
