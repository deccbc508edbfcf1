/*
 * Keeps a row for each entry of the scene, in groups, and turns clicks, keys and drags into calls
 * of the options it was given. Entries come in through `render`, which orders them, reuses the
 * rows it has and hands them to their groups. A move, from the menu or by a drop, goes through
 * `#move`, which works out the new order of the run and leaves the change itself to `reorder`; the
 * rows trade places when `render` is called next. During a drag `#dragged` holds the key from its
 * start to its end, and both the check and the drop read it.
 */
import { element, placeChildren, setText, show } from '../../../base/page-tools/window/index.ts'
import {
  dropRefusal,
  type GroupedEntry,
  moveInRun,
  orderSceneEntries,
  runOf,
  type SceneListEntry,
  type SceneRun,
  sceneLayerGroups,
} from '../scene-entries.ts'
import type { SceneEntryAction } from '../scene-of-project.ts'
import { createRowMenu, type RowChoice } from './row-menu.ts'
import { createSceneRow, type SceneRow, type SceneRowActions } from './scene-row.ts'
import type { SelectionKey } from './selection.ts'

export interface SceneListOptions {
  actions(entry: SceneListEntry): readonly SceneEntryAction[]
  run(entry: SceneListEntry, action: SceneEntryAction['id']): void
  select(key: SelectionKey): void
  /** Gives a run its new order. Answers what to say about it. */
  reorder(run: SceneRun, keys: readonly SelectionKey[], moved: SelectionKey): string
}

/**
 * One string for an order, to compare two of them. A new label or lock makes no difference to it.
 */
const keysOf = (entries: readonly GroupedEntry[]) => entries.map(({ key }) => key).join()

function createGroup({ id, label, note }: (typeof sceneLayerGroups)[number]) {
  const about = element('span', { class: 'caption', text: note, title: note })
  const heading = element('h4', { id: `sceneGroup-${id}` }, label, about)
  const list = element('ul', { 'aria-labelledby': heading.id })
  return { id, list, root: element('div', { class: 'sceneGroup' }, heading, list) }
}

/** What the scene is made of, from front to back. Items that can trade places are dragged, or moved from their menu. */
export class SceneList {
  readonly root: HTMLElement
  readonly #options: SceneListOptions
  readonly #rows = new Map<SelectionKey, SceneRow>()
  readonly #menu = createRowMenu()
  readonly #status = element('p', { class: 'sceneListStatus help', role: 'status' })
  readonly #groups = sceneLayerGroups.map(createGroup)
  /**
   * Reads `#groups`, so it has to be declared after it.
   */
  readonly #scroller = element('div', { class: 'sceneGroups' }, ...this.#groups.map(({ root }) => root))
  /**
   * These run on input, after the constructor. That is why they may use `#options`, which isn't
   * set yet when the fields are.
   */
  readonly #rowActions: SceneRowActions = {
    choose: (key) => {
      this.say('')
      this.#options.select(key)
    },
    openMenu: (key, button) => {
      const entry = this.#find(key)
      if (entry) this.#menu.toggle(button, `Actions for ${entry.label}`, this.#choicesOf(entry))
    },
    dragged: (key, event) => this.#drag(key, event),
    accepts: (key, event) => this.#accepts(key, event),
    dropped: (key) => {
      const target = this.#find(key)
      // What is dragged takes the place of the row it is dropped on: on the third row of a run it
      // asks for index 2.
      if (target && this.#dragged) this.#move(this.#dragged, runOf(this.#entries, target).indexOf(key))
    },
  }
  #entries: readonly GroupedEntry[] = []
  #dragged: SelectionKey | undefined
  /** What was selected when the list was drawn last. */
  #shown: SelectionKey | undefined

