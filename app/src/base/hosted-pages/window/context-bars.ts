import './context-bars.css'
import { element, show } from '../../page-tools/window/index.ts'
import { taskRoutes } from '../../window-shell/task-navigation.ts'
import type { PanelName, Shell } from '../../window-shell/window/index.ts'

export type ContextBarName = 'tavrinVoiceBar' | 'creatorAppearanceBar' | 'existingWebAlertNav'

interface ContextBar {
  name: ContextBarName
  panel: PanelName
  eyebrow: string
  title: string
  help: string
  /** Nothing else heads the page. */
  headsPage?: boolean
  shownOn(route: string): boolean
}

const bars: readonly ContextBar[] = [
  {
    name: 'tavrinVoiceBar',
    panel: 'tavrinVoicePanel',
    eyebrow: 'TAVRIN VOICE',
    title: 'How your Tavrin listens and speaks',
    help: 'Choose a voice here. Microphone controls are optional; chat reading stays in Audience & Chat.',
    shownOn: (route) => route === 'tavrin' || (taskRoutes[route]?.base ?? route) === 'tavrin-voice',
  },
  {
    name: 'creatorAppearanceBar',
    panel: 'controlPanel',
    eyebrow: 'CREATOR BRAND KIT',
    title: 'Your creator picture',
    help: 'It stands in this window, on your overlays and on the giveaway wheel.',
    shownOn: (route) => route === 'account-profile',
  },
  {
    name: 'existingWebAlertNav',
    panel: 'controlPanel',
    eyebrow: 'ALERTS',
    title: 'Existing web alert source',
    help: 'Changes here affect only your existing web source.',
    headsPage: true,
    shownOn: (route) => route === 'web-alerts',
  },
]

export interface ContextBarContent {
  controls: HTMLElement
  /** A further condition beside the route. */
  wanted?(): boolean
  /** Runs each time the bar comes on screen. */
  shown?(): void
}

export interface ContextBars {
  /** A bar is on screen only once the feature that owns its controls has brought them. */
  provideContextBar(name: ContextBarName, content: ContextBarContent): void
  updateContextTools(): void
}

/** The tools of ours that stand above a hosted page because they belong to the same task. */
export function createContextBars(shell: Shell, layoutChanged: () => void): ContextBars {
  const filled = new Map<ContextBarName, ContextBarContent & { bar: ContextBar; root: HTMLElement }>()

  function updateContextTools(): void {
    for (const { bar, root, wanted, shown } of filled.values()) {
      const wasHidden = root.hidden
      show(root, bar.shownOn(shell.navigation.route) && (wanted?.() ?? true))
      if (wasHidden && !root.hidden) shown?.()
    }
    layoutChanged()
  }

  shell.navigation.onRoute(updateContextTools)

  return {
    updateContextTools,
    provideContextBar(name, content) {
      const bar = bars.find((one) => one.name === name)!
      const root = element(
        'section',
        { id: name, class: 'contextToolBar', hidden: true, 'aria-label': bar.title },
        element(
          'div',
          { class: 'contextToolText' },
          element('p', { class: 'eyebrow', text: bar.eyebrow }),
          element(bar.headsPage ? 'h2' : 'strong', { text: bar.title }),
          element('p', { class: 'help', text: bar.help }),
        ),
        element('div', { class: 'contextToolControls' }, content.controls),
      )
      shell.frame.panel(bar.panel).prepend(root)
      filled.set(name, { ...content, bar, root })
      updateContextTools()
    },
  }
}
