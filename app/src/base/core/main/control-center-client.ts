import { record, type UnknownRecord } from '../normalize.ts'
import {
  DEVICE_API,
  SERVICE_SENTENCES,
  type ServiceAnswer,
  type ServicePath,
  type ServiceRequest,
} from '../service-contract.ts'
import { steadyNow } from '../steady-time.ts'
import { wait } from '../wait.ts'
import { ServiceClock } from './service-clock.ts'
import { askService } from './service-request.ts'

const DEFAULT_LIMIT = 60_000
/** In bytes. The largest real answer, a draw among ten thousand long names, is a quarter of it. */
const LARGEST_ANSWER = 16 * 1024 * 1024
const TEMPORARILY_DOWN = new Set([502, 503, 504])
const READ_PAUSES = [1000, 3000]
/** The one call whose answer may be `null`: this account has no release of its own. */
const MAY_SAY_NOTHING: ServicePath = 'update'

export class ApiRequestError extends Error {
  override readonly name = 'ApiRequestError'
  readonly status: number
  readonly retryAfterMillis?: number
  readonly body: UnknownRecord

  constructor(status: number, body: UnknownRecord) {
    super(sentenceFor(status, body))
    this.status = status
    this.body = body
    const pause = body.retryAfterMillis
    if (typeof pause === 'number' && Number.isFinite(pause) && pause > 0) this.retryAfterMillis = pause
  }
}

function sentenceFor(status: number, body: UnknownRecord): string {
  if (TEMPORARILY_DOWN.has(status)) return SERVICE_SENTENCES.unavailable
  return typeof body.error === 'string' && body.error ? body.error : SERVICE_SENTENCES.failed
}

/** An answer as it came: its fields have names, but no types until the caller has normalised them. */
export type Said<Answer> = Answer extends null ? null : { readonly [Field in keyof Answer]?: unknown }

export interface ApiOptions {
  /** Milliseconds until the client gives up, the answer's body included. */
  limit?: number
  /** The key to send in place of the one in force; an empty text sends none. */
  key?: string
}

export interface ControlCenterClient {
  readonly serviceClock: ServiceClock
  /** Sends one request, once. */
  api<Path extends ServicePath>(
    path: Path,
    request: ServiceRequest<Path>,
    options?: ApiOptions,
  ): Promise<Said<ServiceAnswer<Path>>>
  /** For requests that change nothing on the service: asks up to three times, while the caller still wants the answer. */
  apiRead<Path extends ServicePath>(
    path: Path,
    request: ServiceRequest<Path>,
    options?: ApiOptions & { wanted?: () => boolean },
  ): Promise<Said<ServiceAnswer<Path>>>
}

/** Whether the same question may well be answered a moment later: there was no answer, or the service is briefly down. */
export function isTransient(error: unknown): boolean {
  return !(error instanceof ApiRequestError) || TEMPORARILY_DOWN.has(error.status)
}

/** Whether a request may have been done all the same: something on the way gave up waiting for the service's answer. */
export function mayBeDone(error: unknown): boolean {
  return error instanceof ApiRequestError && (error.status === 502 || error.status === 504)
}

/** Stands for a body that isn't JSON, such as a network's sign-in page that something on the way gave. */
export const notJson = Object.freeze({})

const notTheService = () => new ApiRequestError(502, {})

type FieldOf<Answer> = Answer extends unknown ? keyof Answer : never

/** For an answer that is read for this field: what is left out is neither off nor none, and counts as no answer. */
export function answered<Answer extends object>(answer: Answer, needed: FieldOf<Answer>): Answer {
  if (!(needed in answer)) throw notTheService()
  return answer
}

/** Whether something on the way answered in the service's place. */
export function isForeignPage(answer: object): boolean {
  return answer === notJson
}

/** For an answer of which every field may be missing: `{}` says that it was done, and only a foreign page doesn't. */
export function confirmed<Answer extends object>(answer: Answer): Answer {
  if (isForeignPage(answer)) throw notTheService()
  return answer
}

/** The contract names a call "PUT native-rewards" or, for a POST, just "account". */
function addressOf(path: ServicePath, request: object): { method: string; address: string; body?: string } {
  const [method, named] = path.includes(' ') ? (path.split(' ') as [string, string]) : ['POST', path]
  const address = named.startsWith('/') ? named : DEVICE_API + named
  if (method === 'POST' || method === 'PUT') return { method, address, body: JSON.stringify(request) }
  const query = new URLSearchParams(
    Object.entries(request).map(([name, value]): [string, string] => [name, String(value)]),
  )
  return { method, address: query.size ? `${address}?${query}` : address }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return notJson
  }
}

export function createControlCenterClient(
  base: string,
  version: string,
  token: () => string,
  ask: typeof askService = askService,
): ControlCenterClient {
  const serviceClock = new ServiceClock()

  const api: ControlCenterClient['api'] = async (path, request, options = {}) => {
    const { method, address, body } = addressOf(path, request)
    const key = options.key ?? token()
    const askedAt = steadyNow()
    const { status, date, text } = await ask(base + address, {
      method,
      headers: {
        // Many services are behind a filter that refuses whoever doesn't say who asks.
        'user-agent': `QIV-Tavrin/${version}`,
        accept: 'application/json',
        'accept-encoding': 'identity',
        'content-type': 'application/json',
        // Something on the way may have kept an older answer.
        ...(method === 'GET' && { 'cache-control': 'no-cache' }),
        ...(key && { authorization: `Bearer ${key}` }),
      },
      ...(body !== undefined && { body }),
      limit: options.limit || DEFAULT_LIMIT,
      largest: LARGEST_ANSWER,
      tooLarge: notTheService,
    })
    serviceClock.hear(date, askedAt)
    const answer = parse(text)
    if (status < 200 || status > 299) throw new ApiRequestError(status, record(answer))
    return (answer === null && path === MAY_SAY_NOTHING ? null : record(answer)) as Said<ServiceAnswer<typeof path>>
  }

  const apiRead: ControlCenterClient['apiRead'] = async (path, request, { wanted = () => true, ...options } = {}) => {
    for (const pause of READ_PAUSES) {
      try {
        return await api(path, request, options)
      } catch (error) {
        if (!isTransient(error) || !wanted()) throw error
        await wait(pause)
        if (!wanted()) throw error
      }
    }
    return api(path, request, options)
  }

  return { serviceClock, api, apiRead }
}
