/*
 * Checks how ArrivedStream counts lost pictures, with a clock set by hand and tiny video packets,
 * through a broken connection and then a proper goodbye.
 */
import { expect, test } from 'vitest'
import { ArrivedStream } from './arrived-stream.ts'
import { MessageType } from './rtmp-chunks.ts'

test('counts the pictures that are missing between others, and those of a broken connection', () => {
  let now = 0
  const stream = new ArrivedStream('key', () => now)
  const show = (...times: number[]) => {
    for (const timestamp of times) {
      stream.take({ type: MessageType.video, timestamp, streamId: 1, payload: Buffer.of(0x17, 1, 0) })
    }
  }
  stream.begin()
  // The steps are 33, 34, 33, 100 and 33 ms. The shortest is 33, and 100 / 33 rounds to 3 steps,
  // so 2 pictures are missing.
  show(0, 33, 67, 100, 200, 233)
  expect(stream.state).toMatchObject({ state: 'live', lostPictures: 2, returns: 0 })
  stream.end(false)
  // The connection broke at 0, so 3300 ms at 33 ms a picture add 100 to the 2 lost before.
  now = 3300
  stream.begin()
  show(0, 33)
  expect(stream.state).toMatchObject({ lostPictures: 102, returns: 1 })
  stream.end(true)
  stream.begin()
  expect(stream.state).toMatchObject({ lostPictures: 0, returns: 0 })
})
