function isReversed(list: Element): boolean {
  const { flexDirection } = getComputedStyle(list)
  return flexDirection === 'column-reverse'
}

/** A list drawn from the bottom up counts its scroll position from there, downwards from 0. */
function topOf(list: Element): number {
  return isReversed(list) ? -list.scrollHeight : 0
}

function endOf(list: Element): number {
  return isReversed(list) ? 0 : list.scrollHeight
}

/** Asks for `run` just before the next paint, at most once until it ran. */
function oncePerFrame(run: () => void): () => void {
  let waiting = false
  return () => {
    if (waiting) return
    if (typeof requestAnimationFrame !== 'function') return run()
    waiting = true
    requestAnimationFrame(() => {
      waiting = false
      run()
    })
  }
}

/** How many frames a list gets to add the rows that it only makes for whoever goes there. */
const FRAMES_TO_GROW = 4

/** Scrolls to one of its ends, also when more rows join there on the way. */
function jumpTo(list: HTMLElement, position: (list: Element) => number): void {
  const height = list.scrollHeight
  list.scrollTop = position(list)
  let frames = 0
  const follow = () => {
    frames += 1
    if (list.scrollHeight !== height) jumpTo(list, position)
    else if (frames < FRAMES_TO_GROW) requestAnimationFrame(follow)
  }
  if (typeof requestAnimationFrame === 'function') requestAnimationFrame(follow)
}

/**
 * Keeps a long history in a box that scrolls by itself, with two buttons that jump to its ends while there is something
 * to scroll. Measuring lays out the page, so changes measure once a frame, however many arrive.
 */
export function containHistory(list: HTMLElement, label: string): void {
  if (list.dataset.historyContained) return
  list.dataset.historyContained = 'true'
  list.classList.add('containedHistory')
  list.tabIndex = 0
  list.setAttribute('role', 'region')
  list.setAttribute('aria-label', label)

  const bar = document.createElement('div')
  bar.className = 'historyNavigation'
  const jump = (name: string, position: (list: Element) => number) => {
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'secondary'
    button.textContent = name
    button.addEventListener('click', () => {
      jumpTo(list, position)
      list.focus({ preventScroll: true })
    })
    return button
  }
  bar.append(jump('Top of history', topOf), jump('End of history', endOf))
  list.before(bar)

  function measure(): void {
    const short = list.scrollHeight <= list.clientHeight + 1
    if (bar.hidden !== short) bar.hidden = short
    // The bar's own `display: flex` is stronger than `hidden`.
    const display = short ? 'none' : ''
    if (bar.style.display !== display) bar.style.display = display
  }

  measure()
  const changes = { childList: true, subtree: true, attributes: true, attributeFilter: ['hidden'] }
  new MutationObserver(oncePerFrame(measure)).observe(list, changes)
  if (typeof ResizeObserver === 'function') new ResizeObserver(measure).observe(list)
}
