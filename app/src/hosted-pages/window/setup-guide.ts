import { HOSTED_PAGES } from '../../core/service-contract.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { guidedSetupSpeech } from '../guided-setup-navigation.ts'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { runInPage } from './web-view/run-in-page.ts'

/** What the speech features lend to the hosted guide, so that a creator can hear a step read aloud. */
export interface GuideSpeech {
  /** Whether something is being spoken or waits to be. */
  busy(): boolean
  /** Queues one text in the creator's chosen voice. */
  read(text: string): void
  stopAll(): void
}

const NO_VOICE = 'Choose your Tavrin voice in Voice & Audio before reading this step.'
const BUSY = 'Your Tavrin is already speaking or has queued speech. Read this step after it finishes.'
const UNREADABLE = 'This setup step could not be read. The written instructions remain available.'

/** Reads the step that the hosted guide shows, and says what is missing when it can't. */
export async function readGuideStep(
  shell: Shell,
  page: HostedPage,
  speech: GuideSpeech | undefined,
  advise: (message: string) => void,
): Promise<void> {
  const creator = shell.status.creator
  if (!speech || !creator || !shell.status.current?.desktopVoiceName) return advise(NO_VOICE)
  if (speech.busy()) return advise(BUSY)
  try {
    const payload = await runInPage(page.view, pageFunctions, 'askPage', 'qivTavrinHelpSpeech', 'qivGuidedSetupSpeech')
    const text = guidedSetupSpeech(payload, creator)
    const stillThere = page.remotePath === HOSTED_PAGES.setup || page.remotePath === HOSTED_PAGES.dashboard
    if (text && stillThere && creator === shell.status.creator) speech.read(text)
  } catch {
    advise(UNREADABLE)
  }
}
