import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import type { RunningApp } from '../scripts/running-app.ts'

/** Brings what looks for barriers into the window. A page that was loaded anew needs it again. */
export async function lookForBarriers({ window }: RunningApp): Promise<void> {
  await window.evaluate(await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8'))
}

/** What keeps people with a screen reader, a keyboard or weak eyes from using the open page. The hosted one is another's. */
export async function barriers({ window }: RunningApp): Promise<string[]> {
  const results = await window.evaluate<AxeResults>('axe.run({ exclude: ["#controlWebview"] })')
  return results.violations.flatMap(({ id, nodes }) =>
    nodes.map((node) => `${id}: ${node.target} ${node.failureSummary}`),
  )
}
