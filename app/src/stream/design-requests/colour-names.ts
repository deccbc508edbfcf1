/** The colours that a creator can name. */
export const colourNames = {
  red: '#ff0000',
  blue: '#0000ff',
  green: '#008000',
  white: '#ffffff',
  black: '#000000',
  yellow: '#ffff00',
  purple: '#800080',
  orange: '#ffa500',
  pink: '#ffc0cb',
} as const
export type ColourName = keyof typeof colourNames

/** "#rrggbb" for the name of a colour, or for a value that is one already. */
export function namedColour(word: string): string | undefined {
  const lower = word.toLowerCase()
  if (/^#?[0-9a-f]{6}$/.test(lower)) return `#${lower.replace('#', '')}`
  return Object.hasOwn(colourNames, lower) ? colourNames[lower as ColourName] : undefined
}
