import './reliability-center.css'
import type { accountBridge } from '../../../base/account/bridge.ts'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  containHistory,
  createButton,
  createCard,
  createCopyButton,
  createEmptyState,
  createLoadingState,
  createSegments,
  createStateWord,
  createStatusLine,
  element,
  onceAtATime,
  type StateName,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type {
  LocalAlertReliabilityDelivery,
  LocalAlertReliabilityEvent,
  ReliabilityActivity,
  ReliabilityState,
} from '../alert-delivery.ts'
import type { reliabilityBridge } from '../bridge.ts'
import {
  readableLabel,
  reliabilityStateNames,
  safeReliabilityReport,
  shownSentence,
  stepCount,
} from './reliability-report.ts'

type ReliabilityBridge = BridgeOf<typeof reliabilityBridge> & Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>

const ROUTE = 'advanced-overview'
const PANEL = 'customizePanel'
const LOADING = 'Loading recent delivery activity…'

const tones: Readonly<Record<ReliabilityState, StateName>> = {
  needs_attention: 'bad',
  delivered: 'good',
  received: 'waiting',
  skipped: 'quiet',
}

type Filter = 'all' | ReliabilityState

const filters: readonly { value: Filter; label: string }[] = [
  { value: 'all', label: 'All' },
  { value: 'needs_attention', label: 'Need attention' },
  { value: 'delivered', label: 'Delivered' },
  { value: 'received', label: 'Awaiting action' },
  { value: 'skipped', label: 'Skipped' },
]

const marks: Readonly<Record<string, string>> = { failed: '!', delivered: '✓' }

function createStep({ action, status, detail }: LocalAlertReliabilityDelivery): HTMLElement {
  const words = `${marks[status] ?? '○'} ${readableLabel(action)} — ${detail || readableLabel(status)}`
  return element('li', { text: words, class: status === 'failed' ? 'failedStep' : 'step' })
}

function createTrail(event: LocalAlertReliabilityEvent): HTMLElement {
  const { type, platform, occurredAt, state, deliveries } = event
  const badge = createStateWord(tones[state], reliabilityStateNames[state])
  badge.dataset.state = state
  const time = element('time', { class: 'caption', dateTime: occurredAt, text: new Date(occurredAt).toLocaleString() })
  return element(
    'li',
    { class: 'row reliabilityTrail' },
    badge,
    element(
      'div',
      {},
      // "Incoming Raid" from the service is this computer's "incoming_raid".
      element('h4', { text: readableLabel(type.toLowerCase()) }),
      element('p', { class: 'caption', text: `${readableLabel(platform)} · ${stepCount(event)}` }),
      deliveries.length > 0 && element('ul', { class: 'reliabilitySteps' }, ...deliveries.map(createStep)),
    ),
    time,
  )
}

function createMetric(value: number, label: string): HTMLElement {
  return element(
    'div',
    {},
    element('strong', { text: String(value) }),
    element('span', { class: 'caption', text: label }),
  )
}

function createReliabilityCenter({ navigation, status }: Shell, bridge: ReliabilityBridge): HTMLElement {
  let snapshot: ReliabilityActivity | undefined
  let filter: Filter = 'all'
  const metrics = element('div', { class: 'reliabilityMetrics' })
  const list = element('ul', { class: 'rows' })
  const box = element('div', {}, list)
  const line = createStatusLine()
  const loading = createLoadingState(LOADING)
  const refresh = createButton('Refresh', 'secondary', loadReliabilityActivity)
  const copy = createCopyButton(
    'Copy safe activity report',
    () => bridge.copyDiagnostics(safeReliabilityReport(snapshot!)),
    (error) => line.say(friendlyBridgeError(error, 'Nothing was copied. Try again.'), 'bad'),
  )
  const choice = createSegments('Show', filters, (value) => {
    filter = value
    renderReliabilityActivity()
  })
  choice.choose(filter)
  const start = createEmptyState(
    'Trails of your alerts',
    'Send a test alert, and every step on its way to your stream stands here.',
    createButton('Open Alerts', 'secondary', () => navigation.openSidebarRoute('alert-studio')),
  )
  const card = createCard(
    {
      id: 'reliabilityCenter',
      title: 'Reliability Center',
      help: 'What happened to your newest alerts: the rule, its sound and picture, and your browser source.',
      aside: refresh,
    },
    metrics,
    choice.root,
    line.root,
    loading,
    box,
    start,
    copy,
  )

  function renderReliabilityActivity(): void {
    metrics.replaceChildren()
    list.replaceChildren()
    const something = snapshot !== undefined && snapshot.activity.length > 0
    for (const part of [metrics, choice.root, box, copy]) show(part, something)
    show(start, snapshot !== undefined && !something)
    if (!snapshot) return
    const { summary, activity } = snapshot
    metrics.append(
      createMetric(summary.needsAttention, 'Need attention'),
      createMetric(summary.delivered, 'Delivered'),
      createMetric(summary.received, 'Awaiting action'),
      createMetric(summary.skipped, 'Skipped safely'),
    )
    const visible = activity.filter(({ state }) => filter === 'all' || state === filter)
    list.append(...visible.map(createTrail))
    line.say(shownSentence(visible.length, summary.total))
  }

  /** An answer is dropped when another creator is connected by then. */
  function loadReliabilityActivity(): Promise<void> {
    const { creator } = status
    const isCurrent = () => status.creator === creator
    line.say(snapshot ? LOADING : '')
    show(loading, !snapshot)
    return onceAtATime(refresh, async () => {
      try {
        const answer = await bridge.reliabilityActivity()
        if (!isCurrent()) return
        snapshot = answer
        renderReliabilityActivity()
      } catch (error) {
        if (isCurrent()) line.say(friendlyBridgeError(error, 'Reliability activity could not be loaded.'), 'waiting')
      }
      show(loading, false)
    })
  }

  function forget(): void {
    snapshot = undefined
    line.say('')
    renderReliabilityActivity()
    if (navigation.route === ROUTE) void loadReliabilityActivity()
  }

  containHistory(box, 'Recent delivery history')
  navigation.onRoute((route) => {
    if (route === ROUTE) void loadReliabilityActivity()
  })
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) forget()
  })
  renderReliabilityActivity()
  return card
}

/** What became of the newest alerts and automations, step by step. */
export function mountReliabilityCenter(shell: Shell, bridge: ReliabilityBridge): void {
  shell.frame.place(() => createReliabilityCenter(shell, bridge), { panel: PANEL, routes: [ROUTE], order: 0 })
  shell.navigation.provide(ROUTE, { panel: PANEL })
}
