/*
 * Ties one open output to one owner, and carries frames, mixer states and media actions between
 * the two. A call first matches the caller's key against the current binding; after waiting for
 * the output it compares the binding again, since another may have been bound meanwhile. The last
 * frame and the read under way belong to the binding too, so all three are replaced together.
 */
import type { BroadcastMixerState } from '../../devices/mixer.ts'
import type { BroadcastAuthority } from '../../shared/main/index.ts'
import type { MediaAction } from '../media-status.ts'
import type { BroadcastProgramFrame } from '../program-frame.ts'

/** What the creator can see and change of an open output. */
export interface ProgramControls {
  read(): Promise<BroadcastProgramFrame>
  mix(state: BroadcastMixerState): Promise<void>
  control(id: string, action: MediaAction): Promise<void>
}

interface Binding {
  readonly owner: string
  readonly controls: ProgramControls
}

const FRESH_MS = 80
const LARGEST_SIDE = 640
const LONGEST_IMAGE = 1024 * 1024

type Owner = Pick<BroadcastAuthority, 'creatorId' | 'sessionId'>
/**
 * The zero character keeps the two ids apart: joined without it, 'ann1' with '2' and 'ann' with
 * '12' would both give 'ann12'.
 */
const keyOf = ({ creatorId, sessionId }: Owner) => `${creatorId}\0${sessionId}`

function isShowable({ width, height, image }: BroadcastProgramFrame): boolean {
  const fits = [width, height].every((side) => side >= 1 && side <= LARGEST_SIDE)
  return fits && image.length <= LONGEST_IMAGE && image.startsWith('data:image/jpeg;base64,')
}

/** Leads the studio to the output that is open, and nobody but its owner. */
export class BroadcastProgramMonitor {
  #binding: Binding | undefined
  #frame: { at: number; frame: BroadcastProgramFrame } | undefined
  #reading: Promise<BroadcastProgramFrame | undefined> | undefined

  /** Answers how to let go of the output again. */
  bind(owner: Owner, controls: ProgramControls): () => void {
    const binding = { owner: keyOf(owner), controls }
    this.#turnTo(binding)
    return () => {
      // Compares the binding object and not the owner, so when one owner binds twice, the older
      // release can't close the newer output.
      if (this.#binding === binding) this.#turnTo(undefined)
    }
  }

  /** False when this owner has no output open. */
  async mix(owner: Owner, state: BroadcastMixerState): Promise<boolean> {
    const binding = this.#of(owner)
    if (!binding) return false
    await binding.controls.mix(state)
    // The state has already reached the old output here; the error tells the caller that this
    // output is no longer the current one.
    if (binding !== this.#binding) throw new Error('Audio output changed.')
    return true
  }

  async control(owner: Owner, id: string, action: MediaAction): Promise<void> {
    const binding = this.#of(owner)
    if (!binding) throw new Error('Media output is unavailable.')
    await binding.controls.control(id, action)
    if (binding !== this.#binding) throw new Error('Media output changed.')
  }

  /** The latest frame. However many ask, the output is read once in its time. */
  async read(owner: Owner): Promise<BroadcastProgramFrame | undefined> {
    const binding = this.#of(owner)
    if (!binding) return undefined
    if (this.#frame && performance.now() - this.#frame.at < FRESH_MS) return this.#frame.frame
    if (this.#reading) return this.#reading
    const reading = this.#read(binding)
    this.#reading = reading
    try {
      return await reading
    } finally {
      // A change of output may have cleared this field and a newer read may have filled it, so a
      // read clears just its own promise.
      if (this.#reading === reading) this.#reading = undefined
    }
  }

  async #read(binding: Binding): Promise<BroadcastProgramFrame | undefined> {
    const frame = await binding.controls.read().catch(() => undefined)
    // Has to come before the frame is kept, or a late picture of the old output would be shown to
    // the new owner.
    if (binding !== this.#binding) return undefined
    const good = frame && isShowable(frame) ? frame : undefined
    // The age counts from the end of the read. A failed or unshowable frame empties the field, so
    // the next call reads again without waiting 80 ms.
    this.#frame = good && { at: performance.now(), frame: good }
    return good
  }

  #of(owner: Owner): Binding | undefined {
    return this.#binding?.owner === keyOf(owner) ? this.#binding : undefined
  }

  #turnTo(binding: Binding | undefined): void {
    this.#binding = binding
    this.#frame = undefined
    this.#reading = undefined
  }
}
