/*
 * Checks that the header tells of a stopped recording while the creator is elsewhere, and that the
 * bridge hears it was seen once they are in the studio.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { followRecording } from './follow-recording.ts'

test('a recording that has stopped is told on every page, until its creator is in the studio', () => {
  const { shell, push } = openFakeWindow()
  const bridge = { broadcastRecordingSeen: vi.fn() }
  let inStudio = false
  const look = followRecording(shell, bridge, { inStudio: () => inStudio, openStudio() {} })
  const line = document.querySelector<HTMLElement>('#headerTrouble')!
  push({ paired: true, creatorId: 'nina', recordingTrouble: 'Your recording has stopped.' })
  look()
  expect([line.hidden, line.textContent]).toEqual([false, 'Your recording has stopped.Open Broadcast Studio'])
  expect(bridge.broadcastRecordingSeen).not.toHaveBeenCalled()
  inStudio = true
  look()
  // Counted before the next push, since a status draw runs look as well and could report it again.
  expect(bridge.broadcastRecordingSeen).toHaveBeenCalledOnce()
  push()
  expect(line.hidden).toBe(true)
})
