import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as electron from 'electron'
import { createCore, endWith, prepareLaunch } from './base/core/main/index.ts'
import { startFeatures } from './features.ts'

const core = createCore({
  ...prepareLaunch(electron, dirname(fileURLToPath(import.meta.url))),
  desktop: electron,
  reopenWindow: () => void features.open(),
})
const features = startFeatures(core)

async function start(): Promise<void> {
  await electron.app.whenReady()
  if (await features.load()) await features.open()
}

if (electron.app.requestSingleInstanceLock()) start().catch((error) => endWith(electron, error))
else electron.app.quit()
