/**
 * Holds recent sounds under a key within three bounds: number, bytes and age. The Map's insertion
 * order is the order of use, and outside clear entries come and go through #keep and #drop, which
 * hold the byte count in step. Expired entries leave when they are read or at the next put.
 */
const MOST_ENTRIES = 24
const LIFETIME = 60_000
const USUAL_LIMIT = 8 * 1024 * 1024

/** Keeps what was just spoken for a moment, in memory only. Bytes are copied in and out. */
export class SpeechAudioCache {
  /** The least recently used entry comes first. */
  readonly #entries = new Map<string, { bytes: Uint8Array; expires: number }>()
  readonly #now: () => number
  readonly #limitBytes: number
  #size = 0

  constructor(now: () => number = () => performance.now(), limitBytes = USUAL_LIMIT) {
    this.#now = now
    this.#limitBytes = limitBytes
  }

  get(key: string): Uint8Array | undefined {
    const entry = this.#entries.get(key)
    if (!entry) return undefined
    // Taking the entry out and putting it back moves it to the end; its expiry stays as it was.
    this.#drop(key)
    if (entry.expires <= this.#now()) return undefined
    this.#keep(key, entry)
    return entry.bytes.slice()
  }

  put(key: string, bytes: Uint8Array): void {
    this.#drop(key)
    const now = this.#now()
    for (const [old, { expires }] of this.#entries) if (expires <= now) this.#drop(old)
    // An oversized sound is turned away before it could push out all the others.
    if (bytes.length === 0 || bytes.length > this.#limitBytes) return
    for (const oldest of this.#entries.keys()) {
      if (this.#entries.size < MOST_ENTRIES && this.#size + bytes.length <= this.#limitBytes) break
      this.#drop(oldest)
    }
    this.#keep(key, { bytes: Uint8Array.from(bytes), expires: now + LIFETIME })
  }

  clear(): void {
    this.#entries.clear()
    this.#size = 0
  }

  #keep(key: string, entry: { bytes: Uint8Array; expires: number }): void {
    this.#entries.set(key, entry)
    this.#size += entry.bytes.length
  }

  #drop(key: string): void {
    this.#size -= this.#entries.get(key)?.bytes.length ?? 0
    this.#entries.delete(key)
  }
}
