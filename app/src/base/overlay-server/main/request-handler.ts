import type { IncomingMessage, ServerResponse } from 'node:http'
import { json, type OverlayAnswer, OverlayRefusal } from '../../core/main/index.ts'
import { localServerAccess } from '../local-server-access.ts'
import type { Dispatch } from './dispatch.ts'
import { sendBody, sendFile } from './send-answer.ts'

export type RequestHandler = (request: IncomingMessage, response: ServerResponse) => Promise<void>

/** Lets the policy decide before anybody reads the path. A route that fails answers for itself alone. */
export function createRequestHandler(dispatch: Dispatch, trustedOrigins: readonly string[]): RequestHandler {
  return async (request, response) => {
    const { host, origin } = request.headers
    const { localPort } = request.socket
    const access = localServerAccess({ localPort, host, method: request.method, origin }, trustedOrigins)
    if (!access.allowed) return void response.writeHead(access.status).end(access.reason)
    if (access.preflight) return void response.writeHead(204, access.headers).end()
    try {
      const answer = await dispatch(request)
      // Pages ask for small answers several times a second: only a file is waited for.
      if (answer.file === undefined) sendBody(request, response, access.headers, answer)
      else await sendFile(request, response, access.headers, answer, answer.file)
    } catch (error) {
      // An answer that has begun can only be broken off, which is also what a player does when it seeks.
      if (response.headersSent) return void response.destroy()
      sendBody(request, response, access.headers, failure(error))
    }
  }
}

function failure(error: unknown): OverlayAnswer {
  const message = error instanceof Error ? error.message : ''
  return json({ error: message || 'Local overlay error.' }, error instanceof OverlayRefusal ? error.status : 500)
}
