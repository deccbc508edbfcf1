/*
 * Drives the real ticker card and desk in the page against a small in-memory service, and follows
 * the “Show the ticker” switch through two saves. The first text written into an empty ticker must
 * turn it on; a later edit must leave it off once it has been switched off.
 */
import { expect, test } from 'vitest'
import type { GoalSetControl, GoalSetStatus } from '../bridge.ts'
import { newGoalSet, type Ticker } from '../goal-set.ts'
import { createGoalSetDesk } from './desks.ts'
import { createTickerCard } from './ticker-card.ts'

test('the first lines are shown without another switch, and a ticker that was switched off stays off', async () => {
  const saved: Ticker[] = []
  const status = (ticker: Ticker): GoalSetStatus => ({
    creatorId: 'ada',
    state: { ...newGoalSet(), ticker },
    moduleEnabled: true,
    maxGoals: 8,
    maxTickerLines: 12,
    standing: 'paused',
    health: '',
  })
  // Remembers each saved ticker and answers with the latest, so the card is redrawn from what it
  // has just sent.
  const goalSetControl = async (_creator: string, control: GoalSetControl) => {
    if (control.action === 'ticker') saved.push(control.ticker)
    return status(saved.at(-1)!)
  }
  const desk = createGoalSetDesk({ goalSetControl } as unknown as Parameters<typeof createGoalSetDesk>[0], () => 'ada')
  const root = createTickerCard(desk, document.createElement('p'))
  document.body.append(root)
  desk.take(status(newGoalSet().ticker))
  const lines = root.querySelector('textarea')!
  const shown = root.querySelector<HTMLInputElement>('input[type=checkbox]')!
  expect(shown.checked).toBe(false)
  // Types as a user would, with a bubbling input event, then waits for one more save, because the
  // click returns before the save is done.
  const write = async (text: string) => {
    const before = saved.length
    lines.value = text
    lines.dispatchEvent(new Event('input', { bubbles: true }))
    root.querySelector<HTMLButtonElement>('#tickerSave')!.click()
    await expect.poll(() => saved.length).toBe(before + 1)
  }
  await write('Welcome')
  expect(saved.at(-1)).toMatchObject({ enabled: true, lines: [{ text: 'Welcome' }] })
  expect(shown.checked).toBe(true)
  // Plays a switch-off that arrives from the desk. The ticker still has its line, so the next text
  // isn't its first.
  desk.take(status({ ...saved.at(-1)!, enabled: false }))
  await write('Welcome back')
  expect(saved.at(-1)).toMatchObject({ enabled: false, lines: [{ text: 'Welcome back' }] })
})
