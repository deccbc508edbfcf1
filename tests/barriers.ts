import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import type { RunningApp } from '../scripts/running-app.ts'

/** Brings what looks for barriers into the window. A page that was loaded anew needs it again. */
export async function lookForBarriers({ window }: RunningApp): Promise<void> {
  await window.evaluate(await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8'))
}

/** What keeps people with a screen reader, a keyboard or weak eyes from using the open page. The hosted one is another's. */
export function barriers({ window }: RunningApp): Promise<string[]> {
  // Only the faults leave the window: all that is well would take many times as long as the look itself.
  return window.evaluate(async () => {
    const { axe } = globalThis as unknown as { axe: { run(...how: object[]): Promise<AxeResults> } }
    const { violations } = await axe.run({ exclude: ['#controlWebview'] }, { resultTypes: ['violations'] })
    return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.target} ${node.failureSummary}`))
  })
}
