/*
 * Draws the community goal and the creator's further goals in one panel, on stream or in a
 * preview. A redraw picks the main goal from the project or the subscription data, asks a
 * milestone tracker whether it has just passed a quarter, and fills the head and the keyed list
 * beneath it. A milestone gives its goal the current turn, so turns are drawn after both. Last
 * come the space to keep free below and the celebration. Trackers, turns and rows live on between
 * redraws, which is how a redraw knows what is new.
 */
import './goal-widget.css'
import { element } from '@qiv/events/element'
import { showGoalCelebration } from '@qiv/events/goal-celebration'
import { replaceKeyedChildren } from '@qiv/events/keyed-children'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { neighboursOf, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { TIMER_IN_GOAL } from '../../../stream/stream-panels/overlay/panel-groups.ts'
import { normalizeTimerDisplay, SUBATHON_TIMER, TimerClock } from '../../subathon/timer-display.ts'
import { createGoalMilestoneTracker } from '../milestone-tracker.ts'
import { normalizeStreamGoals, STREAM_GOALS, type StreamGoal, type StreamSubscriptionGoal } from '../stream-goals.ts'
import { hundredths } from '../sub-equivalents.ts'
import { isUntouchedGoal } from '../untouched-goal.ts'
import { clearOfEdge, tickerEdge } from './lower-edge.ts'
import { createProgressBar } from './progress-bar.ts'
import { createScrollingLine } from './scrolling-line.ts'

/** In pixels of the canvas: a list of goals grows beyond the box that its creator saw, but not to the picture's edge. */
const EDGE = 32

/** How long a goal can be read where there is no room for all of them. */
const TURN = 8000

const numbers = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 })

interface Row {
  root: HTMLElement
  draw(goal: Pick<StreamGoal, 'name' | 'value' | 'done'>): void
}

/**
 * The elements are made once and draw only changes their content, so a row keeps its identity,
 * classes and running effects from one redraw to the next.
 */
function createRow(tag: 'div' | 'li'): Row {
  const label = element('span', { class: 'goalLabel', dir: 'auto' })
  const count = element('span', { class: 'goalCount' })
  const bar = createProgressBar()
  const words = element('div', { class: 'goalWords' }, label, count)
  return {
    root: element(tag, { class: 'goalRow' }, words, bar.root),
    draw({ name, value, done }) {
      label.textContent = name
      count.textContent = value
      bar.draw(done)
    },
  }
}

/** In a place that is too low for all goals, they take turns. */
function createTurns(redraw: () => void) {
  // Remembered as an element, not by place, so the turn stays with its goal when others are added
  // or move.
  let shown: Element | undefined
  let ends = 0
  let next: ReturnType<typeof setTimeout> | undefined
  function give(goal: Element | undefined): void {
    shown = goal
    ends = Date.now() + TURN
  }
  return {
    /** A goal that has just got somewhere is to be seen. */
    give,
    draw(goals: readonly Element[]): void {
      const place = goals.findIndex((goal) => goal === shown)
      // A goal that is gone, or none so far, gives place -1 and so the first one; after the last
      // of three, (2 + 1) % 3 leads back to 0. The list must not be empty.
      if (place < 0 || Date.now() >= ends) give(goals[(place + 1) % goals.length])
      for (const goal of goals) goal.classList.toggle('hasTurn', goal === shown)
      // One timer at most is waiting. It gets only the time that is left, so redraws in the middle
      // of a turn don't lengthen it.
      clearTimeout(next)
      if (goals.length > 1) next = setTimeout(redraw, ends - Date.now())
    },
  }
}

/** The creator's further goals. One that gets to its target shines: a goal that begins anew would only seem to lose. */
function createGoalList(giveTurn: (goal: Element) => void) {
  const root = element('ul', { class: 'moreGoals', 'data-goal-set': '' })
  const rows = new Map<string, Row & { track: ReturnType<typeof createGoalMilestoneTracker> }>()
  return {
    root,
    draw(goals: readonly StreamGoal[], seen: boolean, celebrates: boolean): void {
      replaceKeyedChildren(
        root,
        goals,
        ({ id }) => id,
        ({ id }) => {
          const row = { ...createRow('li'), track: createGoalMilestoneTracker() }
          row.root.dataset.goalId = id
          rows.set(id, row)
          return row.root
        },
      )
      for (const goal of goals) {
        // The callback above has put a row into the map for any new id, which the assertion relies
        // on.
        const row = rows.get(goal.id)!
        row.draw(goal)
        const { id, done, target, reached, fresh } = goal
        // Set back to nothing, it begins another evening.
        const wasSeen = seen && reached + done > 0
        // Done is already a share of the target, so the tracker gets 1 as target: half done after
        // two laps is 250%. The creator's target goes into the key instead, so changing it starts
        // the tracking anew.
        const milestone = row.track({
          key: `${id} ${target}`,
          current: done,
          target: 1,
          laps: reached,
          seen: wasSeen,
          fresh,
        })
        if (milestone === 100) {
          row.root.classList.remove('reached')
          // Reading the width makes the browser apply the removal first. Without it, removing and
          // adding the class would count as no change, and its animation wouldn't run a second
          // time.
          void row.root.offsetWidth
          row.root.classList.add('reached')
        }
        if (milestone) giveTurn(row.root)
        if (celebrates) showGoalCelebration(row.root, milestone)
      }
      root.hidden = goals.length === 0
    },
  }
}

