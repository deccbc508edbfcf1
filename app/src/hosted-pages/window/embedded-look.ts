import { appearanceChanged, appStyleChanged, currentAppStyle, currentTheme } from '@qiv/events/app-appearance'
import embeddedPage from './hosted/embedded-page.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'

/** Gives the hosted page the app's look, now and whenever the creator changes it. Answers what a new page needs. */
export function createEmbeddedLook(page: HostedPage): () => Promise<void> {
  function give(operation: 'prepareEmbeddedPage' | 'dressPage'): Promise<void> {
    const seasonalMotion = document.documentElement.dataset.appSeasonalMotion === 'on'
    const look = [currentTheme(), seasonalMotion, currentAppStyle()]
    return executeRemoteControlScript(page.view, embeddedPage, operation, ...look)
  }

  for (const change of [appStyleChanged, appearanceChanged]) {
    document.addEventListener(change, () => {
      // The window takes the new look in on the same event.
      queueMicrotask(() => {
        if (page.remotePageReady) void give('dressPage')
      })
    })
  }
  return () => give('prepareEmbeddedPage')
}
