/** "#rrggbb" in lower case; the fallback for anything else. */
export function colour<Fallback>(value: unknown, fallback: Fallback): string | Fallback {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value.toLowerCase() : fallback
}
