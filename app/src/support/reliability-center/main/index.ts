import type { Core } from '../../../base/core/main/index.ts'
import { reliabilityBridge } from '../bridge.ts'
import { ReliabilityRecord } from './reliability-record.ts'

export type { ReliabilityRecord } from './reliability-record.ts'

const LONGEST_REPORT = 16 * 1024

/** Keeps what became of each alert. Whoever hands alerts out begins their trails, and browser sources report on them. */
export function startReliabilityCenter(core: Core): ReliabilityRecord {
  const reliability = new ReliabilityRecord(core)
  core.server.post('/alert-delivery', async (request) => {
    await reliability.report(await request.record(LONGEST_REPORT))
    return { status: 204 }
  })
  core.bridge.handle(reliabilityBridge.reliabilityActivity, () => reliability.activity())
  return reliability
}
