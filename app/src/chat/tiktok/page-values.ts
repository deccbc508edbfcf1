import { visibleText } from '../../base/core/normalize.ts'

/** Bounds for what is read of TikTok's pages. Nothing is rounded, cut or guessed: what doesn't fit has no value. */

export const MOST_GIFTS = 10_000_000
export const MOST_COINS = 100_000_000

/** One line of visible words; empty for more than `most` characters. */
export function pageWords(value: unknown, most: number): string {
  if (typeof value !== 'string') return ''
  const words = visibleText(value).replace(/\s+/g, ' ').trim()
  return words.length <= most ? words : ''
}

/** Tells a row of the page from all others, also after a reload. */
export const isRowKey = (key: unknown): key is string => typeof key === 'string' && /^[0-9a-f]{16,64}$/.test(key)

/** A whole number from 1 on. */
export function pageCount(value: unknown, most: number): number | undefined {
  return Number.isSafeInteger(value) && (value as number) >= 1 && (value as number) <= most
    ? (value as number)
    : undefined
}
