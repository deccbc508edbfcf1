import { setTimeout as wait } from 'node:timers/promises'
import { DEVICE_API, isRecord, record, type UnknownRecord } from './contract.ts'
import { json, type Reply, text } from './reply.ts'

export const FAULT_KINDS = ['late', 'silent', 'cut', 'answer', 'text', 'empty', 'again', 'back', 'short'] as const
type FaultKind = (typeof FAULT_KINDS)[number]

const LONGEST_DELAY = 600

/** How the next answers of some path go wrong. */
interface Fault {
  path: string
  kind: FaultKind
  times: number
  seconds?: number
  status?: number
  body?: unknown
  /** With `short`: ignore `range` and send the whole file, in place of ending early. */
  whole?: boolean
}

export interface Faults {
  readonly list: Fault[]
  /** `times` 0 clears what was asked of the path. */
  ask(fault: Fault): void
  clear(): void
  /**
   * Answers with the fault that was asked for, if any; nothing means that no answer is sent and the connection stays
   * open or, after `cut`, closes. But for `answer` and `again` the request is carried out and only its answer fails.
   */
  around(path: string, carryOut: () => Promise<Reply>, cut: () => void): Promise<Reply | undefined>
}

/** "chat/twitch" stands for the device API, as in the contract's tables. */
const fullPath = (path: string): string => (path.startsWith('/') ? path : DEVICE_API + path)

export function createFaults(): Faults {
  const list: Fault[] = []
  const previous = new Map<string, Reply>()

  function take(path: string): Fault | undefined {
    const fault = list.find((entry) => path.startsWith(entry.path))
    if (fault && --fault.times === 0) list.splice(list.indexOf(fault), 1)
    return fault
  }

  return {
    list,
    ask(fault) {
      const path = fullPath(fault.path)
      list.splice(0, list.length, ...list.filter((entry) => entry.path !== path))
      if (fault.times > 0) list.push({ ...fault, path })
    },
    clear: () => list.splice(0),

    async around(path, carryOut, cut) {
      const fault = take(path)
      if (fault?.kind === 'answer') return json(fault.body ?? {}, fault.status ?? 503)
      const repeated = fault?.kind === 'again' ? previous.get(path) : undefined
      if (repeated) return repeated
      const reply = await carryOut()
      if (reply.status !== 404 && path.startsWith('/api/')) previous.set(path, reply)
      return fault ? spoilt(reply, fault, cut) : reply
    },
  }
}

async function spoilt(reply: Reply, fault: Fault, cut: () => void): Promise<Reply | undefined> {
  switch (fault.kind) {
    case 'late':
      await wait(Math.min(fault.seconds ?? 5, LONGEST_DELAY) * 1000, undefined, { ref: false })
      return reply
    case 'silent':
      return undefined
    case 'cut':
      cut()
      return undefined
    case 'text':
      return text('<!doctype html><title>Please wait</title><p>Please wait.</p>', 'text/html')
    case 'empty':
      return { ...reply, status: 200, body: '' }
    case 'back':
      if (reply.headers['content-type'] !== 'application/json') return reply
      return json(withEarlierCursors(record(JSON.parse(String(reply.body)))), reply.status)
    case 'short':
      return fault.whole && reply.whole ? { ...reply, status: 200, headers: {}, body: reply.whole } : halfOf(reply)
    default:
      return reply
  }
}

function halfOf(reply: Reply): Reply {
  const body = Buffer.from(reply.body)
  const headers = { ...reply.headers, 'content-length': String(body.length), connection: 'close' }
  return { ...reply, headers, body: body.subarray(0, body.length >> 1) }
}

function withEarlierCursors(answer: UnknownRecord): UnknownRecord {
  return Object.fromEntries(
    Object.entries(answer).map(([name, value]) => {
      if (name === 'cursor' && typeof value === 'number') return [name, Math.max(0, value - 1000)]
      return [name, isRecord(value) ? withEarlierCursors(value) : value]
    }),
  )
}
