import type { BroadcastOwner } from '../../shared/main/index.ts'
import type { SoundObservationV1 } from '../../shared/sound-observation.ts'
import { readSoundSource, SoundSourceBindings, soundObservation } from '../../shared/sound-records.ts'

/** Publishes how far an output's sound got, for as long as its creator is the one who broadcasts. */
export class SoundSources {
  readonly #owner: BroadcastOwner
  #bindings = new SoundSourceBindings()

  constructor(owner: BroadcastOwner) {
    this.#owner = owner
    owner.changed.add(() => {
      this.#bindings = new SoundSourceBindings()
    })
  }

  /** Answers what reads the record of that output from now on. It gives nothing as soon as anything is in doubt. */
  publish(output: object): () => SoundObservationV1 | null {
    const check = this.#owner.checkOf(this.#owner.authority)
    const bindings = this.#bindings
    const generation = bindings.bind(output)
    return () => {
      const record = readSoundSource(output)
      if (!record || generation === undefined || bindings !== this.#bindings) return null
      try {
        check()
        return soundObservation({ ...record, source: 1, generation })
      } catch {
        return null
      }
    }
  }
}
