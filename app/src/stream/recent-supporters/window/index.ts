/*
 * Tells the studio how to present the widget that runs on the `supporters` module.
 */
import type { StudioWidget } from '../../overlay-widgets/window/index.ts'

export const supportersStudioWidget: StudioWidget = {
  label: 'Recent supporters',
  help: 'The latest subscriptions, gifts and donations.',
  modules: ['supporters'],
}
