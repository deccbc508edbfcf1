/*
 * Shows a notice with a button once the total has reached the first milestone of the queue, and
 * asks the desk to complete that milestone after a confirmed press. What is seen is decided anew
 * at each draw of the desk; the outcome goes to the status line that the caller hands in.
 */
import {
  createButton,
  element,
  type StatusLine,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SubscriptionDesk } from './desks.ts'

const question = 'Mark this milestone fulfilled and show the next one? Your recorded total is kept. No winner is drawn.'
export const milestonesNotSaved = 'Could not save. Your recorded total and milestones are kept.'

/** Viewers read that the milestone waits for its creator, until they press this. */
export function createReachedMilestone(
  { frame }: Pick<Shell, 'frame'>,
  desk: SubscriptionDesk,
  line: StatusLine,
): HTMLElement {
  const complete = createButton('Mark fulfilled', 'primary', async () => {
    // Read before the question is asked, so that the request names the milestone and revision of
    // the moment of the press, even if the desk takes a newer state while the question is open.
    const { milestones, revision } = desk.status!.state
    if (!(await frame.confirmInApp(question, 'Show the next milestone?'))) return
    const asked = { action: 'complete', id: milestones[0]?.id ?? '', expectedRevision: revision } as const
    void desk.press(asked, line, 'Milestone fulfilled.', milestonesNotSaved)
  })
  const reached = element('strong', { dir: 'auto' })
  const root = element('div', { class: 'goalReady' }, reached, complete)

  desk.draws(() => {
    const { state } = desk.status ?? {}
    const [active] = state?.milestones ?? []
    // Reaching the target exactly is enough: a total of 100 meets a target of 100. Without a
    // status, with a single target or with an empty queue this is false.
    const isReached = state?.milestoneMode === 'queue' && active !== undefined && state.total >= active.target
    setText(reached, isReached ? `${active.label} is reached.` : '')
    show(root, isReached)
    setFlag(complete, 'disabled', desk.busy)
    // While counting is paused, that is the next thing to do.
    setButtonKind(complete, state?.collecting ? 'primary' : 'secondary')
  })
  return root
}
