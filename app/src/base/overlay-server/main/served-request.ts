/*
 * Wraps Node's message together with the address and the source that were worked out before.
 * Headers, method and query are looked up when asked for, while the body is collected from the
 * stream on demand.
 */
import type { IncomingMessage } from 'node:http'
import { OverlayRefusal, type OverlayRequest, type OverlaySource, parseRecord } from '../../core/main/index.ts'
import type { UnknownRecord } from '../../core/normalize.ts'

/** One request as the routes' handlers see it. */
export class ServedRequest implements OverlayRequest {
  readonly path: string
  readonly rest: string
  readonly source: OverlaySource
  readonly #message: IncomingMessage
  readonly #search: string

  constructor(
    message: IncomingMessage,
    address: { path: string; search: string },
    rest: string,
    source: OverlaySource,
  ) {
    this.#message = message
    this.path = address.path
    this.#search = address.search
    this.rest = rest
    this.source = source
  }

  get method(): string {
    return this.#message.method ?? 'GET'
  }

  get headers(): OverlayRequest['headers'] {
    return this.#message.headers
  }

  /**
   * Parsed anew at each call, so a change to one result doesn't reach the next.
   */
  get query(): URLSearchParams {
    return new URLSearchParams(this.#search)
  }

  /**
   * `most` counts characters of the decoded text, not bytes: with a limit of 5, the chunks "abc"
   * and "def" are refused at 6. Call it once per request, directly or through `record`, because a
   * stream that has ended sends no second `end`.
   */
  text(most: number): Promise<string> {
    const message = this.#message.setEncoding('utf8')
    return new Promise((resolve, reject) => {
      let body = ''
      function take(chunk: string): void {
        body += chunk
        if (body.length <= most) return
        // The rest still flows, unread, so that the sender hears the answer.
        message.off('data', take)
        reject(new OverlayRefusal(413, 'The request is too long.'))
      }
      message.on('data', take)
      message.on('end', () => resolve(body))
      message.on('error', reject)
    })
  }

  async record(most: number): Promise<UnknownRecord> {
    return parseRecord(await this.text(most))
  }
}
