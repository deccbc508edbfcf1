/*
 * Runs the creator's goals in a fake app whose support feed is a list in memory, and checks
 * totals, standings and sentences from outside. A test opens with evening(), which saves a coin
 * goal and a support goal and starts counting them; the subscription goal counts nothing until a
 * test starts it through changeGoal. From there pay() puts an event into the feed for the next
 * poll(), while give() reports a gift and polls by itself. holdFeed() keeps a poll or a start in
 * flight, so that something else can happen before its answer comes.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { SupportRequest } from '../../../base/core/service-contract.ts'
import { wait } from '../../../base/core/wait.ts'
import { defaultSubValues } from '../../support-feed/support-value.ts'
import { goalsBridge } from '../bridge.ts'
import { createFakeGoals } from './fake-goals.ts'

/**
 * The target lies above each sum that goals built from this reach unchanged (325 at most), so none
 * of them is reached by accident. Tests that want a goal reached set their own target.
 */
const usual = { prize: '', platforms: [], repeat: false, giveaway: false, reset: 'never', target: 1000 }

async function evening() {
  const feed = { events: [] as object[], cursor: 10, wait: async () => {} }
  const answer = async ({ consumer, initialize }: SupportRequest) => {
    await feed.wait()
    // A start gets the cursor alone, so older events stay out of the totals. Each later answer
    // holds the whole list again, counted events included, so totals stay right only if the
    // counters skip what they have already seen.
    return { consumer, cursor: feed.cursor, events: initialize ? [] : feed.events }
  }
  const app = await createFakeGoals({ answer, values: defaultSubValues })
  onTestFinished(() => app.core.quit.end())
  // The order fixes what counts() returns: coins first, support second, and goals that a test
  // saves later after them.
  for (const metric of ['coins', 'support']) {
    await app.changeSet({ action: 'save-goal', goal: { ...usual, label: metric, metric } })
  }
  await app.changeSet({ action: 'start' })
  // Within one millisecond, a gift can look older than the start.
  await wait(2)
  return {
    ...app,
    /** Lets the service's next answers wait. `asked`: it was asked for one. */
    holdFeed() {
      const asked = Promise.withResolvers<void>()
      const answer = Promise.withResolvers<void>()
      // The same promise serves each later request too: once resolved it lets them through, once
      // rejected it fails them all until holdFeed() is called again.
      feed.wait = () => {
        asked.resolve()
        return answer.promise
      }
      return { asked: asked.promise, answer }
    },
    pay(platform: string, support: object) {
      // Raised before the push, so that the event's id equals the new cursor. The first event gets
      // 11, just past the 10 at which counting started.
      feed.cursor += 1
      feed.events.push({ id: feed.cursor, platform, support })
    },
    async give(coins: number) {
      const now = Date.now()
      // The key comes from the amount alone: 25 gives 62 zeros and then 19. Gifts of the same
      // amount therefore share a key and count as one, so a test that needs a second gift must
      // give another amount.
      const receipt = { key: coins.toString(16).padStart(64, '0'), quantity: 1, coins, createdAt: now, observedAt: now }
      await app.gifts.completed.tell({ creatorId: 'ada', receipt })
      await app.poll()
    },
    counts: async () => (await app.set()).goals.map(({ current }) => current),
    switchGoals(enabled: boolean, revision: string) {
      // The revision is what betrays a switch between two looks: the module can be enabled both
      // times and still have been off in between.
      app.modules.list = [{ id: 'goal', enabled, revision, changedAt: null }]
    },
  }
}

