import { execFile } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { ChildPrograms } from '../../app/src/base/core/main/index.ts'
import { createTestSource } from '../../app/src/broadcast/encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../../app/src/broadcast/encoding/video-settings.ts'
import { BroadcastLiveSession } from '../../app/src/broadcast/live/main/live-session.ts'
import { askHand } from '../hand.ts'
import { end, launchControlCenter } from '../launch.ts'
import { middle } from './middle.ts'

const size = { width: 1920, height: 1080 }
const OUTPUTS = [1, 2, 3, 4, 5, 6]
const PICTURES = 6
const ROUNDS = 3
const ROUND_MS = 5000
/** A stream runs for hours: what its start leaves to compile and to collect is no part of the figure. */
const SETTLE_MS = 3000

const wait = (milliseconds: number) => new Promise((later) => setTimeout(later, milliseconds))

/**
 * An encoder that costs nothing, so that the computer is free for what is measured: it throws its pictures away and gives
 * a stream that was encoded before.
 */
const encoder = (stream: string) => `#!/bin/sh
case " $* " in *" pipe:4 "*) ;; *) exec ffmpeg "$@" ;; esac
exec 5<&0
cat <&3 > /dev/null &
ffmpeg -v error -nostdin -re -stream_loop -1 -i '${stream}' -c copy -progress pipe:1 -f flv pipe:4 &
cat <&5 > /dev/null
kill $!
`

async function prepareEncoder(folder: string): Promise<string> {
  const stream = join(folder, 'encoded.flv')
  const picture = ['-f', 'lavfi', '-i', `nullsrc=s=${size.width}x${size.height}:r=30,geq=random(1)*255:128:128`]
  const video = [
    '-c:v',
    'libx264',
    '-preset',
    'ultrafast',
    '-g',
    '60',
    '-b:v',
    '6M',
    '-maxrate',
    '6M',
    '-bufsize',
    '6M',
  ]
  const sound = ['-f', 'lavfi', '-i', 'sine=1000:r=48000', '-c:a', 'aac', '-b:a', '160k']
  await promisify(execFile)('ffmpeg', [
    '-v',
    'error',
    ...picture,
    ...sound.slice(0, 4),
    ...video,
    ...sound.slice(4),
    '-t',
    '4',
    stream,
  ])
  const program = join(folder, 'encoder')
  await writeFile(program, encoder(stream), { mode: 0o755 })
  return program
}

/** Of this process, in milliseconds for a second. */
async function processorTime(): Promise<number> {
  await wait(SETTLE_MS)
  const before = process.cpuUsage()
  const from = performance.now()
  await wait(ROUND_MS)
  const { user, system } = process.cpuUsage(before)
  return (user + system) / (performance.now() - from)
}

/**
 * What the main process does for six outputs of one canvas, as a multiple of what it does for one, and its memory after
 * the last round as a multiple of that after the first.
 */
export async function sixOutputs(): Promise<{ work: number; memory: number }> {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-six-outputs-'))
  const ffmpeg = await prepareEncoder(folder)
  const center = await launchControlCenter(join(folder, 'center'), 0)
  const { server } = (await askHand(center, { do: 'streams' })) as { server: string }
  const programs = new ChildPrograms()
  const pictures = Array.from({ length: PICTURES }, () => Buffer.alloc(size.width * size.height * 4))
  const session = new BroadcastLiveSession({
    runtime: {
      ffmpeg,
      ffprobe: 'ffprobe',
      outputRoot: folder,
      encoder: 'h264_mf',
      videoSettings: defaultBroadcastVideoSettings(),
    },
    programs,
    check() {},
    verifyRoutes: async () => {},
    async openOutput() {
      const source = createTestSource({ size })
      const begun = performance.now()
      const sample = () => {
        const sequence = Math.floor(((performance.now() - begun) * 30) / 1000)
        return { sequence, pixels: pictures[sequence % PICTURES]! }
      }
      return Object.assign(source, { sample })
    },
    onState() {},
    onLive() {},
  })
  const routes = OUTPUTS.map((number) => ({
    id: String(number),
    name: String(number),
    canvas: 'landscape' as const,
    enabled: true,
    platform: 'custom' as const,
    destination: { server, key: `tavrin-${number}` },
  }))
  const ratios: number[] = []
  const memory: number[] = []
  try {
    for (let round = 0; round < ROUNDS; round += 1) {
      session.startRoutes('plan', routes, true, undefined, true)
      while (session.state.outputs.filter(({ live }) => live).length < routes.length) {
        if (session.state.phase === 'failed') throw new Error('The outputs did not go live.')
        await wait(100)
      }
      const six = await processorTime()
      memory.push(process.memoryUsage().rss)
      for (const { id } of routes.slice(1)) await session.stop(id)
      ratios.push(six / (await processorTime()))
      await session.stop()
    }
  } finally {
    programs.killAll()
    await end(center.process)
    await rm(folder, { recursive: true, force: true })
  }
  return { work: middle(ratios), memory: memory.at(-1)! / memory[0]! }
}

if (process.argv[1] === import.meta.filename) console.log(await sixOutputs())
