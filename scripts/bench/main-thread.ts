import type { Browser } from 'playwright-core'

interface TraceEvent {
  name: string
  ph: string
  pid: number
  tid: number
  /** In microseconds: when it began, how long it took, and how long the processor really worked for it. */
  ts: number
  dur?: number
  tdur?: number
  args?: { name?: string }
}

/**
 * The milliseconds for which the busiest page worked in one go, for each time that it did: nothing is drawn and no click
 * is heard meanwhile. Only the processor's own time counts, so other programs don't change the figures.
 */
function busyTimes(events: readonly TraceEvent[]): number[] {
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const isPage = ({ name, args }: TraceEvent) => name === 'thread_name' && args?.name === 'CrRendererMain'
  const pages = new Set(events.filter(isPage).map(threadOf))
  const spans = events.filter((event) => event.ph === 'X' && pages.has(threadOf(event)))
  const [busiest = []] = [...Map.groupBy(spans, threadOf).values()].sort((one, other) => other.length - one.length)

  const times: number[] = []
  let end = Number.NEGATIVE_INFINITY
  // What lies within another span is part of it.
  for (const { ts, dur = 0, tdur = 0 } of busiest.sort((one, other) => one.ts - other.ts)) {
    if (ts < end) continue
    times.push(tdur / 1000)
    end = ts + dur
  }
  return times
}

/** Records the browser's pages until the answered function is called, which gives the busiest one's times. */
export async function recordBusyTimes(browser: Browser): Promise<() => Promise<number[]>> {
  const devtools = await browser.newBrowserCDPSession()
  const events: TraceEvent[] = []
  devtools.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])))
  const includedCategories = ['toplevel', '__metadata']
  await devtools.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig: { includedCategories } })
  return async () => {
    const complete = new Promise<void>((resolve) => void devtools.once('Tracing.tracingComplete', () => resolve()))
    await devtools.send('Tracing.end')
    await complete
    return busyTimes(events)
  }
}
