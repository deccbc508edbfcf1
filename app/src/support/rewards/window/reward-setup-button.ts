/*
 * Makes a button that opens the reward setup in the browser and reports the outcome through say,
 * so that a failure becomes a sentence.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type ButtonKind, createButton, type StateName } from '../../../base/page-tools/window/index.ts'

/** Leads to Twitch, where the creator lets the service read their rewards. */
export function createRewardSetupButton(
  kind: ButtonKind,
  openRewardSetup: () => Promise<unknown>,
  say: (sentence: string, state: StateName) => void,
): HTMLButtonElement {
  async function open(): Promise<void> {
    try {
      await openRewardSetup()
      // Waiting, not good: the permission itself is still to be given in the browser.
      say('Twitch opened in your browser. Allow it there, then load your rewards again.', 'waiting')
    } catch (error) {
      say(friendlyBridgeError(error, 'Your browser could not open. Check your default browser.'), 'bad')
    }
  }
  // Starts hidden; whoever creates it decides when to show it.
  return createButton('Allow it on Twitch', kind, () => void open(), { hidden: true })
}
