/*
 * Tests how `RelayProcess` shares, ends and replaces its worker, with a fake worker and fake
 * timers. `scene` records each worker that is launched, so the length of `workers` tells how often
 * a process was started.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RelayNews, RelayRequest } from '../relay-messages.ts'
import { RelayProcess, type RelayWorker } from './relay-process.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

class FakeWorker extends EventEmitter {
  readonly heard: RelayRequest[] = []
  killed = false
  hangs = false

  postMessage(request: RelayRequest): void {
    this.heard.push(request)
    if (this.hangs) return
    // Answers a moment later, as another process would, and never from within `postMessage`
    // itself.
    if (request.type === 'open') queueMicrotask(() => this.tell({ type: 'opened', id: request.id, args: ['address'] }))
  }

  tell(news: RelayNews): void {
    this.emit('message', news)
  }

  kill(): boolean {
    this.killed = true
    return true
  }
}

function scene() {
  const workers: FakeWorker[] = []
  const relays = new RelayProcess(() => {
    const worker = new FakeWorker()
    workers.push(worker)
    return worker as unknown as RelayWorker
  })
  const onTransport = vi.fn()
  const open = () => relays.open({ server: 'rtmp://h/app', key: 'secret' }, { elapsedMs: () => 7, onTransport })
  return { workers, open, onTransport }
}

test('one process carries all relays, tells why a platform was lost, and ends when nobody has streamed for a while', async () => {
  const { workers, open, onTransport } = scene()
  const [first, second] = await Promise.all([open(), open()])
  const transport = { stage: 'writing', cause: 'peer-reset', atMs: 90 } as const
  // Ids count up from 1 in the order of opening, so 2 is the second relay. The first must keep its
  // null.
  workers[0]!.tell({ type: 'failed', id: 2, transport })
  expect([first.transport, second.transport, onTransport.mock.calls.length]).toEqual([null, transport, 1])

  first.close()
  second.close()
  // 20 of the 30 idle seconds pass, then a new relay stops the countdown. The 60 seconds after it
  // would have ended the worker otherwise.
  await vi.advanceTimersByTimeAsync(20_000)
  const again = await open()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([workers.length, workers[0]!.killed]).toEqual([1, false])
  again.close()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(workers[0]!.killed).toBe(true)
  await open()
  expect(workers).toHaveLength(2)
})

test('a process that dies refuses whoever waits for it, and the next relay gets another one', async () => {
  const { workers, open } = scene()
  const before = await open()
  const waiting = open()
  workers[0]!.emit('exit', 1)
  await expect(waiting).rejects.toThrow('Stream relay could not open.')
  // This relay was already dropped when the process died, so closing it sends nothing and must not
  // launch a worker just to say so.
  before.close()
  expect(workers).toHaveLength(1)
  await open()
  expect(workers[1]!.heard).toHaveLength(1)
})

test('a process that hangs is ended, so that outputs which connect anew get another one', async () => {
  const { workers, open } = scene()
  await open()
  workers[0]!.hangs = true
  // The expectation is attached before the clock moves, since the rejection comes while the timers
  // advance and would otherwise go unhandled.
  const refused = expect(open()).rejects.toThrow('Stream relay could not open.')
  await vi.advanceTimersByTimeAsync(15_000)
  await refused
  expect(workers[0]!.killed).toBe(true)
  await open()
  expect(workers).toHaveLength(2)
})