  constructor(options: SceneListOptions) {
    this.#options = options
    this.root = element('div', { class: 'sceneEntries' }, this.#scroller, this.#status, this.#menu.root)
    this.#scroller.addEventListener('keydown', (event) => this.#walk(event))
  }

  /** The row of an entry, scrolled to where it is seen once the library has closed in front of it. */
  showRow(key: SelectionKey): HTMLElement | undefined {
    const row = this.#rows.get(key)?.root
    if (row) requestAnimationFrame(() => this.#bringIntoView(row))
    return row
  }

  say(text: string): void {
    setText(this.#status, text)
  }

  render(given: readonly SceneListEntry[], selected: SelectionKey | undefined): void {
    const next = orderSceneEntries(given)
    // What was said of the former order isn't true any more.
    if (keysOf(next) !== keysOf(this.#entries)) this.say('')
    this.#entries = next
    // `#find` looks at `#entries`, so the new ones have to be set before rows are dropped.
    for (const key of this.#rows.keys()) if (!this.#find(key)) this.#rows.delete(key)
    for (const entry of next) {
      const row = this.#rows.get(entry.key) ?? createSceneRow(entry.key, this.#rowActions)
      this.#rows.set(entry.key, row)
      row.draw(entry, entry.key === selected, this.#choicesOf(entry).length > 0)
    }
    for (const { id, list, root } of this.#groups) {
      // The loop above gave each of these entries a row, which the `!` counts on.
      const own = next.filter(({ group }) => group === id).map(({ key }) => this.#rows.get(key)!.root)
      placeChildren(list, own)
      show(root, own.length > 0)
    }
    const row = selected && this.#rows.get(selected)
    // Only another selection than last time scrolls, so that a redraw doesn't pull back a list
    // that was scrolled by hand. The rows have to be in place before they are measured.
    if (row && selected !== this.#shown) this.#bringIntoView(row.root)
    this.#shown = selected
  }

  #find(key: SelectionKey | undefined): GroupedEntry | undefined {
    return this.#entries.find((entry) => entry.key === key)
  }

  #move(key: SelectionKey, index: number): void {
    const run = this.#find(key)?.run
    const keys = moveInRun(this.#entries, key, index)
    // `reorder` is done before its answer is said, so a redraw that it sets off can't wipe the
    // answer.
    if (run && keys) this.say(this.#options.reorder(run, keys, key))
  }

  #choicesOf(entry: GroupedEntry): RowChoice[] {
    const { key } = entry
    const place = this.#entries.indexOf(entry)
    // Picked before the work is done: a removed entry has no place any more to find its neighbour
    // from. The last entry takes the one before it.
    const neighbour = (this.#entries[place + 1] ?? this.#entries[place - 1])?.key
    const run = runOf(this.#entries, entry)
    const at = run.indexOf(key)
    const choice = (label: string, disabled: boolean, work: () => void): RowChoice => {
      const choose = () => {
        work()
        this.#focusRow(key, neighbour)
      }
      return { label, disabled, choose }
    }
    // In a run of a, b, c the entry b is at 1, so up asks for 0 and down for 2. The ends can't go
    // further, and a run of one gets neither choice.
    const moves = [
      choice('Move up', at === 0, () => this.#move(key, at - 1)),
      choice('Move down', at === run.length - 1, () => this.#move(key, at + 1)),
    ]
    const others = this.#options
      .actions(entry)
      .map(({ id, label, disabled = false }) => choice(label, disabled, () => this.#options.run(entry, id)))
    return [...(run.length > 1 ? moves : []), ...others]
  }

  /** The row of what was just done, or its neighbour when it is gone. */
  #focusRow(key: SelectionKey, neighbour: SelectionKey | undefined): void {
    // `render` drops the row of a removed entry, and then the neighbour gets the focus.
    const row = this.#rows.get(key) ?? (neighbour && this.#rows.get(neighbour))
    row?.button.focus({ preventScroll: true })
  }

  /** Only the list scrolls, never the page around it. */
  #bringIntoView(row: HTMLElement): void {
    // With the list from 100 to 400 and a row from 380 to 430, `below` is 30 and the list scrolls
    // by 38, which leaves a gap of 8. A row that is fully in view moves nothing.
    const [list, own] = [this.#scroller.getBoundingClientRect(), row.getBoundingClientRect()]
    const above = own.top - list.top
    const below = own.bottom - list.bottom
    if (above < 0) this.#scroller.scrollTop += above - 8
    else if (below > 0) this.#scroller.scrollTop += below + 8
  }

  /** Up and down lead from row to row, so that nobody tabs through all of them. */
  #walk(event: KeyboardEvent): void {
    const way = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const buttons = [...this.#scroller.querySelectorAll<HTMLElement>('.sceneButton')]
    const at = buttons.indexOf(document.activeElement as HTMLElement)
    // Other keys, and arrows pressed on a row's menu button, are left to the browser.
    if (!way || at < 0) return
    event.preventDefault()
    // Past either end there is no button, and the focus stays where it is.
    buttons[at + way]?.focus()
  }

  /**
   * Gets a key when a drag starts and none when it ends, however it ended.
   */
  #drag(key: SelectionKey | undefined, { dataTransfer }: DragEvent): void {
    this.#dragged = key
    if (!key) {
      this.#clearDropMarks()
      return
    }
    this.say('')
    this.#menu.close()
    dataTransfer?.setData('text/plain', this.#find(key)?.label ?? '')
  }

  #accepts(key: SelectionKey, { dataTransfer }: DragEvent): boolean {
    const [from, target] = [this.#find(this.#dragged), this.#find(key)]
    // Nothing of this list is being dragged, such as when a file is pulled over it.
    if (!from || !target) return false
    const refusal = dropRefusal(from, target)
    const mark = refusal === undefined ? 'move' : 'none'
    if (dataTransfer) dataTransfer.dropEffect = mark
    const { root } = this.#rows.get(key)!
    // The browser asks again and again while the pointer rests on a row. The mark is compared
    // first, so that a refusal is said once and not each time.
    if (root.dataset.drop !== mark) {
      this.#clearDropMarks()
      root.dataset.drop = mark
      this.say(refusal ?? '')
    }
    return refusal === undefined
  }

  #clearDropMarks(): void {
    for (const { root } of this.#rows.values()) delete root.dataset.drop
  }
}
