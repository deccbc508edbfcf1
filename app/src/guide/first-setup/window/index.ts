import './first-setup.css'
import type { WindowAccount } from '../../../base/account/window/index.ts'
import { createButton, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SetupRecord } from '../setup-record.ts'
import { PENDING_SCOPE } from '../setup-scope.ts'
import { applyRecommendedSetup } from './apply-recommended.ts'
import { type BroadcastStepOptions, createBroadcastStep } from './broadcast-step.ts'
import { createPlatformStep, type PlatformStepOptions } from './platform-step.ts'
import { createReviewStep } from './review-step.ts'
import type { FirstSetupBridge } from './setup-bridge.ts'
import { createSetupWizard, type SetupWizard } from './setup-wizard.ts'
import { createVoiceStep } from './voice-step.ts'

export interface FirstSetupOptions
  extends Pick<BroadcastStepOptions, 'editing' | 'onStream' | 'copy' | 'sendTest'>,
    Pick<PlatformStepOptions, 'connectPlatform' | 'lostPlatforms'> {
  record: SetupRecord
  account: Pick<WindowAccount, 'connectAccount' | 'told'>
  speak(sentence: string): void
}

export interface TriedMicrophone {
  /** Answers what was heard, and tells before that when to speak. It remembers whether the microphone works. */
  test(tell: (sentence: string) => void): Promise<string>
  /** Ends the try that runs. What the microphone is open for otherwise goes on. */
  stopSingleTurn(): void
}

export interface FirstSetup {
  /** Lets the creator try their microphone. */
  provideMicrophone(microphone: TriedMicrophone): void
}

const ROUTE = 'guided-setup'
const MICROPHONE = 'microphone-commands'

/** Leads a new creator from this computer to the first alert on their stream. */
export function mountFirstSetup(shell: Shell, bridge: FirstSetupBridge, options: FirstSetupOptions): FirstSetup {
  const { status, navigation, frame } = shell
  const { record, account, editing } = options
  let microphone: TriedMicrophone | undefined
  let wizard: SetupWizard | undefined
  let arrive = () => {}

  function createWizard(): HTMLElement {
    const platforms = createPlatformStep({
      record,
      connectComputer: () => void account.connectAccount(),
      connectPlatform: options.connectPlatform,
      openMicrophone: () => navigation.openSidebarRoute(MICROPHONE),
      lostPlatforms: options.lostPlatforms,
      async refresh() {
        const before = status.current?.lastHeartbeatAt
        const snapshot = await bridge.refreshHealth()
        status.applyStatusSnapshot(snapshot)
        // A service counts as online for a while without an answer, or with one that says nothing.
        return snapshot.lastHeartbeatAt !== before
      },
    })
    const voice = createVoiceStep({
      record,
      applyRecommended: () => applyRecommendedSetup({ record, status, bridge, editing }),
      speak: options.speak,
      listen: () => microphone && ((tell) => microphone!.test(tell)),
    })
    const broadcast = createBroadcastStep({ ...options, shell })
    account.told.add(platforms.sayOfComputer)
    wizard = createSetupWizard(shell, record, [platforms, voice, broadcast, createReviewStep(record)], close)
    arrive = () => platforms.arrive(status.current)
    return wizard.root
  }

  function close(): void {
    microphone?.stopSingleTurn()
    navigation.openSidebarRoute('command')
  }

  const isOpen = () => navigation.route === ROUTE
  const update = () => {
    if (isOpen()) wizard?.update()
  }

  frame.place(createWizard, { panel: 'localPanel', routes: [ROUTE], order: 0 })
  navigation.provide(ROUTE, {
    panel: 'localPanel',
    ownHeading: true,
    opened() {
      update()
      arrive()
    },
  })

  // Platforms are connected on another page, as the microphone is switched on: from there, the way back is one press.
  const back = createButton('Back to setup', 'secondary', () => navigation.openSidebarRoute(ROUTE), {
    id: 'backToSetup',
    hidden: true,
  })
  frame.topActions.prepend(back)
  let leftFrom = ''
  navigation.onRoute((route) => {
    const fromSetup = leftFrom === ROUTE || (!back.hidden && route !== 'command')
    show(back, fromSetup && ['connections', MICROPHONE].includes(route) && !record.complete)
    leftFrom = route
  })

  record.changed.add(update)
  editing.onChange(update)
  status.draw(update)
  let scope = record.scope
  record.changed.add(() => {
    const former = scope
    scope = record.scope
    if (scope === former || !isOpen()) return
    // Who has just connected is the one who began. Otherwise, nobody goes on with what somebody else began.
    if (former === PENDING_SCOPE && !record.complete) record.openStep(record.step)
    else close()
  })

  return {
    provideMicrophone(tried) {
      microphone = tried
      update()
    },
  }
}
