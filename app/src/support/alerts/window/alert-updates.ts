import { Listeners } from '../../../base/core/listeners.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { AlertDeliveryStatus } from './alert-delivery-status.ts'

const delayed = 'Alert updates are delayed. Tavrin is retrying automatically; keep your session open.'
const reconnected = 'Alert updates reconnected. Tavrin is checking for new events.'

export interface AlertInteraction {
  title: 'Alert connection'
  detail: 'alert-poll-unavailable' | 'alert-poll-recovered'
}

/** Says once that the alert feed stopped answering, and once that it is back. */
export interface AlertUpdates {
  /** The creator whose stream session runs; empty without one. */
  readonly scope: string
  /** What a poll notes when it starts, so that its late result can be told from a current one. */
  readonly generation: number
  syncAlertDeliveryScope(): void
  showAlertDeliveryResult(scope: string, generation: number, success: boolean): void
  readonly interaction: Listeners<AlertInteraction>
}

export function mountAlertUpdates({ provideTrouble, session, status }: Shell): AlertUpdates {
  const delivery = new AlertDeliveryStatus()
  const interaction = new Listeners<AlertInteraction>()
  let scope = ''
  let generation = 0
  let isDelayed = false
  /** While the whole service is away, that is the trouble. */
  const tellHeader = provideTrouble(({ serviceTrouble }) =>
    isDelayed && !serviceTrouble ? { sentence: delayed, loses: 'support' } : undefined,
  )

  function tell(next: boolean): void {
    isDelayed = next
    tellHeader()
  }

  function syncAlertDeliveryScope(): void {
    const next = status.sessionActive ? status.creator : ''
    if (next === scope) return
    scope = next
    generation += 1
    delivery.reset(scope)
    tell(false)
  }

  session.changed.add(syncAlertDeliveryScope)
  status.draw(syncAlertDeliveryScope)
  return {
    get scope() {
      return scope
    },
    get generation() {
      return generation
    },
    syncAlertDeliveryScope,
    showAlertDeliveryResult(polled, started, success) {
      syncAlertDeliveryScope()
      const news = started === generation ? delivery.result(polled, success) : undefined
      if (!news) return
      tell(!success)
      if (success) status.say(reconnected)
      const detail = success ? 'alert-poll-recovered' : 'alert-poll-unavailable'
      void interaction.tell({ title: 'Alert connection', detail })
    },
    interaction,
  }
}
