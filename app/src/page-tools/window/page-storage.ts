import type { PageStorage } from '../../core/page-storage.ts'

export type { PageStorage }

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
