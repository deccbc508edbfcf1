import type { ChildPrograms } from '../../../base/core/main/index.ts'
import type { BroadcastOwner } from '../../shared/main/index.ts'
import { cutFiles, RecordingFinisher } from './recorded-files.ts'
import type { NativeWorkerRuntime } from './recording-backend.ts'

export interface CutRecordingsOptions {
  owner: Pick<BroadcastOwner, 'changed'>
  programs: Pick<ChildPrograms, 'run'>
  /** Where a creator's recordings lie. */
  folder(creatorId: string): Promise<string>
  /** Their encoder, tried on this computer. */
  runtime(creatorId: string): Promise<NativeWorkerRuntime>
}

/** Completes the recordings that a sudden end of the app has cut off, as soon as their creator is there again. */
export class CutRecordings {
  readonly #options: CutRecordingsOptions
  readonly #completed = new Map<string, Promise<number>>()

  constructor(options: CutRecordingsOptions) {
    this.#options = options
    options.owner.changed.add(({ creatorId }) => void (creatorId && this.#of(creatorId)))
  }

  /** How many of this creator can be watched now. Each is told once. */
  async take(creatorId: string): Promise<number> {
    const completed = await this.#of(creatorId)
    this.#completed.set(creatorId, Promise.resolve(0))
    return completed
  }

  /** Once in every run of the app. What can't be completed stays for the next. */
  #of(creatorId: string): Promise<number> {
    const known = this.#completed.get(creatorId) ?? this.#complete(creatorId).catch(() => 0)
    this.#completed.set(creatorId, known)
    return known
  }

  async #complete(creatorId: string): Promise<number> {
    const { folder, runtime, programs } = this.#options
    const files = await cutFiles(await folder(creatorId))
    if (files.length === 0) return 0
    const finisher = new RecordingFinisher(await runtime(creatorId), programs)
    const saved = await Promise.all(files.map((file) => finisher.rescue(file)))
    return saved.filter(({ output }) => output !== undefined).length
  }
}
