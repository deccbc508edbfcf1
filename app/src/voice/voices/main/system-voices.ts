import { type ExecFileOptionsWithStringEncoding, execFile } from 'node:child_process'

/** An installed Windows voice. */
export interface SystemVoice {
  /** "native:" and the voice's name. */
  id: string
  name: string
}

const MOST_VOICES = 128
const LONGEST_NAME = 256
const LIFETIME = 60_000

const bounds: ExecFileOptionsWithStringEncoding = {
  encoding: 'utf8',
  shell: false,
  windowsHide: true,
  timeout: 5000,
  maxBuffer: 64 * 1024,
}

export type ProgramRunner = (
  program: string,
  input: string[],
  options: ExecFileOptionsWithStringEncoding,
) => Promise<string>

const runProgram: ProgramRunner = (program, input, options) =>
  new Promise((resolve, reject) => {
    execFile(program, input, options, (error, output) => (error ? reject(error) : resolve(output)))
  })

function isVoiceName(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_NAME
}

export async function readWindowsVoiceCatalog(
  program: string,
  run: ProgramRunner = runProgram,
): Promise<SystemVoice[]> {
  const output = await run(program, ['voices'], bounds)
  const names: unknown = JSON.parse(output.replace(/^\uFEFF/, '').trim())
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
      known = { voices, expires: now() + lifetime }
      return voices
    } finally {
      loading = undefined
    }
  }

  return async () => {
    if (known && now() < known.expires) return structuredClone(known.voices)
    loading ??= Promise.resolve().then(read)
    return structuredClone(await loading)
  }
}
