import { type BroadcastAudioLevel, broadcastAudioLevel } from '../audio-level.ts'

const WINDOW = 512

/** Measures one part of the mix whenever somebody looks. */
export class SoundMeter {
  readonly #id: string
  readonly #input: ChannelSplitterNode
  readonly #sides: readonly AnalyserNode[]
  readonly #samples = new Float32Array(WINDOW * 2)

  constructor(context: AudioContext, id: string) {
    this.#id = id
    // Each side on its own: two that are opposite would look silent together.
    this.#input = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    // What leads nowhere is measured late or not at all.
    const unheard = new GainNode(context, { gain: 0 })
    unheard.connect(context.destination)
    this.#sides = [0, 1].map((side) => {
      const analyser = new AnalyserNode(context, { fftSize: WINDOW })
      this.#input.connect(analyser, side)
      analyser.connect(unheard)
      return analyser
    })
  }

  measure(sound: AudioNode): void {
    sound.connect(this.#input)
  }

  read(): BroadcastAudioLevel {
    for (const [side, analyser] of this.#sides.entries())
      analyser.getFloatTimeDomainData(this.#samples.subarray(side * WINDOW, (side + 1) * WINDOW))
    return broadcastAudioLevel(this.#id, this.#samples)
  }
}
