/*
 * Matches orders with their answers and hands events to whoever listens, for many pages over one
 * connection. A session adds only its own id: its orders go to the pipe, which numbers them, notes
 * them as pending and writes them out. Incoming bytes are cut into messages; one with an id
 * settles its pending order, one without goes to the listeners of the session it names. Orders
 * still waiting when their page is released or the connection closes are rejected.
 */
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events
export type Command = keyof Commands
export type Answer<C extends Command> = Commands[C]['returnType']
type Listener<E extends keyof Events> = (...input: Events[E]) => void

interface Message {
  id?: number
  sessionId?: string
  method?: keyof Events
  params?: unknown
  result?: unknown
  error?: { message: string }
}

interface Pending {
  session: DevtoolsSession
  settle(message: Message): void
}

/** A page, a worker or the whole browser at the other end of the pipe. */
export class DevtoolsSession {
  readonly id: string | undefined
  readonly #pipe: DevtoolsPipe
  /**
   * One map holds listeners of different events, so their input is typed as never; on() checks
   * each against its event before the type is dropped.
   */
  readonly #listeners = new Map<string, Set<(input: never) => void>>()

  constructor(pipe: DevtoolsPipe, id?: string) {
    this.#pipe = pipe
    this.id = id
  }

  send<C extends Command>(command: C, ...input: Commands[C]['paramsType']): Promise<Answer<C>> {
    // The parameters are a tuple of at most one entry. Without one, input[0] is undefined and
    // JSON.stringify leaves params out.
    return this.#pipe.send(this, command, input[0]) as Promise<Answer<C>>
  }

  /** For orders whose failure can only mean that the page went away meanwhile. */
  tell<C extends Command>(command: C, ...input: Commands[C]['paramsType']): void {
    this.send(command, ...input).catch(() => {})
  }

  on<E extends keyof Events>(event: E, listener: Listener<E>): void {
    const listeners = this.#listeners.get(event) ?? new Set()
    this.#listeners.set(event, listeners.add(listener as unknown as (input: never) => void))
  }

  deliver(event: string, input: unknown): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(input as never)
  }
}

/** Chromium's debugging protocol over two pipes: JSON texts, each ended by a zero byte. */
export class DevtoolsPipe {
  readonly browser = new DevtoolsSession(this)
  readonly #output: Writable
  readonly #sessions = new Map<string, DevtoolsSession>()
  readonly #pending = new Map<number, Pending>()
  #unfinished: Buffer[] = []
  #lastId = 0
  #closed = false

  constructor(output: Writable, input: Readable) {
    this.#output = output
    output.on('error', () => this.#close())
    input.on('data', (chunk: Buffer) => this.#read(chunk))
    input.on('close', () => this.#close())
  }

  session(id: string): DevtoolsSession {
    const known = this.#sessions.get(id)
    if (known) return known
    const session = new DevtoolsSession(this, id)
    this.#sessions.set(id, session)
    return session
  }

  /** Forgets a page that is gone; whoever still waits for it hears so. */
  release(session: DevtoolsSession): void {
    if (session.id) this.#sessions.delete(session.id)
    for (const [id, pending] of this.#pending) {
      if (pending.session !== session) continue
      this.#pending.delete(id)
      pending.settle({ error: { message: 'The page was closed.' } })
    }
  }

  send(session: DevtoolsSession, method: Command, params: unknown): Promise<unknown> {
    if (this.#closed) return Promise.reject(new Error(`${method}: Chromium has ended.`))
    const id = ++this.#lastId
    return new Promise((resolve, reject) => {
      const settle = ({ error, result }: Message) =>
        error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result)
      // Noted before the write, so the answer finds its entry. For the browser itself, sessionId
      // is undefined and drops out of the JSON.
      this.#pending.set(id, { session, settle })
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId: session.id })}\0`)
    })
  }

  #read(chunk: Buffer): void {
    let rest = chunk
    // One chunk may hold several messages or a part of one. From {"id":1}, a zero byte and {"id",
    // the zero is found at 8, the first eight bytes are parsed, and the five from 9 on wait in
    // #unfinished. Bytes are joined before decoding, so a character split between chunks stays
    // whole.
    for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
      const text = Buffer.concat([...this.#unfinished, rest.subarray(0, end)]).toString()
      this.#unfinished = []
      rest = rest.subarray(end + 1)
      this.#take(JSON.parse(text) as Message)
    }
    if (rest.length > 0) this.#unfinished.push(rest)
  }

  #take(message: Message): void {
    if (message.id !== undefined) {
      const pending = this.#pending.get(message.id)
      this.#pending.delete(message.id)
      pending?.settle(message)
      return
    }
    // Events of a session that is not known, such as a released one, are dropped.
    const session = message.sessionId ? this.#sessions.get(message.sessionId) : this.browser
    session?.deliver(message.method!, message.params)
  }

  #close(): void {
    this.#closed = true
    // Both pipes can lead here; the second time the map is empty and nothing is settled twice.
    for (const pending of this.#pending.values()) pending.settle({ error: { message: 'Chromium has ended.' } })
    this.#pending.clear()
  }
}
