import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as electron from 'electron'
import { prepareLaunch } from './base/core/main/launch.ts'

const launch = prepareLaunch(electron, dirname(fileURLToPath(import.meta.url)))

// Whoever starts the app a second time doesn't wait until all of it is loaded.
if (electron.app.requestSingleInstanceLock()) {
  const { startApp } = await import('./start-app.ts')
  startApp(electron, launch)
} else electron.app.quit()
