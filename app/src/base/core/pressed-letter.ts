/**
 * The letter that a shortcut means. On a keyboard that writes another script, it is the one that stands in its place on a
 * Latin one.
 */
export function pressedLetter({ key, code }: { key: string; code: string }): string {
  const letter = /^[a-z]$/i.test(key) ? key : /^Key([A-Z])$/.exec(code)?.[1]
  return letter?.toLowerCase() ?? ''
}
