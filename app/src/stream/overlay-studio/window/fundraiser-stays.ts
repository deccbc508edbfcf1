import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'

/** What a question about another design says of a fundraiser that runs; empty while none does. */
export function fundraiserStays({ formatLayouts }: OverlayStudioScene): string {
  const runs = Object.values(formatLayouts).some(({ charityEnabled, charityGoal }) => charityEnabled && charityGoal)
  return runs ? ' Your fundraiser stays as it is now, with its sum and its link.' : ''
}
