import type { Socket } from 'node:net'
import { ChunkReader, chunkOf, MessageType, type RtmpMessage } from './rtmp-chunks.ts'
import { readCommand, type Value, writeCommand } from './rtmp-commands.ts'

/** Takes what one program publishes. */
export interface StreamTaker {
  take(message: RtmpMessage): void
  /** Whether the program said goodbye, or its connection broke. */
  end(goodbye: boolean): void
}

const VERSION = 3
const GREETING = 1536
const STREAM = 1
/** Programs take it over for what they send, and small chunks cost both sides much. */
const CHUNK_SIZE = 4096
const WINDOW = 2 ** 22

const number32 = (value: number) => {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return bytes
}

/** Speaks with one program as a platform does. `open` answers nothing for a key that it doesn't know. */
export function receiveStream(socket: Socket, open: (key: string) => StreamTaker | undefined): void {
  const reader = new ChunkReader()
  let greeting: Buffer | undefined = Buffer.alloc(0)
  let taker: StreamTaker | undefined

  function leave(goodbye: boolean): void {
    taker?.end(goodbye)
    taker = undefined
  }

  /** The program sends a version and random bytes, hears its own again, and repeats those that it heard. */
  function greet(bytes: Buffer): Buffer {
    const heard = Buffer.concat([greeting!, bytes])
    const answered = greeting!.length > GREETING
    greeting = heard
    if (heard[0] !== VERSION) throw new Error('This is no RTMP.')
    if (!answered && heard.length > GREETING) {
      socket.write(Buffer.concat([Buffer.of(VERSION), Buffer.alloc(GREETING), heard.subarray(1, 1 + GREETING)]))
    }
    const whole = 1 + 2 * GREETING
    if (heard.length < whole) return Buffer.alloc(0)
    greeting = undefined
    return heard.subarray(whole)
  }

  function tell(level: 'status' | 'error', code: string): void {
    const news = writeCommand('onStatus', 0, null, { level, code: `NetStream.Publish.${code}` })
    socket.write(chunkOf(MessageType.command, news, STREAM))
  }

  function obey(payload: Buffer): void {
    const { name, transaction, stream } = readCommand(payload)
    const answer = (...values: readonly Value[]) =>
      socket.write(chunkOf(MessageType.command, writeCommand('_result', transaction, ...values)))
    if (name === 'connect') {
      socket.write(chunkOf(MessageType.setChunkSize, number32(CHUNK_SIZE)))
      socket.write(chunkOf(MessageType.windowSize, number32(WINDOW)))
      socket.write(chunkOf(MessageType.peerBandwidth, Buffer.concat([number32(WINDOW), Buffer.of(2)])))
      answer({ capabilities: 31 }, { level: 'status', code: 'NetConnection.Connect.Success' })
    } else if (name === 'createStream') {
      answer(null, STREAM)
    } else if (name === 'publish') {
      taker ??= open(stream)
      tell(taker ? 'status' : 'error', taker ? 'Start' : 'BadName')
      if (!taker) socket.end()
    } else if (name === 'FCUnpublish' || name === 'deleteStream') {
      leave(true)
    }
  }

  socket.on('data', (bytes) => {
    try {
      for (const message of reader.push(greeting ? greet(bytes) : bytes)) {
        if (message.type === MessageType.command) obey(message.payload)
        else taker?.take(message)
      }
    } catch {
      socket.destroy()
    }
  })
  socket.on('error', () => {})
  socket.on('close', () => leave(false))
}
