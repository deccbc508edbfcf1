import { once } from 'node:events'
import { connect, type Socket } from 'node:net'

/** Requests of the X protocol, and of its extension that reports what is drawn. */
const QUERY_EXTENSION = 98
const DAMAGE = { version: 0, create: 1, subtract: 3 }
/** One report for everything that was drawn since the last one was answered. */
const BOUNDING_BOX = 2
const MESSAGE = 32

const padded = (length: number) => (length + 3) & ~3

export interface Area {
  x: number
  y: number
  width: number
  height: number
}

/** The answers of an X server come one after the other, each of a length known beforehand. */
class Answers {
  readonly #socket: Socket
  #unread: Buffer = Buffer.alloc(0)

  constructor(socket: Socket) {
    this.#socket = socket
  }

  async take(length: number): Promise<Buffer> {
    while (this.#unread.length < length) {
      const [chunk] = (await once(this.#socket, 'data')) as [Buffer]
      this.#unread = Buffer.concat([this.#unread, chunk])
    }
    const taken = this.#unread.subarray(0, length)
    this.#unread = this.#unread.subarray(length)
    return taken
  }
}

function request(code: number, detail: number, ...words: number[]): Buffer {
  const bytes = Buffer.alloc(4 + 4 * words.length)
  bytes.set([code, detail])
  bytes.writeUInt16LE(1 + words.length, 2)
  for (const [at, word] of words.entries()) bytes.writeUInt32LE(word, 4 + 4 * at)
  return bytes
}

/** Greets the server; answers the screen's own window, and the first number that we may give to something of ours. */
async function greet(socket: Socket, answers: Answers): Promise<{ root: number; free: number }> {
  socket.write(Buffer.from([0x6c, 0, 11, 0, 0, 0, 0, 0, 0, 0, 0, 0]))
  const head = await answers.take(8)
  const about = await answers.take(4 * head.readUInt16LE(6))
  if (head[0] !== 1) throw new Error('The virtual screen refused the connection.')
  const screens = 32 + padded(about.readUInt16LE(16)) + 8 * about[21]!
  return { root: about.readUInt32LE(screens), free: about.readUInt32LE(4) }
}

/** Tells what changes on an X server's screen, until the answered function is called. */
export async function watchScreen(display: string, changed: (area: Area) => void): Promise<() => void> {
  const socket = connect(`/tmp/.X11-unix/X${display}`)
  socket.on('error', () => socket.destroy())
  const answers = new Answers(socket)
  const { root, free } = await greet(socket, answers)
  const name = Buffer.from('DAMAGE\0\0')
  socket.write(request(QUERY_EXTENSION, 0, 'DAMAGE'.length, name.readUInt32LE(0), name.readUInt32LE(4)))
  const extension = (await answers.take(MESSAGE))[9]!
  socket.write(request(extension, DAMAGE.version, 1, 1))
  await answers.take(MESSAGE)
  socket.write(request(extension, DAMAGE.create, free, root, BOUNDING_BOX))

  async function listen(): Promise<void> {
    while (true) {
      const report = await answers.take(MESSAGE)
      socket.write(request(extension, DAMAGE.subtract, free, 0, 0))
      const [x, y] = [report.readInt16LE(16), report.readInt16LE(18)]
      changed({ x, y, width: report.readUInt16LE(20), height: report.readUInt16LE(22) })
    }
  }
  listen().catch(() => {})
  return () => socket.destroy()
}
