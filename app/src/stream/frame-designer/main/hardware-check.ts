import type { Core } from '../../../base/core/main/index.ts'
import { assessLocalAiResources, type LocalAiAssessment } from '../../../voice/local-ai/computer-assessment.ts'
import { readOwnResources } from '../../../voice/local-ai/main/index.ts'
import { frameDesignerBridge as table } from '../bridge.ts'
import type { FrameDesignerAccess } from './register.ts'

const unavailable = 'Local AI computer checks are unavailable for this account.'

/**
 * Finds out what this computer could carry, for the service's owner alone. Who asks while that is being found out waits
 * for the same answer, and an account that changed meanwhile gets none.
 */
export function startHardwareCheck(core: Core, access: FrameDesignerAccess, read = readOwnResources): void {
  let running: Promise<LocalAiAssessment> | undefined
  core.bridge.handle(table.localDesignHardware, async () => {
    const checkSender = access.sender()
    const scope = core.account.scope()
    const check = () => {
      checkSender()
      if (!scope.current() || !access.identity().eligible) throw new Error(unavailable)
    }
    check()
    running ??= read(core)
      .then(assessLocalAiResources)
      .finally(() => {
        running = undefined
      })
    const assessment = await running
    check()
    return assessment
  })
}
