import type { PageStorage } from '../../core/page-storage.ts'

export type { PageStorage }

export function pageStorage(reach: () => Pick<Storage, 'getItem' | 'setItem'> = () => localStorage): PageStorage {
  return {
    read(key) {
      try {
        return JSON.parse(reach().getItem(key) ?? 'null') ?? undefined
      } catch {
        // A storage that is refused or damaged counts as empty, so that the page still works.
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
