/*
 * Holds the report file's form to two promises: what was written reads back equal, and a long
 * history doesn't keep the process from other work. Files laid out differently must still be read,
 * while truncated ones must fail. The made-up evenings are large on purpose, so that each one
 * alone is enough to cause a pause.
 */
import { expect, test } from 'vitest'
import { finishStreamRecap, startStreamRecap } from '../recap-session.ts'
import type { StreamRecap } from '../stream-recap.ts'
import { RecapFile } from './recap-file.ts'

const now = '2026-10-18T20:00:00.000Z'
/**
 * Each digest takes 67 bytes in JSON with its quotes and comma, so 5000 come to about 335,000,
 * above the 262,144 after which the reader pauses. Viewer 255 becomes "ff" behind 62 zeros.
 */
const digests = Array.from({ length: 5000 }, (_, viewer) => viewer.toString(16).padStart(64, '0'))

/** An evening with so many viewers that its report takes a third of a megabyte. */
function evening(id: string, name = `Evening ${id}, さくら says "history":[`): StreamRecap {
  const recap = startStreamRecap({ id, creatorId: 'nina', name, platforms: ['twitch'], now })
  return { ...recap, analytics: { ...recap.analytics!, audience: [], chatters: { twitch: digests }, live: {} } }
}

const history = Array.from({ length: 10 }, (_, index) => finishStreamRecap(evening(`${index}`), now))
const content = { log: 7, active: evening('tonight'), history }

test('a long history is read whole, and others get their turn after each report', async () => {
  const file = new RecapFile()
  const written = Buffer.concat(file.write(content))
  let turns = 0
  let next: NodeJS.Immediate
  const turn = () => {
    turns += 1
    next = setImmediate(turn)
  }
  next = setImmediate(turn)
  const read = await file.read(written)
  clearImmediate(next)
  expect(turns).toBeGreaterThanOrEqual(history.length - 1)
  expect(read).toEqual(content)
  // The reports just read have their lines kept as slices of the buffer, so this write reuses
  // those bytes instead of making the JSON anew.
  expect(await file.read(Buffer.concat(file.write(read)))).toEqual(content)
})

test.each([
  ['nothing', { log: 1, history: [] }],
  ['one open report', { log: 1, active: evening('tonight'), history: [] }],
])('a history of %s comes back as it was', async (_, state) => {
  const file = new RecapFile()
  expect(await file.read(Buffer.concat(file.write(state)))).toEqual(state)
})

test('a file in any other layout is read as well, and one that was cut off is refused', async () => {
  const file = new RecapFile()
  // Neither layout has a line break right after the history's bracket, so the reader parses the
  // body in one piece.
  for (const indent of [undefined, 2]) {
    expect(await file.read(Buffer.from(JSON.stringify(content, undefined, indent)))).toEqual(content)
  }
  const written = Buffer.concat(file.write(content))
  // The last cut takes the closing brace and the final line break. Without the break alone, the
  // text would still be valid JSON.
  for (const length of [1, written.length / 2, written.length - 2]) {
    await expect(file.read(written.subarray(0, length))).rejects.toThrow(SyntaxError)
  }
})
