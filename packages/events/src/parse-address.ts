/**
 * Nothing for a text that is no address. Streaming software brings a browser of its own, often too old for `URL.parse`
 * and `URL.canParse`.
 */
export function parseAddress(text: string): URL | undefined {
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}
