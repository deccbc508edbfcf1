/** Red, green and blue of "#rrggbb", from 0 to 255; nothing for any other text. */
export function colourChannels(colour: string): number[] | undefined {
  const pairs = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i.exec(colour)
  return pairs?.slice(1).map((pair) => Number.parseInt(pair, 16))
}

/** The WCAG 2 luminance of "#rrggbb", from 0 for black to 1 for white; nothing for any other text. */
export function relativeLuminance(colour: string): number | undefined {
  const channels = colourChannels(colour)
  return channels && luminanceOf(channels)
}

/** The same of red, green and blue from 0 to 255. */
export function luminanceOf(channels: readonly number[]): number {
  const [red = 0, green = 0, blue = 0] = channels.map((value) => {
    const channel = value / 255
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** Black or white, whichever reads better on the colour. */
export function contrastTextColor(colour: string): '#000000' | '#ffffff' {
  const luminance = relativeLuminance(colour)
  if (luminance === undefined) return '#ffffff'
  const onBlack = (luminance + 0.05) / 0.05
  const onWhite = 1.05 / (luminance + 0.05)
  return onBlack >= onWhite ? '#000000' : '#ffffff'
}
