import type { Browser, Page } from 'playwright-core'

const WORK = ['Paint', 'Layout', 'UpdateLayoutTree']

/** What a page draws within three seconds while it goes on asking its server. Fails when it doesn't ask. */
export async function painted(browser: Browser, page: Page): Promise<string[]> {
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline', 'devtools.timeline'] })
  await page.waitForTimeout(3000)
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: { name: string }[] }
  const names = trace.traceEvents.map(({ name }) => name)
  if (!names.includes('ResourceSendRequest')) throw new Error('The page asked for nothing.')
  return names.filter((name) => WORK.includes(name))
}
