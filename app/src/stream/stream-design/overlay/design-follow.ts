import { colour, isRecord, record } from '../../../base/core/normalize.ts'
import { applyStreamDesign } from '../apply-stream-design.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design.ts'
import { FOLLOWED_MOMENT, tellMoment } from './stream-moments.ts'

/** What a page hands to a widget that has a page of its own, in a frame. */
interface DesignTheme {
  design: StreamDesignSettings | null
  accent: string | null
}

const THEME = 'qiv-design-theme'
const LONGEST_KIND = 32

const accentOf = (value: unknown) => (colour(value, '') ? (value as string) : null)

/**
 * Dresses the page in a frame, now and whenever it loads anew. The same design is sent once.
 * Nothing in the app calls it yet.
 */
export function shareStreamDesign(
  frame: HTMLIFrameElement,
  design: StreamDesignSettings | undefined,
  accent?: string,
): void {
  const worn = design && design.parts !== 'frames' ? design : null
  const theme = JSON.stringify({ type: THEME, design: worn, accent: accentOf(accent) })
  const send = () => {
    const last = frame.dataset.qivDesignTheme
    if (last) frame.contentWindow?.postMessage(JSON.parse(last), location.origin)
  }
  frame.dataset.qivDesignFollow = 'on'
  if (frame.dataset.qivDesignListening !== 'yes') {
    frame.dataset.qivDesignListening = 'yes'
    frame.addEventListener('load', send)
  }
  if (frame.dataset.qivDesignTheme === theme) return
  frame.dataset.qivDesignTheme = theme
  send()
}

/**
 * Lets a page in a frame follow the design and the moments of the page around it. On its own it hears nobody.
 * Nothing in the app calls it yet.
 */
export function followStreamDesign(root: HTMLElement, onTheme?: (theme: DesignTheme) => void): void {
  const { documentElement, body } = document
  documentElement.dataset.qivDesignFollow = 'on'
  if (window.parent === window) return
  documentElement.style.background = 'transparent'
  body.style.background = 'transparent'
  let worn = ''

  addEventListener('message', ({ source, origin, data }) => {
    if (source !== window.parent || origin !== location.origin || !isRecord(data)) return
    const { type, kind, size } = data
    if (type === FOLLOWED_MOMENT && typeof kind === 'string' && kind.length <= LONGEST_KIND) {
      tellMoment(document, kind, size)
    }
    if (type !== THEME) return
    const key = JSON.stringify([data.design ?? null, data.accent ?? null])
    if (key === worn) return
    worn = key
    const design = record(data.design).parts === 'frames' ? undefined : normalizeStreamDesign(data.design)
    root.classList.add('widget')
    applyStreamDesign(root, design)
    onTheme?.({ design: design ?? null, accent: accentOf(data.accent) })
  })
}
