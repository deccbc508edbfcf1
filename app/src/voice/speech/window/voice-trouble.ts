import { Listeners } from '../../../base/core/listeners.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { naturalVoiceReadinessText } from '../../voices/voice-texts.ts'
import type { SpeechOutput } from './dispatcher/speech-output.ts'

const SKIPPED = 'Your Tavrin’s voice can’t speak right now. It tries again with the next message.'

/** Why the assistant can't be heard, for every place that would otherwise call its voice ready. */
export class VoiceTrouble {
  readonly changed = new Listeners<void>()
  readonly #output: SpeechOutput
  readonly #status: Pick<StatusView, 'current' | 'sessionActive'>
  /** How many messages in a row got no sound. One alone may only have come at a busy moment. */
  #silent = 0
  #told = ''

  constructor(output: SpeechOutput, status: Pick<StatusView, 'current' | 'sessionActive'>) {
    this.#output = output
    this.#status = status
    output.changed.add(() => this.#tell())
  }

  /** Takes in how the last message went. */
  heard(spoken: boolean): void {
    this.#silent = spoken ? 0 : this.#silent + 1
    this.#tell()
  }

  /** Empty while the voice can be heard. Before a stream, one that isn't ready yet is no trouble. */
  get sentence(): string {
    const { current, sessionActive } = this.#status
    if (this.#output.blocked) return this.#output.blocked
    if (!sessionActive) return ''
    if (current?.naturalVoiceState === 'failed') return naturalVoiceReadinessText(current)
    return this.#silent > 1 ? SKIPPED : ''
  }

  #tell(): void {
    if (this.sentence === this.#told) return
    this.#told = this.sentence
    void this.changed.tell()
  }
}
