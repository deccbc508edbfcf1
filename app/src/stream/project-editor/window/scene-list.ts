import {
  createButton,
  element,
  placeChildren,
  setAttribute,
  setClass,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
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
import type { SelectionKey } from './selection.ts'

const kindIcons = { piece: '✦', widget: '▣', effect: '❄', media: '▤', guide: '' } as const
const kindNames = { piece: 'theme piece', widget: 'widget', effect: 'effect', media: 'media', guide: 'guide' } as const
/** Notes that say no more than the icon does. */
const kindWords = ['piece', 'widget', 'effect', 'media', 'sponsors', 'guide', 'guide · not shown']

export interface SceneListOptions {
  actions(entry: SceneListEntry): readonly SceneEntryAction[]
  run(entry: SceneListEntry, action: SceneEntryAction['id']): void
  select(key: SelectionKey): void
  /** Gives a run its new order. Answers what to say about it. */
  reorder(run: SceneRun, keys: readonly SelectionKey[], moved: SelectionKey): string
}

export interface SceneList {
  readonly root: HTMLElement
  render(entries: readonly SceneListEntry[], selected: SelectionKey | undefined): void
  row(key: SelectionKey): HTMLElement | undefined
  say(text: string): void
}

const keysOf = (entries: readonly GroupedEntry[]) => entries.map(({ key }) => key).join()

interface Row {
  root: HTMLElement
  button: HTMLElement
  draw(entry: GroupedEntry, selected: boolean): void
}

/** What the scene is made of, from front to back. Items that can trade places are dragged, or moved from their menu. */
export function createSceneList(options: SceneListOptions): SceneList {
  const rows = new Map<SelectionKey, Row>()
  const menu = createRowMenu()
  const status = element('p', { class: 'sceneListStatus help', role: 'status' })
  const groups = sceneLayerGroups.map(({ id, label, note }) => {
    const heading = element(
      'h4',
      { id: `sceneGroup-${id}` },
      label,
      element('span', { class: 'caption', text: note, title: note }),
    )
    const list = element('ul', { 'aria-labelledby': heading.id })
    return { id, list, root: element('div', { class: 'sceneGroup' }, heading, list) }
  })
  const scroller = element('div', { class: 'sceneGroups' }, ...groups.map(({ root }) => root))
  let entries: readonly GroupedEntry[] = []
  let dragged: SelectionKey | undefined
  let shown: SelectionKey | undefined

  const find = (key: SelectionKey | undefined) => entries.find((entry) => entry.key === key)

  function move(key: SelectionKey, index: number): void {
    const run = find(key)?.run
    const keys = moveInRun(entries, key, index)
    if (run && keys) setText(status, options.reorder(run, keys, key))
  }

  /** The row of what was just done, or its neighbour when it is gone. */
  function focusRow(key: SelectionKey, neighbour: SelectionKey | undefined): void {
    const row = rows.get(key) ?? (neighbour && rows.get(neighbour))
    row?.button.focus({ preventScroll: true })
  }

  function choicesOf(entry: GroupedEntry): RowChoice[] {
    const { key } = entry
    const place = entries.indexOf(entry)
    const neighbour = (entries[place + 1] ?? entries[place - 1])?.key
    const run = runOf(entries, entry)
    const at = run.indexOf(key)
    const choice = (label: string, disabled: boolean, deed: () => void): RowChoice => {
      const choose = () => {
        deed()
        focusRow(key, neighbour)
      }
      return { label, disabled, choose }
    }
    return [
      ...(run.length > 1
        ? [
            choice('Move up', at === 0, () => move(key, at - 1)),
            choice('Move down', at === run.length - 1, () => move(key, at + 1)),
          ]
        : []),
      ...options
        .actions(entry)
        .map(({ id, label, disabled = false }) => choice(label, disabled, () => options.run(entry, id))),
    ]
  }

  /** Only the list scrolls, never the page around it. */
  function bringIntoView(row: HTMLElement): void {
    const [list, own] = [scroller.getBoundingClientRect(), row.getBoundingClientRect()]
    const above = own.top - list.top
    const below = own.bottom - list.bottom
    if (above < 0) scroller.scrollTop += above - 8
    else if (below > 0) scroller.scrollTop += below + 8
  }

  function clearDropMarks(): void {
    for (const { root } of rows.values()) delete root.dataset.drop
  }

  function dropAccepted(event: DragEvent, target: GroupedEntry): boolean {
    const from = find(dragged)
    if (!from) return false
    const refusal = dropRefusal(from, target)
    const accepted = refusal === undefined
    if (event.dataTransfer) event.dataTransfer.dropEffect = accepted ? 'move' : 'none'
    const mark = accepted ? 'move' : 'none'
    const row = rows.get(target.key)!.root
    if (row.dataset.drop !== mark) {
      clearDropMarks()
      row.dataset.drop = mark
      setText(status, refusal ?? '')
    }
    return accepted
  }

  function createRow({ key }: GroupedEntry): Row {
    const choose = () => {
      setText(status, '')
      options.select(key)
    }
    const icon = element('span', { class: 'sceneIcon', 'aria-hidden': 'true' })
    const name = element('span', { class: 'sceneName' })
    const meta = element('span', { class: 'caption' })
    const button = element('button', { type: 'button', class: 'sceneButton', onclick: choose }, icon, name, meta)
    const more = createButton('⋯', 'quiet', () => {
      const entry = find(key)
      if (entry) menu.toggle(more, `Actions for ${entry.label}`, choicesOf(entry))
    })
    more.className = 'sceneMore'
    setAttribute(more, 'aria-haspopup', 'menu')
    const root = element('li', { class: 'sceneRow', draggable: true, 'data-scene-key': key }, button, more)

    root.addEventListener('dragstart', (event) => {
      dragged = key
      setText(status, '')
      menu.close()
      event.dataTransfer?.setData('text/plain', find(key)?.label ?? '')
      root.dataset.dragged = 'true'
    })
    root.addEventListener('dragover', (event) => {
      const target = find(key)
      if (target && dropAccepted(event, target)) event.preventDefault()
    })
    root.addEventListener('drop', (event) => {
      const target = find(key)
      if (!target || !dragged || !dropAccepted(event, target)) return
      event.preventDefault()
      move(dragged, runOf(entries, target).indexOf(key))
    })
    root.addEventListener('dragend', () => {
      dragged = undefined
      delete root.dataset.dragged
      clearDropMarks()
    })

    return {
      root,
      button,
      draw(entry, selected) {
        const { label, kind, notShown = false } = entry
        const note = entry.meta && !kindWords.includes(entry.meta) ? entry.meta : ''
        setText(icon, kindIcons[kind])
        setText(name, label)
        setText(meta, note || (notShown ? 'not shown' : ''))
        setAttribute(button, 'title', label)
        setAttribute(button, 'aria-label', [label, kindNames[kind], meta.textContent].filter(Boolean).join(', '))
        setAttribute(button, 'aria-current', selected ? 'true' : undefined)
        setAttribute(more, 'aria-label', `Actions for ${label}`)
        setClass(root, 'notShown', notShown)
        show(more, choicesOf(entry).length > 0)
      },
    }
  }

  /** Up and down lead from row to row, so that nobody tabs through all of them. */
  scroller.addEventListener('keydown', (event) => {
    const way = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const buttons = [...scroller.querySelectorAll<HTMLElement>('.sceneButton')]
    const at = buttons.indexOf(document.activeElement as HTMLElement)
    if (!way || at < 0) return
    event.preventDefault()
    buttons[at + way]?.focus()
  })

  return {
    root: element('div', { class: 'sceneEntries' }, scroller, status, menu.root),
    row: (key) => rows.get(key)?.root,
    say: (text) => setText(status, text),
    render(given, selected) {
      const next = orderSceneEntries(given)
      // What was said of the former order isn't true any more.
      if (keysOf(next) !== keysOf(entries)) setText(status, '')
      entries = next
      for (const key of rows.keys()) if (!find(key)) rows.delete(key)
      for (const entry of entries) {
        const row = rows.get(entry.key) ?? createRow(entry)
        rows.set(entry.key, row)
        row.draw(entry, entry.key === selected)
      }
      for (const { id, list, root } of groups) {
        const own = entries.filter(({ group }) => group === id)
        placeChildren(
          list,
          own.map(({ key }) => rows.get(key)!.root),
        )
        show(root, own.length > 0)
      }
      const row = selected && rows.get(selected)
      if (row && selected !== shown) bringIntoView(row.root)
      shown = selected
    },
  }
}
