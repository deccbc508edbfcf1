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
  args?: { name?: string; chrome_mojo_event_info?: { data_num_bytes: number } }
}

/** In bytes, and far more than anything else that the app tells its window. */
const SOUND = 20_000

/**
 * The milliseconds for which the busiest page worked in one go, for each time that it did: nothing is drawn and no click
 * is heard meanwhile. Only the processor's own time counts, so other programs don't change the figures. Nor does the
 * arrival of a sound: outside of Electron it crosses as text, which costs more than everything that is measured here.
 */
function busyTimes(events: readonly TraceEvent[]): number[] {
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const isPage = ({ name, args }: TraceEvent) => name === 'thread_name' && args?.name === 'CrRendererMain'
  const pages = new Set(events.filter(isPage).map(threadOf))
  const spans = events.filter((event) => event.ph === 'X' && pages.has(threadOf(event)))
  const [busiest = []] = [...Map.groupBy(spans, threadOf).values()].sort((one, other) => other.length - one.length)

  const times: number[] = []
  let end = Number.NEGATIVE_INFINITY
  for (const { ts, dur = 0, tdur = 0, args } of busiest.sort((one, other) => one.ts - other.ts)) {
    // What lies within another span is part of it.
    if (ts >= end) {
      times.push(tdur / 1000)
      end = ts + dur
    } else if ((args?.chrome_mojo_event_info?.data_num_bytes ?? 0) > SOUND) times[times.length - 1] = 0
  }
  return times
}

/** Records what the browser's pages do until the answered function is called. */
export async function recordPages(browser: Browser, ...categories: string[]): Promise<() => Promise<TraceEvent[]>> {
  const devtools = await browser.newBrowserCDPSession()
  const events: TraceEvent[] = []
  devtools.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])))
  const includedCategories = ['__metadata', ...categories]
  await devtools.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig: { includedCategories } })
  return async () => {
    const complete = new Promise<void>((resolve) => void devtools.once('Tracing.tracingComplete', () => resolve()))
    await devtools.send('Tracing.end')
    await complete
    return events
  }
}

/** The same for the times for which the busiest page worked. */
export async function recordBusyTimes(browser: Browser): Promise<() => Promise<number[]>> {
  const eventsUntilNow = await recordPages(browser, 'toplevel')
  return async () => busyTimes(await eventsUntilNow())
}
