import { element } from '@qiv/events/element'
import { writeTime } from '../../../stream/overlay-widgets/overlay/time-figures.ts'
import type { TimerClock } from '../timer-display.ts'

export interface TimerLines {
  readonly lines: readonly HTMLElement[]
  write(time: string, mode: string): void
}

/** What both of the timer's pages say: its name, the time that is left and how it stands. */
export function createTimerLines(): TimerLines {
  const time = element('span', { class: 'subathonTime cutLetters' })
  const mode = element('span', { class: 'subathonMode' })
  return {
    lines: [element('span', { class: 'subathonLabel', text: 'SUBATHON' }), time, mode],
    write(left, standing) {
      writeTime(time, left)
      if (mode.textContent !== standing) mode.textContent = standing
    },
  }
}

/** Calls back whenever the clock's text is another one. */
export function createTicker(clock: TimerClock, tick: () => void): { next(): void; stop(): void } {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)
  return {
    next() {
      stop()
      const pause = clock.nextChange
      if (pause !== undefined) timer = setTimeout(tick, pause)
    },
    stop,
  }
}
