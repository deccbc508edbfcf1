import { Listeners } from '../../../base/core/listeners.ts'
import { createStateWord, type StateName, setState, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { AlertDeliveryStatus } from './alert-delivery-status.ts'

const delayed = 'Alert updates are delayed. Tavrin is retrying automatically; keep your session open.'
const reconnected = 'Alert updates reconnected. Tavrin is checking for new events.'
/** How long the header says that everything works again. */
const GOOD_NEWS = 10_000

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

export function mountAlertUpdates({ frame, session, status }: Shell): AlertUpdates {
  const notice = createStateWord('quiet', '', 'alertDeliveryNotice')
  notice.classList.add('headerNotice')
  notice.setAttribute('role', 'status')
  show(notice, false)
  frame.headerLines.prepend(notice)

  const delivery = new AlertDeliveryStatus()
  const interaction = new Listeners<AlertInteraction>()
  let scope = ''
  let generation = 0
  let fading: ReturnType<typeof setTimeout> | undefined

  /** While the whole service is away, the header says that instead. */
  function draw(): void {
    show(notice, notice.textContent !== '' && !status.current?.serviceTrouble)
  }

  function tell(state: StateName, sentence: string): void {
    clearTimeout(fading)
    setState(notice, state, sentence)
    draw()
    if (state === 'good') fading = setTimeout(() => tell('quiet', ''), GOOD_NEWS)
  }

  function syncAlertDeliveryScope(): void {
    const next = status.sessionActive ? status.creator : ''
    if (next === scope) return
    scope = next
    generation += 1
    delivery.reset(scope)
    tell('quiet', '')
  }

  session.changed.add(syncAlertDeliveryScope)
  status.draw(syncAlertDeliveryScope)
  status.draw(draw)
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
      if (success) tell('good', reconnected)
      else tell('waiting', delayed)
      const detail = success ? 'alert-poll-recovered' : 'alert-poll-unavailable'
      void interaction.tell({ title: 'Alert connection', detail })
    },
    interaction,
  }
}
