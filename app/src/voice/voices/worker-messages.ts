/** What the main process asks of the voice's own process, and what it hears back. One request is worked on at a time. */

export interface WorkerRequest {
  id: number
  /** "warm" loads the engine and, with a voice, makes that voice ready. "speak" answers with sound. */
  type: 'warm' | 'speak'
  /** Where the voice engine and its runtime are loaded from: module names, or addresses of modules. */
  specifier: string
  transformersSpecifier: string
  /** The folder that keeps the model's files. */
  cacheDir: string
  text?: string
  /** An id of the catalog, without its prefix. */
  voice?: string
  rate?: number
}

export interface WorkerProgress {
  type: 'progress'
  /** 0 to 100; the model's files arrive side by side, so it doesn't only rise. */
  progress: number
}

export type WorkerAnswer = { id: number; ok: true; bytes?: Uint8Array } | { id: number; ok: false; error: string }

export type NaturalTtsWorkerReply = WorkerProgress | WorkerAnswer

/** How fast a line is spoken for a wanted rate; anything that isn't a rate is the usual speed. */
export function speedOf(rate: unknown): number {
  return Math.min(1.5, Math.max(0.6, Number(rate) || 1))
}
