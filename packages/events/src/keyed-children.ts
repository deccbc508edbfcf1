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
  placeChildren(container, rows)
}

/** Leaves the container with just these rows. One that stays where it is isn't touched, so a long list may change often. */
export function placeChildren(container: Element, rows: readonly Element[]): void {
  const wanted = new Set<ChildNode>(rows)
  for (const child of [...container.childNodes]) if (!wanted.has(child)) child.remove()
  let next = container.firstChild
  for (const row of rows) {
    if (row === next) next = row.nextSibling
    else container.insertBefore(row, next)
  }
}
