import type { PageStorage } from './page-storage.ts'

/** Page storage that lives as long as a test. */
export function memoryStorage(): PageStorage & { full: boolean } {
  const values = new Map<string, string>()
  return {
    full: false,
    read: (key) => JSON.parse(values.get(key) ?? 'null') ?? undefined,
    write(key, value) {
      if (!this.full) values.set(key, JSON.stringify(value))
      return !this.full
    },
  }
}
