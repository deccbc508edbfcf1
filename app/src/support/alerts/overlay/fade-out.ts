const STEP = 20

/** Lets a sound die away, where it would break off in the middle of a note. Answers how to end that early. */
export function fadeOut(player: HTMLMediaElement, milliseconds: number): () => void {
  const { volume } = player
  const end = performance.now() + milliseconds
  const steps = setInterval(() => {
    const left = Math.max(0, end - performance.now())
    player.volume = (volume * left) / milliseconds
    if (left === 0) clearInterval(steps)
  }, STEP)
  return () => clearInterval(steps)
}
