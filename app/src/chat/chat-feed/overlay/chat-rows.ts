import { replaceKeyedChildren } from '@qiv/events/keyed-children'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { createChatRow } from './chat-row.ts'

export const MOVE: KeyframeAnimationOptions = { duration: 280, easing: 'cubic-bezier(0.2, 0.7, 0.2, 1)' }

export interface ChatRows {
  readonly root: HTMLElement
  /** Holds every row, also the oldest ones that don't fit into the box. */
  readonly list: HTMLElement
  show(lines: readonly ChatWidgetLine[]): void
  /** Shows as many of the newest rows as fit whole into so many pixels, and answers how many pixels they take. */
  fit(room: number): number
  /** Shows the next rows in their places, without moving them there. */
  startAnew(): void
}

/** A key for each line. Two lines can be the same and have no id, so they are counted too. */
function keysOf(lines: readonly ChatWidgetLine[]): Map<ChatWidgetLine, string> {
  const counts = new Map<string, number>()
  const keyOf = (line: ChatWidgetLine) => {
    const content = JSON.stringify(line)
    const count = counts.get(content) ?? 0
    counts.set(content, count + 1)
    return `${count} ${content}`
  }
  return new Map(lines.map((line) => [line, keyOf(line)]))
}

/** Gives a name a line of its own when no word fits beside it, or the dot between them would be left alone there. */
function liftLongNames(rows: readonly HTMLElement[]): void {
  for (const row of rows) row.classList.remove('longName')
  const long = rows.filter((row) => {
    const [name, copy] = row.querySelectorAll<HTMLElement>('.name, .copy')
    return copy!.offsetTop >= name!.offsetTop + name!.offsetHeight / 2
  })
  for (const row of long) row.classList.add('longName')
}

/** The letters of long messages, in `em`. Down to `READABLE` they leave others some room. */
const SMALLEST = 0.4
const READABLE = 0.7
const SHARE_OF_ONE = 0.6

/** A message shows whole, however long it is: its letters shrink until it fits. `shares`: it leaves others some room. */
function shrinkLongMessage(row: HTMLElement, room: number, shares: boolean): void {
  const words = row.querySelector<HTMLElement>('.words')!
  words.style.fontSize = ''
  for (let size = 0.95; size >= SMALLEST; size -= 0.05) {
    if (row.offsetHeight <= (shares && size >= READABLE ? room * SHARE_OF_ONE : room)) return
    words.style.fontSize = `${size}em`
  }
}

/**
 * The newest line stands at the bottom; the others give way upwards. A line that is taken away is gone at once, and the
 * others close the gap.
 */
export function createChatRows(shares: boolean): ChatRows {
  const list = document.createElement('div')
  list.className = 'list'
  const root = document.createElement('div')
  root.className = 'rows'
  root.append(list)
  /** How far each row's foot stood above the bottom. */
  let feet = new Map<Element, number>()
  let seen: ReadonlySet<Element> = new Set()

  /** Moves only rows that are seen before or after: each moving row costs the browser a layer of its own. */
  function move(rows: readonly HTMLElement[], shown: ReadonlySet<Element>): void {
    const height = list.offsetHeight
    const footOf = (row: HTMLElement) => height - row.offsetTop - row.offsetHeight
    const next = new Map(rows.map((row) => [row, footOf(row)]))
    const oldest = rows.find((row) => !feet.has(row))
    // In a flood nothing is left of what was seen, and the box would stand empty until the new rows have risen.
    const flows = rows.some((row) => seen.has(row))
    // All new rows rise together.
    const risen = oldest ? height - oldest.offsetTop : 0
    for (const [row, foot] of flows ? next : []) {
      const [wasSeen, isSeen] = [seen.has(row), shown.has(row)]
      if (!wasSeen && !isSeen) continue
      const way = foot - (feet.get(row) ?? foot - risen)
      if (way !== 0) row.animate({ transform: [`translateY(${way}px)`, 'none'] }, MOVE)
      if (wasSeen !== isSeen) row.animate({ opacity: isSeen ? [0, 1] : [1, 0] }, MOVE)
    }
    feet = next
    seen = shown
  }

  return {
    root,
    list,
    show(lines) {
      const keys = keysOf(lines)
      replaceKeyedChildren(list, lines, (line) => keys.get(line)!, createChatRow)
    },
    fit(room) {
      const rows = [...list.children] as HTMLElement[]
      liftLongNames(rows)
      for (const row of rows) if (!feet.has(row)) shrinkLongMessage(row, room, shares)
      const height = list.offsetHeight
      const shown = rows.filter((row) => row === rows.at(-1) || height - row.offsetTop <= room)
      for (const row of rows) row.classList.toggle('past', !shown.includes(row))
      const taken = shown[0] ? Math.min(height - shown[0].offsetTop, room) : 0
      root.style.height = `${taken}px`
      move(rows, new Set(shown))
      return taken
    },
    startAnew() {
      feet = new Map()
      seen = new Set()
    },
  }
}
