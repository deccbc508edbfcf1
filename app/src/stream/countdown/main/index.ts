import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import { countdownBridge } from '../bridge.ts'
import { startCountdown } from '../start-countdown.ts'

const noCreator = 'Your account changed. Reopen Countdown.'
const switchedOff = 'Enable Countdown in Feature Library, then start a fresh countdown.'

export function serveCountdown(
  core: Pick<Core, 'account' | 'bridge'>,
  projects: Pick<OverlayProjectStore, 'update'>,
  modules: Pick<WidgetModules, 'list'>,
): void {
  const switchOf = () => modules.list.find(({ id }) => id === 'countdown')

  core.bridge.handle(countdownBridge.startOverlayCountdown, async (minutes) => {
    const scope = core.account.scope()
    if (!scope.creatorId) throw new Error(noCreator)
    const asked = switchOf()?.revision
    await projects.update(scope, (config) => {
      const now = switchOf()
      // Switched off and on again, it shows nothing that was asked for before.
      if (!now?.enabled || now.revision !== asked) throw new Error(switchedOff)
      return startCountdown(config, minutes, Date.now())
    })
  })
}
