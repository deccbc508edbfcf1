/*
 * Plays a creator's clicks against a goal that answers when the test tells it to. The helper
 * offers a first repair of 5 subs and queues each submission; `answer` settles the oldest one, and
 * fails it when given an error. In between, a test can click again, change the creator or offer
 * newer news.
 */
import { expect, test, vi } from 'vitest'
import { createGoalRepair, type GoalRepair, type GoalRepairView } from './goal-repair.ts'

const repair: GoalRepair = { creatorId: 'ada', operationId: '0b0f5c7e-0000-4000-8000-000000000001', subs: 5 }

function offered() {
  const sent: GoalRepair[] = []
  const answers: ((error?: Error) => void)[] = []
  const state = { creatorId: 'ada', paired: true, view: {} as GoalRepairView }
  const controls = createGoalRepair({
    current: () => state,
    // Runs at once within `click`, so the first repair is already in `sent` before anything is
    // awaited.
    submit: (asked) =>
      new Promise<void>((done, fail) => {
        sent.push(asked)
        answers.push((error) => (error ? fail(error) : done()))
      }),
    render(view) {
      state.view = view
    },
  })
  controls.offer('Goal not saved', repair)
  return { controls, state, sent, answer: (error?: Error) => answers.shift()!(error) }
}

test('what the goal missed is added once, with the same identity at every try', async () => {
  const { controls, state, sent, answer } = offered()
  expect(state.view).toEqual({ message: 'Goal not saved', canRepair: true, busy: false })
  const first = controls.click()
  expect(await controls.click()).toBe('none')
  answer(new Error('No answer.'))
  expect(await first).toBe('failed')
  expect(state.view.canRepair).toBe(true)
  const second = controls.click()
  answer()
  expect(await second).toBe('done')
  expect(sent).toEqual([repair, repair])
  expect(state.view.message).toBe('Added 5 subs to the goal only. The timer was not changed.')
  expect(await controls.click()).toBe('none')
})

test('a second failure is added to the first, and none is forgotten by what went well in between', async () => {
  const { controls, state, sent, answer } = offered()
  // News without a warning must not hide the 5 subs still missing.
  controls.offer()
  expect(state.view).toMatchObject({ message: expect.stringContaining('still misses 5 subs'), canRepair: true })
  const second = { ...repair, operationId: '0b0f5c7e-0000-4000-8000-000000000002', subs: 1 }
  controls.offer('Goal not saved', second)
  expect(state.view.message).toContain('still misses 6 subs')
  const half = controls.click()
  answer()
  // The second repair goes out only after the first has succeeded. Answering before that would
  // find the queue empty.
  await vi.waitFor(() => expect(sent).toEqual([repair, second]))
  answer(new Error('No answer.'))
  expect(await half).toBe('failed')
  // Only the failed repair is left, hence 1 sub and not 6.
  const rest = controls.click()
  answer()
  expect([await rest, sent.at(-1), state.view.message]).toEqual([
    'done',
    second,
    expect.stringContaining('Added 1 sub '),
  ])
})

test('a repair never reaches another creator, and never covers newer news', async () => {
  const { controls, state, sent, answer } = offered()
  const late = controls.click()
  state.creatorId = 'bob'
  controls.identityChanged()
  // Ada's repair is dropped for Bob, but its message still shows. The late answer finds the view
  // replaced and leaves it alone.
  controls.offer('Newer', repair)
  answer()
  expect(await late).toBe('stale')
  expect(state.view).toEqual({ message: 'Newer', canRepair: false, busy: false })

  const other = offered()
  // Here nobody reports the change: the click itself notices it and sends nothing.
  other.state.creatorId = 'bob'
  expect(await other.controls.click()).toBe('stale')
  expect([sent.length, other.sent.length]).toEqual([1, 0])
})
