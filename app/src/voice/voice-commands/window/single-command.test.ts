import { expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createSingleCommand, type SingleCommandOptions } from './single-command.ts'

test('after a single command the conversation stands idle again', async () => {
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'nina' })
  const standing = new Listeners<string>()
  const told: string[] = []
  standing.add((state) => void told.push(state))
  const { button } = createSingleCommand({
    status: shell.status,
    microphone: { mode: 'off', scope: () => () => true, listenOnce: async () => 'start a giveaway' },
    conversation: {
      standing,
      async run() {
        await standing.tell('speaking')
        return 'done'
      },
    },
    say() {},
  } as unknown as SingleCommandOptions)
  button.click()
  await vi.waitFor(() => expect(button.disabled).toBe(false))
  expect(told).toEqual(['speaking', 'idle'])
})
