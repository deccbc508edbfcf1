/*
 * Runs the queue on fake timers, so that half a minute passes at once. `job` queues work that ends
 * when the test says so, which keeps apart two moments: when the caller is answered, and when the
 * model is free again. The tests count the calls of each work to see what has started.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AiTask, type AiTiming, AiWorkQueue } from './ai-work-queue.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Work that ends when it is told to, whatever its signal says. */
function job(queue: AiWorkQueue, task: AiTask = 'design', signal?: AbortSignal) {
  const held = Promise.withResolvers<string>()
  const work = vi.fn(() => held.promise)
  const answer = queue.run(task, work, signal)
  // A second branch that swallows the rejection, so that a test which never awaits this answer
  // isn't failed by it. `answer` itself still rejects.
  answer.catch(() => {})
  return { answer, work, end: held.resolve }
}
/**
 * Moves no time, but lets pending promises run: a job's work is called only a microtask after its
 * start.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

test('viewers go before designs, and interrupt none', async () => {
  const queue = new AiWorkQueue()
  const [running, design, viewer] = [job(queue), job(queue), job(queue, 'interactive')]
  await settled()
  expect([running.work, design.work, viewer.work].map(({ mock }) => mock.calls.length)).toEqual([1, 0, 0])
  running.end('a')
  await settled()
  expect([design.work, viewer.work].map(({ mock }) => mock.calls.length)).toEqual([0, 1])
  viewer.end('c')
  await settled()
  expect(design.work).toHaveBeenCalledOnce()
  expect(await running.answer).toBe('a')
})

test('after half a minute nobody waits, and nothing starts before the model is free', async () => {
  const queue = new AiWorkQueue()
  const [stuck, waiting] = [job(queue), job(queue)]
  await vi.advanceTimersByTimeAsync(30_000)
  await expect(stuck.answer).rejects.toThrow('AI is busy')
  await expect(waiting.answer).rejects.toThrow('AI is busy')
  const later = job(queue)
  await settled()
  expect([waiting.work, later.work].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
  // The answer was refused long ago, so 'late' reaches nobody; it only frees the model for the
  // next job.
  stuck.end('late')
  await settled()
  later.end('now')
  expect(await later.answer).toBe('now')
})

test('whoever gives up is answered at once', async () => {
  const queue = new AiWorkQueue()
  const [one, two] = [new AbortController(), new AbortController()]
  const running = job(queue, 'design', one.signal)
  const waiting = job(queue, 'design', two.signal)
  await settled()
  one.abort()
  two.abort()
  await expect(running.answer).rejects.toThrow('AI is busy')
  running.end('late')
  await settled()
  // Leaving the queue took the job out of it, so the freed model passes it by.
  expect(waiting.work).not.toHaveBeenCalled()
  await expect(job(queue, 'design', one.signal).answer).rejects.toThrow('AI is busy')
})

test('eight may wait', async () => {
  const queue = new AiWorkQueue()
  // The first leaves the waiting list as soon as it is queued, so nine jobs make eight that wait,
  // and a tenth is refused even for a viewer.
  const jobs = Array.from({ length: 9 }, () => job(queue))
  await expect(job(queue, 'interactive').answer).rejects.toThrow('AI is busy')
  for (const { end } of jobs) end('done')
  expect(await Promise.all(jobs.map(({ answer }) => answer))).toHaveLength(9)
})

test('a failure, also of whoever measures, holds up none', async () => {
  const timings: AiTiming[] = []
  const queue = new AiWorkQueue((timing) => {
    timings.push(timing)
    throw new Error('Full.')
  })
  // Throws before there is a promise at all, which has to count as a failure like any other.
  const failing = queue.run('design', () => {
    throw new Error('secret')
  })
  await expect(failing).rejects.toThrow('AI is busy')
  const next = job(queue)
  next.end('fine')
  expect(await next.answer).toBe('fine')
  expect(timings.map(({ outcome }) => outcome)).toEqual(['failed', 'completed'])
  expect(Object.keys(timings[0]!).sort()).toEqual(['outcome', 'queueMs', 'runMs', 'task'])
})
