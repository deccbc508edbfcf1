/**
 * What moves without end is drawn without end, also where nobody sees it. It rests until its page is seen, and is then
 * where it would have been. What comes to an end may run: the page is whole when its turn comes.
 */
export class RestingMotion {
  readonly #resting = new Map<Animation, Animation['startTime']>()

  constructor() {
    document.addEventListener('animationstart', () => {
      if (document.hidden) this.rest()
    })
  }

  rest(): void {
    for (const motion of document.getAnimations()) {
      const endless = motion.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY
      if (!endless || motion.playState !== 'running' || this.#resting.has(motion)) continue
      this.#resting.set(motion, motion.startTime)
      motion.pause()
    }
  }

  wake(): void {
    for (const [motion, startTime] of this.#resting) {
      // The page may have taken it away meanwhile.
      if (motion.playState !== 'paused') continue
      if (startTime === null) motion.play()
      else motion.startTime = startTime
    }
    this.#resting.clear()
  }
}
