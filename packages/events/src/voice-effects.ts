import { encodeWav, parseWav, samplesAt, type Wav } from './wav.ts'

export type VoiceEffect = 'robot' | 'space-radio' | 'arcade'

/** A natural voice that is spoken by another one and then changed. */
export interface FunVoicePreset {
  id: string
  name: string
  detail: string
}

const BASE_VOICE = 'af_heart'

export const funVoicePresets: readonly FunVoicePreset[] = [
  { id: 'qiv_robot', name: 'Robot', detail: 'Metallic machine voice' },
  { id: 'qiv_space_radio', name: 'Space Radio', detail: 'Crackling voice from orbit' },
  { id: 'qiv_arcade', name: 'Arcade', detail: 'Voice of an old game machine' },
]

const effects: Readonly<Record<string, VoiceEffect>> = {
  qiv_robot: 'robot',
  qiv_space_radio: 'space-radio',
  qiv_arcade: 'arcade',
}

/** The engine's voice under a fun voice, and what is done to it; nothing for any other voice. */
export function funVoice(id: string): { base: string; effect: VoiceEffect } | undefined {
  const effect = Object.hasOwn(effects, id) ? effects[id] : undefined
  return effect && { base: BASE_VOICE, effect }
}

function firstChannel(bytes: Uint8Array, { channels, align, format, dataStart, dataSize }: Wav): Float32Array {
  const samples = samplesAt(bytes, dataStart, format)
  return Float32Array.from({ length: dataSize / align }, (_, frame) => samples.read(frame * channels))
}

/** Two poles at one frequency: what lies below it ("high") or above it ("low") is taken away. */
function pass(kind: 'high' | 'low', frequency: number, samples: Float32Array, rate: number): Float32Array {
  const angle = (2 * Math.PI * frequency) / rate
  const cosine = Math.cos(angle)
  const spread = Math.sin(angle) / Math.SQRT2
  const edge = kind === 'low' ? 1 - cosine : -(1 + cosine)
  const outer = Math.abs(edge) / 2 / (1 + spread)
  const middle = edge / (1 + spread)
  const first = (-2 * cosine) / (1 + spread)
  const second = (1 - spread) / (1 + spread)
  let [x1, x2, y1, y2] = [0, 0, 0, 0]
  return samples.map((x) => {
    const y = outer * (x + x2) + middle * x1 - first * y1 - second * y2
    ;[x1, x2, y1, y2] = [x, x1, y, y1]
    return y
  })
}

/** A hum that chops the voice, and an echo so short that it rings like a tin. */
function robot(samples: Float32Array, rate: number): Float32Array {
  const delay = Math.round(rate * 0.0085)
  const rung = new Float32Array(samples.length)
  for (const [index, sample] of samples.entries()) {
    const hum = Math.sin((2 * Math.PI * 62 * index) / rate)
    rung[index] = sample * (0.45 + 0.55 * hum) + 0.55 * (rung[index - delay] ?? 0)
  }
  return rung
}

/** A narrow, overdriven channel that crackles only while somebody speaks. */
function spaceRadio(samples: Float32Array, rate: number): Float32Array {
  const narrow = pass('low', 2600, pass('high', 500, samples, rate), rate)
  let level = 0
  let seed = 1
  const crackling = narrow.map((sample) => {
    level = Math.max(Math.abs(sample), level * 0.999)
    seed = (seed * 48_271) % 2_147_483_647
    return Math.tanh(sample * 6) * 0.5 + (seed / 1_073_741_824 - 1) * level * 0.25
  })
  return pass('low', 3200, crackling, rate)
}

/** Few steps in time and in loudness, as a game machine's chip had them. */
function arcade(samples: Float32Array, rate: number): Float32Array {
  const hold = Math.max(1, Math.round(rate / 6000))
  const loudest = peak(samples)
  const step = loudest / 20 || 1
  return samples.map((_, index) => Math.round(samples[index - (index % hold)]! / step) * step)
}

const processing: Record<VoiceEffect, (samples: Float32Array, rate: number) => Float32Array> = {
  robot,
  'space-radio': spaceRadio,
  arcade,
}

function peak(samples: Float32Array): number {
  return samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0)
}

function energy(samples: Float32Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0))
}

/** As loud as the voice was before, as far as that fits without clipping. */
function levelled(changed: Float32Array, original: Float32Array): Float32Array {
  const gain = Math.min(energy(original) / (energy(changed) || 1), 0.98 / (peak(changed) || 1))
  return changed.map((sample) => sample * gain)
}

/** The same line with the effect, in one channel. */
export function applyVoiceEffect(bytes: Uint8Array, effect: VoiceEffect): Uint8Array {
  const wav = parseWav(bytes)
  if (!wav) throw new Error('The voice effect could not be applied to this message.')
  const samples = firstChannel(bytes, wav)
  return encodeWav(levelled(processing[effect](samples, wav.rate), samples), wav.rate)
}
