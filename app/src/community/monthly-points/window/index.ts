/*
 * Describes the standings widget for the studio: its label, help text and module.
 */
import type { StudioWidget } from '../../../stream/overlay-widgets/window/index.ts'

export const monthlyStudioWidget: StudioWidget = {
  label: 'Monthly points standings',
  help: 'The month’s five best, and what viewers win in Pegfall and on the bonus wheel.',
  modules: ['rewards'],
}
