import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'

/** What a question about another design says of a fundraiser that runs; empty while none does. */
export function fundraiserStays({ formatLayouts }: OverlayStudioScene, emptied = false): string {
  const runs = Object.values(formatLayouts).some(({ charityEnabled, charityGoal }) => charityEnabled && charityGoal)
  if (!runs) return ''
  return emptied
    ? ' Your fundraiser goes on, and its card leaves the picture.'
    : ' Your fundraiser stays as it is now, with its sum and its link.'
}
