import type { SetupRecord } from './setup-record.ts'

/** The steps of the setup, in their order: what heads each one, and its short name. */
export const setupSteps = [
  { id: 'platforms', title: 'Where do you stream?', label: 'Platforms' },
  { id: 'voice', title: 'Hear your Tavrin', label: 'Voice' },
  { id: 'broadcast', title: 'Show Tavrin in your broadcast', label: 'Broadcast' },
  { id: 'review', title: 'Ready for your first stream', label: 'Review' },
] as const

/** What comes next, in the words of the step that it leads to. */
export function nextSetupStep({ step }: Pick<SetupRecord, 'step'>, paired: boolean): string {
  return paired ? setupSteps[Math.min(step, setupSteps.length - 1)]!.title : 'Connect this computer'
}
