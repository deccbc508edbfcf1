import { randomBytes } from 'node:crypto'
import { isRecord, type UnknownRecord } from '../normalize.ts'

/**
 * One kind of state that overlay pages are drawn from. Its owner provides the live value; a prepared broadcast answers
 * the same routes from the copy that it froze.
 */
export interface SourcePart<Value> {
  readonly name: string
  /** Only for the type checker. */
  readonly type?: Value
}

export function sourcePart<Value>(name: string): SourcePart<Value> {
  return { name }
}

export interface OverlaySource {
  /** The id of the prepared broadcast run that answers, or an empty text for the live state. */
  readonly run: string
  read<Value>(part: SourcePart<Value>): Promise<Value>
  /** Throws for a scene that a prepared run doesn't hold. */
  check?(sceneId: string, format: string): void
}

export interface OverlayRequest {
  readonly method: string
  readonly path: string
  /** What follows a route that ends in "/", decoded; empty otherwise. */
  readonly rest: string
  readonly query: URLSearchParams
  readonly headers: Readonly<Record<string, string | string[] | undefined>>
  readonly source: OverlaySource
  /** The body as text; a longer one is refused with 413. */
  text(most: number): Promise<string>
  /** The body as a record; anything else is refused with 400. */
  record(most: number): Promise<UnknownRecord>
}

export interface OverlayAnswer {
  status?: number
  type?: string
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** A file to serve in place of a body, with ranges, so that media can be sought in. */
  file?: string
}

/** Thrown by a handler to answer with a status of its own choice. */
export class OverlayRefusal extends Error {
  readonly status: number

  constructor(status: number, message: string) {
    super(message)
    this.status = status
  }
}

export type OverlayHandler = (request: OverlayRequest) => OverlayAnswer | Promise<OverlayAnswer>

export function json(value: unknown, status = 200): OverlayAnswer {
  return {
    status,
    type: 'application/json; charset=utf-8',
    headers: { 'cache-control': 'no-store' },
    body: JSON.stringify(value),
  }
}

export const notFound: OverlayAnswer = { status: 404, type: 'text/plain; charset=utf-8', body: 'Not found.' }

export function parseRecord(body: string): UnknownRecord {
  let value: unknown
  try {
    value = JSON.parse(body)
  } catch {
    throw new OverlayRefusal(400, 'The request is not JSON.')
  }
  if (!isRecord(value)) throw new OverlayRefusal(400, 'The request is not a record.')
  return value
}

export interface OverlayRoute {
  readonly method: 'GET' | 'POST' | 'ANY'
  readonly path: string
  /** What the request's `x-qiv-local-token` must say; empty when anybody may ask. */
  readonly token: string
  readonly handler: OverlayHandler
}

export interface FoundRoute {
  readonly route: OverlayRoute
  /** What follows a route that ends in "/", as it was sent. */
  readonly rest: string
}

type RouteOptions = { token?: string }

/** The table of the local overlay server's routes. Each is registered by the feature that owns its content. */
export class OverlayRouter {
  /**
   * The key to the routes that only the app itself and the hosted dashboard may call (`LOCAL_CONTROL_TOKEN`). It never
   * stands in a served page: a page that must post something gets a random token of its own, which opens that one route.
   */
  readonly controlToken = randomBytes(32).toString('base64url')
  readonly #exact = new Map<string, OverlayRoute[]>()
  readonly #below: OverlayRoute[] = []
  readonly #parts = new Map<string, () => unknown>()

  /** A path that ends in "/" takes everything below it. */
  get(path: string, handler: OverlayHandler, options: RouteOptions = {}): void {
    this.#add({ method: 'GET', path, token: options.token ?? '', handler })
  }

  post(path: string, handler: OverlayHandler, options: RouteOptions = {}): void {
    this.#add({ method: 'POST', path, token: options.token ?? '', handler })
  }

  /** For the few routes that answer a wrong method in their own way. */
  any(path: string, handler: OverlayHandler): void {
    this.#add({ method: 'ANY', path, token: '', handler })
  }

  provide<Value>(part: SourcePart<Value>, read: () => Value | Promise<Value>): void {
    this.#parts.set(part.name, read)
  }

  readonly live: OverlaySource = {
    run: '',
    read: async <Value>(part: SourcePart<Value>) => {
      const read = this.#parts.get(part.name)
      if (!read) throw new Error(`Nothing provides "${part.name}" to the overlay pages.`)
      return (await read()) as Value
    },
  }

  /** The route for a path; the methods that the path takes when this one isn't among them; nothing for an unknown path. */
  find(method: string, path: string): FoundRoute | { allow: string } | undefined {
    const exact = this.#exact.get(path)
    const candidates = exact ?? this.#below.filter((route) => path.startsWith(route.path) && path !== route.path)
    if (candidates.length === 0) return undefined
    const asked = method === 'HEAD' ? 'GET' : method
    const route = candidates.find((candidate) => candidate.method === 'ANY' || candidate.method === asked)
    if (!route) return { allow: candidates.map((candidate) => candidate.method).join(', ') }
    return { route, rest: exact ? '' : path.slice(route.path.length) }
  }

  #add(route: OverlayRoute): void {
    if (route.path.endsWith('/')) {
      this.#below.push(route)
      this.#below.sort((one, other) => other.path.length - one.path.length)
      return
    }
    const others = this.#exact.get(route.path) ?? []
    this.#exact.set(route.path, [...others, route])
  }
}
