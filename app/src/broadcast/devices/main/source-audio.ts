import {
  broadcastFullscreenAudioKey,
  type ProcessRun,
  parseProcessAudioKey,
  processAudioKey,
} from '../capture-kinds.ts'
import type { BroadcastCaptureBinding } from '../sound-rules.ts'
import type { NativeCaptureWindow } from './native-windows.ts'

interface SourceAudioOptions {
  /** Those of an output that hear a program. */
  bindings: readonly Pick<BroadcastCaptureBinding, 'id' | 'key'>[]
  /** Throws once the output may no longer be read. */
  check(): void
  create(target: ProcessRun): { read(): Buffer; close(): void }
}

interface Source {
  readonly key: string
  /** What it hears now; empty for nothing. */
  target: string
  audio?: ReturnType<SourceAudioOptions['create']>
  /** Rises whenever it hears another program, so that the page drops what it still has of the last one. */
  generation: number
}

/** The programs whose sound one prepared output takes, each heard once however many platforms get it. */
export class BroadcastSourceAudio {
  readonly #options: SourceAudioOptions
  readonly #sources: Map<string, Source>
  #fullscreen: NativeCaptureWindow | undefined
  #closed = false

  constructor(options: SourceAudioOptions) {
    this.#options = options
    this.#sources = new Map(options.bindings.map(({ id, key }) => [id, { key, target: '', generation: 0 }]))
  }

  fullscreen(window?: NativeCaptureWindow): void {
    this.#fullscreen = window?.window === '0' ? undefined : window
  }

  readPacket(id: string): { samples: Buffer; generation: number } {
    this.#options.check()
    if (this.#closed) throw new Error('Source audio was closed.')
    const source = this.#sources.get(id)
    if (!source) throw new Error('Audio source was not prepared.')
    this.#turnTo(source, this.#wantedBy(source))
    if (source.target) source.audio ??= this.#options.create(parseProcessAudioKey(source.target))
    return { samples: source.audio?.read() ?? Buffer.alloc(0), generation: source.generation }
  }

  close(): void {
    this.#closed = true
    for (const { audio } of this.#sources.values()) audio?.close()
    this.#sources.clear()
    this.#fullscreen = undefined
  }

  #turnTo(source: Source, target: string): void {
    if (source.target === target) return
    source.audio?.close()
    delete source.audio
    source.target = target
    source.generation += 1
  }

  /** Whatever is fullscreen isn't heard a second time when the creator has chosen that program anyway. */
  #wantedBy({ key }: Source): string {
    if (key !== broadcastFullscreenAudioKey) return key
    const found = this.#fullscreen ? processAudioKey(this.#fullscreen) : ''
    const chosen = [...this.#sources.values()].some((source) => source.key === found)
    return chosen ? '' : found
  }
}
