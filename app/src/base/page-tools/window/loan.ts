interface Home {
  marker: Comment
  /** Whether it was part of its own page. */
  excluded: string | undefined
}

/** Moves an element without starting anew what runs in it, where the browser can. */
function move(node: HTMLElement, parent: ParentNode, before: Node | null): void {
  const samePage = node.isConnected && parent.isConnected && node.ownerDocument === parent.ownerDocument
  if (samePage && 'moveBefore' in parent) parent.moveBefore(node, before)
  else parent.insertBefore(node, before)
}

/** Shows elements of other pages somewhere else for a while, and puts each back to where it was. */
export class Loan {
  readonly #homes = new Map<HTMLElement, Home>()

  /** Puts it at the end of `into`. */
  take(node: HTMLElement, into: HTMLElement): void {
    if (this.#homes.has(node)) return
    const marker = document.createComment('home')
    this.#homes.set(node, { marker, excluded: node.dataset.taskExcluded })
    node.before(marker)
    // Its own page isn't open, and hides it for that.
    delete node.dataset.taskExcluded
    move(node, into, null)
  }

  /** One whose place has gone meanwhile stays where it is. */
  giveBack(): void {
    for (const [node, { marker, excluded }] of this.#homes) {
      if (excluded !== undefined) node.dataset.taskExcluded = excluded
      if (marker.isConnected && marker.parentNode) move(node, marker.parentNode as Element, marker)
      marker.remove()
    }
    this.#homes.clear()
  }
}
