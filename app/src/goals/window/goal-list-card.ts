/*
 * Shows the creator's goals as a card with a row for each, and sends what is pressed to the desk.
 * The desk holds the state: buttons send a control through it, and its draw callback repaints the
 * headline, the rows and the buttons from its status. Nothing is counted or remembered here, so
 * the card follows whatever the desk reports. Editing a goal and giving a giveaway are left to the
 * callbacks in the options.
 */
import { platformNames } from '../../core/platforms.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createStateWord,
  createStatusLine,
  element,
  replaceKeyedChildren,
  type StatusLine,
  setFlag,
  setState,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { GoalSetControl } from '../bridge.ts'
import { giveawaysToGive, type TrackedGoal } from '../goal-set.ts'
import { goalLine, goalResetLabels } from '../goal-words.ts'
import { type GoalSetDesk, notSaved } from './desks.ts'

export interface GoalListOptions {
  shell: Pick<Shell, 'frame'>
  desk: GoalSetDesk
  /** Opens a goal in the editor. */
  edit(goal: TrackedGoal): void
  /** Deals with a giveaway that the goal has earned, and what the button for that says. */
  give(goal: TrackedGoal): void
  /**
   * Also part of the key by which rows are told apart, so a new label replaces the row.
   */
  giveLabel(goal: TrackedGoal): string
  /** Whether viewers see them, and the way there. */
  onStream: HTMLElement
}

export interface GoalListCard {
  readonly root: HTMLElement
  readonly line: StatusLine
}

/**
 * Shown in place of the service's own health text while the module is switched off.
 */
const off =
  'Community goal is disabled in Feature Library, so these goals are hidden on stream and are not counting. They are kept.'

/** The creator's goals, and what is pressed while they count. */
export function createGoalListCard({ shell, desk, edit, give, giveLabel, onStream }: GoalListOptions): GoalListCard {
  const { confirmInApp } = shell.frame
  const word = createStateWord('quiet', '')
  const health = element('p', { class: 'help' })
  const line = createStatusLine('goalSetFeedback')
  const list = element('ul', { class: 'rows goalSetList' })
  const empty = createEmptyState('No extra goals yet', 'Add your first one below. It shows under your community goal.')
  // Every control goes through here, so success and failure are told on the same status line. The
  // promise isn't awaited; the buttons are locked by the desk's busy state instead.
  const press = (control: GoalSetControl, words = '') => void desk.press(control, line, words, notSaved)
  const start = createButton('Start counting', 'primary', () => press({ action: 'start' }, 'Counting has started.'))
  const stop = createButton('Pause counting', 'secondary', () =>
    press({ action: 'stop' }, 'Counting is paused. Your totals are kept.'),
  )

  function createRow(goal: TrackedGoal): HTMLElement {
    const { id, label, metric, platforms, reset } = goal
    const from = platforms.map((platform) => platformNames[platform]).join(', ')
    // The rows repeat the same button names, so the goal's label is added for screen readers.
    const button = (name: string, run: () => void, kind: 'quiet' | 'primary' = 'quiet') =>
      createButton(name, kind, run, { 'aria-label': `${name}: ${label}` })
    // Resetting and removing lose a count, so nothing is sent unless the question is confirmed.
    const ask = async (question: string, title: string, control: GoalSetControl, words: string) => {
      if (await confirmInApp(question, title)) press(control, words)
    }
    const resets = () =>
      ask(`Set ${label} back to 0?`, 'Reset this count?', { action: 'reset-goal', id }, `${label} starts again from 0.`)
    const removes = () =>
      ask(
        `Remove ${label}? Its count is deleted.`,
        'Remove this goal?',
        { action: 'delete-goal', id },
        `${label} removed.`,
      )
    const again = `Starts again: ${goalResetLabels[reset].toLowerCase()}`
    // Only these two metrics can be raised by hand; for other goals the +1 button is left out.
    const counts = metric === 'manual' || metric === 'subs'
    return element(
      'li',
      { class: 'row goalSetRow' },
      element(
        'div',
        { class: 'goalSetWords' },
        element('strong', { dir: 'auto', text: goalLine(goal) }),
        element('span', { class: 'caption', text: [again, from].filter(Boolean).join(' · ') }),
      ),
      element(
        'div',
        { class: 'rowActions' },
        giveawaysToGive(goal) > 0 ? button(giveLabel(goal), () => give(goal), 'primary') : undefined,
        counts ? button('+1', () => press({ action: 'add', id, amount: 1 })) : undefined,
        button('Edit', () => edit(goal)),
        button('Reset count', () => void resets()),
        button('Remove', () => void removes()),
      ),
    )
  }

  // Tells three cases apart: no status yet, counting, and not counting. Counting takes both a
  // collecting state and an enabled module; if the module is off, the word is "Switched off" even
  // while the state still says collecting.
  function headline(): void {
    const { status, trouble } = desk
    const counts = status?.state.collecting && status.moduleEnabled
    if (!status) setState(word, 'quiet', trouble ? 'Not loaded' : '')
    else if (counts) setState(word, 'good', 'Counting')
    else setState(word, 'waiting', status.moduleEnabled ? 'Paused' : 'Switched off')
    // Used only while the status brings no health text. Without a creator there is nothing to
    // load, so the text asks for a connection first.
    const waiting = desk.creator ? trouble || 'Loading your goals…' : 'Connect this computer to a creator to set goals.'
    setText(health, status?.moduleEnabled === false ? off : (status?.health ?? waiting))
  }

  desk.draws(() => {
    const { status, busy } = desk
    // Before the first status, the card draws as if there were no goals and nothing were counting.
    const { goals = [], collecting = false } = status?.state ?? {}
    headline()
    // The key holds the whole goal, because a row's buttons and texts are made from the goal that
    // it was created with. A changed count therefore gives a new key and a fresh row.
    replaceKeyedChildren(list, goals, (goal) => JSON.stringify([goal, giveLabel(goal)]), createRow)
    show(list, goals.length > 0)
    // Waits for a status, so that a list that is still loading isn't called empty.
    show(empty, status !== undefined && goals.length === 0)
    show(start, !collecting)
    show(stop, collecting)
    const missing = goals.length === 0 ? 'Add a goal first.' : ''
    // The module comes before the missing goal: with it enabled and no goals, the reason is "Add a
    // goal first."; with one goal it is empty and Start can be pressed.
    const obstacle = status?.moduleEnabled ? missing : 'Enable Community goal in Feature Library first.'
    setFlag(start, 'disabled', busy || obstacle !== '')
    // The tooltip says why Start is disabled, and is cleared once nothing is in the way.
    start.title = obstacle
    setFlag(stop, 'disabled', busy)
    // Comes after the rows are replaced, so that newly created buttons are locked as well.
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
