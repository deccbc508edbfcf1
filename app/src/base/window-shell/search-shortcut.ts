import { pressedLetter } from '../core/pressed-letter.ts'

type Keys = Record<'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey', boolean> & { key: string; code: string }

/** Ctrl+K or ⌘K, which opens the search wherever the keyboard's focus is. */
export function isSearchShortcut(event: Keys): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey } = event
  return pressedLetter(event) === 'k' && (ctrlKey || metaKey) && !altKey && !shiftKey
}
