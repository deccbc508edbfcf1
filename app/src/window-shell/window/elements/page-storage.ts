/** What the page keeps on this computer, as JSON under a key. */
export interface PageStorage {
  /** The stored value; nothing when there is none, or none that can be read. */
  read(key: string): unknown
  /** Answers false when the value could not be kept. */
  write(key: string, value: unknown): boolean
}

export function pageStorage(reach: () => Pick<Storage, 'getItem' | 'setItem'> = () => localStorage): PageStorage {
  return {
    read(key) {
      try {
        return JSON.parse(reach().getItem(key) ?? 'null') ?? undefined
      } catch {
        // A refused or damaged storage must not keep a page from working: it holds nothing then.
        return undefined
      }
    },
    write(key, value) {
      try {
        reach().setItem(key, JSON.stringify(value))
        return true
      } catch {
        return false
      }
    },
  }
}
