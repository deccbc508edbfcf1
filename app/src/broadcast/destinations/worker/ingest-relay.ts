import { randomBytes } from 'node:crypto'
import { type AddressInfo, connect as connectPlain, createServer, isIP, type Server, type Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { connect as connectSecurely, getCACertificates, rootCertificates } from 'node:tls'
import type { BroadcastIngestConnection, BroadcastIngestContext, BroadcastIngestOpener } from '../../shared/ingest.ts'
import { type BroadcastTransportObservationV1, observedMs } from '../../shared/transport-observation.ts'
import { broadcastConnectionUrl } from '../destination.ts'
import { type BroadcastIngestPlan, broadcastIngestPlan } from '../ingest-plan.ts'
import { BroadcastRtmpRewriter } from './rtmp-rewriter.ts'
import { transportCause } from './transport-cause.ts'

export interface BroadcastIngestOptions {
  readonly connectTimeoutMs?: number
  /** Trusted besides those of this computer. */
  readonly extraCa?: readonly string[]
  /** Reaches the platform in place of the network. */
  connect?(plan: BroadcastIngestPlan): Duplex
}

const CONNECT_MS = 10_000
const KEEP_ALIVE_MS = 10_000
/** The last words of a stream still reach the platform within this time. */
const FAREWELL_MS = 1000
const LOOPBACK = ['127.0.0.1', '::ffff:127.0.0.1']

/** Whom this computer trusts: the system's list may know a company's own authority that the built-in one doesn't. */
function trustedAuthorities(extra: readonly string[]): string[] {
  try {
    return [...new Set([...getCACertificates('default'), ...getCACertificates('system'), ...extra])]
  } catch {
    return [...rootCertificates, ...extra]
  }
}

function secured(socket: Socket, host: string, extraCa: readonly string[]): Socket {
  return connectSecurely({
    socket,
    // Whose certificate it must be.
    host,
    ca: trustedAuthorities(extraCa),
    minVersion: 'TLSv1.2',
    ...(!isIP(host) && { servername: host }),
  })
}

/** Takes what one program sends on this computer, and passes it on under the private stream name. */
class IngestRelay {
  readonly #plan: BroadcastIngestPlan
  readonly #context: BroadcastIngestContext
  readonly #options: BroadcastIngestOptions
  readonly #rewriter: BroadcastRtmpRewriter
  readonly #server: Server
  #client: Socket | undefined
  #upstream: Duplex | undefined
  /** What `#upstream` goes over. */
  #wire: Socket | undefined
  #patience: NodeJS.Timeout | undefined
  #opened = false
  #closed = false
  transport: BroadcastTransportObservationV1 | null = null

  constructor(
    plan: BroadcastIngestPlan,
    placeholder: string,
    context: BroadcastIngestContext,
    options: BroadcastIngestOptions,
  ) {
    this.#plan = plan
    this.#context = context
    this.#options = options
    this.#rewriter = new BroadcastRtmpRewriter(placeholder, plan.playpath)
    this.#server = createServer({ pauseOnConnect: true }, (socket) => this.#accept(socket))
  }

  async listen(): Promise<number> {
    await new Promise<void>((resolve, reject) => {
      this.#server.once('error', reject)
      this.#server.listen(0, '127.0.0.1', resolve)
    })
    const port = (this.#server.address() as AddressInfo | null)?.port
    if (port) return port
    this.close()
    throw new Error('Stream relay could not open.')
  }

  /** `gently`: the program has finished, and the platform may hear its last words. */
  close(gently = false): void {
    if (this.#closed) return
    this.#closed = true
    clearTimeout(this.#patience)
    this.#server.close()
    this.#client?.destroy()
    const upstream = this.#upstream
    if (!upstream) return
    if (!gently) return void upstream.destroy()
    upstream.end()
    setTimeout(() => upstream.destroy(), FAREWELL_MS).unref()
  }

  /**
   * Throws away what the system still holds. On a slow uplink that is many seconds: the next connection would wait behind it,
   * and the platform would refuse that as a second stream.
   */
  abandon(): void {
    if (this.#wire?.connecting === false) this.#wire.resetAndDestroy()
    this.close()
  }

  #accept(client: Socket): void {
    client.on('error', () => {})
    if (this.#client || this.#closed || !LOOPBACK.includes(client.remoteAddress ?? '')) return void client.destroy()
    this.#client = client
    this.#server.close()
    client.setNoDelay(true)
    client.on('close', () => this.close(true))
    this.#connect(client)
  }

  #connect(client: Socket): void {
    const { connectTimeoutMs = CONNECT_MS, extraCa = [], connect } = this.#options
    const upstream = connect?.(this.#plan) ?? this.#dial(extraCa)
    this.#upstream = upstream
    this.#patience = setTimeout(() => this.#fail({ code: 'ETIMEDOUT' }), connectTimeoutMs)
    for (const way of [upstream, this.#wire]) way?.on('error', (error) => this.#fail(error))
    upstream.on('end', () => this.#fail(undefined))
    upstream.on('close', () => this.#fail(undefined))
    upstream.on('data', (bytes) => {
      if (!client.write(bytes)) upstream.pause()
    })
    client.on('drain', () => upstream.resume())
    upstream.on('drain', () => client.resume())
    if (connect) queueMicrotask(() => this.#open(client))
    else upstream.once(this.#plan.secure ? 'secureConnect' : 'connect', () => this.#open(client))
  }

  #dial(extraCa: readonly string[]): Socket {
    const { secure, host, port } = this.#plan
    this.#wire = connectPlain({ host, port })
    return secure ? secured(this.#wire, host, extraCa) : this.#wire
  }

  #open(client: Socket): void {
    clearTimeout(this.#patience)
    if (this.#closed) return
    this.#opened = true
    const socket = this.#upstream as Partial<Socket>
    socket.setNoDelay?.(true)
    socket.setKeepAlive?.(true, KEEP_ALIVE_MS)
    client.on('data', (bytes) => this.#send(bytes))
    client.resume()
  }

  #send(bytes: Buffer): void {
    const upstream = this.#upstream
    if (this.#closed || !upstream) return
    try {
      // A picture is made of many pieces: the system gets them in one go.
      upstream.cork()
      let ready = true
      for (const piece of this.#rewriter.push(bytes)) ready = upstream.write(piece)
      upstream.uncork()
      if (!ready) this.#client?.pause()
    } catch {
      // What can't be read isn't told either: it may hold anything. The program sees its connection close.
      this.close()
    }
  }

  #fail(error: unknown): void {
    if (this.#closed) return
    this.transport ??= Object.freeze({
      stage: this.#opened && this.#rewriter.media ? 'writing' : 'opening',
      cause: transportCause(error, this.#plan.secure),
      atMs: observedMs(this.#context.elapsedMs()),
    })
    this.close()
    try {
      this.#context.onTransport?.()
    } catch {
      // Whoever listens never disturbs the stream.
    }
  }
}

export function createBroadcastIngestOpener(options: BroadcastIngestOptions = {}): BroadcastIngestOpener {
  return async (destination, context): Promise<BroadcastIngestConnection> => {
    const plan = broadcastIngestPlan(destination)
    const target = broadcastConnectionUrl(destination)
    const placeholder = `qiv${randomBytes(16).toString('hex')}`
    const relay = new IngestRelay(plan, placeholder, context, options)
    const port = await relay.listen()
    const { app, tcUrl, secure } = plan
    const address = `rtmp://127.0.0.1:${port}/${app}/${placeholder}`
    return {
      args: Object.freeze(['-rtmp_app', app, '-rtmp_tcurl', tcUrl, '-rtmp_playpath', placeholder, address]),
      target,
      secure,
      get transport() {
        return relay.transport
      },
      close: (lost) => (lost ? relay.abandon() : relay.close()),
    }
  }
}

export const openBroadcastIngestRelay = createBroadcastIngestOpener()
