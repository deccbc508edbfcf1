import { cp, mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import type { BridgeStatus } from '../../app/src/base/core/status.ts'
import type { GoalSetStatus } from '../../app/src/support/goals/bridge.ts'
import { newGoalSet } from '../../app/src/support/goals/goal-set.ts'
import { buildPage } from '../build.ts'
import { appBundles, root } from '../bundles.ts'
import { openBrowser } from '../open-browser.ts'

/** In which the window is judged: side by side with other software, alone on a screen, and narrow. */
export const windowSizes = [
  { width: 1280, height: 800 },
  { width: 1920, height: 1080 },
  { width: 520, height: 900 },
]

/** Builds the main window's page into a folder, beside an empty one for its pictures. Answers the page's address. */
export async function buildWindowPage(folder: string): Promise<string> {
  await rm(folder, { recursive: true, force: true })
  await mkdir(join(folder, 'pictures'), { recursive: true })
  const renderer = (await appBundles()).find(({ entryPoints }) => String(entryPoints).endsWith('renderer.ts'))
  await Promise.all([
    build({ ...renderer, outdir: folder }),
    buildPage(folder),
    cp(join(root, 'app/assets'), join(folder, 'assets'), { recursive: true }),
  ])
  return pathToFileURL(join(folder, 'index.html')).href
}

/** The page lies in files, from which a browser otherwise loads no modules. */
export const openWindowBrowser = () => openBrowser('--allow-file-access-from-files')

/** What the window asks at its start wherever it is opened, answered for a creator who has nothing yet. */
export function quietAnswers(creatorId = '') {
  const goalSetStatus: GoalSetStatus = {
    creatorId,
    state: newGoalSet(),
    moduleEnabled: true,
    maxGoals: 8,
    maxTickerLines: 12,
    standing: 'paused',
    health: '',
  }
  return {
    naturalVoices: [],
    pollAlerts: { events: [], cursor: 0, settings: {} },
    goalSetStatus,
    earlierBroadcast: 'none',
  }
}

/** Stands in for the preload script: whatever has no answer of its own gets the snapshot, and pushes never come. */
export function installBridge({ status, ...answers }: { status: BridgeStatus } & Record<string, unknown>): void {
  const answer = (name: string) => async () => answers[name] ?? status
  const get = (_target: unknown, name: string) => (name.startsWith('on') ? () => () => {} : answer(name))
  Object.assign(globalThis, { qivBridge: new Proxy({}, { get: get as () => unknown }) })
}
