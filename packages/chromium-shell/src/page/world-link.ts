/**
 * Joins two script worlds of one page through a node that both hold and nobody else can reach. Values cross as copies,
 * functions as stand-ins that call the original, promises as promises: what a context bridge does.
 */

interface Parcel {
  /**
   * Ids start at 1, so a plain truth test in the listener tells the kinds of parcel apart. One
   * with only an answer or thrown is the result of the call under way.
   */
  call?: number
  input?: unknown[]
  answer?: unknown
  thrown?: string
  settle?: number
  release?: number
  expose?: string
}

export interface WorldLink {
  /** Gives a value to the other world under a name. */
  expose(name: string, value: unknown): void
}

type ExposedListener = (name: string, value: unknown) => void

/**
 * Held from load on, so replacing them later in the page does not change how parcels are sent.
 */
const { apply } = Reflect
const { addEventListener, dispatchEvent } = EventTarget.prototype

const reason = (error: unknown) => (error instanceof Error ? error.message : String(error))

/**
 * Both worlds call this on the same port, with here and there swapped. Events are not kept, so a
 * side must listen before the other sends.
 */
export function linkWorlds(port: EventTarget, here: string, there: string, exposed: ExposedListener): WorldLink {
  // Keyed by ids that this side counted, while waiting is keyed by ids from the other side, so
  // equal numbers in the two do not clash.
  const given = new Map<number, (...input: unknown[]) => unknown>()
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  const forgotten = new FinalizationRegistry<number>((id) => send({ release: id }))
  let lastId = 0
  let answer: Parcel | undefined

  function send(parcel: Parcel): void {
    apply(dispatchEvent, port, [new CustomEvent(there, { detail: parcel })])
  }

  function wrap(value: unknown): unknown {
    if (typeof value === 'function') {
      const id = ++lastId
      given.set(id, value as (...input: unknown[]) => unknown)
      return { $function: id }
    }
    if (value instanceof Promise) return { $promise: follow(value) }
    if (value instanceof Error) return { $error: value.message }
    if (Array.isArray(value)) return value.map(wrap)
    if (!isRecord(value)) return value
    return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, wrap(item)]))
  }

  function follow(promise: Promise<unknown>): number {
    const id = ++lastId
    // The handlers run only after the current script, so the parcel with this id has arrived and
    // waiting has its entry before the outcome is sent.
    promise.then(
      (value) => send({ settle: id, answer: wrap(value) }),
      (error) => send({ settle: id, thrown: reason(error) }),
    )
    return id
  }

  function unwrap(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(unwrap)
    if (!isRecord(value)) return value
    if ('$function' in value) return standIn(value.$function as number)
    if ('$promise' in value) return promised(value.$promise as number)
    if ('$error' in value) return new Error(value.$error as string)
    return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, unwrap(item)]))
  }

  function promised(id: number): Promise<unknown> {
    return new Promise((resolve, reject) => waiting.set(id, { resolve, reject }))
  }

  function standIn(id: number): (...input: unknown[]) => unknown {
    const call = (...input: unknown[]) => {
      // Dispatching is synchronous: the other side has run the function and the listener below has
      // stored its answer before this returns. Nested calls back and forth take their own answers
      // first, so one variable is enough.
      send({ call: id, input: input.map(wrap) })
      const { thrown, answer: value } = answer ?? {}
      answer = undefined
      if (thrown !== undefined) throw new Error(thrown)
      return unwrap(value)
    }
    forgotten.register(call, id)
    return call
  }

  function run(id: number, input: unknown[]): void {
    try {
      send({ answer: wrap(given.get(id)?.(...input.map(unwrap))) })
    } catch (error) {
      send({ thrown: reason(error) })
    }
  }

  function settle(id: number, { thrown, answer: value }: Parcel): void {
    const { resolve, reject } = waiting.get(id)!
    waiting.delete(id)
    // The message of an error may be empty, so only undefined means that nothing was thrown.
    if (thrown === undefined) resolve(unwrap(value))
    else reject(new Error(thrown))
  }

  apply(addEventListener, port, [
    here,
    ({ detail: parcel }: CustomEvent<Parcel>) => {
      if (parcel.call) run(parcel.call, parcel.input!)
      else if (parcel.settle) settle(parcel.settle, parcel)
      else if (parcel.release) given.delete(parcel.release)
      else if (parcel.expose) exposed(parcel.expose, unwrap(parcel.answer))
      else answer = parcel
    },
  ])
  return { expose: (name, value) => send({ expose: name, answer: wrap(value) }) }
}

/**
 * Dates and maps carry another tag and pass unwrapped, while an instance of an ordinary class
 * counts as a record and arrives as a plain object.
 */
function isRecord(value: unknown): value is Record<string, unknown> {
  return Object.prototype.toString.call(value) === '[object Object]'
}
