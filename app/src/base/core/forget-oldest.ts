/** Keeps a map or a set within its bound: what was put in longest ago goes first. */
export function forgetOldest<Key>(entries: Map<Key, unknown> | Set<Key>, most: number): void {
  for (const key of entries.keys()) {
    if (entries.size <= most) return
    entries.delete(key)
  }
}
