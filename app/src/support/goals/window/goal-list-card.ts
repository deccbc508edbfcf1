import type { PlatformId } from '../../../base/core/platforms.ts'
import {
  allowUnless,
  createButton,
  createCard,
  createEmptyState,
  createStateWord,
  createStatusLine,
  element,
  replaceKeyedChildren,
  type StatusLine,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { GoalSetControl } from '../bridge.ts'
import type { TrackedGoal } from '../goal-set.ts'
import { countsOnlyByHand } from '../tiktok-subs.ts'
import { type GoalSetDesk, notSaved } from './desks.ts'
import { createGoalRow, type GoalRow } from './goal-row.ts'
import { showStanding } from './standing-word.ts'

export interface GoalListOptions {
  shell: Pick<Shell, 'frame'>
  desk: GoalSetDesk
  /** Opens a goal in the editor. */
  edit(goal: TrackedGoal): void
  /** Deals with a giveaway that the goal has earned, and what the button for that says. */
  give(goal: TrackedGoal): void
  giveLabel(goal: TrackedGoal): string
  /** Whether viewers see them, and the way there. */
  onStream: HTMLElement
  /** These count now: lets those of the other pages follow. */
  started(): void
  used(): readonly PlatformId[]
}

export interface GoalListCard {
  readonly root: HTMLElement
  readonly line: StatusLine
}

const off =
  'Community goal is disabled in Feature Library, so these goals are hidden on stream and are not counting. They are kept.'

/** The creator's goals, and what is pressed while they count. */
export function createGoalListCard({
  shell,
  desk,
  edit,
  give,
  giveLabel,
  onStream,
  started,
  used,
}: GoalListOptions): GoalListCard {
  const word = createStateWord('quiet', '')
  const health = element('p', { class: 'help' })
  const line = createStatusLine('goalSetFeedback')
  const list = element('ul', { class: 'rows goalSetList' })
  const rows = new Map<string, GoalRow>()
  const empty = createEmptyState('No extra goals yet. Add one below.', 'They show with your community goal.')
  const press = (control: GoalSetControl, words = '') => void desk.press(control, line, words, notSaved)
  const start = createButton('Start counting', 'primary', async () => {
    if (await desk.press({ action: 'start' }, line, 'Counting has started.', notSaved)) started()
  })
  const stop = createButton('Pause counting', 'secondary', () =>
    press({ action: 'stop' }, 'Counting is paused. Your totals are kept.'),
  )

  function headline(): void {
    const { status, trouble, creator } = desk
    const goals = status?.state.goals ?? []
    const byHand = goals.every((goal) => countsOnlyByHand(goal, used()))
    showStanding(word, desk, byHand)
    // Without a goal, there is nothing that could count or rest.
    show(word, !status || goals.length > 0)
    const waiting = creator ? trouble || 'Loading your goals…' : 'Connect this computer to a creator to set goals.'
    setText(health, status?.moduleEnabled === false ? off : (status?.health ?? waiting))
  }

  let counted = false
  desk.draws(() => {
    const { status, busy } = desk
    const { goals = [], collecting = false } = status?.state ?? {}
    headline()
    // They also stop by themselves, and what was said of their start is then no longer true.
    if (counted && !collecting) line.say('')
    counted = collecting
    replaceKeyedChildren(
      list,
      goals,
      ({ id, label }) => `${id} ${label}`,
      (goal) => {
        // It stays while its goal counts, so that no press is lost to a sub that comes in the same moment.
        const row = createGoalRow(goal, { press, edit, give, giveLabel, confirmInApp: shell.frame.confirmInApp })
        rows.set(goal.id, row)
        return row.root
      },
    )
    for (const goal of goals) rows.get(goal.id)!.draw(goal)
    show(list, goals.length > 0)
    show(empty, status !== undefined && goals.length === 0)
    show(onStream, status !== undefined)
    show(start, status !== undefined && !collecting)
    show(stop, collecting)
    const missing = goals.length === 0 ? 'Add a goal first.' : ''
    const obstacle = status?.moduleEnabled ? missing : 'Enable Community goal in Feature Library first.'
    allowUnless(start, obstacle, busy)
    setFlag(stop, 'disabled', busy)
    for (const button of list.querySelectorAll('button')) setFlag(button, 'disabled', busy)
  })

  const root = createCard(
    { id: 'goalSet', title: 'Your goals', aside: word, findBy: 'goals, sub goal, donation goal, bits goal' },
    health,
    list,
    empty,
    element('div', { class: 'actions' }, start, stop),
    line.root,
    onStream,
  )
  return { root, line }
}
