/*
 * Builds the list of natural voices from the fun presets and two fixed tables, and answers
 * questions about it. Catalog ids are bare, while the window gets them with the prefix "natural:".
 * Any saved or requested id can be brought back to a bare one that the catalog holds.
 */
import { funVoicePresets } from '@qiv/events/voice-effects'
import { DEFAULT_VOICE } from './natural-voice-choice.ts'

export interface NaturalVoiceOption {
  /** Without the prefix "natural:". */
  id: string
  name: string
  detail: string
  recommended: boolean
}

/** A voice as the window offers it. */
export interface OfferedVoice extends NaturalVoiceOption {
  /**
   * Not stored in the catalog; it is worked out from the presets when the voices are offered.
   */
  fun: boolean
}

/**
 * The default voice must stay in one of these tables, because unknown ids fall back to it without
 * a further check.
 */
const recommended: readonly [id: string, name: string, detail: string][] = [
  [DEFAULT_VOICE, 'Heart', 'Warm American female'],
  ['af_bella', 'Bella', 'Expressive American female'],
  ['af_nicole', 'Nicole', 'Professional American female'],
  ['bf_emma', 'Emma', 'Natural British female'],
  ['af_aoede', 'Aoede', 'Bright American female'],
  ['af_kore', 'Kore', 'Confident American female'],
  ['af_sarah', 'Sarah', 'Clear American female'],
  ['am_fenrir', 'Fenrir', 'Energetic American male'],
  ['am_michael', 'Michael', 'Natural American male'],
  ['am_puck', 'Puck', 'Upbeat American male'],
  ['bf_isabella', 'Isabella', 'Polished British female'],
  ['bm_fable', 'Fable', 'Expressive British voice'],
  ['bm_george', 'George', 'Natural British male'],
]

const others: typeof recommended = [
  ['af_nova', 'Nova', 'Modern American female'],
  ['af_alloy', 'Alloy', 'Balanced American voice'],
  ['af_jessica', 'Jessica', 'Casual American female'],
  ['af_river', 'River', 'Relaxed American voice'],
  ['af_sky', 'Sky', 'Light American female'],
  ['bf_alice', 'Alice', 'Classic British female'],
  ['bf_lily', 'Lily', 'Soft British female'],
  ['bm_daniel', 'Daniel', 'Warm British male'],
  ['bm_lewis', 'Lewis', 'Classic British male'],
  ['am_adam', 'Adam', 'Deep American male'],
  ['am_liam', 'Liam', 'Friendly American male'],
]

/**
 * The order is what the window receives: fun voices, then recommended ones, then the others. With
 * three presets that makes 3 + 13 + 11 = 27.
 */
export const naturalVoiceCatalog: readonly NaturalVoiceOption[] = [
  ...funVoicePresets.map((preset) => ({ ...preset, recommended: false })),
  ...recommended.map(([id, name, detail]) => ({ id, name, detail, recommended: true })),
  ...others.map(([id, name, detail]) => ({ id, name, detail, recommended: false })),
]

/** The catalog's id for any voice id; the default voice's for one that isn't in the catalog. */
export function resolveNaturalVoice(voiceId: unknown): string {
  // Only the prefix "natural:" is taken off. An id such as "native:Zira" stays whole, matches
  // nothing and gives the default.
  const id = String(voiceId ?? '').replace(/^natural:/, '')
  return naturalVoiceCatalog.some((voice) => voice.id === id) ? id : DEFAULT_VOICE
}

/**
 * Answers new objects, so a caller can change them without touching the catalog. The fun voices
 * are looked up by bare id: "af_bella" becomes "natural:af_bella" with fun false.
 */
export function offeredVoices(): OfferedVoice[] {
  const fun = new Set(funVoicePresets.map(({ id }) => id))
  return naturalVoiceCatalog.map((voice) => ({ ...voice, id: `natural:${voice.id}`, fun: fun.has(voice.id) }))
}
