import { EventEmitter } from 'node:events'
import type Electron from 'electron'
import { type Letter, PORTS } from '../page/letter.ts'

/** Where the messages of a port go that was given to a page. */
interface PageEnd {
  post(data: unknown): void
  close(): void
}

type Provided = 'postMessage' | 'start' | 'close'

/** One end of a message channel. It keeps what arrives until it is started or given away. */
export class MessagePortMain extends EventEmitter implements Pick<Electron.MessagePortMain, Provided> {
  #other: MessagePortMain | undefined
  #waiting: unknown[] | undefined = []
  #page: PageEnd | undefined

  static channel(): [MessagePortMain, MessagePortMain] {
    const ends = [new MessagePortMain(), new MessagePortMain()] as const
    ends[0].#other = ends[1]
    ends[1].#other = ends[0]
    return [...ends]
  }

  postMessage(message: unknown, transfer: unknown[] = []): void {
    if (transfer.length > 0) throw new Error('A port can only be sent to a page in the development shell.')
    const copy = structuredClone(message)
    const other = this.#other
    if (other) setImmediate(() => other.#take(copy))
  }

  start(): void {
    const waiting = this.#waiting ?? []
    this.#waiting = undefined
    for (const message of waiting) this.#take(message)
  }

  close(): void {
    const other = this.#other
    this.#other = undefined
    // What was posted before still arrives.
    if (other) setImmediate(() => other.#closed())
  }

  /** From now on this end is the page's. */
  giveTo(page: PageEnd): void {
    if (this.#page || !this.#other) throw new Error('This port was given away or closed before.')
    this.#page = page
    this.start()
  }

  #take(data: unknown): void {
    if (this.#waiting) this.#waiting.push(data)
    else if (this.#page) this.#page.post(data)
    else this.emit('message', { data, ports: [] })
  }

  #closed(): void {
    if (!this.#other) return
    this.#other = undefined
    this.#page?.close()
    this.emit('close')
  }
}

export class MessageChannelMain {
  readonly port1: MessagePortMain
  readonly port2: MessagePortMain

  constructor() {
    const [one, two] = MessagePortMain.channel()
    this.port1 = one
    this.port2 = two
  }
}

/** The ports that lead from the main process into one page. */
export class PagePorts {
  readonly #ports = new Map<string, MessagePortMain>()
  readonly #send: (channel: string, input: unknown[]) => void
  #given = 0

  constructor(send: (box: string, channel: string, input: unknown[]) => void) {
    this.#send = (channel, input) => send(PORTS, channel, input)
  }

  /** Gives a port to the page; answers the name under which the page finds it. */
  give(port: MessagePortMain): string {
    const name = `app ${++this.#given}`
    this.#join(name, port)
    return name
  }

  /** The main process's end of a port that the page gave. */
  open(name: string): MessagePortMain {
    const [inner, outer] = MessagePortMain.channel()
    this.#join(name, inner)
    return outer
  }

  take({ channel, input }: Letter): void {
    const port = this.#ports.get(channel)
    if (input.length > 0) port?.postMessage(input[0])
    else if (this.#ports.delete(channel)) port?.close()
  }

  /** The page is gone, and its ends with it. */
  clear(): void {
    for (const port of this.#ports.values()) port.close()
    this.#ports.clear()
  }

  #join(name: string, port: MessagePortMain): void {
    this.#ports.set(name, port)
    port.giveTo({
      post: (data) => this.#send(name, [data]),
      close: () => {
        this.#ports.delete(name)
        this.#send(name, [])
      },
    })
  }
}
