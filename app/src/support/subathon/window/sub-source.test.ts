/*
 * Checks that status updates set the platform until a choice is made, and then leave it alone.
 */
import { expect, test } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createSubSource } from './sub-source.ts'

test('subs are added from the platform that the creator streams on, until they choose another', () => {
  const { shell, push } = openFakeWindow()
  const source = createSubSource(shell.status)
  push({ paired: true, creatorId: 'ada', connectedPlatforms: ['kick'] })
  expect(source.value).toBe('kick')
  source.value = 'youtube'
  // Setting `value` from code fires no change event, so the test sends one to mark the platform as
  // chosen.
  source.dispatchEvent(new Event('change'))
  push({ paired: true, creatorId: 'ada', connectedPlatforms: ['kick', 'youtube'] })
  expect(source.value).toBe('youtube')
})
