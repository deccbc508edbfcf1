/*
 * Runs the queue card on a real CreatorDesk whose every action is refused, and checks that the
 * card shows the refusal and becomes usable again.
 */
import { expect, test, vi } from 'vitest'
import { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { QueueView } from '../bridge.ts'
import { newGameQueue } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { createQueueCard } from './queue-card.ts'

test('after a refusal the reason stays, and the queue goes on', async () => {
  const state = { ...newGameQueue('one', new Date().toISOString()), enabled: true, mode: 'open' as const }
  const desk = new CreatorDesk<QueueView, QueueAction>({
    creator: () => 'ada',
    load: async () => ({ creatorId: 'ada', state }),
    // The refusal arrives as a rejected promise, and its message is the text the card must show.
    act: () => Promise.reject(new Error('A giveaway uses this queue command.')),
    notLoaded: '',
    notDone: '',
  })
  const card = createQueueCard({
    shell: { frame: {} } as never,
    desk,
    isOn: () => true,
    unheard: () => '',
    availability: document.createElement('p'),
    place: document.createElement('p'),
  })
  await desk.load()
  const pause = card.querySelector<HTMLButtonElement>('[data-q="pause"]')!
  pause.click()
  // Checked before anything is awaited: the button has to be locked by the click itself, so a
  // second press can't slip in.
  expect(pause.disabled).toBe(true)
  await vi.waitFor(() => expect(pause.disabled).toBe(false))
  expect(card.textContent).toContain('A giveaway uses this queue command.')
})
