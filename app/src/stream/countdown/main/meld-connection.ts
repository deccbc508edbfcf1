/*
 * Holds a WebSocket to Meld Studio while it is enabled and passes on the projects of scenes that
 * come on air. The answer to the first request brings the session as it stands and the number by
 * which updates name it; both that session and later ones go through the same comparison with the
 * scenes known before. A socket that closes by itself is replaced after a pause, until the
 * connection is disabled.
 */
import { list, record, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { CountdownTarget } from '../start-countdown.ts'
import { MeldSceneChanges } from './meld-session.ts'

/** Where Meld Studio lets other programs on this computer hear of its session. */
const MELD_ADDRESS = 'ws://127.0.0.1:13376'
/**
 * In milliseconds. A try that fails closes its socket too, so the tries go on at this pace.
 */
const AGAIN_AFTER = 10_000

/** The kinds of messages of the Qt WebChannel protocol that are used here. None of them changes anything. */
const PROPERTY_UPDATE = 2
const INIT = 3
const IDLE = 4
const RESPONSE = 10

export const meldTexts = {
  off: 'Scene start is off.',
  connecting: 'Connecting to Meld Studio…',
  watching: 'Meld Studio is connected: a scene that comes on air starts its countdown.',
  away: 'Meld Studio is not running on this computer.',
  failed: 'Countdown could not restart. Check the saved project and use Manual Start.',
}

export type MeldActivated = (targets: readonly CountdownTarget[], stillActive: () => boolean) => unknown

export interface MeldConnectionOptions {
  /** The overlay server's. */
  origin: string
  activated: MeldActivated
  open?(): WebSocket
}

/** Watches which scene Meld Studio has on air, while somebody wants to know. */
export class MeldConnection {
  status = meldTexts.off
  readonly #options: MeldConnectionOptions
  readonly #changes = new MeldSceneChanges()
  #socket: WebSocket | undefined
  #again: ReturnType<typeof setTimeout> | undefined
  #enabled = false
  #stopped = false
  /** By which number Meld's updates name the session. */
  #property: unknown

  constructor(options: MeldConnectionOptions) {
    this.#options = options
  }

  setEnabled(enabled: boolean): void {
    if (this.#stopped || enabled === this.#enabled) return
    this.#enabled = enabled
    if (enabled) this.#connect()
    else this.#disconnect()
  }

  /** For good. */
  stop(): void {
    // Must come first: once stopped is set, setEnabled returns at once and the socket would stay
    // open.
    this.setEnabled(false)
    this.#stopped = true
  }

  #disconnect(): void {
    clearTimeout(this.#again)
    const socket = this.#socket
    // Let go of before closing, so that onclose finds another socket current and neither says
    // "away" nor plans a new try.
    this.#socket = undefined
    socket?.close()
    this.status = meldTexts.off
  }

  #connect(): void {
    this.status = meldTexts.connecting
    // Forgets the scenes of the last connection. The first reading then starts nothing, even if
    // another scene came on air meanwhile.
    this.#changes.reset()
    const socket = this.#options.open?.() ?? new WebSocket(MELD_ADDRESS)
    this.#socket = socket
    // Handlers outlive their socket's turn, so late events of a replaced one must be told apart.
    const isCurrent = () => this.#socket === socket
    socket.onopen = () => socket.send(JSON.stringify({ type: INIT, id: INIT }))
    socket.onmessage = ({ data }) => {
      if (isCurrent()) this.#hear(socket, data)
    }
    // An error is always followed by this.
    socket.onclose = () => {
      if (!isCurrent()) return
      this.status = meldTexts.away
      this.#again = setTimeout(() => this.#connect(), AGAIN_AFTER)
    }
  }

  #hear(socket: WebSocket, data: unknown): void {
    let message: UnknownRecord
    try {
      message = record(JSON.parse(String(data)))
    } catch {
      return
    }
    if (message.type === RESPONSE && message.id === INIT) {
      const { properties } = record(record(message.data).meld)
      // An entry holds the number first, the name second and the value fourth: [4, 'session', [],
      // value] makes later updates carry the session under "4".
      const session = list(properties, 1000, (entry) =>
        Array.isArray(entry) && entry[1] === 'session' ? entry : undefined,
      )[0]
      socket.send(JSON.stringify({ type: IDLE }))
      if (!session) return
      this.#property = session[0]
      this.status = meldTexts.watching
      this.#take(session[3])
    }
    if (message.type !== PROPERTY_UPDATE) return
    for (const { object, properties } of list(message.data, 1000, record)) {
      const session = record(properties)[String(this.#property)]
      if (object === 'meld' && session !== undefined) this.#take(session)
    }
  }

  #take(session: unknown): void {
    const scenes = this.#changes.take(session, this.#options.origin)
    const targets = scenes.flatMap((scene) => scene.targets)
    if (targets.length === 0) return
    // Worked out anew at each call, since the receiver may act later. One scene still on air is
    // enough for all the targets.
    const stillActive = () => this.#enabled && scenes.some(({ id }) => this.#changes.isOnAir(id))
    this.#options.activated(targets, stillActive)
  }
}