/** The community goal, counted by the creator or from subscriptions, and their further goals beneath it. */
export const goalWidget = placedWidget({
  id: 'goal',
  module: 'goal',
  live: [STREAM_GOALS, SUBATHON_TIMER],
  lettersAcross: 24,
  create({ stage, panel, redraw, keepFree }) {
    const main = createRow('div')
    const milestones = createScrollingLine()
    const turns = createTurns(redraw)
    const list = createGoalList(turns.give)
    const timer = new TimerClock()
    const track = createGoalMilestoneTracker()
    const head = element('div', { class: 'goalHead' }, main.root, milestones.root)
    if (stage.preview) {
      hearPreview('qiv-goal-celebration-test', ({ target, milestone }) => {
        if (target !== 'goal') return
        const [first] = list.root.children
        showGoalCelebration(head.hidden && first instanceof HTMLElement ? first : head, milestone)
      })
    }
    panel.append(head, list.root)

    return ({ state, live }) => {
      const { goalMetric, goalLabel, goalCurrent, goalTarget } = state
      const { subscription, goals } = normalizeStreamGoals(live[STREAM_GOALS])
      const byHand = {
        label: goalLabel,
        current: goalCurrent,
        target: goalTarget,
        milestones: '',
        scrolls: false,
        fresh: true,
      }
      const goal: StreamSubscriptionGoal | undefined = goalMetric === 'subscriptions' ? subscription : byHand
      // With no goal to read, the tracker gets a reading it can't use and forgets its highest
      // mark. The first total after that is a new start and no news.
      const { current, target, fresh } = goal ?? { current: Number.NaN, target: 1, fresh: false }
      // The scene is part of the key, so after a switch of scenes the first reading celebrates
      // nothing.
      const key = `${state.activeScene} ${goalMetric}`
      const seen = !panel.parentElement!.hidden
      const celebrates = !stage.preview && widgetDesign(state, 'goal')?.celebrations === true
      // Runs before the early return, so that a missing goal reaches the tracker even when nothing
      // is drawn.
      const milestone = track({ key, current, target, seen, fresh })
      // One that can't be read takes no others off the stream.
      if (!goal && goals.length === 0) return false
      if (goal) {
        main.draw({
          name: goal.label,
          value: `${numbers.format(hundredths(current))} / ${numbers.format(target)}`,
          done: Math.min(current / target, 1),
        })
        milestones.show(goal.milestones, goal.scrolls)
      }
      // Beside goals of the creator's own it would look forgotten.
      head.hidden = !goal || (goals.length > 0 && isUntouchedGoal(state))
      list.draw(goals, seen, celebrates)
      // Follows list.draw, so the head wins the turn if one of the rows got to a milestone in the
      // same redraw, and comes before turns.draw, which shows the choice at once.
      if (milestone) turns.give(head)
      // A hidden head gets no turn. At least one goal is left here: without further goals, the
      // return above and the rule for hiding keep the head visible.
      turns.draw([...(head.hidden ? [] : [head]), ...list.root.children])
      if (goals.length > 0) panel.dataset.goalSetRows = String(goals.length)
      else delete panel.dataset.goalSetRows
      timer.take(normalizeTimerDisplay(live[SUBATHON_TIMER]))
      const hasTimer = stage.preview || (timer.isShownOn('shared') && state[TIMER_IN_GOAL] !== true)
      // A timer that isn't drawn is treated as hidden, so the goal doesn't make room for it as a
      // neighbour.
      const hiddenWidgetIds = hasTimer ? state.hiddenWidgetIds : [...state.hiddenWidgetIds, 'subathon' as const]
      const neighbours = neighboursOf('goal', { ...state, hiddenWidgetIds, layers: state.assets }, stage)
      const edge = clearOfEdge('goal', state, tickerEdge(state, live, stage))
      // A single goal keeps free just what is taken at the edge, perhaps 0. With a list, 0 becomes
      // the usual margin of 32, and the neighbours count too.
      if (goals.length === 0) keepFree(edge)
      else keepFree(edge || EDGE, neighbours)
      if (celebrates) showGoalCelebration(head, milestone)
      return true
    }
  },
})
