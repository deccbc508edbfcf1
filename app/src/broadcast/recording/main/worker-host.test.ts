/*
 * Checks how the host matches answers to requests, and what it does when its worker is late, dies
 * or stays silent. Most of it runs against an in-memory worker whose answers and exits the tests
 * set off by hand, so their order is exact. The last test forks the real worker script instead.
 */
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { utilityProcess } from '../../../../../packages/chromium-shell/src/desktop/utility-process.ts'
import type { BroadcastWorkerEvent, BroadcastWorkerRequest } from './recording-backend.ts'
import { BroadcastWorkerHost, type WorkerProcess } from './worker-host.ts'

class FakeWorker extends EventEmitter {
  readonly received: BroadcastWorkerRequest[] = []
  kills = 0

  postMessage(request: BroadcastWorkerRequest): void {
    this.received.push(request)
  }

  /**
   * Answers the request received at this place, counted from 0, by copying its id. The tests can
   * therefore answer out of order.
   */
  reply(place: number, value: unknown): void {
    this.emit('message', { version: 1, id: this.received[place]!.id, type: 'reply', value })
  }

  /**
   * The exit is emitted before this returns, so the host has already let go of the worker when its
   * own wait for the exit begins.
   */
  kill(): boolean {
    this.kills += 1
    this.emit('exit', 1)
    return true
  }
}

function host() {
  const workers: FakeWorker[] = []
  const events: BroadcastWorkerEvent[] = []
  const worker = new BroadcastWorkerHost({
    launch() {
      const started = new FakeWorker()
      workers.push(started)
      return started as unknown as WorkerProcess
    },
    onEvent: (event) => void events.push(event),
  })
  return { worker, workers, events }
}

test('each request gets its own answer, and one that comes too late is given to nobody', async () => {
  const { worker, workers } = host()
  // Nothing answers within 20 ms, so this one times out. Its answer below then carries an id that
  // the host has forgotten, and must not reach the two requests made since.
  const late = worker.request('record', {}, 20)
  await expect(late).rejects.toMatchObject({ code: 'UNCONFIRMED', message: expect.stringContaining('No command') })
  const others = [worker.request('take'), worker.request('devices')]
  workers[0]!.reply(0, 'late')
  workers[0]!.reply(2, 'devices')
  workers[0]!.reply(1, 'take')
  expect(await Promise.all(others)).toEqual(['take', 'devices'])
  // Three requests made, three received: the one that timed out wasn't sent again.
  expect(workers[0]!.received).toHaveLength(3)
})

test('a worker that dies fails what waits for it, says so, and is replaced', async () => {
  const { worker, workers, events } = host()
  const waiting = worker.request('record')
  workers[0]!.emit('exit', 1)
  await expect(waiting).rejects.toThrow('stopped before confirmation')
  expect(events).toMatchObject([{ type: 'failed', recordingId: 0, backendEnded: true }])
  const next = worker.request('initialize')
  workers[1]!.reply(0, 'ready')
  expect(await next).toBe('ready')
})

test('a worker that answers nothing is ended, so that the app can close', async () => {
  vi.useFakeTimers()
  const { worker, workers, events } = host()
  // This request is rejected after its own 10 seconds, in the middle of the close. Without the
  // empty catch that would be an unhandled rejection.
  worker.request('record').catch(() => {})
  const closing = worker.close()
  // Exactly the time that a close request may take. The kill follows at once, and no failure event
  // may come of it, since the worker was meant to end.
  await vi.advanceTimersByTimeAsync(30_000)
  await closing
  vi.useRealTimers()
  expect([workers[0]!.kills, events]).toEqual([1, []])
  await expect(worker.request('record')).rejects.toThrow('Recording worker is closed.')
})

test('the real worker can be closed although it never got ready', async () => {
  const script = join(import.meta.dirname, '..', 'worker', 'recording-worker.ts')
  const launch = () => utilityProcess.fork(script, [], { stdio: 'ignore' }) as unknown as WorkerProcess
  const worker = new BroadcastWorkerHost({ launch, onEvent() {}, timeoutMs: 60_000 })
  // It records on Windows only, and here it is given no programs either.
  await expect(worker.request('initialize')).rejects.toThrow('Native worker rejected the operation')
  await worker.close()
})
