import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { WorkerRequest } from '../worker-messages.ts'
import type { EngineModule, LoadOptions, RuntimeModule, SpeechEngine } from './engine-modules.ts'

export const MODEL = 'onnx-community/Kokoro-82M-v1.0-ONNX'

/**
 * Whether a file on this computer was cut short, by what the runtime says of a model and of a settings file. One that
 * can't be fetched is no reason to throw away the others, which are large.
 */
function isDamage(error: unknown): boolean {
  return error instanceof SyntaxError || /protobuf parsing failed/i.test(String(error))
}

/** Two threads that sleep while they wait: games and the broadcast need the processor more than the voice does. */
function naturalVoiceCpuSessionOptions() {
  return {
    intraOpNumThreads: 2,
    interOpNumThreads: 1,
    executionMode: 'sequential',
    extra: { session: { intra_op: { allow_spinning: '0' }, inter_op: { allow_spinning: '0' } } },
  }
}

async function loadParts(runtime: RuntimeModule, engine: EngineModule, options: LoadOptions): Promise<SpeechEngine> {
  const session = { dtype: 'q8', device: 'cpu', session_options: naturalVoiceCpuSessionOptions() } as const
  const [model, tokenizer] = await Promise.allSettled([
    runtime.StyleTextToSpeech2Model.from_pretrained(MODEL, { ...options, ...session }),
    runtime.AutoTokenizer.from_pretrained(MODEL, options),
  ])
  if (model.status === 'rejected') throw model.reason
  if (tokenizer.status === 'rejected') {
    await model.value.dispose().catch(() => {})
    throw tokenizer.reason
  }
  // The engine's own loader takes no session options.
  return new engine.KokoroTTS(model.value, tokenizer.value)
}

/** Loads the voice, and fetches its model's files when they aren't on this computer yet. */
export async function loadEngine(request: WorkerRequest, tell: (progress: number) => void): Promise<SpeechEngine> {
  const { specifier, transformersSpecifier, cacheDir } = request
  const [engine, runtime] = await Promise.all([
    import(specifier) as Promise<EngineModule>,
    import(transformersSpecifier) as Promise<RuntimeModule>,
  ])
  Object.assign(runtime.env, { cacheDir, useFSCache: true, useBrowserCache: false })
  const options: LoadOptions = {
    cache_dir: cacheDir,
    progress_callback({ status, progress }) {
      if (status === 'progress' && Number.isFinite(progress)) tell(Math.round(progress!))
    },
  }
  try {
    return await loadParts(runtime, engine, options)
  } catch (error) {
    if (!isDamage(error)) throw error
    // A process that is ended while it fetches leaves half a file, which the runtime would take for a whole one for ever.
    await rm(join(cacheDir, MODEL), { recursive: true, force: true })
    return loadParts(runtime, engine, options)
  }
}
