import { currentAppStyle, currentTheme } from '@qiv/events/app-appearance'
import embeddedPage from './hosted/embedded-page.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'

function currentLook(): unknown[] {
  const { dataset, style } = document.documentElement
  const accent = style.getPropertyValue('--creator-accent')
  return [currentTheme(), dataset.appSeasonalMotion === 'on', currentAppStyle(), accent]
}

/** Gives the hosted page the window's look, now and whenever that changes. Answers what a new page needs. */
export function createEmbeddedLook(page: HostedPage): () => Promise<void> {
  let given = ''

  function give(operation: 'prepareEmbeddedPage' | 'dressPage'): Promise<void> {
    const look = currentLook()
    given = JSON.stringify(look)
    return executeRemoteControlScript(page.view, embeddedPage, operation, ...look)
  }

  // All of the look stands on the window's root.
  new MutationObserver(() => {
    if (page.remotePageReady && JSON.stringify(currentLook()) !== given) void give('dressPage')
  }).observe(document.documentElement, { attributes: true })
  return () => give('prepareEmbeddedPage')
}
