/*
 * Tests the desk through a fake bridge that records each request as creator and action, and
 * through a line that records each sentence. The order of requests shows what was saved before a
 * start, and the sentences show what the creator was told. Some tests put the settings card, the
 * goal news or the Live tile on the same desk, to check that they share its state. A gate can hold
 * an answer back, so that a creator changes in the middle of a request.
 */
import { expect, test } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { GoalNews, SubathonSnapshot } from '../bridge.ts'
import { newTimer } from '../subathon-timer.ts'
import { timerDisplay } from '../timer-display.ts'
import { createGoalNews } from './goal-news.ts'
import { type SubathonTileOptions, subathonTile } from './live-tile.ts'
import { createSettingsCard } from './settings-card.ts'
import { type SubathonBridge, TimerDesk } from './timer-desk.ts'

function desk() {
  const asked: string[] = []
  const said: string[] = []
  // An object, so that `signIn` can change the id that the desk reads through its callback.
  const creator = { id: 'ada' }
  // Merged into each later control answer; a test sets `goalWarning` on it to play a goal that
  // took nothing.
  const goal: GoalNews = {}
  let gate = Promise.resolve()
  // `health` carries the creator's id, which lets a test see whose snapshot the desk holds.
  const snapshot = (creatorId: string): SubathonSnapshot => ({
    creatorId,
    state: newTimer(),
    display: timerDisplay(newTimer(), true),
    tiktokSource: 'direct',
    moduleEnabled: true,
    widgetUrl: '',
    sharedUrl: '',
    health: creatorId,
  })
  const bridge: SubathonBridge = {
    subathonStatus: async (creatorId) => snapshot(creatorId),
    async subathonControl({ creatorId, action }) {
      // Recorded before the gate, so a held request still counts as asked.
      asked.push(`${creatorId} ${action}`)
      await gate
      return { ...snapshot(creatorId), ...goal }
    },
    onSubathon: () => () => {},
  }
  const made = new TimerDesk(
    bridge,
    () => creator.id,
    async () => {},
  )
  made.addLine({ root: document.createElement('p'), say: (sentence) => void said.push(sentence) })
  return {
    desk: made,
    asked,
    said,
    goal,
    // Makes control requests wait until the returned function is called. Status requests don't
    // pass the gate.
    hold() {
      const { promise, resolve } = Promise.withResolvers<void>()
      gate = promise
      return resolve
    },
    // The id changes before the desk is told, as the desk asks for it anew. The awaited promise
    // lets callbacks that are already queued run first.
    async signIn(id: string) {
      creator.id = id
      made.creatorChanged()
      await Promise.resolve()
    },
  }
}

test('a start takes along what was changed in the settings and not saved', async () => {
  const { desk: timer, asked, said } = desk()
  timer.unsaved = () => newTimer().settings
  await timer.act({ action: 'start' })
  expect(asked).toEqual(['ada settings', 'ada start'])
  expect(said.at(-1)).toBe('New subathon started. Only new supporter events can add time.')
})

test('a start from the Live screen begins with what the page shows, and tells there why it can’t', async () => {
  const { desk: timer, asked } = desk()
  const { panel, unseen } = {} as SubathonTileOptions
  const { status } = openFakeWindow().shell
  const { create } = subathonTile({
    timer,
    bridge: {} as SubathonBridge,
    addToGoal: async () => {},
    openSettings() {},
    status,
    panel,
    unseen,
  })
  const done: Promise<unknown>[] = []
  // Stands in for the Live screen: it runs the deed for one creator and keeps the promise, so the
  // test can await the result or the rejection that a click itself doesn't return.
  const tile = create({ act: async (deed: (id: string) => Promise<unknown>) => void done.push(deed('ada')) } as never)
  const start = () => {
    ;(tile.actions as HTMLButtonElement[])[0]!.click()
    return done.at(-1)
  }
  timer.unsaved = () => newTimer().settings
  expect(await start()).toMatchObject({ said: 'New subathon started.', state: { creatorId: 'ada' } })
  expect(asked).toEqual(['ada settings', 'ada start'])
  // Throws as the settings card does for a faulty field; here the error has to reach the tile's
  // caller.
  timer.unsaved = () => {
    throw new Error('Starting time (minutes): choose a number from 1 to 10080.')
  }
  await expect(start()).rejects.toThrow('Starting time')
})

test('a start is refused while a changed setting is left empty: the usual one would take its place', async () => {
  const { desk: timer, asked, said } = desk()
  const card = createSettingsCard(timer, document.createElement('div'))
  // Fills the form with saved settings, without which there is no draft to leave a field empty in.
  await timer.refresh()
  const start = card.querySelector<HTMLInputElement>('#subathonInitial')!
  start.value = ''
  start.dispatchEvent(new Event('change'))
  await timer.act({ action: 'start' })
  // Neither request went out: the fault stops the start before the settings are sent.
  expect([asked, said.at(-1)]).toEqual([[], 'Starting time (minutes): choose a number from 1 to 10080.'])
  start.value = '30'
  start.dispatchEvent(new Event('change'))
  await timer.act({ action: 'start' })
  expect(asked).toEqual(['ada settings', 'ada start'])
})

test('subs that the goal could not take are not said to be added to it', async () => {
  const { desk: timer, said, goal } = desk()
  await timer.act({ action: 'quick-add', subs: 5, platform: 'kick' })
  expect(said.at(-1)).toBe('Added 5 subs to the timer and any counting goal.')
  goal.goalWarning = 'Timer updated. Your subscription goal is not counting, so it was not changed.'
  await timer.act({ action: 'quick-add', subs: 5, platform: 'kick' })
  // The desk's line is emptied, since the goal news carries the warning and would otherwise stand
  // beside a claim of success.
  expect([said.at(-1), timer.goalNews.message]).toEqual(['', goal.goalWarning])
})

test('what became of the goal stands only beside what was done', async () => {
  const { desk: timer, goal } = desk()
  const news = [createGoalNews(timer, 'quick-add'), createGoalNews(timer, 'settings')]
  const shown = () => news.map(({ hidden }) => !hidden)
  expect(shown()).toEqual([false, false])
  goal.goalWarning = 'Your subscription goal was not changed.'
  await timer.act({ action: 'quick-add', subs: 5, platform: 'kick' })
  expect(shown()).toEqual([true, false])
  await timer.act({ action: 'settings', settings: newTimer().settings })
  expect(shown()).toEqual([false, true])
  // The answer still carries the warning, yet both places are hidden: what counts is the action
  // that was done last.
  await timer.act({ action: 'pause' })
  expect(shown()).toEqual([false, false])
})

test('nothing that was asked for one creator is shown to, or done for, the next', async () => {
  const { desk: timer, asked, said, hold, signIn } = desk()
  timer.unsaved = () => newTimer().settings
  // Holds the settings request that precedes the start, so the creator changes between the two.
  const answer = hold()
  const started = timer.act({ action: 'start' })
  await signIn('ben')
  answer()
  await started
  // The start was dropped once the creator had changed, and the late answer didn't replace the new
  // creator's snapshot.
  expect(asked).toEqual(['ada settings'])
  expect(timer.snapshot?.health).toBe('ben')
  expect(said.at(-1)).toBe('')
  await signIn('')
  await timer.act({ action: 'start' })
  // Still the one request from before: with no creator signed in, `act` sends nothing.
  expect(asked).toHaveLength(1)
})
