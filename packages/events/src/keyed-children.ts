const keys = new WeakMap<Element, string>()

/**
 * Shows the items as the container's children and keeps every row whose key is unchanged; an unchanged list doesn't
 * touch the page. A row's key must change whenever anything that it shows does.
 */
export function replaceKeyedChildren<Item>(
  container: Element,
  items: readonly Item[],
  key: (item: Item) => string,
  build: (item: Item) => Element,
): void {
  const reusable = new Map<string, Element>()
  for (const child of container.children) {
    const known = keys.get(child)
    if (known !== undefined && !reusable.has(known)) reusable.set(known, child)
  }
  const rows = items.map((item) => {
    const wanted = key(item)
    const row = reusable.get(wanted) ?? build(item)
    reusable.delete(wanted)
    keys.set(row, wanted)
    return row
  })
  const now = container.childNodes
  if (now.length === rows.length && rows.every((row, place) => row === now[place])) return
  container.replaceChildren(...rows)
}
