/*
 * Checks the guidance by its wording, for paired and unpaired computers and with the service
 * online or not.
 */
import { expect, test } from 'vitest'
import { connectionGuidance } from './connection-guidance.ts'

test('never asks a paired computer to connect again', () => {
  // A name of blanks only counts as no name, so the sentence falls back to the creator profile.
  const unnamed = connectionGuidance({ paired: true, serverOnline: true, accountDisplayName: '  ' })
  expect(unnamed).toMatch(/^This computer is connected to your creator profile\. .*does not confirm live chat delivery/)
  const offline = connectionGuidance({ paired: true, serverOnline: false, accountDisplayName: ' Ada ' })
  expect(offline).toMatch(/^This computer is connected as Ada\. .*unreachable from this app.*will not fix this/)
  // Joined so that one check covers both paired cases.
  expect(unnamed + offline).not.toMatch(/Sign In and Connect|not connected yet/)
})

test('leads an unpaired computer to the approval, whatever the service does', () => {
  const guidance = connectionGuidance({ paired: false, serverOnline: false, accountDisplayName: 'Ada' })
  // Only `serverOnline` differs between the two calls, so equal texts show that it plays no part
  // before pairing.
  expect(guidance).toBe(connectionGuidance({ paired: false, serverOnline: true, accountDisplayName: 'Ada' }))
  expect(guidance).toMatch(
    /^The app recognizes Ada, but .* yet\. Choose .*approve Connect this account in your browser/,
  )
  expect(connectionGuidance({ paired: false, serverOnline: true })).toMatch(
    /^This computer is not connected to .* yet\. C/,
  )
})
