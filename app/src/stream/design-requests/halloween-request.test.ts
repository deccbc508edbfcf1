/*
 * Checks how plain sentences turn into a Halloween design, from a first draft through later
 * refinements. The two helpers feed a design back in as the current one, so the tests can follow a
 * chain of requests. They pin the step sizes, the ends of the ranges, the words that could be read
 * the wrong way round, and the refusal of unknown words.
 */
import { expect, test } from 'vitest'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import { draftHalloweenDesign } from './halloween-request.ts'
import { halloweenWords } from './halloween-words.ts'

function draft(prompt: string, current?: StreamDesignSettings) {
  const result = draftHalloweenDesign(prompt, current)
  if (!result.ok) throw new Error(result.message)
  return result
}

/**
 * Repeats one request a hundred times, each on the result of the one before, which is enough to
 * push an amount to the end of its range.
 */
function often(prompt: string, design: StreamDesignSettings): StreamDesignSettings {
  return Array.from({ length: 100 }).reduce((now: StreamDesignSettings) => draft(prompt, now).design, design)
}

test('a look is refined sentence by sentence', () => {
  const first = draft('Can you make me a Halloween-inspired overlay with purple and orange glow?').design
  const before = structuredClone(first)
  // Three parts, one step each: gentler takes glow from 35 to 20 and motionSpeed from 6 to 8,
  // fewer bats takes spookyFrequency from 30 to 60, and the thinner frame goes from 5 to 3.
  const { design, changed, summary } = draft('gentler and fewer bats with a thinner frame', first)
  expect(design).toMatchObject({
    ...{ primary: '#b88aff', secondary: '#ffa348', glow: 20, thickness: 3 },
    ...{ motionSpeed: 8, spookyFrequency: 60, spookyIntensity: 'subtle' },
  })
  // The copy taken earlier shows that refining leaves the given design untouched.
  expect([changed, summary.includes('Fewer bats.'), first]).toEqual([true, true, before])
  const third = draft('no animation', design).design
  expect(third).toMatchObject({ motion: false, spookyReactions: false, spookyRewards: false, thickness: 3 })
  expect(draft('animate, moonlight colors', third).design).toMatchObject({ motion: true, primary: '#a8cfff' })
})

test('steps end with their ranges, and the creator hears it', () => {
  const fresh = draft('Halloween inspired').design
  const most = often('more glow, thinner frame and more bats', fresh)
  expect(most).toMatchObject({ glow: 100, thickness: 1, spookyFrequency: 10 })
  expect(draft('more glow, thinner frame and more bats', most)).toMatchObject({
    changed: false,
    summary: [expect.stringContaining('Nothing changed')],
  })
  const least = often('less glow, thicker frame and slower', most)
  expect(least).toMatchObject({ glow: 0, thickness: 16, motionSpeed: 12, spookyFrequency: 90 })
  expect(draft('no glow', fresh).design.glow).toBe(0)
})

test.each([
  ['less animation', { motion: false, motionSpeed: 8 }],
  ['turn on the glow', { glow: 35 }],
  ['no border', { thickness: 1 }],
])('“%s” is never taken for its opposite', (wish, change) => {
  // Motion is off and glow is 0 here, so a wish that wrongly switched something on or off would
  // show in the comparison.
  const current = draft('no animation, no glow').design
  expect(draft(wish, current).design).toEqual({ ...current, ...change })
})

test('what a request does not speak of stays', () => {
  const own = { spookyReactions: true, spookyRewards: true, celebrations: true, parts: 'widgets' } as const
  const current = normalizeStreamDesign({
    ...{ collection: 'midnight-halloween', motionStyle: 'trail', thickness: 9 },
    ...own,
  })!
  expect(draft('purple', current).design).toEqual({ ...current, primary: '#b88aff' })
  // The only colour named is refused, so no colour is left to paint with.
  expect(draft('no purple', current).design).toEqual(current)
})

test('nothing is guessed', () => {
  // Pins the size of the vocabulary: adding or dropping a word has to be done here as well.
  expect(halloweenWords.size).toBe(118)
  for (const prompt of ['make it look like Dracula', 'less than 3 bats', '', '?!']) {
    expect(draftHalloweenDesign(prompt)).toMatchObject({
      ok: false,
      message: expect.stringContaining('This first version'),
    })
  }
})
