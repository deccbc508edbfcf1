import type { Page } from 'playwright-core'
import type { RunningApp } from '../running-app.ts'

/** Starts what a creator runs on a busy evening: the subathon's timer, a goal that is well on its way, and a giveaway. */
export async function startTools(window: Page): Promise<void> {
  await window.evaluate(`(async () => {
    const { creatorId } = await qivBridge.status()
    await qivBridge.subathonControl({ creatorId, action: 'start' })
    const { state } = await qivBridge.subscriptionGoalStatus(creatorId)
    const settings = { label: 'New microphone', target: 500, expectedRevision: state.revision }
    await qivBridge.subscriptionGoalControl({ creatorId, action: 'settings', ...settings })
    await qivBridge.subscriptionGoalControl({ creatorId, action: 'start' })
    for (let added = 0; added < 412; added += 103) {
      const operationId = crypto.randomUUID()
      await qivBridge.subscriptionGoalControl({ creatorId, action: 'quick-add', total: 103, operationId })
    }
    await qivBridge.startGiveaway({ prizeName: 'Wireless headset', keyword: '!headset' })
  })()`)
}

export async function openBusyLiveScreen(app: RunningApp): Promise<void> {
  await startTools(app.window)
  await app.openPage('live')
}
