import { createCore, type Desktop, endWith, type Launch } from './base/core/main/index.ts'
import { startFeatures } from './features.ts'

/** Starts what has to be there before the shell is ready, and opens the app once it is. */
export function startApp(desktop: Desktop, launch: Launch): void {
  const core = createCore({ ...launch, desktop, reopenWindow: () => void features.open() })
  const features = startFeatures(core)

  async function start(): Promise<void> {
    await desktop.app.whenReady()
    if (await features.load()) await features.open()
  }
  start().catch((error) => endWith(desktop, error))
}
