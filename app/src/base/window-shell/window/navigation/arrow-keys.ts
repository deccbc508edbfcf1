/**
 * The item that ArrowLeft, ArrowRight, Home or End leads to, round and round. While none has the focus, it counts from
 * the first.
 */
export function itemByKey<Item extends HTMLElement>(key: string, items: readonly Item[]): Item | undefined {
  const now = Math.max(0, items.indexOf(document.activeElement as Item))
  if (key === 'Home') return items[0]
  if (key === 'End') return items.at(-1)
  if (key === 'ArrowRight') return items[(now + 1) % items.length]
  if (key === 'ArrowLeft') return items.at(now - 1)
  return undefined
}
