/**
 * Boils a picture down to one hex color: pixels that are too clear, dark or light are skipped,
 * vivid ones weigh more, and the default answers when none is left.
 */
export const defaultAccent = '#a855f7'

const LEAST_OPACITY = 0.55
const DARKEST = 0.12
const LIGHTEST = 0.9

/** The colour that a picture's lively pixels have on average, from their red, green, blue and opacity bytes. */
export function suggestedAccent(pixels: ArrayLike<number>): string {
  const sums = [0, 0, 0]
  let total = 0
  for (let start = 0; start + 3 < pixels.length; start += 4) {
    const channels = [pixels[start]!, pixels[start + 1]!, pixels[start + 2]!]
    const most = Math.max(...channels)
    const least = Math.min(...channels)
    const opacity = pixels[start + 3]! / 255
    const lightness = (most + least) / 510
    if (opacity < LEAST_OPACITY || lightness < DARKEST || lightness > LIGHTEST) continue
    // Opaque [220, 20, 20] weighs 1.85 and opaque grey 0.35, so with grey 128 red becomes 451.8 /
    // 2.2, about 205, or `cd`. The skip above keeps `most` over zero here.
    const weight = opacity * (0.35 + 1.65 * ((most - least) / most))
    total += weight
    for (const [place, channel] of channels.entries()) sums[place]! += channel * weight
  }
  if (total === 0) return defaultAccent
  const pairs = sums.map((sum) =>
    Math.round(sum / total)
      .toString(16)
      .padStart(2, '0'),
  )
  return `#${pairs.join('')}`
}
