/*
 * Runs a local nginx that receives streams and records them to a folder, so a test can cut it off,
 * bring it back and look at what arrived. `open` chooses the port and writes the configuration
 * once; `start` and `kill` then work on the same port and folder, so the address and the
 * recordings outlast a kill. Doors are extra listeners in front of that port, each free to treat
 * its clients differently.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { readdir, writeFile } from 'node:fs/promises'
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net'
import { join as pathOf } from 'node:path'
import { createServer as createSecureServer } from 'node:tls'

const MODULE = '/usr/lib/nginx/modules/ngx_rtmp_module.so'

/** nginx with its RTMP module, which takes a stream as a platform does and keeps what arrives. */
export class TestPlatform {
  readonly #folder: string
  readonly #port: number
  #program: ChildProcess | undefined

  /**
   * Private because an instance is of use only after `open` has written the configuration that
   * `start` reads.
   */
  private constructor(folder: string, port: number) {
    this.#folder = folder
    this.#port = port
  }

  static async open(folder: string): Promise<TestPlatform> {
    const port = await freePort()
    const platform = new TestPlatform(folder, port)
    // `record_unique` gives each publication a file name of its own, so a stream that comes back
    // doesn't overwrite its first part.
    const application = `application app { live on; record all; record_path ${folder}; record_unique on; }`
    await writeFile(
      pathOf(folder, 'nginx.conf'),
      `load_module ${MODULE}; daemon off; master_process off; pid ${folder}/pid; error_log ${folder}/errors;
      events {} rtmp { access_log off; server { listen 127.0.0.1:${port}; ${application} } }`,
    )
    await platform.start()
    return platform
  }

  get server(): string {
    return `rtmp://127.0.0.1:${this.#port}/app`
  }

  async start(): Promise<void> {
    // This promise can only reject. It makes `start` fail at once when nginx is missing or ends
    // early; a later `kill` rejects it too, but by then the race is decided.
    const { promise: failed, reject } = Promise.withResolvers<never>()
    const words = ['-p', this.#folder, '-c', pathOf(this.#folder, 'nginx.conf'), '-e', pathOf(this.#folder, 'errors')]
    // The configuration keeps nginx in the foreground as a single process, so this child is the
    // server itself and a kill hits it directly.
    const program = spawn('nginx', words, { stdio: 'ignore' })
    program.on('error', reject)
    program.on('exit', (code) => reject(new Error(`nginx ended with ${code}.`)))
    failed.catch(() => {})
    this.#program = program
    await Promise.race([failed, answers(this.#port)])
  }

  async kill(): Promise<void> {
    const program = this.#program
    // A process that was ended by a signal has no exit code, so both fields are needed to know
    // that it is gone.
    if (!program || program.exitCode !== null || program.signalCode) return
    const ended = new Promise((resolve) => program.once('exit', resolve))
    program.kill('SIGKILL')
    await ended
  }

  /** What arrived, one file for each time that somebody published. */
  async recordings(): Promise<string[]> {
    const files = await readdir(this.#folder)
    return files
      .filter((name) => name.endsWith('.flv'))
      .toSorted()
      .map((name) => pathOf(this.#folder, name))
  }

  /** Another way to the same platform, as it was asked for: behind TLS, or with a fault of its own. */
  async door({ certificate, pass = join }: DoorOptions): Promise<Door> {
    const answer = (client: Socket) => {
      // A socket error that nobody listens for would be thrown and end the test process.
      client.on('error', () => {})
      // The connection to nginx is made only when `pass` calls this function, so a fault can hold
      // or drop a client without nginx noticing.
      pass(client, () => connect(this.#port, '127.0.0.1').on('error', () => client.destroy()))
    }
    const server = certificate ? createSecureServer(certificate, answer) : createServer(answer)
    const port = await listen(server)
    const scheme = certificate ? 'rtmps' : 'rtmp'
    // Closing takes no new clients; connections that are already open go on.
    return { server: `${scheme}://127.0.0.1:${port}/app`, close: () => void server.close() }
  }
}

export interface DoorOptions {
  certificate?: { cert: string; key: string }
  /** What becomes of somebody who knocks. */
  pass?(client: Socket, platform: () => Socket): void
}

export interface Door {
  server: string
  close(): void
}

/** Brings two ends together until one of them leaves. */
export function join(client: Socket, platform: () => Socket): void {
  const inside = platform()
  client.pipe(inside).pipe(client)
  // `pipe` passes on an orderly end but not a broken connection, so each side also takes the other
  // down when it closes.
  client.on('close', () => inside.destroy())
  inside.on('close', () => client.destroy())
}

async function listen(server: Server): Promise<number> {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return (server.address() as AddressInfo).port
}

async function freePort(): Promise<number> {
  const server = createServer()
  const port = await listen(server)
  // Waits for the real close, because the port is free for nginx only then.
  await new Promise((closed) => server.close(closed))
  return port
}

async function answers(port: number): Promise<void> {
  const open = () =>
    new Promise<boolean>((resolve) => {
      const socket = connect(port, '127.0.0.1', () => {
        socket.destroy()
        resolve(true)
      }).on('error', () => resolve(false))
    })
  // A refused connection counts as false rather than as an error, so this tries again every 50 ms
  // until nginx takes one.
  while (!(await open())) await new Promise((later) => setTimeout(later, 50))
}
