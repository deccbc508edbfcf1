import { untilNextSecond } from '../../base/core/minutes-and-seconds.ts'
import { flag, listed, record } from '../../base/core/normalize.ts'
import { onTheClock } from '../../base/core/steady-time.ts'
import { isPosition } from '../support-feed/support-page.ts'
import { type SubathonState, timerText } from './subathon-timer.ts'
import { type TimerOutput, timerOutput } from './timer-settings.ts'

/** What a page that shows the timer hears of it. */
export interface TimerDisplay extends Pick<SubathonState, 'mode' | 'remainingMs' | 'session'> {
  moduleEnabled: boolean
  /** When a running timer is over, by this computer's clock. */
  endAt: number
  /** Names that end. It stays the same when only the clock was set. */
  end: number
  output: TimerOutput
}

/** The live part of the project's pages, and the path under which the timer's own page reads it. */
export const SUBATHON_TIMER = 'subathon'
export const SUBATHON_STATE = '/subathon-state'
export const SUBATHON_PAGE = '/browser/subathon'

export function timerDisplay(state: SubathonState, moduleEnabled: boolean): TimerDisplay {
  const { mode, remainingMs, endAt, session, output } = state
  return { moduleEnabled, mode, remainingMs, endAt: endAt && onTheClock(endAt), end: endAt, session, output }
}

export function normalizeTimerDisplay(value: unknown): TimerDisplay {
  const { moduleEnabled, mode, remainingMs, endAt, end, session, output } = record(value)
  const whole = (number: unknown) => (isPosition(number) ? number : 0)
  return {
    moduleEnabled: flag(moduleEnabled, true),
    mode: listed(mode, ['stopped', 'running', 'paused'], 'stopped'),
    remainingMs: whole(remainingMs),
    endAt: whole(endAt),
    end: whole(end),
    session: whole(session),
    output: timerOutput(output ?? { source: 'separate' }),
  }
}

/** Counts down by the page's own clock: neither a late answer nor a computer whose clock is set makes the time jump. */
export class TimerClock {
  #display = normalizeTimerDisplay(undefined)
  #endsAt = 0

  get display(): TimerDisplay {
    return this.#display
  }

  take(display: TimerDisplay): void {
    const { end, mode, endAt } = display
    if (mode === 'running' && (this.#display.mode !== 'running' || this.#display.end !== end)) {
      this.#endsAt = performance.now() + endAt - Date.now()
    }
    this.#display = display
  }

  get remaining(): number {
    const { mode, remainingMs } = this.#display
    return mode === 'running' ? Math.max(0, this.#endsAt - performance.now()) : remainingMs
  }

  get text(): string {
    return timerText(this.remaining)
  }

  /** How long the text holds; nothing while it stands still. */
  get nextChange(): number | undefined {
    const { remaining } = this
    return this.#display.mode === 'running' && remaining > 0 ? untilNextSecond(remaining) : undefined
  }

  /** Whether viewers see it there. */
  isShownOn(source: TimerOutput['source']): boolean {
    const { moduleEnabled, mode, session, output } = this.#display
    const goesOn = mode === 'paused' || (mode === 'running' && this.remaining > 0)
    return moduleEnabled && goesOn && session > 0 && output.visible && output.source === source
  }
}

/** What the timer does, in a word under its time. */
export function timerModeText({ display, remaining }: Pick<TimerClock, 'display' | 'remaining'>): string {
  if (display.mode === 'paused') return 'Paused'
  if (display.mode === 'stopped') return 'Ready / ended'
  return remaining > 0 ? 'Live timer' : 'Ended'
}
