import type { IncomingMessage, ServerResponse } from 'node:http'
import {
  json,
  notFound,
  type OverlayAnswer,
  OverlayRefusal,
  type OverlayRouter,
  type OverlaySource,
} from '../../core/main/index.ts'
import { localServerAccess } from '../local-server-access.ts'
import { sendAnswer } from './send-answer.ts'
import { ServedRequest } from './served-request.ts'

/** What later features bring to every request. */
export interface OverlayServerOptions {
  /** The frozen copy from which a prepared broadcast is drawn; nothing when that run is no longer held. */
  frozenSource?(run: string): OverlaySource | undefined
  /** Fits a page into the hidden output window of a prepared broadcast. */
  preparedPage?(page: string, run: string): string
  /** The path under which a page really lies whose address names a project by its readable name. */
  projectBrowserRedirect?(address: URL): string | undefined | Promise<string | undefined>
}

const TOKEN_HEADER = 'x-qiv-local-token'
const RUN_HEADER = 'x-qiv-broadcast-run'

export type RequestHandler = (request: IncomingMessage, response: ServerResponse) => Promise<void>

/** Lets the policy decide before the path is even read, then asks the route that owns the path. */
export function createRequestHandler(
  router: OverlayRouter,
  trustedOrigins: readonly string[],
  options: OverlayServerOptions,
): RequestHandler {
  function sourceOf(request: IncomingMessage): OverlaySource {
    const run = request.headers[RUN_HEADER]
    if (run === undefined) return router.live
    const frozen = options.frozenSource?.(String(run))
    if (!frozen) throw new OverlayRefusal(410, 'This broadcast output is no longer prepared.')
    return frozen
  }

  async function answer(request: IncomingMessage): Promise<OverlayAnswer> {
    const { url = '/', method = 'GET', headers } = request
    const source = sourceOf(request)
    const queryAt = url.indexOf('?')
    const path = queryAt < 0 ? url : url.slice(0, queryAt)
    if (options.projectBrowserRedirect && source === router.live && path.startsWith('/browser/')) {
      const location = await options.projectBrowserRedirect(new URL(url, `http://${headers.host}`))
      if (location) return { status: 302, headers: { location, 'cache-control': 'no-store' } }
    }

    const found = router.find(method, path)
    if (!found) return notFound
    if ('allow' in found) return { status: 405, headers: { allow: found.allow } }
    const { route, rest } = found
    if (route.token && headers[TOKEN_HEADER] !== route.token) {
      throw new OverlayRefusal(403, 'This request does not carry the token that it needs.')
    }
    const search = queryAt < 0 ? '' : url.slice(queryAt + 1)
    const given = await route.handler(new ServedRequest(request, { path, search }, decoded(rest), source))
    return source.run && options.preparedPage ? prepared(given, source.run, options.preparedPage) : given
  }

  return async (request, response) => {
    const access = localServerAccess(
      {
        localPort: request.socket.localPort,
        host: request.headers.host,
        method: request.method,
        origin: request.headers.origin,
      },
      trustedOrigins,
    )
    if (!access.allowed) return void response.writeHead(access.status).end(access.reason)
    if (access.preflight) return void response.writeHead(204, access.headers).end()
    try {
      await sendAnswer(request, response, access.headers, await answer(request))
    } catch (error) {
      // An answer that has begun can only be broken off, which is also what a player does when it seeks.
      if (response.headersSent) return void response.destroy()
      await sendAnswer(request, response, access.headers, failure(error))
    }
  }
}

function decoded(rest: string): string {
  if (!rest.includes('%')) return rest
  try {
    return decodeURIComponent(rest)
  } catch {
    throw new OverlayRefusal(400, 'This address can not be read.')
  }
}

function prepared(answer: OverlayAnswer, run: string, fit: (page: string, run: string) => string): OverlayAnswer {
  const isPage = typeof answer.body === 'string' && answer.type?.startsWith('text/html')
  return isPage ? { ...answer, body: fit(answer.body as string, run) } : answer
}

function failure(error: unknown): OverlayAnswer {
  const message = error instanceof Error ? error.message : ''
  return json({ error: message || 'Local overlay error.' }, error instanceof OverlayRefusal ? error.status : 500)
}
