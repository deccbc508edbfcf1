import type { BroadcastOwner } from '../../shared/main/index.ts'
import { type BroadcastCommand, type BroadcastCommandResult, validateBroadcastCommand } from '../command.ts'

const MOST_REQUESTS = 512

export interface CommandRouterOptions {
  owner: Pick<BroadcastOwner, 'authority' | 'checkOf'>
  /** Does what the command asks for. An error with the code "REJECTED" says that nothing was done. */
  perform(command: BroadcastCommand, check: () => void): Promise<void>
  /** How many requests are remembered. */
  limit?: number
}

type Outcome = Omit<BroadcastCommandResult, 'requestId' | 'revision'>

const completed: Outcome = { ok: true, code: 'completed', message: 'Broadcast action completed.' }
const rejected: Outcome = {
  ok: false,
  code: 'rejected',
  message: 'Broadcast action was not applied. Review the current state.',
}
const unconfirmed: Outcome = {
  ok: false,
  code: 'unconfirmed',
  message:
    'Broadcast action could not be confirmed. Refresh the current state; do not resubmit it with a new request ID.',
}
const stopped: Outcome = { ok: true, code: 'completed', message: 'Recording stopped.' }
const stopUnconfirmed: Outcome = {
  ok: false,
  code: 'unconfirmed',
  message: 'Stop could not be confirmed. Review the local recording.',
}

const isRejected = (error: unknown) => (error as { code?: unknown } | undefined)?.code === 'REJECTED'

/** The one door for recording commands: each request is carried out once, however often it arrives, and one at a time. */
export class BroadcastCommandRouter {
  readonly #options: CommandRouterOptions
  readonly #known = new Map<string, { content: string; result: Promise<BroadcastCommandResult> }>()
  #scope = ''
  #revision = 0
  #busy = false
  /** The stop that everybody shares once no more requests can be remembered. */
  #lastStop: Promise<Outcome> | undefined

  constructor(options: CommandRouterOptions) {
    this.#options = options
  }

  get revision(): number {
    this.#followOwner()
    return this.#revision
  }

  async execute(input: unknown): Promise<BroadcastCommandResult> {
    const command = validateBroadcastCommand(input)
    this.#followOwner()
    const check = this.#options.owner.checkOf({ ...command, allowed: true }, 'Broadcast access or creator changed.')
    check()
    const { requestId, action } = command
    const content = JSON.stringify(command)
    const known = this.#known.get(requestId)
    if (known && known.content !== content) throw new Error('This request ID was already used for another command.')
    if (known) return { ...(await known.result) }
    if (this.#known.size >= (this.#options.limit ?? MOST_REQUESTS)) return this.#stopOnly(command, check)
    if (command.expectedRevision !== this.#revision)
      throw new Error('Broadcast state changed. Refresh before submitting another action.')
    if (this.#busy && action !== 'record.stop') throw new Error('Wait for the pending Broadcast action.')
    // Before anything is awaited: two requests never begin from the same revision.
    this.#revision += 1
    const result = this.#run(command, check)
    this.#known.set(requestId, { content, result })
    return { ...(await result) }
  }

  async #run(command: BroadcastCommand, check: () => void): Promise<BroadcastCommandResult> {
    const owns = !this.#busy
    this.#busy = true
    const outcome = await this.#perform(command, check).then(
      () => completed,
      (error) => (isRejected(error) ? rejected : unconfirmed),
    )
    if (owns) this.#busy = false
    return { requestId: command.requestId, revision: this.#revision, ...outcome }
  }

  async #perform(command: BroadcastCommand, check: () => void): Promise<void> {
    check()
    await this.#options.perform(structuredClone(command), check)
    check()
  }

  /** A recording can be stopped also when nothing else can be done any more. */
  async #stopOnly(command: BroadcastCommand, check: () => void): Promise<BroadcastCommandResult> {
    if (command.action !== 'record.stop')
      throw new Error('Control request limit reached. Reopen the Broadcast session after output stops.')
    if (!this.#lastStop) {
      this.#revision += 1
      this.#lastStop = this.#perform(command, check).then(
        () => stopped,
        () => {
          // Whoever asks again gets another try.
          this.#lastStop = undefined
          return stopUnconfirmed
        },
      )
    }
    const outcome = await this.#lastStop
    return { requestId: command.requestId, revision: this.#revision, ...outcome }
  }

  #followOwner(): void {
    const { sessionId, creatorId } = this.#options.owner.authority
    const scope = `${sessionId}\0${creatorId}`
    if (scope === this.#scope) return
    this.#scope = scope
    this.#known.clear()
    this.#lastStop = undefined
    this.#revision += 1
  }
}
