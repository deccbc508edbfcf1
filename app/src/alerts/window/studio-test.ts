import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { StateName } from '../../page-tools/window/index.ts'
import type { TestAlertRequest } from '../bridge.ts'
import type { AlertsBridge } from './alerts-bridge.ts'

export interface StudioTestOptions {
  bridge: Pick<AlertsBridge, 'testAlert'>
  /** Whether a browser source is there to show it. */
  sourceConnected(): boolean
  say(sentence: string, state?: StateName): void
}

/** Plays an alert on stream as it is saved, and says how that went. Answers whether it was sent. */
export async function sendStudioTest(
  test: TestAlertRequest,
  { bridge, sourceConnected, say }: StudioTestOptions,
): Promise<boolean> {
  say('Sending the test alert…')
  try {
    const { message } = await bridge.testAlert(test)
    if (sourceConnected()) say(`✓ ${message} Keep the source visible in your broadcaster.`, 'good')
    else say('No browser source is open yet. Add one in your streaming software, then test again.', 'waiting')
    return true
  } catch (error) {
    say(friendlyBridgeError(error, 'The test alert could not be sent.'), 'bad')
    return false
  }
}
