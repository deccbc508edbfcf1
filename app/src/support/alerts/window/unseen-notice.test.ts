/*
 * Follows one notice through the states an editor can report: nothing wrong, no place, no source
 * and visible from the next stream. The variable `unseen` is what the fake editor answers, and
 * each call of `says` redraws before reading.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { Unseen } from '../../../stream/project-editor/window/index.ts'
import { createUnseenNotice } from './unseen-notice.ts'

test('wherever alerts are set up, their creator learns that viewers see none, and is led to what lets them', () => {
  const { shell, push } = openFakeWindow()
  // Never calls back, so here the redraws come from the status that `says` pushes.
  const onStream = { onChange() {} }
  let unseen: Unseen | undefined
  const notice = createUnseenNotice({ tools: { shell, onStream } } as unknown as Studio, { unseen: () => unseen })
  // Gives an empty text for a hidden notice; otherwise the sentence and the button's words run
  // together.
  const says = () => {
    push({})
    return notice.hidden ? '' : notice.textContent
  }
  expect(says()).toBe('')
  // The text that `mend` returns is what the window announces.
  const mend = vi.fn(() => 'Placed on “Live”.')
  unseen = { sight: 'no place', sentence: 'It isn’t on “Live”.', action: 'Put it on stream', mend }
  expect(says()).toBe('It isn’t on “Live”.Put it on stream')
  notice.querySelector('button')!.click()
  expect(mend).toHaveBeenCalledOnce()
  expect(document.querySelector('.announcement')?.textContent).toBe('Placed on “Live”.')
  // The Alerts page has the addresses itself.
  unseen = { sight: 'no source', sentence: 'Not yet.', action: 'Broadcaster links' }
  expect(says()).toBe('Not yet.Show me how')
  // With no action there is nothing to press, so the notice hides despite its sentence.
  unseen = { sight: 'next stream', sentence: 'From the next.' }
  expect(says()).toBe('')
})
