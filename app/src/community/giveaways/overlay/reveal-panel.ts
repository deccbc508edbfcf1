import './reveal-panel.css'
import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import { counted } from '../../../base/core/counted.ts'
import { minutesAndSeconds } from '../../../base/core/minutes-and-seconds.ts'
import { fitName } from '../../../support/alerts/overlay/fit-name.ts'
import { isSoleSurvivor } from '../giveaway-reveal.ts'
import { sharedPick, shuffled } from '../shared-chance.ts'
import { celebrate } from './celebrate.ts'
import { type Reveal, type RevealEvent, revealTimes } from './reveal-event.ts'

const CLAIMLESS = 'No claim needed: the last name left wins'
const CLAIM_BELOW = 'Watch the claim instructions below'
const COUNT_EVERY = 250

export interface RevealPanelOptions {
  event: RevealEvent
  host: HTMLElement
  /** While the winner isn't known yet. */
  label: string
  /** What stands above the words. */
  picture?: HTMLElement
  /** What shows in the place of the winner's name. */
  room?: readonly Node[]
  /** The colours of what flies when the winner is there. */
  colours?: readonly string[]
  /** Gives what stands around the name its last look. */
  completed?(): void
}

export interface RevealPanel extends Reveal {
  readonly root: HTMLElement
  readonly done: boolean
  /** A name that passes, or none. */
  name(text: string): void
  hint(text: string): void
  /** Runs once, unless the show ends before. */
  later(work: () => void, milliseconds: number): void
}

/** Slow enough that nothing flickers. */
const CALL_EVERY = 700

/** Where nothing may move, one name after the other stands where the winner's will. */
export function callNames(panel: RevealPanel, event: RevealEvent): void {
  const names = shuffled(event.entrants, sharedPick(event.showSeed ?? crypto.randomUUID(), 0))
  const call = (place: number) => {
    panel.name(names[place % names.length]!)
    panel.later(() => call(place + 1), CALL_EVERY)
  }
  call(Math.floor(revealTimes(event).elapsed / CALL_EVERY))
}

const countEntries = (entries: number) => (entries === 1 ? 'One entry' : counted(entries, 'entry', 'entries'))

/** Leaves each motion where it has come to. */
function freeze(root: HTMLElement): void {
  for (const motion of root.getAnimations({ subtree: true })) {
    try {
      motion.commitStyles()
    } catch {
      // What isn't drawn has no look to keep.
    }
    motion.cancel()
  }
}

/** The four lines that all reveals share, and their end: the name that was drawn. */
export function createRevealPanel(options: RevealPanelOptions): RevealPanel {
  const { event, host, picture, room = [], colours, completed } = options
  const { length, elapsed } = revealTimes(event)
  const endsAt = performance.now() + length - elapsed
  const label = element('p', { class: 'revealLabel', text: options.label })
  const name = element('p', { class: 'revealName', dir: 'auto' })
  const hint = element('p', { class: 'revealHint', text: countEntries(event.eligibleCount ?? event.entrants.length) })
  const countdown = element('p', { class: 'revealCountdown' })
  const place = element('div', { class: 'revealRoom' }, name, ...room)
  const plate = element('section', { class: 'revealPanel panel' }, label, place, hint, countdown)
  const root = element('div', { class: 'reveal', 'data-style': event.revealStyle ?? 'wheel' }, picture, plate)
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let counting: ReturnType<typeof setInterval> | undefined
  let done = false

  function later(work: () => void, milliseconds: number): void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      work()
    }, milliseconds)
    timers.add(timer)
  }
  function stopTimers(): void {
    clearInterval(counting)
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }
  function write(line: HTMLElement, text: string): void {
    if (line.textContent !== text) line.textContent = text
  }
  function showName(text: string): void {
    write(name, text)
    fitName(name, place.clientWidth)
  }
  const count = () => write(countdown, `Revealing in ${minutesAndSeconds(endsAt - performance.now())}`)

  function completeReveal(): void {
    stopTimers()
    done = true
    write(countdown, 'Congratulations!')
    freeze(root)
    completed?.()
    root.classList.add('done')
    write(label, 'Winner selected')
    showName(event.winner || 'Draw complete')
    write(hint, isSoleSurvivor(event.revealStyle) ? CLAIMLESS : CLAIM_BELOW)
    // Whoever joins long after the end sees the winner without the party.
    const party = elapsed < length && event.celebration !== false && !wantsLessMotion()
    if (party) plate.append(celebrate(colours))
  }

  host.replaceChildren(root)
  count()
  counting = setInterval(count, COUNT_EVERY)
  later(completeReveal, length - elapsed)
  return {
    root,
    get done() {
      return done
    },
    name: (text) => !done && text !== name.textContent && showName(text),
    hint: (text) => !done && write(hint, text),
    later,
    cancel() {
      stopTimers()
      freeze(root)
    },
  }
}
