/*
 * Asks a helper program for the installed voices, checks its JSON and turns the names into ids and
 * labels. A separate cache wraps any such loader: callers who come during a reading wait for the
 * same one, and later callers get the kept list until it expires.
 */
import type { ChildPrograms } from '../../../base/core/main/index.ts'

/** An installed Windows voice. */
export interface SystemVoice {
  /** "native:" and the voice's name. */
  id: string
  name: string
}

const MOST_VOICES = 128
const LONGEST_NAME = 256
const LIFETIME = 60_000

const bounds = { limit: 5000, most: 64 * 1024 }

function isVoiceName(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_NAME
}

export async function readWindowsVoiceCatalog(
  programs: Pick<ChildPrograms, 'run'>,
  program: string,
): Promise<SystemVoice[]> {
  const output = await programs.run(program, ['voices'], bounds)
  const names: unknown = JSON.parse(output.replace(/^\uFEFF/, '').trim())
  // One wrong name refuses the whole list. Repeated names still count towards the limit, as they
  // are dropped only afterwards.
  if (!Array.isArray(names) || names.length > MOST_VOICES || !names.every(isVoiceName)) {
    throw new Error('Windows voice discovery returned an invalid list.')
  }
  return [...new Set(names)].map((name) => ({ id: `native:${name}`, name: `${name} (Windows)` }))
}

/** Shares one reading among all who ask within a minute. A failed one isn't kept. */
export function createSystemVoiceCatalog(
  load: () => Promise<SystemVoice[]>,
  now = () => performance.now(),
  lifetime = LIFETIME,
): () => Promise<SystemVoice[]> {
  let known: { voices: SystemVoice[]; expires: number } | undefined
  let loading: Promise<SystemVoice[]> | undefined

  async function read(): Promise<SystemVoice[]> {
    try {
      const voices = structuredClone(await load())
      // The lifetime counts from the end of the reading, not from its start.
      known = { voices, expires: now() + lifetime }
      return voices
    } finally {
      // Cleared after a failure too, so the next caller starts a new reading.
      loading = undefined
    }
  }

  return async () => {
    if (known && now() < known.expires) return structuredClone(known.voices)
    // Starting a step later lets the assignment happen first. If the loader threw at once, the
    // cleanup would otherwise run before it, and the rejected promise would stay here for good.
    loading ??= Promise.resolve().then(read)
    return structuredClone(await loading)
  }
}
