/*
 * Shows a card on beta releases whose button starts the return to the stable one. Drawing a status
 * decides whether the card is visible and whether an update blocks the button, while a press runs
 * the given deed and reports how it went. Both paths meet in sync, which alone sets the disabled
 * flag.
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { BridgeStatus } from '../../core/status.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import type { StatusView } from '../../window-shell/window/index.ts'

export interface StableRecovery {
  readonly root: HTMLElement
  draw(status: BridgeStatus): void
}

/** The way back to the stable release, for creators who run a beta. */
export function createStableRecovery(
  status: Pick<StatusView, 'assistantRunning'>,
  returnToStable: () => Promise<unknown>,
): StableRecovery {
  // Kept apart from updating, so that a status drawn during a press can't enable the button early.
  let busy = false
  let updating = false
  const version = element('p', { class: 'help' })
  const feedback = createStatusLine('stableRecoveryStatus')
  const button = createButton('Return to Stable', 'secondary', () => void press(), { id: 'returnToStableButton' })
  const root = createCard(
    { id: 'stableRecovery', title: 'You are running a beta', findBy: 'stable release, go back, older version' },
    version,
    element('div', { class: 'actions' }, button),
    feedback.root,
  )
  const sync = () => setFlag(button, 'disabled', busy || updating)

  async function press(): Promise<void> {
    // Asked at the press and not by disabling the button, so that the creator reads why nothing
    // happens.
    if (status.assistantRunning) {
      feedback.say('End Dazivo Dirududov and finish your stream before returning to stable.', 'waiting')
      return
    }
    busy = true
    sync()
    feedback.say('Checking and downloading the stable release. You will confirm before QIV restarts.', 'waiting')
    try {
      await returnToStable()
      // The deed's result isn't looked at, so the sentence has to fit a creator who put the
      // restart off, too.
      feedback.say('If you chose Later, your installed version has not changed.')
    } catch (error) {
      feedback.say(friendlyBridgeError(error, 'Could not prepare the stable release. Try again later.'), 'bad')
    }
    // Reached after success and failure alike, since the catch throws nothing on.
    busy = false
    sync()
  }

  return {
    root,
    draw({ installedReleaseChannel, installedVersion, updateInProgress }) {
      show(root, installedReleaseChannel === 'beta')
      setText(
        version,
        `Version ${installedVersion} is still being tested. If it gives you trouble, go back to the stable release: your settings stay.`,
      )
      updating = updateInProgress
      sync()
    },
  }
}
