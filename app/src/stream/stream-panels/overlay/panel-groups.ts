import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { Stage } from '../../overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { communityMembers, type StreamPanelPolicy, streamPanelPolicy } from '../stream-panels.ts'
import { applyStreamCommunityVisibility } from './community-turns.ts'

/** The field of a page's state that says that the goal shows the subathon's timer. */
export const TIMER_IN_GOAL = 'timerInGoal'

/** The field of a page's state that says that the fundraiser's card names the donors. */
export const DONORS_IN_CHARITY = 'donorsInCharity'

/** The same look, with each grouped widget in the box of its host. */
function grouped(state: StudioState, policy: StreamPanelPolicy): StudioState {
  const { communityPlacement: host, communityHeightPercent: heightPercent, candidates, event, charityVisible } = policy
  const widgets = state.widgets.map((widget) => {
    if (!host || !candidates.some((id) => id === widget.id)) return widget
    const { xPercent, yPercent, widthPercent, opacity } = host
    return { ...widget, xPercent, yPercent, widthPercent, heightPercent, opacity }
  })
  const hiddenWidgetIds = [
    ...state.hiddenWidgetIds,
    ...(event ? ['subathon' as const] : []),
    ...(charityVisible ? ['donor-scroller' as const] : []),
  ]
  return { ...state, widgets, hiddenWidgetIds, [TIMER_IN_GOAL]: event, [DONORS_IN_CHARITY]: charityVisible }
}

export interface StreamPanelView {
  /** Takes how the project looks. */
  update(state: StudioState): void
  /** Takes which features the creator has switched on. */
  hear(modules: unknown): void
}

/** Lets the widgets of a page draw themselves as the project's stream panels group them. */
export function renderStreamPanels({ canvas, preview }: Stage, draw: (state: StudioState) => void): StreamPanelView {
  let state: StudioState | undefined
  let modules: readonly WidgetModulePreference[] = []
  let known = ''

  /** The turns are the same on every page of the project. */
  function takeTurns(policy: StreamPanelPolicy): void {
    for (const id of communityMembers) {
      const box = canvas.querySelector<HTMLElement>(`[data-widget="${id}"]`)
      box?.toggleAttribute('data-shares-panel', policy.candidates.includes(id))
      if (box) applyStreamCommunityVisibility(box, id, policy, preview)
    }
  }

  function redraw(): void {
    if (!state) return
    const policy = streamPanelPolicy(state, modules, preview)
    draw(policy.enabled ? grouped(state, policy) : state)
    takeTurns(policy)
  }

  return {
    update(next) {
      state = next
      redraw()
    },
    hear(next) {
      const words = JSON.stringify(next)
      if (!Array.isArray(next) || words === known) return
      known = words
      modules = next
      if (state?.streamPanels) redraw()
    },
  }
}
