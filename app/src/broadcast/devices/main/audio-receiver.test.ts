/*
 * Drives the receiver through a fake port, an `EventEmitter` with mocked methods, on which a test
 * emits what the audio thread would post. The tests cover the order of packets and their credits,
 * the messages that end the transport, and what can still be read after a failure.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { type BroadcastAudioPort, BroadcastAudioReceiver } from './audio-receiver.ts'

/**
 * 4096 floats, or 16,384 bytes, pass as a whole packet; the buffer of 8 bytes further down is
 * refused.
 */
const samples = new Float32Array(4096).fill(0.25).buffer
const pcm = (sequence: number, more = {}) => ({ type: 'pcm', sequence, samples, ...more })

function receive(...messages: unknown[]) {
  const port = Object.assign(new EventEmitter(), { start() {}, postMessage: vi.fn(), close: vi.fn() })
  const failure = vi.fn()
  const receiver = new BroadcastAudioReceiver(port as BroadcastAudioPort, failure)
  const says = (data: unknown) => port.emit('message', { data })
  // Emitting is synchronous, so the messages have been dealt with, and a failure reported, before
  // `receive` returns.
  for (const message of messages) says(message)
  return { port, failure, receiver, says }
}
const ready = { type: 'audio-port-ready' }

test('packets are handed on in order, each with room for another one', async () => {
  const { port, receiver } = receive(ready, pcm(0), pcm(1, { gapPackets: 2 }))
  await receiver.ready
  expect(receiver.pull()).toEqual({ sequence: 0, samples: new Float32Array(samples) })
  // Two lost packets come out as 4096, so one counts 2048, half the number of its floats.
  expect(receiver.pull()?.gap).toEqual({ sourceLoss: 4096, backlog: 0 })
  expect(receiver.pull()).toBeNull()
  expect(port.postMessage.mock.calls.map(([{ dequeuedSequence }]) => dequeuedSequence)).toEqual([0, 1])
  receiver.close()
  receiver.close()
  expect(port.close).toHaveBeenCalledOnce()
})

test.each([
  ['a packet out of turn', [ready, pcm(7)]],
  ['a fifth one', [ready, pcm(0), pcm(1), pcm(2), pcm(3), pcm(4)]],
  ['a short one', [ready, pcm(0, { samples: new ArrayBuffer(8) })]],
  ['a gap of half a packet', [ready, pcm(0, { gapPackets: 1.5 })]],
  ['a packet before the port is ready', [pcm(0)]],
  ['a failure before that', [{ type: 'failed' }]],
  ['nothing at all', [ready, undefined]],
  ['a second beginning', [ready, ready]],
])('%s ends the sound', (_, messages) => {
  const { failure, receiver } = receive(...messages)
  // Compares the whole list of calls, so a second report for the same fault would show up as well.
  expect(failure.mock.calls).toEqual([['packet-contract']])
  expect(() => receiver.pull()).toThrow('Output audio transport is not running.')
})

test('a failure keeps what the audio thread told last', async () => {
  const observation = {
    atFrame: 4096,
    sampleRate: 48_000,
    produced: 2,
    producedSeq: 1,
    creditDelivered: 0,
    creditDeliveredSeq: null,
    credits: 2,
    failedFrame: 4096,
  }
  const { failure, receiver } = receive(ready, { type: 'failed', observation })
  expect(failure).toHaveBeenCalledWith('worklet-failure')
  expect(receiver.observation).toEqual({ worklet: observation, workletBasis: 'failed-message' })
  // No ready message came here: the port closes while unbound, which must reject `ready` instead
  // of leaving its caller waiting.
  const gone = receive()
  gone.port.emit('close')
  expect(gone.failure).toHaveBeenCalledWith('unknown')
  await expect(gone.receiver.ready).rejects.toThrow('Output audio transport closed.')
})
