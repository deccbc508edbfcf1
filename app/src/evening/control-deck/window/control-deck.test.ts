import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import type { DeckAction } from '../bridge.ts'
import { mountControlDeck } from './index.ts'

test('each key does what the button in the window does, and says so', async () => {
  const { shell, push } = openFakeWindow()
  // Holds the deck's own listener once it is mounted, so a press here takes the same way as a real
  // push.
  let send = (_action: DeckAction) => {}
  const bridge = {
    onStreamDeckAction(listener: typeof send) {
      send = listener
      return () => {}
    },
    controlDeckReady: async () => true,
    copyControlDeckKey: async () => {},
  }
  const speech = {
    speechPaused: false,
    pauseSpeech(paused: boolean) {
      speech.speechPaused = paused
    },
  }
  const sendStudioTest = vi.fn<MountedAlerts['sendStudioTest']>(async (_test, say) => {
    say('✓ Sent.', 'good')
    return true
  })
  const toggle = vi.fn()
  const deck = mountControlDeck(shell, bridge, { stream: { toggle }, speech, alerts: { sendStudioTest } })
  shell.navigation.provide('studio-controls', { panel: 'localPanel' })
  shell.navigation.openSidebarRoute('studio-controls')
  push({ paired: true, creatorId: 'ada' })
  const press = async (action: string) => {
    send(action as DeckAction)
    // The sentence is written after an `await`, so the pending promises must run before the line
    // is read.
    await wait(0)
    return document.getElementById('streamDeckStatus')!.textContent
  }
  expect(await press('toggle-stream-assistant')).toBe('✓ Starting Dazivo Dirududov…')
  expect([await press('toggle-chat-reading'), speech.speechPaused]).toEqual(['✓ Chat voice paused.', true])
  expect([await press('toggle-chat-reading'), speech.speechPaused]).toEqual(['✓ Chat voice resumed.', false])
  expect(await press('test-alert')).toBe('✓ Test alert sent to the browser source.')
  // It was sent, and no browser source is open.
  sendStudioTest.mockResolvedValueOnce(true)
  // None of the three has anything to say: the one-time answer never calls `say`, nobody has
  // provided speaking yet, and the last action is unknown. So the older sentence stays.
  for (const silent of ['test-alert', 'speak-to-tavrin', 'anything else']) {
    expect(await press(silent)).toBe('✓ Test alert sent to the browser source.')
  }
  deck.provideSpeaking(() => 'Listening for one voice command…')
  expect(await press('speak-to-tavrin')).toBe('✓ Listening for one voice command…')
  expect(toggle).toHaveBeenCalledTimes(1)
})
