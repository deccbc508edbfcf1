import type { WebContents } from 'electron'
import { refusedExternalLinkMessage } from '../../core/external-links.ts'
import type { Core } from '../../core/main/index.ts'
import { allowedControlUrl } from '../control-urls.ts'
import { hardenWebviewAttach, hostedPagePreferences } from '../webview-guard.ts'
import { OpenedWindows } from './opened-windows.ts'

/** Looks at a navigation before it happens. Answers true when it took it over; it has then cancelled it. */
export type NavigationRule = (event: { preventDefault(): void }, address: string) => boolean

/** The rules for one hosted page, made when the page is; they are asked in their order. */
export type NavigationRules = (page: WebContents) => readonly NavigationRule[]

/** Must be in force before the first window opens. Lets only the control center into a web view, and keeps it there. */
export function guardWebContents(core: Core, rulesFor: NavigationRules): void {
  core.desktop.app.on('web-contents-created', (_event, contents) => {
    contents.on('will-attach-webview', (event, preferences, parameters) => {
      if (!hardenWebviewAttach(preferences, parameters, core.apiBase)) event.preventDefault()
    })
    // A page with unsaved text may refuse to close. Once the app is quitting, that would leave it half closed.
    contents.on('will-prevent-unload', (event) => {
      if (core.quit.allowed) event.preventDefault()
    })
    if (contents.getType() === 'webview') guardHostedPage(core, contents, rulesFor, new OpenedWindows(contents))
  })
}

/** How many pages a creator may want in their browser within the time. What asks for more does so without them. */
const MOST_OUTSIDE = 3
const OUTSIDE_TIME = 10_000
const tooManyLinks = 'That link was not opened: this page has just opened three others. Try it again in a moment.'
const tooManyWindows = 'Close one of the windows that this page has opened, then try again.'

function guardHostedPage(core: Core, page: WebContents, rulesFor: NavigationRules, opened: OpenedWindows): void {
  const rules = rulesFor(page)
  let openedAt: number[] = []

  async function openOutside(address: string): Promise<void> {
    const now = performance.now()
    openedAt = openedAt.filter((time) => now - time < OUTSIDE_TIME)
    if (openedAt.length >= MOST_OUTSIDE) return core.status.say(tooManyLinks)
    openedAt.push(now)
    // Whether the browser really opened is for the creator to see.
    const accepted = await core.openInBrowser(address).catch(() => true)
    if (!accepted) core.status.say(refusedExternalLinkMessage)
  }

  page.on('will-navigate', (event) => {
    const { url } = event
    if (rules.some((rule) => rule(event, url)) || allowedControlUrl(url, core.apiBase)) return
    event.preventDefault()
    void openOutside(url)
  })
  page.on('will-redirect', (event) => {
    if (!event.isMainFrame || allowedControlUrl(event.url, core.apiBase)) return
    event.preventDefault()
    void openOutside(event.url)
  })
  page.setWindowOpenHandler(({ url }) => {
    if (allowedControlUrl(url, core.apiBase)) {
      if (!opened.allowOne()) {
        core.status.say(tooManyWindows)
        return { action: 'deny' }
      }
      const options = { autoHideMenuBar: true, webPreferences: { ...hostedPagePreferences } }
      return { action: 'allow', overrideBrowserWindowOptions: options }
    }
    void openOutside(url)
    return { action: 'deny' }
  })
  page.on('did-create-window', ({ webContents }) => {
    opened.follow(webContents)
    guardHostedPage(core, webContents, rulesFor, opened)
  })
}
