import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { RequestHandler } from './request-handler.ts'

/** At most one listening server on the loopback interface. */
export class LocalOverlayServer {
  #server: Server | undefined
  readonly #handler: RequestHandler

  constructor(handler: RequestHandler) {
    this.#handler = handler
  }

  /** The port it listens on. */
  get port(): number {
    return (this.#server?.address() as AddressInfo | null | undefined)?.port ?? 0
  }

  /** Settles once it listens. A second start changes nothing. */
  async start(port: number): Promise<void> {
    if (this.#server) return
    // An import would load this module before the window opens, and all of `fetch` with it.
    const { createServer } = process.getBuiltinModule('node:http')
    const server = createServer((request, response) => void this.#handler(request, response))
    this.#server = server
    try {
      await new Promise<void>((resolve, reject) => {
        server.once('error', reject)
        server.listen(port, '127.0.0.1', resolve)
      })
    } catch (error) {
      this.#server = undefined
      throw error
    }
    // A connection that can't be accepted (too many open files) must not end the app.
    server.on('error', (error) => console.error('The overlay server had a problem.', error))
  }

  close(): void {
    this.#server?.close()
    this.#server?.closeAllConnections()
    this.#server = undefined
  }
}
