interface Home {
  marker: Comment | HTMLElement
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

  /** Puts it at the end of `into`. `instead` stands on its page meanwhile, for whoever looks for it there. */
  take(node: HTMLElement, into: HTMLElement, instead?: HTMLElement): void {
    if (this.#homes.has(node)) return
    const marker = instead ?? document.createComment('home')
    const { localSections, taskExcluded } = node.dataset
    if (instead && localSections) Object.assign(instead.dataset, { localSections, taskExcluded })
    this.#homes.set(node, { marker, excluded: taskExcluded })
    node.before(marker)
    // Its own page isn't open, and hides it for that.
    delete node.dataset.taskExcluded
    move(node, into, null)
  }

  /** One whose place has gone meanwhile stays where it is, unless that is another window, which may close. */
  giveBack(): void {
    for (const [node, home] of this.#homes) {
      const { marker } = home
      // What stood there instead knows whether its page is open by now.
      const excluded = marker instanceof HTMLElement ? marker.dataset.taskExcluded : home.excluded
      if (excluded !== undefined) node.dataset.taskExcluded = excluded
      if (marker.isConnected && marker.parentNode) move(node, marker.parentNode as Element, marker)
      else if (node.ownerDocument !== document) document.adoptNode(node)
      marker.remove()
    }
    this.#homes.clear()
  }
}
