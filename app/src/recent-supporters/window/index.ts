/*
 * Gives the overlay studio the supporters widget's label, help text and module.
 */
import type { StudioWidget } from '../../overlay-studio/window/index.ts'

export const supportersStudioWidget: StudioWidget = {
  label: 'Recent supporters',
  help: 'The latest follows, subscriptions and gifts.',
  modules: ['supporters'],
}
