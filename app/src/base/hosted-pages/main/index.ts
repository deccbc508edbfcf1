import type { WebContents } from 'electron'
import { controlCenterPartition } from '../../app-window/control-urls.ts'
import type { NavigationRule } from '../../app-window/main/index.ts'
import type { Listeners } from '../../core/listeners.ts'
import type { AccountScope, Core } from '../../core/main/index.ts'
import { type PlatformId, platformNames } from '../../core/platforms.ts'
import { hostedPagesBridge } from '../bridge.ts'
import { hostedPageAction } from '../hosted-navigation.ts'
import { createTwitchBrowserHandoff } from '../twitch-browser-handoff.ts'
import { setupControlCenterSession } from './control-center-session.ts'

export interface PreparedHostedPages {
  /**
   * What stands before the general link policy when a hosted page navigates. The approval comes first: a creator's
   * permissions can wait until this computer has a creator.
   */
  rules(page: WebContents): NavigationRule[]
  /** Once the shell is ready, and before the window opens the first hosted page. `granted` tells of renewed permissions. */
  start(chat: { readonly granted: Listeners<PlatformId> }): void
}

export function prepareHostedPages(core: Core): PreparedHostedPages {
  let task = ''
  let asked: AccountScope | undefined
  /** What a sign-in was asked for is over with it, also when the same creator comes back. */
  const browserTask = () => (asked?.current() ? task : '')
  core.status.provide({ browserTask })

  function ask(next: string, news = next): void {
    task = next
    asked = core.account.scope()
    core.status.say(news)
  }

  return {
    rules: (page) => [actInPlace(core, page), handOff(core, page, ask)],
    start({ granted }) {
      setupControlCenterSession(core.desktop.session.fromPartition(controlCenterPartition), core.apiBase)
      granted.add((platform) => {
        const name = platformNames[platform]
        if (browserTask().includes(name)) ask('', `${name} is connected.`)
      })
    },
  }
}

function inControlCenter(core: Core, page: WebContents): boolean {
  return page.session === core.desktop.session.fromPartition(controlCenterPartition)
}

/** Only here can a guest's navigation be cancelled, so the decision falls here and the window carries it out. */
function actInPlace(core: Core, page: WebContents): NavigationRule {
  return (event, destination) => {
    if (!inControlCenter(core, page)) return false
    const { paired, creatorId } = core.status.status()
    const action = hostedPageAction({
      source: page.getURL(),
      destination,
      origin: core.apiBase,
      paired,
      creatorId: paired ? creatorId : '',
    })
    if (!action) return false
    event.preventDefault()
    core.bridge.push(hostedPagesBridge.onHostedPageAction, action)
    return true
  }
}

function handOff(core: Core, page: WebContents, ask: (task: string) => void): NavigationRule {
  return createTwitchBrowserHandoff({
    origin: core.apiBase,
    context: () => ({
      source: page.getURL(),
      creatorId: core.account.creatorId,
      controlCenter: inControlCenter(core, page),
    }),
    async open(address) {
      await core.openInBrowser(address)
    },
    status: ask,
  })
}
