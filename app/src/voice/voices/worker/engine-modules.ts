/** The calls that the voice's process makes to the two modules it is told to load. A test engine offers the same. */

export interface SpokenAudio {
  /** One channel, from -1 to 1. */
  audio: Float32Array
  sampling_rate: number
}

export interface SpeechEngine {
  generate(text: string, options: { voice: string; speed: number }): Promise<SpokenAudio>
}

export interface LoadedModel {
  dispose(): Promise<unknown>
}

export interface LoadOptions {
  cache_dir: string
  progress_callback(report: { status: string; progress?: number }): void
}

export interface ModelOptions extends LoadOptions {
  dtype: 'q8'
  device: 'cpu'
  session_options: object
}

export interface EngineModule {
  KokoroTTS: new (model: LoadedModel, tokenizer: object) => SpeechEngine
}

export interface RuntimeModule {
  env: { cacheDir: string; useFSCache: boolean; useBrowserCache: boolean }
  StyleTextToSpeech2Model: { from_pretrained(model: string, options: ModelOptions): Promise<LoadedModel> }
  AutoTokenizer: { from_pretrained(model: string, options: LoadOptions): Promise<object> }
}
