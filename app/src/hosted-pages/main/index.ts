import type { WebContents } from 'electron'
import { browserInstruction } from '../../account/account-texts.ts'
import { controlCenterPartition } from '../../app-window/control-urls.ts'
import type { NavigationRule } from '../../app-window/main/index.ts'
import type { ChatReaders } from '../../chat-readers/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { platformNames } from '../../core/platforms.ts'
import { hostedPagesBridge } from '../bridge.ts'
import { hostedPageAction } from '../hosted-navigation.ts'
import { createTwitchBrowserHandoff } from '../twitch-browser-handoff.ts'
import { setupControlCenterSession } from './control-center-session.ts'

/** Once the shell is ready, and before the window opens the first hosted page. */
export function startHostedPages(core: Core, { granted }: Pick<ChatReaders, 'granted'>): void {
  setupControlCenterSession(core.desktop.session.fromPartition(controlCenterPartition), core.apiBase)
  granted.add((platform) => {
    const name = platformNames[platform]
    if (browserInstruction(core.status.detail).includes(name)) core.status.say(`${name} is connected.`)
  })
}

/**
 * What stands before the general link policy when a hosted page navigates. The approval comes first: a creator's
 * permissions can wait until this computer has a creator.
 */
export function hostedPageRules(core: Core): (page: WebContents) => NavigationRule[] {
  return (page) => [actInPlace(core, page), handOff(core, page)]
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

function handOff(core: Core, page: WebContents): NavigationRule {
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
    status: (sentence) => core.status.ask(sentence),
  })
}
