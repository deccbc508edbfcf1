import { HOSTED_PAGES } from '../../core/service-contract.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { type GuidedSetupAction, guidedSetupSpeech } from '../guided-setup-navigation.ts'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { runInPage } from './web-view/run-in-page.ts'

/** What the speech features bring to the hosted guide, so that a creator can hear a step read aloud. */
export interface GuideSpeech {
  /** Whether something is being spoken or waits to be. */
  busy(): boolean
  /** Queues one text in the creator's chosen voice. */
  read(text: string): void
  stopAll(): void
}

const WRONG_CREATOR =
  'This guide is for another creator. Select the creator connected to this Windows app before opening local tools.'
const NO_VOICE = 'Choose your Tavrin voice in Voice & Audio before reading this step.'
const BUSY = 'Your Tavrin is already speaking or has queued speech. Read this step after it finishes.'
const UNREADABLE = 'This setup step could not be read. The written instructions remain available.'
const MISSING_TOOL =
  'This version of QIV Tavrin does not have that tool yet. The written instructions remain available.'

export interface SetupGuide {
  /** Does what a link of the hosted guide asked for. */
  follow(action: GuidedSetupAction): void
  /** Once it is there, a step of the guide can be read aloud. */
  provideSpeech(speech: GuideSpeech): void
}

/** The window's part of the hosted guide. `advise` says why something can't be done. */
export function createSetupGuide(shell: Shell, page: HostedPage, advise: (sentence: string) => void): SetupGuide {
  let speech: GuideSpeech | undefined

  async function readStep(): Promise<void> {
    const creator = shell.status.creator
    if (!speech || !creator || !shell.status.current?.desktopVoiceName) return advise(NO_VOICE)
    if (speech.busy()) return advise(BUSY)
    try {
      const helpText = ['qivTavrinHelpSpeech', 'qivGuidedSetupSpeech']
      const text = guidedSetupSpeech(await runInPage(page.view, pageFunctions, 'askPage', ...helpText), creator)
      const stillThere = page.remotePath === HOSTED_PAGES.setup || page.remotePath === HOSTED_PAGES.dashboard
      if (text && stillThere && creator === shell.status.creator) speech.read(text)
    } catch {
      advise(UNREADABLE)
    }
  }

  function openTool(route: string): void {
    if (shell.navigation.offers(route)) shell.navigation.openSidebarRoute(route)
    else advise(MISSING_TOOL)
  }

  return {
    follow(action) {
      if (action.kind === 'wrong-creator') advise(WRONG_CREATOR)
      else if (action.kind === 'tool') openTool(action.route)
      else if (action.kind === 'stop') speech?.stopAll()
      else void readStep()
    },
    provideSpeech(given) {
      speech = given
    },
  }
}
