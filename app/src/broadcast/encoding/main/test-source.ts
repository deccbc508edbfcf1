import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource, BroadcastFrameSample } from '../../shared/canvas-source.ts'
import { BROADCAST_AUDIO_RATE, type BroadcastPcmPacket, PACKET_FRAMES } from '../../shared/sound.ts'
import { paintTestPicture } from './test-picture.ts'

const SURFACE: CanvasSize = { width: 3000, height: 1920 }
const PACKET_MS = (PACKET_FRAMES * 1000) / BROADCAST_AUDIO_RATE
const TONE_HZ = 1000
const LOUDNESS = 0.25
/** So long the picture flashes and the tone sounds at the start of every second: together, wherever they are seen. */
export const FLASH_MS = 100

export interface TestSourceOptions {
  /** One canvas of this size, or both. */
  size: CanvasSize | Record<BroadcastCanvas, CanvasSize>
  fps?: 30 | 60
  hasAudio?: boolean
  /** Milliseconds that never go back. */
  now?(): number
}

/**
 * Gives a picture that counts and a tone that beeps, without a window, a camera or a creator: whatever lies behind an
 * encoder can be tried with it. The counter can be read by eye and, from its row of light and dark squares, by a program.
 */
export function createTestSource(options: TestSourceOptions): BroadcastCanvasSource {
  const { size, fps = 30, hasAudio = true, now = () => performance.now() } = options
  const sizes = 'width' in size ? undefined : size
  const dimensions = 'width' in size ? size : SURFACE
  const begun = now()
  const shown = new Map<BroadcastCanvas | undefined, BroadcastFrameSample>()
  const scenes = new Map<BroadcastCanvas | undefined, string>()
  let closed = false
  let soundFrom: number | undefined
  let packets = 0

  /** The picture of this moment. It is painted when somebody looks, so that a slow reader costs nothing. */
  function sampleOf(size: CanvasSize, canvas?: BroadcastCanvas): BroadcastFrameSample {
    if (closed) throw new Error('The test picture was closed.')
    const sequence = Math.floor(((now() - begun) * fps) / 1000)
    const last = shown.get(canvas)
    if (last?.sequence === sequence) return last
    const lit = ((sequence * 1000) / fps) % 1000 < FLASH_MS
    const scene = scenes.get(canvas) ?? scenes.get(undefined) ?? ''
    const sample = { sequence, pixels: paintTestPicture(size, { counter: sequence, lit, scene }) }
    shown.set(canvas, sample)
    return sample
  }

  /** The tone follows the picture's clock, not its own. */
  function packet(sequence: number, from: number): BroadcastPcmPacket {
    const samples = new Float32Array(PACKET_FRAMES * 2)
    for (let frame = 0; frame < PACKET_FRAMES; frame += 1) {
      const ms = from + ((sequence * PACKET_FRAMES + frame) * 1000) / BROADCAST_AUDIO_RATE
      if (ms % 1000 < FLASH_MS)
        samples.fill(LOUDNESS * Math.sin((ms * TONE_HZ * 2 * Math.PI) / 1000), frame * 2, frame * 2 + 2)
    }
    return { sequence, samples }
  }

  return {
    dimensions,
    hasAudio,
    immutableVideoFrames: true,
    sample: () => sampleOf(dimensions),
    ...(sizes && {
      sampleCanvas: (canvas: BroadcastCanvas) => sampleOf(sizes[canvas], canvas),
      canvasDimensions: (canvas: BroadcastCanvas) => sizes[canvas],
    }),
    async take(scene, canvas) {
      if (!canvas) scenes.clear()
      scenes.set(canvas, scene)
    },
    async startAudio() {
      soundFrom ??= now() - begun
    },
    async pullAudio() {
      if (closed || soundFrom === undefined || now() - begun < soundFrom + (packets + 1) * PACKET_MS) return null
      packets += 1
      return packet(packets - 1, soundFrom)
    },
    isClosed: () => closed,
    close() {
      closed = true
      shown.clear()
    },
  }
}
