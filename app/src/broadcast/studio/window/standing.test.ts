import { expect, test } from 'vitest'
import { readyStatus } from './ready-status.ts'
import { standing } from './standing.ts'

test('a recording says how much of it there is', () => {
  const status = readyStatus()
  status.recording.phase = 'recording'
  expect(standing(status)).toEqual(['good', 'Recording · 00:00'])
  status.recording.progress = { out_time_us: '74900000' }
  expect(standing(status)).toEqual(['good', 'Recording · 01:14'])
})
