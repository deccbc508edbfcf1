/*
 * Drives the packet cutter without an audio thread, collecting what it posts in a list. Each
 * produced packet is filled with its own number, so a test can tell which sound arrived apart from
 * the sequence it was sent under. Credits are given by hand, which decides when packets may leave.
 */
import { expect, test } from 'vitest'
import type { AudioPortMessage } from '../audio-port.ts'
import { CapturePackets } from './capture-packets.ts'

type Packet = Extract<AudioPortMessage, { type: 'pcm' }>

function capture() {
  const sent: AudioPortMessage[] = []
  const packets = new CapturePackets((message) => void sent.push(message))
  const produce = (count: number, first = 0) => {
    // 16 portions of 128 frames make one packet of 2048.
    for (let packet = 0; packet < count; packet += 1)
      for (let quantum = 0; quantum < 16; quantum += 1) packets.take([new Float32Array(128).fill(first + packet)], 0)
  }
  const pcm = () => sent.filter((message): message is Packet => message.type === 'pcm')
  /** Takes whatever has come, until nothing more does. */
  const drain = () => {
    for (let taken = 0; taken < pcm().length; taken += 1) {
      packets.credit(taken)
      // A credit alone sends nothing; the next take does, even an empty one.
      packets.take([], 0)
    }
  }
  return { sent, packets, produce, pcm, drain }
}
/**
 * The last of 4096 values belongs to the right side, so this also shows that the single channel
 * was copied there.
 */
const heard = ({ samples }: Packet) => new Float32Array(samples)[4095]

test('the mix leaves in packets of both sides, as fast as they are taken', () => {
  const { sent, packets, produce, pcm } = capture()
  produce(12)
  expect(sent[0]).toEqual({ type: 'audio-port-ready' })
  expect(pcm().map(heard)).toEqual([0, 1, 2, 3])
  packets.credit(0)
  packets.take([], 0)
  expect(pcm().at(-1)).toMatchObject({ sequence: 4, observation: { produced: 5, credits: 0, creditDeliveredSeq: 0 } })
})

test('a page that is asked for each packet ends when nobody takes them', () => {
  const sent: AudioPortMessage[] = []
  const packets = new CapturePackets((message) => void sent.push(message), 'page')
  const produce = () => packets.take([new Float32Array(2048)], 0)
  for (let packet = 0; packet < 240; packet += 1) {
    produce()
    packets.credit(packet)
  }
  expect(sent.map((message) => message.type === 'pcm' && message.sequence)).toEqual([...Array(240).keys()])
  for (let packet = 0; packet < 5; packet += 1) produce()
  packets.credit(240)
  produce()
  // 240 packets, 4 more on the remaining credits, then the failure. The credit and the sound after
  // it add nothing.
  expect(sent).toHaveLength(245)
  expect(sent.at(-1)).toMatchObject({ type: 'failed', observation: { produced: 244, credits: 0 } })
})

test('two seconds of a busy main process lose nothing, and what is lost after that is told', () => {
  const { produce, pcm, drain } = capture()
  produce(52)
  drain()
  expect(pcm().map(heard)).toEqual(Array.from({ length: 52 }, (_, packet) => packet))
  const late = capture()
  late.produce(55)
  late.drain()
  expect(late.pcm()).toHaveLength(52)
  // 4 packets leave at once and 48 may wait, so 55 are 3 too many. The oldest waiting ones, 4 to
  // 6, are dropped, and sequence 4 carries the sound of packet 7.
  expect(late.pcm().flatMap(({ sequence, gapPackets }) => (gapPackets ? [[sequence, gapPackets]] : []))).toEqual([
    [4, 3],
  ])
  expect([heard(late.pcm()[4]!), heard(late.pcm()[51]!)]).toEqual([7, 54])
})
