import type { StudioWidget } from '../../overlay-studio/window/index.ts'

/** Reward results appear in the same box. */
export const alertStudioWidget: StudioWidget = {
  label: 'Alert popup',
  help: 'Follows, subscriptions, gifts and rewards, each for a moment.',
  modules: ['alerts', 'rewards'],
  shape: 4,
  test: { name: 'alert box' },
}
