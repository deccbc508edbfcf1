/*
 * Runs AutomationOutputConsumer against a fake transport and a clock that stands still until a
 * test moves it. Each test polls and then reads the recorded calls, because what counts is whether
 * an output was played and which result was acknowledged, not just what poll answered.
 */
import { expect, test, vi } from 'vitest'
import { AutomationOutputConsumer, type PlaybackResult } from './automation-outputs.ts'

const output = {
  id: 'a'.repeat(64),
  claimToken: 't',
  action: 'speech',
  text: 'Hydrate!',
  status: 'claimed',
  expiresAt: 100,
}

function open(claimed: unknown = output) {
  const transport = {
    context: vi.fn((): string | null => 'one'),
    claim: vi.fn(async () => claimed),
    acknowledge: vi.fn(async (..._: unknown[]) => ({})),
    play: vi.fn(async (): Promise<PlaybackResult> => 'played'),
  }
  const clock = { now: 0 }
  return { transport, clock, consumer: new AutomationOutputConsumer(transport, () => clock.now) }
}

test('an output is played and acknowledged once, also when it is claimed again', async () => {
  const { transport, consumer } = open()
  expect([await consumer.poll(), await consumer.poll()]).toEqual(['confirmed', 'idle'])
  expect([transport.play.mock.calls.length, transport.acknowledge.mock.calls[0]![2]]).toEqual([1, 'played'])
})

test('one at a time, and none while outputs are stopped', async () => {
  const { transport, consumer } = open()
  // Not awaited on purpose: poll runs up to the pending claim and has set its busy flag by then,
  // so the next poll must answer "idle" without claiming.
  const first = consumer.poll()
  expect(await consumer.poll()).toBe('idle')
  await first
  transport.context.mockReturnValue(null)
  expect(await consumer.poll()).toBe('idle')
  expect(transport.claim).toHaveBeenCalledTimes(1)
})

test.each([{ id: 'A'.repeat(64) }, { claimToken: '' }, { status: 'new' }, { expiresAt: 1.5 }, { text: 'a\nb' }])(
  'an output with %o is left alone',
  async (change) => {
    const { transport, consumer } = open({ ...output, ...change })
    expect(await consumer.poll()).toBe('unconfirmed')
    expect([transport.play.mock.calls.length, transport.acknowledge.mock.calls.length]).toEqual([0, 0])
  },
)

test('what came too late is skipped, what broke off has failed, and a lost answer repeats nothing', async () => {
  const late = open()
  // Exactly the output's expiresAt. An output may play only while expiresAt is greater than now,
  // and 100 > 100 is false.
  late.clock.now = 100
  await late.consumer.poll()
  expect([late.transport.play.mock.calls.length, late.transport.acknowledge.mock.calls[0]![2]]).toEqual([0, 'skipped'])
  const broken = open()
  broken.transport.play.mockImplementation(() => {
    throw new Error('No sound.')
  })
  broken.transport.acknowledge.mockRejectedValueOnce(new Error('offline'))
  // The rejected acknowledgement makes the first poll "unconfirmed", but the id stays remembered
  // until it expires. The second poll claims the same output, recognises it and neither plays nor
  // acknowledges it again.
  expect([await broken.consumer.poll(), await broken.consumer.poll()]).toEqual(['unconfirmed', 'idle'])
  expect(broken.transport.acknowledge.mock.calls.map(([, , result]) => result)).toEqual(['failed'])
})
