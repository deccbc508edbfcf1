import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { TestAlertRequest } from '../bridge.ts'
import type { AlertsBridge } from './alerts-bridge.ts'

/** Plays an alert on stream as it is saved, and says how that went. Answers whether it was sent, and never fails. */
export type SendStudioTest = (test: TestAlertRequest, say: StatusLine['say']) => Promise<boolean>

export function studioTests(
  bridge: Pick<AlertsBridge, 'testAlert'>,
  unseen: () => string,
  usual: () => PlatformId,
): SendStudioTest {
  return async (test, say) => {
    say('Sending the test alert…')
    try {
      const { message } = await bridge.testAlert({ platform: usual(), ...test })
      const why = unseen()
      if (why) say(why, 'waiting')
      else say(`✓ ${message} Keep the source visible in your broadcaster.`, 'good')
      return true
    } catch (error) {
      say(friendlyBridgeError(error, 'The test alert could not be sent.'), 'bad')
      return false
    }
  }
}
