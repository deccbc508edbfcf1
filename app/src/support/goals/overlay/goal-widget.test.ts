/*
 * Drives the goal widget as the stage does, with update for the project and show for live data,
 * and then reads the document to see what stands there. The cases cover when the community goal is
 * hidden, when a milestone is celebrated and when it is passed over, and how goals take turns.
 * Widgets draw into the shared document body, so a test disposes of its own before the next one
 * queries the page.
 */
import { expect, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { STREAM_GOALS } from '../stream-goals.ts'
import { goalWidget } from './goal-widget.ts'

const project = {
  ...studioState(normalizeOverlayStudioConfig({}), 'live', 'landscape'),
  goalEnabled: true,
  widgets: [defaultOverlayWidgetPlacement('goal', 'landscape')],
}
/**
 * A goal with no progress and no laps; tests spread it and replace the parts that matter to them.
 */
const microphone = { id: '1', name: 'New microphone', value: '0 / 50', done: 0, reached: 0 }

// The columns are the case's name, changes to the project, the creator's own goals, and whether
// the community goal's head is visible.
test.each([
  ['alone', {}, [], true],
  ['above goals of the creator’s own', {}, [microphone], false],
  ['above them once it has a name', { goalLabel: 'Cake' }, [microphone], true],
  ['above them once it has a number', { goalCurrent: 1 }, [microphone], true],
])('the community goal that nobody has filled in stands %s or not', (_, changes, goals, shown) => {
  const widget = goalWidget.create({
    format: 'landscape',
    width: 1920,
    height: 1080,
    canvas: document.body,
    preview: false,
  })
  widget.update({ ...project, ...changes })
  const modules = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
  widget.show({ modules, [STREAM_GOALS]: { goals } })
  expect(document.querySelector('.goalHead:not([hidden])') !== null).toBe(shown)
  widget.dispose()
})

// The live data has no subscription although the project asks for it, so the widget has no main
// goal to draw: the head hides, and the list alone keeps the place visible.
test('the creator’s further goals stay on stream while the subscription goal can’t be read', () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false } as const
  const widget = goalWidget.create(stage)
  widget.update({ ...project, goalMetric: 'subscriptions' })
  const modules = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
  widget.show({ modules, [STREAM_GOALS]: { goals: [microphone] } })
  const shown = document.querySelector('.widgetPlace:not([hidden])')
  expect(shown?.querySelector('.moreGoals')?.textContent).toContain('New microphone')
  expect(shown?.querySelector('.goalHead:not([hidden])')).toBeNull()
  widget.dispose()
})

test('a goal of the creator’s own is celebrated where it stands, each time that it is reached', () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false } as const
  const widget = goalWidget.create(stage)
  const modules = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
  const celebrated = (done: number, reached = 0, celebrations = true) => {
    // Takes away the layer of the reading before, so that the query below finds only what this
    // reading brought.
    for (const old of document.querySelectorAll('.goalCelebration')) old.remove()
    widget.update({ ...project, goalDesign: { collection: 'fire-ice', celebrations } })
    widget.show({ modules, [STREAM_GOALS]: { goals: [{ ...microphone, target: 4, done, reached }] } })
    return document.querySelector('[data-goal-id] > .goalCelebration')?.textContent
  }
  // The order matters, as one tracker sees all six. The first reading only sets the start at 25%.
  // A lap with nothing done counts as 100%, which passes the full mark. Zero laps and zero done
  // begin anew, so the next quarters can count again. The fifth passes 50% with celebrations off:
  // nothing shows, but the tracker still moves on, and the last one brings 75% alone.
  const readings = [
    celebrated(0.25),
    celebrated(0.5),
    celebrated(0, 1),
    celebrated(0, 0),
    celebrated(0.5, 0, false),
    celebrated(0.75),
  ]
  const thanks = 'reached · Thank you!'
  expect(readings).toEqual([
    undefined,
    `50% ${thanks}`,
    'Goal reached! Thank you!',
    undefined,
    undefined,
    `75% ${thanks}`,
  ])
  widget.dispose()
})

test('what a goal got while the service was away is no news on stream', () => {
  const widget = goalWidget.create({
    format: 'landscape',
    width: 1920,
    height: 1080,
    canvas: document.body,
    preview: false,
  })
  const goalDesign = { collection: 'fire-ice', celebrations: true }
  widget.update({ ...project, goalMetric: 'subscriptions', goalDesign })
  const modules = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
  const celebrated = (current: number, fresh = true) => {
    widget.show({ modules, [STREAM_GOALS]: { subscription: { label: 'Subs', current, target: 100, fresh } } })
    return document.querySelector('.goalCelebration')?.textContent
  }
  // The reading that isn't fresh makes the tracker forget the 20. So 80 becomes a new start
  // instead of a jump over 25, 50 and 75, and only the step to 100 is news.
  const readings = [celebrated(20), celebrated(20, false), celebrated(80), celebrated(100)]
  expect(readings).toEqual([undefined, undefined, undefined, 'Goal reached! Thank you!'])
  widget.dispose()
})

test('where there is no room for all goals, they take turns, and one that is reached is seen at once', () => {
  // Has to come before the widget is made, since turns are measured with both Date.now and
  // setTimeout.
  vi.useFakeTimers()
  const stage = { format: 'landscape', width: 1920, height: 1080, canvas: document.body, preview: false } as const
  const widget = goalWidget.create(stage)
  const modules = [{ id: 'goal', enabled: true, revision: '1', changedAt: null }]
  const goals = ['Microphone', 'Cake', 'Chair'].map((name) => ({
    ...microphone,
    id: name,
    name,
    target: 4,
    done: 0.25,
  }))
  const shown = () => [...document.querySelectorAll('.hasTurn .goalLabel')].map(({ textContent }) => textContent)
  widget.update(project)
  widget.show({ modules, [STREAM_GOALS]: { goals } })
  const turns = [shown()]
  // Exactly one turn long, so the widget's own timer fires and redraws without any new data.
  vi.advanceTimersByTime(8000)
  turns.push(shown())
  // Only the first goal goes from 0.25 to 1. It takes the turn from Cake at once, though Cake's
  // time has only begun.
  widget.show({ modules, [STREAM_GOALS]: { goals: goals.map((goal, place) => (place ? goal : { ...goal, done: 1 })) } })
  turns.push(shown())
  expect(turns).toEqual([['Microphone'], ['Cake'], ['Microphone']])
  widget.dispose()
  vi.useRealTimers()
})
