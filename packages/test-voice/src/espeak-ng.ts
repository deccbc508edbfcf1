import { spawn } from 'node:child_process'
import { buffer } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import type { LoadedModel, RuntimeModule, SpeechEngine } from '../../../app/src/voice/voices/worker/engine-modules.ts'

/**
 * Speaks in place of the natural voice where its model can't be had. The voice's own process loads this module as both
 * of the modules that it needs, so everything around the engine is the real thing.
 *
 * A line that contains one of these sentences brings about what it says: "the voice is slow", "the voice fails",
 * "the voice hangs", "the voice crashes".
 */

const RATE = 24_000
const HEADER = 44
const SLOW = 5000

/** espeak-ng writes 16-bit integers, this many a second. */
const SPOKEN_RATE = 22_050
const WORDS_A_MINUTE = 170

const faults: Record<string, () => unknown> = {
  'the voice is slow': () => wait(SLOW),
  'the voice fails': () => Promise.reject(new Error('The test voice was asked to fail.')),
  'the voice hangs': () => new Promise(() => {}),
  'the voice crashes': () => process.abort(),
}

/** The first letters of a voice id tell its accent and its sex; the rest sets it apart by its pitch. */
function voiceOptions(id: string): string[] {
  const accent = id.startsWith('b') ? 'en-gb' : 'en-us'
  const variant = id[1] === 'm' ? 'm3' : 'f2'
  const letters = [...id].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  return ['-v', `${accent}+${variant}`, '-p', String(30 + (letters % 40))]
}

async function run(text: string, options: string[]): Promise<Buffer> {
  const child = spawn('espeak-ng', [...options, '--stdin', '--stdout'], { stdio: ['pipe', 'pipe', 'ignore'] })
  const failed = new Promise<never>((_, reject) => child.on('error', reject))
  child.stdin.on('error', () => {})
  child.stdin.end(text)
  return Promise.race([buffer(child.stdout), failed])
}

function resample(spoken: Buffer): Float32Array {
  const frames = Math.max(0, Math.floor((spoken.length - HEADER) / 2))
  const sampleAt = (frame: number) => spoken.readInt16LE(HEADER + Math.min(frame, frames - 1) * 2) / 32_768
  return Float32Array.from({ length: Math.floor((frames * RATE) / SPOKEN_RATE) }, (_, index) => {
    const place = (index * SPOKEN_RATE) / RATE
    const before = Math.floor(place)
    return sampleAt(before) + (sampleAt(before + 1) - sampleAt(before)) * (place - before)
  })
}

export class KokoroTTS implements SpeechEngine {
  async generate(text: string, { voice, speed }: { voice: string; speed: number }) {
    const said = text.toLowerCase()
    for (const [sentence, act] of Object.entries(faults)) if (said.includes(sentence)) await act()
    const pace = ['-s', String(Math.round(WORDS_A_MINUTE * speed))]
    const audio = resample(await run(text, [...voiceOptions(voice), ...pace]))
    return { audio, sampling_rate: RATE }
  }
}

export const env: RuntimeModule['env'] = { cacheDir: '', useFSCache: false, useBrowserCache: false }

const model: LoadedModel = { dispose: async () => {} }

export const StyleTextToSpeech2Model = { from_pretrained: async () => model }
export const AutoTokenizer = { from_pretrained: async () => ({}) }
