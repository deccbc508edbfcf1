import { whenNeeded } from './when-needed.ts'

const numbers = whenNeeded(() => new Intl.NumberFormat('en-US'))

/** "1,200": how every sentence and list writes a number. */
export function countText(count: number): string {
  // Most numbers are small, and as they are. The first formatter costs a starting window more than all of its cards.
  return count >= 0 && count < 1000 && Number.isInteger(count) ? String(count) : numbers().format(count)
}

/** "1 raid", "1,200 raids". Where "s" doesn't make the plural, `many` does. */
export function counted(count: number, one: string, many = `${one}s`): string {
  return `${countText(count)} ${count === 1 ? one : many}`
}

/** "Twitch, Kick and YouTube": how every sentence lists names; with "or" for a choice. */
export function listText(names: readonly string[], word: 'and' | 'or' = 'and'): string {
  const first = names.slice(0, -1).join(', ')
  return [first, names.at(-1)].filter(Boolean).join(` ${word} `)
}
