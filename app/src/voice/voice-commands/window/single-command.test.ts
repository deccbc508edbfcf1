/*
 * Checks the single command against a fake window and a stubbed microphone and conversation: how
 * it leaves the state line, and when its button is free again.
 */
import { expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createSingleCommand, type SingleCommandOptions } from './single-command.ts'

test.each(['off', 'clip'])(
  'a single command is done while the microphone is in mode %s, and the conversation stands idle again',
  async (mode) => {
    const { shell, push } = openFakeWindow()
    // begin() returns at once without a current status, so one is pushed first.
    push({ paired: true, creatorId: 'nina' })
    const standing = new Listeners<string>()
    const told: string[] = []
    standing.add((state) => void told.push(state))
    const { begin } = createSingleCommand({
      status: shell.status,
      microphone: { mode, scope: () => () => true, listenOnce: async () => 'start a giveaway' },
      conversation: {
        standing,
        awaitsAnswer: () => false,
        async run() {
          await standing.tell('speaking')
          // Any truthy result counts as handled, so no answer function is needed here.
          return 'done'
        },
      },
      say() {},
    } as unknown as SingleCommandOptions)
    await begin()
    // The order matters: idle must come after whatever the run told.
    expect(told).toEqual(['speaking', 'idle'])
  },
)

test('the next command is taken while the last one still waits for its answer', async () => {
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'nina' })
  // Never settles, which keeps each command waiting for good.
  const run = vi.fn(() => new Promise(() => {}))
  const { begin, button } = createSingleCommand({
    status: shell.status,
    microphone: { mode: 'off', scope: () => () => true, listenOnce: async () => 'clip that' },
    conversation: { run },
    say() {},
  } as unknown as SingleCommandOptions)
  for (const times of [1, 2]) {
    void begin()
    // Checked without waiting, because begin() disables the button before its first pause.
    expect(button.disabled).toBe(true)
    await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(times))
    // Free again although run() is still pending; otherwise the second round could not start.
    expect(button.disabled).toBe(false)
  }
})
