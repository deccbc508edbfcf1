/*
 * Feeds a ProgramPlayer interleaved stereo blocks and draws its output in quanta of 128 frames.
 * The cases cover plain playback and reset, the skip after an overflow, refused input, long drift
 * between two clocks and the smoothness of a tone. They go only through add, play and reset, so
 * the ring and its limits are seen through what is heard.
 */
import { expect, test } from 'vitest'
import { ProgramPlayer } from './program-player.ts'

const QUANTUM = 128
const block = (frames: number, left = 0.5, right = -0.5) =>
  Float32Array.from({ length: frames * 2 }, (_, place) => (place % 2 ? right : left)).buffer

/**
 * The arrays are new and therefore zero. The player leaves places untouched when it has no sound
 * for them, so silence shows up as zeros.
 */
function play(player: ProgramPlayer): [left: Float32Array, right: Float32Array] {
  const output: [Float32Array, Float32Array] = [new Float32Array(QUANTUM), new Float32Array(QUANTUM)]
  player.play(output)
  return output
}

test('a program is heard at once, on its sides, and is silent after a reset', () => {
  const player = new ProgramPlayer()
  player.add(block(256))
  const [left, right] = play(player)
  expect([left[0], right[0], left[127]]).toEqual([0.5, -0.5, 0.5])
  player.reset()
  expect(play(player)[0].some(Boolean)).toBe(false)
})

test('after a busy moment it is heard on without what is too late', () => {
  const player = new ProgramPlayer()
  // Five blocks leave 10,240 frames waiting, and a sixth would make 12,288, above the 12,000
  // allowed. The player skips 10,240 - 6000 = 4240 frames: two whole blocks and 144 frames of the
  // third, hence 0.3.
  for (const loudness of [0.1, 0.2, 0.3, 0.4, 0.5, 0.6]) expect(player.add(block(2048, loudness))).toBe(true)
  expect(play(player)[0][0]).toBeCloseTo(0.3)
})

test('what is no sound is refused', () => {
  // In turn: one and a half frames, no frame, 2049 frames where 2048 are the most, a sample that
  // isn't finite, and no buffer.
  for (const wrong of [new ArrayBuffer(12), new ArrayBuffer(0), new ArrayBuffer(16_392), block(1, Number.NaN), 'sound'])
    expect(new ProgramPlayer().add(wrong)).toBe(false)
})

/** After six minutes the clocks are a third of a second apart; a quarter is more than a player takes. */
test.each([
  ['faster', 1.001],
  ['slower', 0.999],
])('a program whose clock runs %s is heard without a gap', (_, speed) => {
  const player = new ProgramPlayer()
  const quanta = (6 * 60 * 48_000) / QUANTUM
  const packet = block(480)
  // A head start of ten packets, so the first quantum finds about 4800 frames waiting, inside the
  // range that plays at normal speed.
  let owed = 4800
  let silent = 0
  let refused = 0
  const output = [new Float32Array(QUANTUM)]
  for (let quantum = 0; quantum < quanta; quantum += 1) {
    for (owed += QUANTUM * speed; owed >= 480; owed -= 480) if (!player.add(packet)) refused += 1
    output[0]!.fill(0)
    player.play(output)
    // The block is constant and the output was zeroed before, so a zero in the last place means
    // that the queue ran dry within this quantum.
    if (output[0]![QUANTUM - 1] === 0) silent += 1
  }
  expect({ silent, refused }).toEqual({ silent: 0, refused: 0 })
})

test('a tone stays whole while it is drawn out', () => {
  const player = new ProgramPlayer()
  const tone = (frame: number) => Math.sin((2 * Math.PI * 1000 * frame) / 48_000)
  for (const begin of [0, 1950])
    player.add(Float32Array.from({ length: 3900 }, (_, place) => tone(begin + Math.floor(place / 2))).buffer)
  const heard = [play(player), play(player), play(player)].flatMap(([left]) => [...left])
  const steps = heard.slice(1).map((sample, place) => Math.abs(sample - heard[place]!))
  // At 48,000 frames a second, neighbouring samples of a 1000 Hz sine differ by at most 2 * sin(pi
  // / 48), about 0.131. A click where the blocks meet would exceed the limit.
  expect(Math.max(...steps)).toBeLessThan(0.14)
})
