/*
 * Feeds small made-up FLV streams to the fanout, and looks at what its outputs receive and at what
 * it refuses. The helper outputs collect packets in arrays, so that a test can compare them with
 * the bytes that went in. Refusals are recognised by one shared sentence, which shows that
 * something was refused but not by which check.
 */
import { expect, test } from 'vitest'
import type { BroadcastEncodedPacket } from '../../shared/encoded-packet.ts'
import { BroadcastEncodedFanout, type FanoutLimits } from './encoded-fanout.ts'
import { flvHeader, flvStart, flvTag } from './fake-flv.ts'

const groupKey = 'ab'.repeat(32)
const sentence = 'Generated encoded feed is invalid or exceeds its bound.'

function output(id: string, taken: BroadcastEncodedPacket[] = []) {
  // Push returns the new length, which is at least 1, so this output reports every packet as
  // accepted.
  return { id, groupKey, taken, enqueue: (packet: BroadcastEncodedPacket) => taken.push(packet) > 0 }
}

function fanoutTo(...outputs: ReturnType<typeof output>[]) {
  return (limits?: Partial<FanoutLimits>) => {
    const fanout = new BroadcastEncodedFanout(groupKey, limits)
    for (const one of outputs) fanout.attach(one)
    fanout.seal()
    return fanout
  }
}

const stream = Buffer.concat([flvStart, flvTag('keyframe', 33, { later: 2 }), flvTag('audio', 21)])

test.each([1, 7, 65_536])(
  'gives each output the whole stream, whatever another does to its bytes, in pieces of %i',
  (size) => {
    const [careless, careful] = [output('one'), output('two')]
    const fanout = fanoutTo(careless, careful)()
    // In pieces of 1 byte, every header and tag arrives split. A piece of 65,536 is the largest
    // that is taken by default, and can hold several tags at once.
    for (let from = 0; from < stream.length; from += size) fanout.write(stream.subarray(from, from + size))
    fanout.finish()
    // One output's copies are wiped before the other's are read; shared memory would show up there
    // as zeros.
    for (const packet of careless.taken) packet.copy().fill(0)
    expect(Buffer.concat(careful.taken.map((packet) => packet.copy()))).toEqual(stream)
    // The sound at 21 follows a picture at 33 and is still valid, since each kind has a clock of
    // its own. The picture's offset of 2 turns 33 into 35.
    expect(careful.taken.map(({ info }) => [info.sequence, info.kind, info.dtsMs, info.ptsMs, info.keyframe])).toEqual([
      [0, 'header', 0, 0, false],
      [1, 'video-config', 0, 0, true],
      [2, 'audio-config', 0, 0, false],
      [3, 'video', 33, 35, true],
      [4, 'audio', 21, 21, false],
    ])
    expect(() => fanout.write(stream)).toThrow(sentence)
  },
)

const broken = Buffer.from(flvTag('keyframe'))
// This changes the lowest byte of the length behind the tag; the tag itself stays intact.
broken[broken.length - 1]! += 1

test.each<[string, Buffer[]]>([
  ['zeros', [Buffer.alloc(15)]],
  ['a picture that goes back in time', [stream, flvTag('video', 1)]],
  ['a picture before its configuration', [flvHeader, flvTag('keyframe')]],
  ['sound before its configuration', [flvHeader, flvTag('audio')]],
  ['a wrong length behind a tag', [flvStart, broken]],
  ['a chunk that is too long', [Buffer.alloc(65_537)]],
])('ends for good at %s', (_, chunks) => {
  const fanout = fanoutTo(output('one'))()
  expect(() => {
    for (const chunk of chunks) fanout.write(chunk)
  }).toThrow(sentence)
  // Even a valid header is refused now, because the first error ended the fanout.
  expect(() => fanout.write(flvHeader)).toThrow(sentence)
})

test('says so when the stream ends in the middle of a tag', () => {
  const fanout = fanoutTo(output('one'))()
  fanout.write(stream.subarray(0, -1))
  expect(() => fanout.finish()).toThrow(sentence)
})

test('passes the key frame of the highest bit rate on, and a stream of many hours', () => {
  const one = output('one')
  const fanout = fanoutTo(one)()
  // This time needs the tag's fourth time byte: 0xff on top, and 1 in the lower three.
  const large = flvTag('keyframe', 0xff000001, { body: Buffer.alloc(2 * 1024 * 1024 - 100, 1) })
  const bytes = Buffer.concat([flvStart, large])
  for (let from = 0; from < bytes.length; from += 65_536) fanout.write(bytes.subarray(from, from + 65_536))
  expect(one.taken.at(-1)).toMatchObject({ byteLength: large.length, info: { dtsMs: 0xff000001 } })
})

test('takes outputs of its own encoder only, each once, and none after its start', () => {
  const fanout = new BroadcastEncodedFanout(groupKey)
  expect(() => fanout.seal()).toThrow(sentence)
  fanout.attach(output('one'))
  expect(() => fanout.attach(output('one'))).toThrow(sentence)
  expect(() => fanout.attach({ ...output('two'), groupKey: 'cd'.repeat(32) })).toThrow(sentence)
  fanout.seal()
  expect(() => fanout.attach(output('two'))).toThrow(sentence)
})
