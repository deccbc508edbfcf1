/** A picture or video among those that it can lie over. */
export interface Layer {
  id: string
  zIndex: number
}

const MOST = 100

/** How two layers are ordered so that one passes the next one that it overlaps. Nothing when it is in front already. */
export function passed<Item extends Layer>(
  item: Item,
  overlapped: readonly Item[],
  forward: boolean,
): { neighbour: Item; order: ReadonlyMap<string, number> } | undefined {
  const way = forward ? 1 : -1
  const ahead = overlapped.filter(({ zIndex }) => (zIndex - item.zIndex) * way >= 0)
  const [neighbour] = ahead.toSorted((one, other) => (one.zIndex - other.zIndex) * way)
  if (!neighbour) return undefined
  const end = forward ? MOST : 1
  const atEnd = forward ? neighbour.zIndex >= end : neighbour.zIndex <= end
  const order = atEnd
    ? new Map([
        // Two at the same end would stay as they are.
        [neighbour.id, item.zIndex === end ? end - way : item.zIndex],
        [item.id, end],
      ])
    : new Map([[item.id, neighbour.zIndex + way]])
  return { neighbour, order }
}
