import type { BroadcastFrameSample } from '../../shared/canvas-source.ts'

/**
 * A picture whose memory is free as soon as its last reader has let go. Pictures are so large that, left to the garbage
 * collector, they make it stop the app ten times a second.
 */
export class HeldFrame implements BroadcastFrameSample {
  readonly sequence: number
  readonly pixels: Buffer
  #readers = 0

  constructor(sequence: number, pixels: Buffer) {
    this.sequence = sequence
    this.pixels = pixels
  }

  hold(): void {
    this.#readers += 1
  }

  letGo(): void {
    this.#readers -= 1
    if (this.#readers === 0) (this.pixels.buffer as ArrayBuffer).transfer(0)
  }
}
