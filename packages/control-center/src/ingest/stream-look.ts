import { spawn } from 'node:child_process'
import type { RtmpMessage } from './rtmp-chunks.ts'
import type { StreamLook } from './seen-stream.ts'

const LIMIT_MS = 5000
const SMALL = 'scale=320:320:force_original_aspect_ratio=decrease'

/** The stream's packets as the beginning of a file. */
function flv(messages: readonly RtmpMessage[]): Buffer {
  const tags = messages.flatMap(({ type, payload }) => {
    const header = Buffer.alloc(11)
    header[0] = type
    header.writeUIntBE(payload.length, 1, 3)
    const size = Buffer.alloc(4)
    size.writeUInt32BE(header.length + payload.length)
    return [header, payload, size]
  })
  return Buffer.concat([Buffer.from('FLV\x01\x05\0\0\0\x09\0\0\0\0', 'latin1'), ...tags])
}

/** Nothing where there is no FFmpeg, or where it can't read the stream. */
export async function lookAt(messages: readonly RtmpMessage[]): Promise<StreamLook | undefined> {
  const picture = ['-map', '0:v:0', '-frames:v', '1', '-vf', SMALL, '-f', 'mjpeg', 'pipe:1']
  const sound = ['-map', '0:a:0?', '-af', 'volumedetect', '-f', 'null', '-']
  const words = ['-hide_banner', '-nostats', '-threads', '1', '-f', 'flv', '-i', 'pipe:0', ...picture, ...sound]
  const program = spawn('ffmpeg', words, { timeout: LIMIT_MS, killSignal: 'SIGKILL' })
  const shown: Buffer[] = []
  let said = ''
  program.stdout.on('data', (bytes) => shown.push(bytes))
  program.stderr.setEncoding('utf8').on('data', (text) => {
    said += text
  })
  program.stdin.on('error', () => {}).end(flv(messages))
  const failed = await new Promise<boolean>((resolve) => {
    program.on('error', () => resolve(true))
    program.on('close', (code) => resolve(code !== 0))
  })
  if (failed || shown.length === 0) return undefined
  const loudest = /max_volume: (-?[\d.]+) dB/.exec(said)?.[1]
  return {
    picture: `data:image/jpeg;base64,${Buffer.concat(shown).toString('base64')}`,
    decibels: loudest === undefined ? null : Number(loudest),
  }
}
