/*
 * Checks in real time that a blocked event loop uses up just one of the ten parts of a write's
 * limit.
 */
import { Writable } from 'node:stream'
import { expect, test } from 'vitest'
import { writeWithin } from './pipe-writes.ts'

test('a write that the whole computer sleeps through is not late: its encoder slept, too', async () => {
  const pipe = new Writable({ write: (_bytes, _encoding, taken) => void setTimeout(taken, 40) })
  const words = { stopped: 'stopped', failed: 'failed' }
  const written = writeWithin(pipe, Buffer.alloc(1), { limit: 20, late: () => new Error('late'), ...words })
  const awake = performance.now() + 60
  // After 60 ms both the 20 ms limit and the 40 ms write are overdue; the write must win.
  while (performance.now() < awake) {}
  await expect(written).resolves.toBeUndefined()
})
