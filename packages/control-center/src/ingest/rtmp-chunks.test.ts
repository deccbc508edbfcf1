import { expect, test } from 'vitest'
import { fakePublish, writeMessages } from '../../../../app/src/broadcast/destinations/fake-publish.ts'
import { ChunkReader } from './rtmp-chunks.ts'

test.each([61, 4096])('reads what an encoder sends, in pieces of %i bytes', (size) => {
  const { messages } = fakePublish('tavrin-1')
  const sent = Buffer.from(writeMessages(messages))
  const reader = new ChunkReader()
  const read = Array.from({ length: Math.ceil(sent.length / size) }, (_, piece) =>
    reader.push(sent.subarray(piece * size, (piece + 1) * size)),
  ).flat()
  const told = messages.map(({ type, timestamp, payload }) => ({ type, timestamp, payload: Buffer.from(payload) }))
  expect(read.map(({ type, timestamp, payload }) => ({ type, timestamp, payload }))).toEqual(told)
})
