/*
 * Writes delivery observations into the diagnostics of a JSON report that is already text. Each
 * check that fails, and each error thrown on the way, leads back to the text as it came in.
 */
import { isRecord, record } from '../../base/core/normalize.ts'
import { broadcastDeliveryObservation } from '../shared/delivery-observation.ts'
import { MOST_EVENTS } from '../shared/diagnostic-timeline.ts'
import { plainList } from '../shared/plain-record.ts'

export const LARGEST_REPORT = 24_576
const LARGEST_ADDITION = 4096
const MOST_OUTPUTS = 6

export const reportText = (report: unknown) => JSON.stringify(report, null, 2)
/**
 * Counts UTF-8 bytes, not characters: "é" counts as 2.
 */
export const reportBytes = (text: string) => new TextEncoder().encode(text).length

const eventsOf = (diagnostic: unknown) => {
  const { events } = record(diagnostic)
  return Array.isArray(events) ? events.length : 0
}

/** Adds to a report how far each of its outputs got, in their order; gives the same text back where that doesn't fit. */
export function projectBroadcastDeliveryObservations(report: string, candidates: unknown): string {
  try {
    const size = reportBytes(report)
    const content: unknown = JSON.parse(report)
    const { outputs, preparation } = record(content)
    const deliveries = plainList(candidates, MOST_OUTPUTS)?.map(broadcastDeliveryObservation)
    // Observations and outputs are matched by place alone, so their numbers must be equal.
    if (size > LARGEST_REPORT || !Array.isArray(outputs) || deliveries?.length !== outputs.length) return report
    const diagnostics = outputs.map((row) => record(row).diagnostic)
    const events = [preparation, ...diagnostics].reduce((sum: number, diagnostic) => sum + eventsOf(diagnostic), 0)
    if (events > MOST_EVENTS) return report
    for (const [place, delivery] of deliveries.entries()) {
      const diagnostic = diagnostics[place]
      // Changes the parsed content in place; it is written out below.
      if (delivery && isRecord(diagnostic)) diagnostic.delivery = delivery
    }
    const text = reportText(content)
    const larger = reportBytes(text)
    // Both limits hold: 20,000 bytes may grow to 24,096, not to 24,576.
    return larger <= LARGEST_REPORT && larger - size <= LARGEST_ADDITION ? text : report
  } catch {
    return report
  }
}
