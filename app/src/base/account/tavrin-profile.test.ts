/*
 * Compares three chat settings after normalizing. The text '30' counts as a number, but 'true'
 * doesn't count as a flag; 3 days, 0 seconds and 2.5 seconds give way to the defaults.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from './tavrin-profile.ts'

test.each([
  [{ chatReaderEnabled: true, chatRetentionDays: '30', chatCooldownSeconds: 9 }, [true, 30, 9]],
  [{ chatReaderEnabled: 'true', chatRetentionDays: 3, chatCooldownSeconds: 0 }, [false, 7, 5]],
  [{ chatCooldownSeconds: 2.5 }, [false, 7, 5]],
])('reads the chat settings of %j, and takes those of a new profile for what nobody can have chosen', (said, read) => {
  const { chatReaderEnabled, chatRetentionDays, chatCooldownSeconds } = normalizeProfile(said)
  expect([chatReaderEnabled, chatRetentionDays, chatCooldownSeconds]).toEqual(read)
})
