import type { ModuleId } from '../../base/core/service-contract.ts'

/** Settings that the control center keeps. They are edited on its own page, inside the editor. */
export interface HostedEditor {
  task: 'giveaways' | 'community-points' | 'community-rewards'
  focus: '' | 'bonus'
  title: string
  module: ModuleId
  /** Pages of older versions that were about it. */
  routes: readonly string[]
}

export const hostedEditors = {
  entry: {
    task: 'giveaways',
    focus: '',
    title: 'Giveaway setup',
    module: 'giveaways',
    routes: ['widget-entry', 'giveaways'],
  },
  monthly: {
    task: 'community-points',
    focus: '',
    title: 'Monthly standings & community points',
    module: 'rewards',
    routes: ['community-points'],
  },
  'bonus-games': {
    task: 'community-points',
    focus: 'bonus',
    title: 'Pegfall & bonus wheel',
    module: 'rewards',
    routes: ['widget-points-games'],
  },
  'reward-settings': {
    task: 'community-rewards',
    focus: '',
    title: 'Reward shop & mystery cards',
    module: 'rewards',
    routes: ['community-rewards', 'reward-cards'],
  },
} as const satisfies Record<string, HostedEditor>

export type HostedEditorId = keyof typeof hostedEditors

export const hostedEditorIds = Object.keys(hostedEditors) as HostedEditorId[]

/** The editor of what is selected: a widget's, or one that belongs to no widget. */
export function hostedEditorOf(key: string | undefined): HostedEditorId | undefined {
  return hostedEditorIds.find((id) => key === `hosted:${id}` || key === `widget:${id}`)
}

export function hostedEditorOfRoute(route: string): HostedEditorId | undefined {
  return hostedEditorIds.find((id) => (hostedEditors[id].routes as readonly string[]).includes(route))
}
