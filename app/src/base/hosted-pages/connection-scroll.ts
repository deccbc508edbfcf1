import { isRecord } from '../core/normalize.ts'

/**
 * The account and connection pages of the control center don't scroll by themselves: the page says over its console how
 * tall it is and which scrolling the creator asked for, and the window scrolls the panel around it.
 */
export const scrollMarker = 'QIV_CONNECTION_SCROLL:'

/** A page beyond this height, in pixels, keeps its own scroll bar. */
export const tallestPage = 200_000

export const scrollKeys = ['PageDown', 'PageUp', 'Home', 'End', 'ArrowDown', 'ArrowUp'] as const
export type ScrollKey = (typeof scrollKeys)[number]

export type ScrollMessage =
  | { type: 'height'; value: number }
  | { type: 'fallback' }
  /** `mode` is the unit of the wheel's turn: 0 pixels, 1 lines, 2 pages. */
  | { type: 'wheel'; value: number; mode: number }
  /** The edges of the focused element, from the top of the document. */
  | { type: 'focus'; top: number; bottom: number }
  | { type: 'key'; value: ScrollKey }

const LINE = 20
const ARROW_STEP = 40
const PAGE_SHARE = 0.85
const FOCUS_MARGIN = 16

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Reads a console line of the page; nothing when it is no message of the install that owns the token. */
export function readScrollMessage(line: string, token: string): ScrollMessage | undefined {
  if (!token || !line.startsWith(token)) return undefined
  const said = parse(line.slice(token.length))
  if (!isRecord(said)) return undefined
  const { type, value, mode, top, bottom } = said
  if (type === 'fallback') return { type }
  if (type === 'height' && Number.isFinite(value) && Number(value) > 0 && Number(value) <= tallestPage) {
    return { type, value: Number(value) }
  }
  if (type === 'wheel' && Number.isFinite(value)) return { type, value: Number(value), mode: Number(mode) }
  if (type === 'focus' && Number.isFinite(top) && Number.isFinite(bottom)) {
    return { type, top: Number(top), bottom: Number(bottom) }
  }
  if (type === 'key' && scrollKeys.includes(value as ScrollKey)) return { type, value: value as ScrollKey }
  return undefined
}

/** The scrolling panel and where the page begins in it. */
export interface ScrolledPanel {
  scrollTop: number
  visibleHeight: number
  scrollHeight: number
  /** The page's top edge on screen, less the panel's. */
  pageOffset: number
}

function wheelTurn(value: number, mode: number, page: number): number {
  const unit = mode === 1 ? LINE : mode === 2 ? page : 1
  return Math.min(page, Math.max(-page, value * unit))
}

function focusTurn(top: number, bottom: number, panel: ScrolledPanel): number {
  const first = panel.pageOffset + top
  const last = panel.pageOffset + bottom
  if (first < FOCUS_MARGIN) return first - FOCUS_MARGIN
  return Math.max(0, last - panel.visibleHeight + FOCUS_MARGIN)
}

function keyTarget(key: ScrollKey, panel: ScrolledPanel): number {
  const page = panel.visibleHeight * PAGE_SHARE
  const targets: Record<ScrollKey, number> = {
    Home: 0,
    End: panel.scrollHeight,
    PageDown: panel.scrollTop + page,
    PageUp: panel.scrollTop - page,
    ArrowDown: panel.scrollTop + ARROW_STEP,
    ArrowUp: panel.scrollTop - ARROW_STEP,
  }
  return targets[key]
}

/** Where the panel stands after the message; the element itself keeps the value within its bounds. */
export function scrolledTo(message: ScrollMessage, panel: ScrolledPanel): number {
  if (message.type === 'wheel') {
    return panel.scrollTop + wheelTurn(message.value, message.mode, panel.visibleHeight)
  }
  if (message.type === 'focus') return panel.scrollTop + focusTurn(message.top, message.bottom, panel)
  if (message.type === 'key') return keyTarget(message.value, panel)
  return panel.scrollTop
}