test('what support is worth can be unreadable for a while, and nothing is lost', async () => {
  const { saved, give, pay, poll, counts, core } = await evening()
  saved.readable = false
  await give(25)
  await give(25)
  pay('twitch', { kind: 'bits', units: 300 })
  await poll()
  // Neither goal moves, not even the one that counts plain coins: all support waits until the
  // values can be read.
  expect(await counts()).toEqual([0, 0])
  const { health } = await core.ask(goalsBridge.goalSetStatus, 'ada')
  expect(health).toContain('could not be read')
  saved.readable = true
  await poll()
  await give(25)
  // The three gifts share one key and count once, so coins stand at 25. Support has the same 25
  // and the 300 bits, which makes 325.
  expect(await counts()).toEqual([25, 325])
})

test('goals that are paused while the service is away don’t say that they try again', async () => {
  const { poll, changeSet, core, holdFeed } = await evening()
  const health = async () => (await core.ask(goalsBridge.goalSetStatus, 'ada')).health
  const { asked, answer } = holdFeed()
  // Not awaited here, since the poll cannot end before the held answer is settled below.
  const polled = poll()
  // Makes sure that the request is out before the goals are stopped; otherwise the stop could come
  // first and the poll would have nothing to fail at.
  await asked
  await changeSet({ action: 'stop' })
  answer.reject(new Error('The service is away.'))
  await polled
  expect(await health()).toContain('Start counting')
})

test('the stream is told while support can’t be counted, so that nothing of it is celebrated late', async () => {
  const { holdFeed, changeGoal, pay, poll, onStream, core } = await evening()
  const seen = async () => {
    const { current, fresh } = (await onStream()).subscription!
    return [current, fresh]
  }
  await changeGoal({ action: 'start' })
  expect(await seen()).toEqual([0, true])
  const feed = holdFeed()
  const failed = poll()
  feed.answer.reject(new Error('No answer.'))
  await failed
  pay('twitch', { kind: 'subscription', units: 80 })
  expect(await seen()).toEqual([0, false])
  // Replaces the rejected answer with one that is already resolved, so the next poll gets through
  // and finds the 80 subs paid during the outage.
  holdFeed().answer.resolve()
  await poll()
  expect(await seen()).toEqual([80, true])
  core.quit.end()
})

test('a gift that waits reaches no goal that was set back after it came', async () => {
  const { saved, give, poll, counts, changeSet, set } = await evening()
  saved.readable = false
  await give(7)
  const [coins] = (await set()).goals
  await changeSet({ action: 'reset-goal', id: coins!.id })
  saved.readable = true
  await poll()
  // The gift came before the coin goal was set back, so that goal leaves it out. The support goal
  // was not touched and takes the 7.
  expect(await counts()).toEqual([0, 7])
})

test.each([true, false])(
  'a stream that breaks off goes on with its goals, as in its report; the next begins anew (ended: %s)',
  async (ends) => {
    const { core, give, poll, counts, changeSet, startStream, endStream } = await evening()
    // The third goal is the one that a new stream sets back to zero; the two from evening() have
    // reset 'never' and keep their totals throughout.
    await changeSet({ action: 'save-goal', goal: { ...usual, label: 'Pizza', metric: 'coins', reset: 'stream' } })
    // Moves the service clock, not the computer's, by handing it a date as a server would send it.
    const later = (minutes: number) =>
      core.serviceClock.hear(new Date(core.serviceClock.now() + minutes * 60_000).toUTCString())
    await startStream('first')
    await give(7)
    // The window is loaded anew after a long outage, and takes its report up again.
    later(12)
    await startStream('first')
    // Twelve minutes have passed, but the report is still 'first', so this is the same stream and
    // the third goal keeps its 7.
    expect(await counts()).toEqual([7, 7, 7])
    await poll()
    if (ends) await endStream()
    // After 8 minutes a new start still continues the stream, and 7 + 5 makes 12 in each goal. The
    // 12 minutes further down are too long, and there the third goal begins at 0.
    later(8)
    await startStream()
    await give(5)
    expect(await counts()).toEqual([12, 12, 12])
    if (ends) await endStream()
    later(12)
    await startStream()
    expect(await counts()).toEqual([12, 12, 0])
  },
)

