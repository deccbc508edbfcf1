/*
 * Builds a report for tests from fixed defaults, with the given fields spread last so that they
 * win. Totals are merged instead, so naming one count leaves the others at zero.
 */
import { recapEventTypes, type StreamRecap } from './stream-recap.ts'

/** An ended report of ninety minutes, in which nothing happened but what a test says. */
export function fakeRecap({ totals, ...fields }: Partial<Omit<StreamRecap, 'totals'>> & { totals?: object } = {}) {
  // Read first because the end follows from it: a start at 18:00 ends at 19:30 unless `endedAt` is
  // given.
  const startedAt = fields.startedAt ?? '2026-10-08T20:00:00.000Z'
  return {
    id: 'evening',
    creatorId: 'ada',
    name: 'Ranked night',
    goal: '',
    startedAt,
    endedAt: new Date(Date.parse(startedAt) + 90 * 60_000).toISOString(),
    platforms: ['twitch'],
    chatByPlatform: {},
    eventsByPlatform: {},
    totals: { ...Object.fromEntries(recapEventTypes.map((type) => [type, 0])), ...totals },
    moments: [],
    processedReferences: [],
    analytics: { version: 1, collectedFrom: startedAt, minutes: {}, gifts: [], chatters: {} },
    ...fields,
  } as StreamRecap
}
