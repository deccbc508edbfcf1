import type { IncomingMessage } from 'node:http'
import {
  notFound,
  type OverlayAnswer,
  OverlayRefusal,
  type OverlayRouter,
  type OverlaySource,
} from '../../core/main/index.ts'
import { ServedRequest } from './served-request.ts'

/** What later features bring to every request. */
export interface OverlayServerOptions {
  /** The frozen copy from which a prepared broadcast is drawn; nothing when that run is no longer held. */
  frozenSource?(run: string): OverlaySource | undefined
  /** Fits a page, served under this path, into the hidden output window of a prepared broadcast. */
  preparedPage?(page: string, run: string, path: string): string
  /** The path under which a page really lies whose address names a project by its readable name. */
  projectBrowserRedirect?(address: URL): string | undefined | Promise<string | undefined>
}

export type Dispatch = (request: IncomingMessage) => Promise<OverlayAnswer>

const TOKEN_HEADER = 'x-qiv-local-token'
/** Names the prepared broadcast whose frozen copy answers. */
export const RUN_HEADER = 'x-qiv-broadcast-run'

/** Finds the route that owns a request's path, and asks it. */
export function createDispatch(router: OverlayRouter, options: OverlayServerOptions): Dispatch {
  function sourceOf(request: IncomingMessage): OverlaySource {
    const run = request.headers[RUN_HEADER]
    if (run === undefined) return router.live
    const frozen = options.frozenSource?.(String(run))
    if (!frozen) throw new OverlayRefusal(410, 'This broadcast output is no longer prepared.')
    return frozen
  }

  function fitted(answer: OverlayAnswer, run: string, path: string): OverlayAnswer {
    const { body, type } = answer
    if (!options.preparedPage || typeof body !== 'string' || !type?.startsWith('text/html')) return answer
    return { ...answer, body: options.preparedPage(body, run, path) }
  }

  return async (request) => {
    const { url = '/', method = 'GET', headers } = request
    const source = sourceOf(request)
    const address = split(url)
    const { path } = address
    if (options.projectBrowserRedirect && source === router.live && path.startsWith('/browser/')) {
      const location = await options.projectBrowserRedirect(new URL(url, `http://${headers.host}`))
      if (location) return { status: 302, headers: { location, 'cache-control': 'no-store' } }
    }
    const found = router.find(method, path)
    if (!found) return notFound
    if ('allow' in found) return { status: 405, headers: { allow: found.allow } }
    const { token, handler } = found.route
    if (isForeignData(request, found.route.path)) {
      throw new OverlayRefusal(403, 'This request comes from another site.')
    }
    if (token && headers[TOKEN_HEADER] !== token) {
      throw new OverlayRefusal(403, 'This request does not carry the token that it needs.')
    }
    const served = new ServedRequest(request, address, decoded(found.rest), source)
    return source.run ? fitted(await handler(served), source.run, path) : handler(served)
  }
}

/**
 * Any website can ask for an address in an image's place, which names no origin. Pages and media, below a path that ends
 * in "/", may be shown elsewhere; what is answered as data may not.
 */
function isForeignData({ headers }: IncomingMessage, path: string): boolean {
  const foreign = headers['sec-fetch-site'] === 'cross-site' && headers.origin === undefined
  return foreign && headers['sec-fetch-mode'] !== 'navigate' && !path.endsWith('/') && !/\.\w+$/.test(path)
}

function split(address: string): { path: string; search: string } {
  const end = address.indexOf('?')
  return end < 0 ? { path: address, search: '' } : { path: address.slice(0, end), search: address.slice(end + 1) }
}

function decoded(rest: string): string {
  if (!rest.includes('%')) return rest
  try {
    return decodeURIComponent(rest)
  } catch {
    throw new OverlayRefusal(400, 'This address can not be read.')
  }
}
