/*
 * Runs inside the hosted page and hands its vertical scrolling to the window around it. A style
 * lets the body grow to its content, an observer reports the resulting height, and wheel, focus
 * and key listeners send what the page can't use itself as console lines that start with the
 * token. The cleanup stored on the window undoes all of it, and runs before each new installation
 * and when the page is too tall.
 */
import { type ScrollKey, type ScrollMessage, scrollKeys, tallestPage } from '../../connection-scroll.ts'

declare global {
  interface Window {
    /**
     * Kept on the window, so that a later run of the script in the same page can find and undo the
     * earlier one.
     */
    qivConnectionScrollCleanup?: (() => void) | undefined
  }
}

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [role="textbox"]'

/**
 * Without this a body sized to its view would report the view's height and not that of its
 * content. The embedded selectors and `!important` are there to win over the page's own rules.
 */
const NATURAL_HEIGHT = `
html, html.qiv-desktop-embedded, html > body, html.qiv-desktop-embedded > body {
  height: auto !important; min-height: 0 !important; max-height: none !important; overflow-y: hidden !important;
}
html > body > main, html.qiv-desktop-embedded > body > main { height: auto !important; min-height: 0 !important; }
`

/** Whether something between the target and the body still scrolls that way by itself. */
function scrollsInside(target: EventTarget | null, upward: boolean): boolean {
  let inner = target instanceof Element ? target : null
  for (; inner && inner !== document.body; inner = inner.parentElement) {
    const scrolls = /^(?:auto|scroll)$/.test(getComputedStyle(inner).overflowY)
    if (!scrolls || inner.scrollHeight <= inner.clientHeight) continue
    // The 1 allows for fractional positions at the bottom: 300 of content in a box of 100 at 199.5
    // leaves -0.5, which counts as the end. At 150 there is 49 left, and the box keeps the event.
    const left = upward ? inner.scrollTop : inner.scrollHeight - inner.clientHeight - inner.scrollTop - 1
    if (left > 0) return true
  }
  return false
}

/**
 * The rectangle leaves out the body's margins, so they are added; one that isn't a number counts
 * as 0. A height of 899.2 with margins of 8 and 8 gives 915.2, told as 916.
 */
function pageHeight(): number {
  const { marginTop, marginBottom } = getComputedStyle(document.body)
  const margins = (Number.parseFloat(marginTop) || 0) + (Number.parseFloat(marginBottom) || 0)
  return Math.ceil(document.body.getBoundingClientRect().height + margins)
}

/**
 * Takes the page's own scroll bar away and tells the window around it how tall the page is and how it was to be
 * scrolled. An empty token gives the page its scroll bar back.
 */
export function installConnectionScroll(token: string): void {
  // Undoes an earlier installation first, so that installing again never doubles the listeners or
  // the style.
  window.qivConnectionScrollCleanup?.()
  if (!token) return

  const say = (message: ScrollMessage) => console.debug(token + JSON.stringify(message))
  const listening = new AbortController()
  const { signal } = listening
  const style = document.createElement('style')
  style.textContent = NATURAL_HEIGHT
  document.head.append(style)

  // Zero means that no measurement is scheduled.
  let frame = 0
  let told = 0

  function measure(): void {
    frame = 0
    const height = pageHeight()
    if (height > tallestPage) {
      // Gives the page its scroll bar and listeners back before the window is told to fall back.
      window.qivConnectionScrollCleanup?.()
      say({ type: 'fallback' })
    } else if (height !== told) {
      told = height
      say({ type: 'height', value: height })
    }
  }

  const sizes = new ResizeObserver(() => {
    // Many size changes within one frame lead to a single measurement, because a pending frame is
    // kept.
    frame ||= requestAnimationFrame(measure)
  })

  function turned(event: WheelEvent): void {
    const { deltaX, deltaY, deltaMode } = event
    const sideways = Math.abs(deltaX) > Math.abs(deltaY)
    if (event.ctrlKey || event.shiftKey || !deltaY || sideways || scrollsInside(event.target, deltaY < 0)) return
    event.preventDefault()
    say({ type: 'wheel', value: deltaY, mode: deltaMode })
  }

  function focused(event: FocusEvent): void {
    if (!(event.target instanceof Element)) return
    const { top, bottom } = event.target.getBoundingClientRect()
    // The rectangle is relative to the view; adding `scrollY` makes it a place in the whole page.
    say({ type: 'focus', top: top + window.scrollY, bottom: bottom + window.scrollY })
  }

  function pressed(event: KeyboardEvent): void {
    const key = event.key as ScrollKey
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey || !scrollKeys.includes(key)) return
    if (event.target instanceof Element && event.target.closest(EDITABLE)) return
    if (scrollsInside(event.target, key === 'PageUp' || key === 'Home' || key === 'ArrowUp')) return
    event.preventDefault()
    say({ type: 'key', value: key })
  }

  // Browsers may treat wheel listeners on the window as passive, and `preventDefault` would then
  // be ignored.
  window.addEventListener('wheel', turned, { signal, passive: false })
  document.addEventListener('focusin', focused, { signal })
  document.addEventListener('keydown', pressed, { signal })
  window.qivConnectionScrollCleanup = () => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
    style.remove()
    listening.abort()
    delete window.qivConnectionScrollCleanup
  }
  sizes.observe(document.body)
  // Comes after the cleanup is stored, because a page that is too tall needs it in this very call.
  measure()
}
