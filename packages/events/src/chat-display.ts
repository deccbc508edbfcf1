import { emotePictureUrl } from './emote-pictures.ts'
import { tikTokTextEmoji } from './tiktok-text-emoji.ts'

/** What is shown of a chat line. Its emotes are checked here, whoever hands the line in. */
export interface ShownLine {
  platform: string
  message: string
  emotes?: unknown
}

/** A part of the text that a picture stands for. */
export interface EmoteSpan {
  start: number
  /** After the last character. */
  end: number
  name: string
  imageUrl: string
}

const MOST_EMOTES = 64
const LONGEST_NAME = 80

function emoteName(name: unknown, written: string): string {
  const full = typeof name === 'string' && name ? name : written
  // Half an emoji at the cut would show as a broken sign.
  return full.slice(0, LONGEST_NAME).replace(/[\ud800-\udbff]$/, '')
}

/** The emotes that can be shown, in the order of the text and without overlaps. */
export function chatEmotes({ platform, message, emotes }: ShownLine): EmoteSpan[] {
  if (!Array.isArray(emotes)) return []
  const entries: Partial<EmoteSpan>[] = emotes.slice(0, MOST_EMOTES).filter((entry) => Number.isInteger(entry?.start))
  const spans: EmoteSpan[] = []
  let offset = 0
  for (const { start = 0, end = 0, name, imageUrl } of entries.sort((one, other) => one.start! - other.start!)) {
    if (!Number.isInteger(end) || start < offset || end <= start || end > message.length) continue
    const address = emotePictureUrl(platform, imageUrl)
    if (!address) continue
    spans.push({ start, end, name: emoteName(name, message.slice(start, end)), imageUrl: address })
    offset = end
  }
  return spans
}

/** Platforms send some emotes only as a code; this is how people write them. */
function readable(platform: string, text: string): string {
  if (platform === 'tiktok') return tikTokTextEmoji(text)
  return platform === 'kick' ? text.replace(/\[emote:\d+:([^\]]+)\]/g, ':$1:') : text
}

function emotePicture(page: Document, { name, imageUrl }: EmoteSpan): HTMLImageElement {
  const picture = page.createElement('img')
  picture.className = 'chatEmote'
  picture.alt = name
  picture.title = name
  picture.decoding = 'async'
  picture.onerror = () => picture.replaceWith(name)
  picture.src = imageUrl
  return picture
}

/**
 * Adds a line's text to an element, with pictures (`.chatEmote`) where its emotes stand. Everything that a viewer wrote
 * is set as text. The author's name is the caller's.
 */
export function appendChatDisplay(row: Element, line: ShownLine): void {
  const { platform, message } = line
  const parts: (Node | string)[] = []
  let shown = 0
  for (const emote of chatEmotes(line)) {
    parts.push(readable(platform, message.slice(shown, emote.start)), emotePicture(row.ownerDocument, emote))
    shown = emote.end
  }
  row.append(...parts.filter(Boolean), readable(platform, message.slice(shown)))
}