test('nothing of the time in which the goals were switched off ever counts', async () => {
  const { saved, give, pay, poll, counts, switchGoals, changeSet, holdFeed } = await evening()
  saved.readable = false
  await give(7)
  switchGoals(false, '2')
  // This poll sees the module switched off while the gift of 7 still waits. The gift must not come
  // back once the values are readable again.
  await poll()
  await expect(changeSet({ action: 'start' })).rejects.toThrow('Enable Community goal')
  pay('twitch', { kind: 'bits', units: 100 })
  saved.readable = true
  switchGoals(true, '3')
  await changeSet({ action: 'start' })
  await poll()
  expect(await counts()).toEqual([0, 0])
  // Off and on again between two looks.
  pay('twitch', { kind: 'bits', units: 100 })
  // The poll sees the module enabled as before, but revision '5' in place of '3'. It must drop the
  // 100 bits and begin anew, so that the next 50 count.
  switchGoals(true, '5')
  await poll()
  pay('twitch', { kind: 'bits', units: 50 })
  await poll()
  expect(await counts()).toEqual([0, 50])
  // Off and on again while an answer is on its way.
  pay('twitch', { kind: 'bits', units: 100 })
  const { asked, answer } = holdFeed()
  const polled = poll()
  await asked
  // The answer was asked for under revision '5' and arrives under '7', so its 100 bits must not be
  // added.
  switchGoals(true, '7')
  answer.resolve()
  await polled
  expect(await counts()).toEqual([0, 50])
})

test('the subscription goal takes what the timer hands over once, and offers what it could not save', async () => {
  const { core, timer, goal, changeGoal } = await evening()
  const id = '0b0f5c7e-0000-4000-8000-000000000001'
  // Each call carries the same id. The first finds the goal not counting and must not use the id
  // up; of the two after the start, one counts, which leaves 5.
  const add = () => timer({ creatorId: 'ada', action: 'quick-add', subs: 5 }, id)
  expect((await add()).goalWarning).toContain('is not counting')
  await changeGoal({ action: 'start' })
  expect([await add(), await add()]).toEqual([{}, {}])
  expect((await goal()).total).toBe(5)

  const file = [...core.files.texts.keys()].find((path) => path.endsWith('subscription-goal.json'))!
  // From here on the goal's file can't be written, so the timer has to answer with a repair that
  // carries the operation's id.
  core.files.broken.add(file)
  const other = id.replace(/1$/, '2')
  const { goalRepair } = await timer({ creatorId: 'ada', action: 'quick-add', subs: 3 }, other)
  expect(goalRepair).toEqual({ creatorId: 'ada', operationId: other, subs: 3 })
  core.files.broken.clear()
  await changeGoal({ action: 'quick-add', total: 3, operationId: other })
  // The repair is sent twice under one id and adds its 3 once: 5 + 3 = 8.
  await changeGoal({ action: 'quick-add', total: 3, operationId: other })
  expect((await goal()).total).toBe(8)
})

test('what the creator has added is said until the goal goes on by itself', async () => {
  const { core, changeGoal, pay, poll } = await evening()
  const health = async () => (await core.ask(goalsBridge.subscriptionGoalStatus, 'ada')).health
  await changeGoal({ action: 'start' })
  await changeGoal({ action: 'quick-add', total: 3, operationId: '0b0f5c7e-0000-4000-8000-000000000001' })
  // A poll without new support must leave the sentence standing; the single sub after it removes
  // it.
  await poll()
  expect(await health()).toContain('Added 3 subs')
  pay('twitch', { kind: 'subscription', units: 1 })
  await poll()
  expect(await health()).not.toContain('Added')
})

