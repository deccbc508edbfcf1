export type AiTask = 'interactive' | 'design'

/** What became of one job. Nothing of what was asked or answered. */
export interface AiTiming {
  task: AiTask
  /** In milliseconds, like `runMs`. */
  queueMs: number
  runMs: number
  outcome: 'completed' | 'failed' | 'cancelled' | 'expired'
}

export class AiQueueError extends Error {
  constructor() {
    super('AI is busy or this request has expired. Please try again.')
  }
}

const MOST_WAITING = 8
/** Counted from the moment in which a job was queued. */
const LIFETIME = 30_000

interface Job {
  task: AiTask
  /** Ends once its work has, also when nobody waits for it any more. */
  start(): Promise<void>
}

/** Lets one model work on one thing at a time. Whoever talks to a viewer goes before designs, and interrupts none. */
export class AiWorkQueue {
  readonly #report: (timing: AiTiming) => void
  #waiting: Job[] = []
  #running = false

  constructor(report: (timing: AiTiming) => void = () => {}) {
    this.#report = report
  }

  run<Value>(task: AiTask, work: (signal: AbortSignal) => Promise<Value>, signal?: AbortSignal): Promise<Value> {
    if (signal?.aborted || this.#waiting.length >= MOST_WAITING) return Promise.reject(new AiQueueError())
    return new Promise((resolve, reject) => {
      const queued = performance.now()
      const own = new AbortController()
      let started: number | undefined
      let finished = false

      const finish = (outcome: AiTiming['outcome'], value?: Value) => {
        if (finished) return
        finished = true
        clearTimeout(timer)
        signal?.removeEventListener('abort', cancel)
        const now = performance.now()
        const runMs = started === undefined ? 0 : now - started
        try {
          this.#report({ task, queueMs: (started ?? now) - queued, runMs, outcome })
        } catch {
          // Whoever measures never keeps an answer from the one who asked.
        }
        if (outcome === 'completed') resolve(value as Value)
        else reject(new AiQueueError())
      }
      const stop = (outcome: 'cancelled' | 'expired') => {
        own.abort()
        this.#waiting = this.#waiting.filter((other) => other !== job)
        finish(outcome)
      }
      const cancel = () => stop('cancelled')
      const timer = setTimeout(() => stop('expired'), LIFETIME)
      const job: Job = {
        task,
        async start() {
          started = performance.now()
          await Promise.resolve()
          if (own.signal.aborted) return
          try {
            finish('completed', await work(own.signal))
          } catch {
            finish('failed')
          }
        },
      }
      signal?.addEventListener('abort', cancel, { once: true })
      this.#waiting.push(job)
      this.#next()
    })
  }

  #next(): void {
    const job = this.#waiting.find(({ task }) => task === 'interactive') ?? this.#waiting[0]
    if (this.#running || !job) return
    this.#waiting = this.#waiting.filter((other) => other !== job)
    this.#running = true
    void job.start().finally(() => {
      this.#running = false
      this.#next()
    })
  }
}
