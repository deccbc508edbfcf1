/*
 * Joins the help guide to the window. A question passes the account checks and goes over the
 * bridge; a link in the answer comes back as an address or a task and is turned into a sidebar
 * route. Guide and tours need each other, so each reaches the other through callbacks that look it
 * up when called.
 */
import './mission-guide.css'
import { createMissionGuide, type GuideAnswer, type MissionGuide } from '@qiv/events/mission-guide'
import { routeOfTask } from '../../../base/hosted-pages/desktop-tasks.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Speech } from '../../../voice/speech/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import { creatorTours } from '../../guided-tours/creator-tours.ts'
import { mountCreatorTours } from '../../guided-tours/window/index.ts'
import { offerHelpInDialogs } from './dialog-help.ts'

export interface MissionGuideBridge {
  tavrinHelp(question: string, audience: 'public' | 'private'): Promise<GuideAnswer>
}

export interface MissionGuideOptions {
  setup: SetupRecord
  speech: Pick<Speech, 'queueTavrinSpeech' | 'stopGuideSpeech'>
}

const CONNECT =
  'Connect this computer to your QIV account to ask your personal Tavrin. Open Connection Center and use the account you already use for QIV. Your saved settings will stay in place.'

/** Answers "How do I …?", and shows the way on the real pages. */
export function mountMissionGuide(shell: Shell, bridge: MissionGuideBridge, options: MissionGuideOptions): void {
  const { status, navigation, frame, settings } = shell
  const { speech, setup } = options
  const origin = settings.controlCenterOrigin
  // Until a status has arrived there is no voice profile, so rate and pitch fall back to 1.
  const read = (text: string) =>
    speech.queueTavrinSpeech(text, status.current?.tavrinProfile ?? { voiceRate: 1, voicePitch: 1 }, 'guide')
  const stop = () => void speech.stopGuideSpeech()

  async function ask(question: string, creatorId: string): Promise<GuideAnswer> {
    // Noted before the wait, to be compared with whoever is the creator afterwards.
    const creator = status.creator
    if (!status.connected) {
      const nextAction = { href: `${origin}/account`, label: 'Open Connection Center', desktopTask: 'connections' }
      return { response: CONNECT, nextAction }
    }
    // An empty creatorId passes; a question meant for another creator is refused before it is
    // sent.
    if (creatorId && creatorId !== creator) throw new Error('Creator changed.')
    const answer = await bridge.tavrinHelp(question, 'private')
    // If the account changed during the wait, the private answer is dropped rather than given to
    // the next creator.
    if (creator !== status.creator) throw new Error('Creator changed.')
    return answer
  }

  /** Whoever asked from within a dialog couldn't use the page that lies behind it. */
  function leaveDialogs(): void {
    for (const dialog of document.querySelectorAll<HTMLDialogElement>('dialog:modal')) dialog.close()
  }

  /** The service names a task, or one of the window's own pages. */
  function follow(href: string, task: string | undefined): void {
    leaveDialogs()
    // `URL.parse` answers null for an unreadable address instead of throwing, so such a link
    // simply isn't the library.
    const library = URL.parse(href, origin)?.pathname === '/features'
    // A task wins over the address, and one that `routeOfTask` doesn't know is tried as a route
    // itself. Without a task, `/features?x=1` gives `feature-library`, since only the path counts.
    const route = task ? (routeOfTask(task) ?? task) : library ? 'feature-library' : ''
    // A route without a destination leads to the guided setup, so a link still opens something.
    navigation.openSidebarRoute(navigation.destinationOf(route) ? route : 'guided-setup')
  }

  function load() {
    const { current, creator, connected } = status
    if (!connected || !current) return { creators: [] }
    const owner = {
      creatorId: creator,
      displayName: current.accountDisplayName || 'My creator profile',
      tavrinName: current.tavrinName || 'Tavrin',
    }
    return { creators: [owner], selectedCreator: creator }
  }

  const tours = mountCreatorTours(shell, {
    setup,
    read,
    stopReading: stop,
    // `guide` is declared further down: reading it before then would throw, so these two must not
    // be called while the tours are being mounted.
    ask: (question) => guide.open(question),
    launcher: () => guide.launcher,
  })
  const guide: MissionGuide = createMissionGuide({
    tours: creatorTours,
    startTour(id) {
      leaveDialogs()
      tours.start(id)
    },
    load,
    ask,
    follow,
    origins: [origin],
    read,
    stop,
  })
  frame.topActions.prepend(guide.launcher)
  offerHelpInDialogs(() => guide.open())
  // What was asked for one creator must not stay in view for the next.
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) guide.reset()
  })
}
