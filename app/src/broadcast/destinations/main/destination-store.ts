/*
 * Keeps a single stream destination in a protected file. Input is validated before it is written,
 * and what is read back passes a check of its own, `savedBroadcastDestination`. `summary`,
 * `status` and `save` answer with the server alone, while `resolve` hands out the whole
 * destination, key included.
 */
import type { BroadcastDestination } from '../../shared/ingest.ts'
import { savedBroadcastDestination, validateBroadcastDestination } from '../destination.ts'
import type { BroadcastDestinationSummary } from '../routes.ts'
import { ProtectedFile, type ProtectedFileOptions, storageUnavailable } from './protected-file.ts'

const LARGEST = 32 * 1024

export const savedDestinationUnreadable = 'Saved stream destination could not be opened. Enter it again in Tavrin.'

/** The one destination of older releases. It becomes the first output, and stays as it is. */
export class BroadcastDestinationStore {
  readonly #check: () => void
  readonly #file: ProtectedFile<BroadcastDestination>

  constructor(options: Omit<ProtectedFileOptions, 'largest'>) {
    this.#check = options.check
    this.#file = new ProtectedFile({ ...options, largest: LARGEST }, savedBroadcastDestination)
  }

  async summary(): Promise<BroadcastDestinationSummary> {
    const saved = await this.#file.read(savedDestinationUnreadable)
    // No file at all gives `configured: false` and an empty server; a file that can't be read
    // throws one line earlier.
    return { configured: saved !== undefined, server: saved?.server ?? '' }
  }

  /** Never fails for what is on the disk: whoever streams must still see their Stop button. */
  async status(): Promise<BroadcastDestinationSummary> {
    this.#check()
    if (!this.#file.available) return { configured: false, server: '', issue: 'storage' }
    try {
      return await this.summary()
    } catch {
      // The read may have failed because the creator changed meanwhile. Asking again lets that
      // error through, so it isn't reported as a damaged file.
      this.#check()
      return { configured: false, server: '', issue: 'saved' }
    }
  }

  async resolve(): Promise<BroadcastDestination> {
    if (!this.#file.available) throw new Error(storageUnavailable)
    const saved = await this.#file.read(savedDestinationUnreadable)
    if (!saved) throw new Error('Add your stream destination in Tavrin first.')
    return saved
  }

  async save(input: unknown): Promise<BroadcastDestinationSummary> {
    const destination = validateBroadcastDestination(input)
    await this.#file.write(destination)
    return { configured: true, server: destination.server }
  }
}
