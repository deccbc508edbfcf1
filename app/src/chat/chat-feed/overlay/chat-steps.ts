import { isViewerArrival } from '@qiv/events/viewer-arrival'
import { MOST_STREAM_LINES } from '../../chat-readers/chat-message.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'

/** Milliseconds between two steps: a busy chat stands still in between, long enough to be read. */
const BETWEEN_STEPS = 1000

function isIn(lines: readonly ChatWidgetLine[]): (line: ChatWidgetLine) => boolean {
  const known = new Set(lines.map((line) => JSON.stringify(line)))
  return (line) => known.has(JSON.stringify(line))
}

/**
 * The lines on screen without those that were removed. A full list also drops its oldest lines when new ones come, and
 * whoever arrives takes the place of who arrived before; these stay on screen until the next step.
 */
function withoutRemoved(shown: readonly ChatWidgetLine[], next: readonly ChatWidgetLine[]): ChatWidgetLine[] {
  const stays = isIn(next)
  const oldest = shown.findIndex(stays)
  const leftBehind = next.length < MOST_STREAM_LINES ? 0 : oldest < 0 ? shown.length : oldest
  const replaced = next.some(isViewerArrival)
  return shown.filter((line, place) => place < leftBehind || stays(line) || (replaced && isViewerArrival(line)))
}

/** Lets new lines join in steps. Removed lines disappear at once. */
export function createChatSteps(draw: (lines: readonly ChatWidgetLine[]) => void) {
  let shown: readonly ChatWidgetLine[] = []
  let latest = shown
  let steppedAt = Number.NEGATIVE_INFINITY
  let timer: ReturnType<typeof setTimeout> | undefined

  function step(): void {
    clearTimeout(timer)
    timer = undefined
    if (!latest.every(isIn(shown))) steppedAt = performance.now()
    shown = latest
    draw(shown)
  }

  return (next: readonly ChatWidgetLine[]) => {
    latest = next
    const left = steppedAt + BETWEEN_STEPS - performance.now()
    if (left <= 0) return step()
    timer ??= setTimeout(step, left)
    const rest = withoutRemoved(shown, next)
    if (rest.length === shown.length) return
    shown = rest
    draw(shown)
  }
}