test('after two days without the app the goals say that they stopped, until the creator lets them go on', async () => {
  const { core, changeGoal } = await evening()
  await changeGoal({ action: 'start' })
  const files = [...core.files.texts].map(([path, body]): [string, string] => {
    const saved = JSON.parse(body)
    // Sets the last contact with the feed back by two days, longer than the one day of history
    // that counting can bridge.
    return [path, JSON.stringify({ ...saved, lastFeedAt: saved.lastFeedAt - 2 * 86_400_000 })]
  })
  const answer = async ({ consumer }: SupportRequest) => ({ consumer, cursor: 10, events: [] })
  const again = await createFakeGoals({ answer, files: new Map(files), values: defaultSubValues })
  onTestFinished(() => again.core.quit.end())
  const standings = async () => [
    (await again.core.ask(goalsBridge.goalSetStatus, 'ada')).standing,
    (await again.core.ask(goalsBridge.subscriptionGoalStatus, 'ada')).standing,
  ]
  await again.poll()
  expect(await standings()).toEqual(['stopped', 'stopped'])
  await again.changeSet({ action: 'start' })
  await again.changeGoal({ action: 'start' })
  await again.poll()
  expect(await standings()).toEqual(['counting', 'counting'])
})

test('what the creator does with one goal leaves the others as they are', async () => {
  const { changeSet, counts, set } = await evening()
  const pie = { ...usual, label: 'Pie', metric: 'subs', target: 2, repeat: true, giveaway: true }
  const { state } = await changeSet({ action: 'save-goal', goal: pie })
  const [coins, money, pies] = state.goals.map(({ id }) => id)
  const lines = [coins!, money!].map((goalId) => ({ kind: 'goal' as const, goalId }))
  await changeSet({ action: 'ticker', ticker: { enabled: true, speed: 'normal', lines } })
  // With a target of 2 that repeats, 5 subs fill the goal twice and leave 1. That earns two
  // giveaways and shows a current value of 1.
  await changeSet({ action: 'add', id: pies!, amount: 5 })
  await changeSet({ action: 'add', id: coins!, amount: 4 })
  expect(await counts()).toEqual([4, 0, 1])
  const given = async () => (await set()).goals.at(-1)!.given
  // The third press finds no earned giveaway left, so the number given stays at 2.
  for (const known of [1, 2, 2]) {
    await changeSet({ action: 'giveaway-given', id: pies! })
    expect(await given()).toBe(known)
  }
  await expect(changeSet({ action: 'giveaway-given', id: money! })).rejects.toThrow('no longer earns giveaways')
  await changeSet({ action: 'delete-goal', id: coins! })
  expect(await counts()).toEqual([0, 1])
  // The deleted goal's line leaves the ticker with it, and the other goal's line stays.
  expect((await set()).ticker.lines).toEqual([lines[1]])
})

test('goals that can’t be read are left as they are', async () => {
  const { core } = await evening()
  const file = [...core.files.texts.keys()].find((path) => path.endsWith('goal-set.json'))!
  // Valid JSON with goals that are no list, so it is the reading of the goals that must refuse it,
  // not the parser.
  const damaged = JSON.stringify({ version: 1, goals: 'none' })
  const again = await createFakeGoals({
    answer: async () => ({}),
    files: new Map([[file, damaged]]),
    values: defaultSubValues,
  })
  onTestFinished(() => again.core.quit.end())
  await again.poll()
  await expect(again.changeSet({ action: 'stop' })).rejects.toThrow('left unchanged')
  expect(again.core.files.texts.get(file)).toBe(damaged)
})

test('counting that is stopped while it starts stays stopped', async () => {
  const { changeSet, changeGoal, holdFeed, set, goal } = await evening()
  for (const change of [changeSet, changeGoal]) {
    await change({ action: 'stop' })
    const { asked, answer } = holdFeed()
    // The expectation is attached before the start can fail, so that its rejection is never left
    // unhandled.
    const starting = expect(change({ action: 'start' })).rejects.toThrow('It was stopped before it could start.')
    await asked
    await change({ action: 'stop' })
    answer.resolve()
    await starting
  }
  expect([(await set()).collecting, (await goal()).collecting]).toEqual([false, false])
})
