/*
 * Mounts the real timer card on a fake window and a fake bridge, and reads its text after each
 * refresh or status push. The bridge answers with one shared snapshot object, so a test changes
 * that object and refreshes to play a change in the timer.
 */
import { expect, test } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { SubathonSnapshot } from '../bridge.ts'
import { newTimer } from '../subathon-timer.ts'
import { timerDisplay } from '../timer-display.ts'
import { createTimerCard } from './timer-card.ts'
import { TimerDesk } from './timer-desk.ts'

function openCard() {
  const { shell, push } = openFakeWindow()
  push({ paired: true, serverOnline: true, creatorId: 'ada' })
  // Paused with a minute left, since the way to an update is shown only for a paused timer that
  // still holds time.
  const state = { ...newTimer(), session: 1, mode: 'paused' as const, remainingMs: 60_000 }
  const snapshot: SubathonSnapshot = {
    creatorId: 'ada',
    state,
    display: timerDisplay(state, true),
    tiktokSource: 'direct',
    moduleEnabled: true,
    widgetUrl: '',
    sharedUrl: '',
    health: '',
  }
  const answer = async () => snapshot
  const bridge = { subathonStatus: answer, subathonControl: answer, onSubathon: () => () => {} }
  const desk = new TimerDesk(
    bridge,
    () => 'ada',
    async () => {},
  )
  return { card: createTimerCard(shell, desk, document.createElement('div')), desk, push, snapshot }
}

test('a paused timer that keeps an update away says how both are had', async () => {
  const { card, desk, push, snapshot } = openCard()
  // Looks the row up by its text at each call; both states are told apart by `hidden`, as the row
  // stays in the card.
  const told = () => [...card.querySelectorAll('.actions')].find((row) => row.textContent?.includes('update'))
  const isTold = () => !(told() as HTMLElement).hidden

  await desk.refresh()
  expect(isTold()).toBe(false)
  push({ updateAvailable: true })
  expect(isTold()).toBe(true)
  // Switching the feature off is what the row asks for, so it must disappear then, although the
  // update still waits.
  snapshot.moduleEnabled = false
  await desk.refresh()
  expect(isTold()).toBe(false)
})

test('whoever adds a sub by hand reads how much time it adds, which their rules don’t say', async () => {
  const { card, desk } = openCard()
  await desk.refresh()
  // 00:08:19 is 499 seconds and 00:16:39, further down, is 999: the same sub is worth more or less
  // time depending on the platform's price.
  expect(card.textContent).toContain('Each adds 00:08:19')
  const platform = card.querySelector('select')!
  platform.value = 'tiktok'
  platform.dispatchEvent(new Event('change'))
  expect(card.textContent).toContain('Each adds 00:16:39')
})

test('the card says that support adds time only while it does', async () => {
  const { card, desk, snapshot } = openCard()
  await desk.refresh()
  expect(card.textContent).toContain('can still add time')
  // The mode stays `paused`; `recoveryRequired` alone swaps the introduction.
  snapshot.state = { ...snapshot.state, recoveryRequired: true }
  await desk.refresh()
  expect(card.textContent).not.toContain('can still add time')
  expect(card.textContent).toContain('Support doesn’t add any until you resume it')
})
