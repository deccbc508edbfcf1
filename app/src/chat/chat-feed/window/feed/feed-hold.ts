import { setClass, watchPointing } from '../../../../base/page-tools/window/index.ts'

/** Pixels from the newest line within which the reader still follows the chat. */
const FOLLOWING = 24

/** Whether the list must stand still, because somebody reads or acts in it. */
export interface FeedHold {
  holds(): boolean
  /** Goes back to the newest line and lets the chat flow. */
  release(): void
}

export interface FeedHoldNews {
  /** Nobody acts in the list any more. */
  released(): void
  /** Somebody began to read further back. */
  away(): void
}

/**
 * A list that moves under a pointer makes people press the wrong thing. The rows' actions show only while it stands
 * still (`.pointing`), so a pointer that was forgotten there can't hit one either.
 */
export function createFeedHold(
  frame: HTMLElement,
  list: HTMLElement,
  { released, away: left }: FeedHoldNews,
): FeedHold {
  let away = false
  const pointing = watchPointing(frame, (on) => {
    setClass(list, 'pointing', on)
    if (!on) released()
  })

  /**
   * Whether the focus came into the list by keyboard. `:focus-visible` alone doesn't tell: a clicked button keeps the
   * focus, and matches as soon as any key is pressed.
   */
  let byKeyboard = false
  list.addEventListener('focusin', ({ target }) => {
    byKeyboard = (target as Element).matches(':focus-visible')
  })
  const actsInRow = () => list.querySelector(byKeyboard ? ':focus-visible, [data-open]' : '[data-open]') !== null
  const holds = () => pointing.on || away || actsInRow()

  // A click without a movement before it: this row may have slid under the resting pointer, so nothing is pressed yet.
  list.addEventListener(
    'click',
    (event) => {
      if (holds() || event.detail === 0) return
      event.stopPropagation()
      event.preventDefault()
      pointing.set(true)
    },
    { capture: true },
  )
  function look(): void {
    // A menu that opens moves the list until its choices are in sight: nobody reads further back for that.
    const canLeave = away || !list.querySelector('[data-open]')
    // Counted downwards from 0 where the newest line stands at the bottom.
    const now = canLeave && Math.abs(list.scrollTop) > FOLLOWING
    if (now === away) return
    away = now
    setClass(list, 'away', away)
    if (away) left()
    else released()
  }
  list.addEventListener('scroll', look)
  new ResizeObserver(look).observe(list)

  return {
    holds,
    release() {
      list.scrollTop = 0
      away = false
      setClass(list, 'away', false)
      pointing.set(false)
    },
  }
}
