import { EventEmitter } from 'node:events'
import type { UtilityProcess } from 'electron'
import type { NaturalTtsWorkerReply, WorkerRequest } from '../worker-messages.ts'

/** For tests: stands in for the voice's process. */
export class FakeEngineProcess extends EventEmitter {
  readonly pid = 4321
  readonly stdout = null
  readonly stderr = null
  readonly received: WorkerRequest[] = []
  kills = 0
  /** Answers by itself until it is turned off; then requests wait for `answer`. */
  willing = true

  asChild(): UtilityProcess {
    return this as unknown as UtilityProcess
  }

  postMessage(request: WorkerRequest): void {
    this.received.push(request)
    if (this.willing) queueMicrotask(() => this.answer(request))
  }

  kill(): boolean {
    this.kills += 1
    return true
  }

  /** The sound's one byte is the request's number. */
  answer({ id, type }: WorkerRequest): void {
    this.reply({ id, ok: true, ...(type === 'speak' && { bytes: Uint8Array.of(id) }) })
  }

  reply(message: NaturalTtsWorkerReply): void {
    this.emit('message', message)
  }

  /** What it was asked for, in short: "warm af_heart", "speak Hello". */
  get asked(): string[] {
    return this.received.map(({ type, text, voice = '' }) => `${type} ${text ?? voice}`.trim())
  }
}
