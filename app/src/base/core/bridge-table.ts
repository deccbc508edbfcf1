/**
 * Every feature describes what its window side may ask of its main side in one table of these entries. From the tables
 * come the preload object `qivBridge`, its type in the page, and the only way to register a handler.
 */

export interface RequestEntry<Input extends unknown[], Answer> {
  readonly kind: 'request'
  readonly channel: string
  /** Only for the type checker. */
  readonly types?: (...input: Input) => Answer
}

/** A message to the main process that nobody waits for. */
export interface NoticeEntry<Input extends unknown[]> {
  readonly kind: 'notice'
  readonly channel: string
  readonly types?: (...input: Input) => void
}

export interface PushEntry<Value> {
  readonly kind: 'push'
  readonly channel: string
  readonly types?: (value: Value) => void
}

// biome-ignore lint/suspicious/noExplicitAny: an entry's types matter only where the entry is used by name
export type BridgeEntry = RequestEntry<any[], any> | NoticeEntry<any[]> | PushEntry<any>
export type BridgeTable = Readonly<Record<string, BridgeEntry>>

export function request<Input extends unknown[], Answer>(channel: string): RequestEntry<Input, Answer> {
  return { kind: 'request', channel }
}

export function notice<Input extends unknown[]>(channel: string): NoticeEntry<Input> {
  return { kind: 'notice', channel }
}

export function push<Value>(channel: string): PushEntry<Value> {
  return { kind: 'push', channel }
}

type Method<Entry> =
  Entry extends RequestEntry<infer Input, infer Answer>
    ? (...input: Input) => Promise<Awaited<Answer>>
    : Entry extends NoticeEntry<infer Input>
      ? (...input: Input) => void
      : Entry extends PushEntry<infer Value>
        ? (listener: (value: Value) => void) => () => void
        : never

/** What the page may call, for one table or for several merged ones. */
export type BridgeOf<Table extends BridgeTable> = { readonly [Name in keyof Table]: Method<Table[Name]> }

type Joined<Tables> = Tables extends readonly [infer First, ...infer Rest] ? First & Joined<Rest> : unknown

/** Puts several features' tables together. Two that take one name, or one channel, would silently answer for each other. */
export function joinTables<Tables extends readonly BridgeTable[]>(...tables: Tables): Joined<Tables> {
  const entries = tables.flatMap((table) => Object.entries(table))
  const taken = new Set<string>()
  for (const [name, { channel }] of entries) {
    for (const word of [name, channel]) {
      if (taken.has(word)) throw new Error(`Two entries of the bridge are called "${word}".`)
      taken.add(word)
    }
  }
  return Object.fromEntries(entries) as Joined<Tables>
}
