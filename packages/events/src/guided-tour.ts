/*
 * Leads through a tour one step at a time: a step is opened by the page's hook, its control is
 * looked for and ringed, and then watched for as long as the step lasts. Next and Skip both lead
 * to the following step, or after the last one to a review, from which Next closes the guide. Much
 * of this waits on promises and timers while the creator may already be elsewhere. So each step,
 * review and exit raises a shared revision, and work that comes back from a wait goes on only if
 * its own revision is still the current one.
 */
import { type PageVoice, ReadAloud } from './read-aloud.ts'
import type { GuidedTour, TourStep } from './tour.ts'
import { findShown, TourCard } from './tour-card.ts'

/**
 * The text stays in view only when `ready` is false; otherwise the words of the next step or the
 * review replace it at once.
 */
export interface TourCheck {
  ready: boolean
  text: string
}

/** What the page does for its tours. */
export interface TourHooks extends PageVoice {
  /**
   * Runs each time a step is shown, a retry included, and before `prepare`. The index is one that
   * `start` takes to go on from there.
   */
  progress?(tour: GuidedTour, index: number): void
  /** Opens what a step needs. */
  prepare?(step: TourStep): unknown
  /** Looks whether the creator may go on. */
  check?(step: TourStep): TourCheck | undefined | Promise<TourCheck | undefined>
  ask?(question: string): void
  /**
   * A pause calls only `onPause`. `onExit` also runs when another tour replaces a running one, and
   * a finished tour calls `onExit` first and `onFinish` after it.
   */
  onPause?(): void
  onExit?(): void
  onFinish?(skipped: number): void
  /** How far down the page's own header reaches: its buttons stay in reach. */
  headroom?(): number
  /** Takes the focus at the end, when what had it before is gone. */
  launcher?(): HTMLElement | undefined
}

/**
 * One look at once and 30 more after a pause each: a control has 30 × 100 ms, about three seconds,
 * to appear.
 */
const LOOKS = 31
const PAUSE = 100

const texts = {
  opening: 'Opening this step…',
  notOpened: 'This tool could not open. Check your connection, retry this step, or skip it.',
  unavailable:
    'This control is not available in this view. Check the selected creator, permissions or connection. You can skip this step.',
  disabled:
    'This control is currently disabled. Review the tool’s status before continuing; the tour does not unlock it.',
  ready: 'Use the highlighted control when you are ready, then choose Next. No action runs automatically.',
  chosen: 'Choice selected. Moving to the next instruction.',
  pressed: 'That has been pressed. Choose Next to go on.',
  unchecked: 'Could not check this step. Retry or ask Tavrin; your settings are unchanged.',
  closed: 'This dialog was closed. Retry this step to reopen its controls, or skip it.',
  review: 'Check the result before going live',
  checks:
    'Confirm the result in the real tool and your broadcaster preview. Check incoming messages and audio where relevant.',
  followed: 'You followed the instructions. The real output still needs your confirmation.',
  noVoice: 'Speech is unavailable here. Follow the written instruction.',
  voiceFailed: 'Speech could not play. Follow the written instruction.',
} as const

const pause = () => new Promise((done) => setTimeout(done, PAUSE))

/** Walks somebody through a task on the real page. It shows where to press, and never presses anything itself. */
export class TourGuide {
  readonly #hooks: TourHooks
  readonly #card: TourCard
  readonly #voice: ReadAloud
  /**
   * The indexes of skipped steps. As a set, it counts a step once however often it is skipped.
   */
  readonly #skipped = new Set<number>()
  #tour: GuidedTour | undefined
  #index = 0
  #reviewing = false
  /** Rises with every step and exit, so that whatever still waits for an older one is dropped. */
  #revision = 0
  #stopListening = () => {}
  #focused: Element | null = null

  constructor(hooks: TourHooks = {}) {
    this.#hooks = hooks
    this.#voice = new ReadAloud(hooks)
    this.#card = new TourCard({
      next: () => void this.#next(),
      back: () => this.#goTo(this.#index - 1),
      skip: () => this.#skip(),
      retry: () => void this.#showStep(),
      read: () => this.#read(),
      ask: () => hooks.ask?.(`How do I do this: ${this.#step?.title ?? this.#tour?.title ?? ''}?`),
      pause: () => this.#pause(),
      exit: () => this.exit(),
      headroom: () => hooks.headroom?.() ?? 0,
    })
    // Scrolling inside an element and the closing of a dialog don't bubble, so the window hears of
    // them only while capturing.
    for (const event of ['resize', 'scroll', 'close', 'transitionend']) {
      addEventListener(event, () => this.#tour && this.#follow(), { capture: true, passive: true })
    }
  }

  get active(): boolean {
    return this.#tour !== undefined
  }

  /**
   * A running tour is left first, because leaving gives the focus back and forgets where it was;
   * only then is the new place noted. The skipped steps start from none, also when a paused tour
   * goes on from `index`.
   */
  start(tour: GuidedTour, index = 0): void {
    if (this.active) this.exit()
    this.#focused = document.activeElement
    this.#tour = tour
    this.#skipped.clear()
    this.#goTo(index)
  }

  exit(): void {
    const ran = this.active
    this.#leave()
    if (ran) this.#hooks.onExit?.()
  }

  get #step(): TourStep | undefined {
    return this.#tour?.steps[this.#index]
  }

  /** The place is kept, and the same tour goes on from it. */
  #pause(): void {
    this.#leave()
    this.#hooks.onPause?.()
  }

  #leave(): void {
    this.#begin()
    this.#voice.stop()
    this.#tour = undefined
    this.#reviewing = false
    // Asked before the card closes, since closing may take the focus away. If the focus is
    // elsewhere on the page, it is left there.
    const hadFocus = this.#card.root.contains(document.activeElement)
    this.#card.close()
    const before = this.#focused
    this.#focused = null
    if (!hadFocus) return
    // An element in a dialog that has closed is still connected but can't take the focus, so the
    // launcher gets it instead.
    const closed = before?.closest('dialog:not([open])')
    const next = before instanceof HTMLElement && before.isConnected && !closed ? before : this.#hooks.launcher?.()
    next?.focus({ preventScroll: true })
  }

  /** Drops what waits, and answers whether the work that begins now is still wanted. */
  #begin(): () => boolean {
    // A step that began at revision 5 gets a function that compares with 5; an exit makes it 6,
    // and the answer is false from then on.
    this.#revision += 1
    this.#stopListening()
    this.#stopListening = () => {}
    const revision = this.#revision
    return () => revision === this.#revision
  }

  #goTo(index: number): void {
    this.#index = Math.max(0, index)
    void this.#showStep()
  }

  /**
   * Shows the words and locks Next before `prepare` runs, so that Skip and exit can be used while
   * the page is still opening something. If `prepare` fails, Next stays locked and Retry runs the
   * whole step again.
   */
  async #showStep(): Promise<void> {
    const isCurrent = this.#begin()
    const [tour, step, card] = [this.#tour, this.#step, this.#card]
    if (!tour || !step) return
    this.#reviewing = false
    card.moveToFront()
    card.forgetTarget()
    card.open()
    card.title.textContent = step.title
    card.text.textContent = step.text
    card.progress.textContent = `${tour.title} · step ${this.#index + 1} of ${tour.steps.length}`
    this.#hooks.progress?.(tour, this.#index)
    card.skip.hidden = false
    card.retry.hidden = true
    card.next.disabled = true
    card.next.textContent = this.#index === tour.steps.length - 1 ? 'Review my checks' : 'Next'
    card.back.disabled = this.#index === 0
    this.#say(texts.opening)
    try {
      await this.#hooks.prepare?.(step)
    } catch {
      if (isCurrent()) this.#offerRetry(texts.notOpened)
      return
    }
    if (isCurrent()) await this.#highlight(step, isCurrent)
  }

  /**
   * Doesn't end when the control is found: it goes on watching it every 100 ms until the step is
   * over, the card has another target or the control no longer fits its selector.
   */
  async #highlight(step: TourStep, isCurrent: () => boolean): Promise<void> {
    const card = this.#card
    card.moveToFront()
    let target = findShown(step.selector)
    for (let look = 1; look < LOOKS && !target; look += 1) {
      await pause()
      if (!isCurrent()) return
      target = findShown(step.selector)
    }
    if (!target) {
      this.#offerRetry(step.unavailable ?? texts.unavailable)
      card.title.focus({ preventScroll: true })
      return
    }
    card.moveToFront()
    card.target = target
    // With its words, the card has the size for which there must be room.
    this.#say(texts.ready)
    card.bringIntoView(target)
    card.title.focus({ preventScroll: true })
    card.place()
    if (step.advanceOn) this.#advanceOn(target, step.advanceOn, isCurrent)
    // Undefined equals neither state, so the first round always sets Next. Later rounds speak only
    // when the lock changes, which leaves other messages, such as that of a check, in view.
    let locked: boolean | undefined
    // Some controls are locked only for a moment, as after a press.
    while (isCurrent() && card.target === target) {
      // Its press may have made another one of it, as "Start" turns to "End".
      if (!target.matches(step.selector)) {
        card.forgetTarget()
        card.next.disabled = false
        this.#say(texts.pressed)
        return
      }
      const isLocked = target.matches(':disabled')
      if (isLocked !== locked) {
        locked = isLocked
        card.next.disabled = locked
        this.#say(locked ? texts.disabled : texts.ready)
      }
      await pause()
    }
  }

  #advanceOn(target: HTMLElement, event: string, isCurrent: () => boolean): void {
    const chosen = () => {
      // A field that was emptied has no choice in it yet, so the tour stays.
      if (!isCurrent() || ('value' in target && !target.value)) return
      this.#say(texts.chosen)
      void this.#next()
    }
    target.addEventListener(event, chosen)
    this.#stopListening = () => target.removeEventListener(event, chosen)
  }

  async #next(): Promise<void> {
    const step = this.#step
    if (!step) return
    if (this.#reviewing) return this.#finish()
    // Compares the revision without raising it: `#begin` would end the watch on the control, which
    // must go on if the check says no. Two presses during one check still move one step, as the
    // first to go on raises the revision and the second is dropped.
    const revision = this.#revision
    let check: TourCheck | undefined
    try {
      check = await this.#hooks.check?.(step)
    } catch {
      if (revision === this.#revision) this.#say(texts.unchecked)
      return
    }
    if (revision !== this.#revision) return
    if (check) this.#say(check.text)
    // Only a clear false holds the creator back; no hook, or no answer from it, lets them go on.
    if (check?.ready === false) return
    // Whoever comes back to a step that they had skipped has done it now.
    this.#skipped.delete(this.#index)
    this.#advance()
  }

  #skip(): void {
    this.#skipped.add(this.#index)
    this.#advance()
  }

  #advance(): void {
    // Of two steps, index 0 is below 1 and leads to step 1; index 1 isn't, and leads to the
    // review.
    if (this.#index < (this.#tour?.steps.length ?? 0) - 1) this.#goTo(this.#index + 1)
    else this.#review()
  }

  /**
   * The index stays on the last step, so `#next` still finds a step and, as `#reviewing` is set,
   * finishes instead of checking it.
   */
  #review(): void {
    this.#begin()
    const [card, tour] = [this.#card, this.#tour]
    const { size } = this.#skipped
    this.#reviewing = true
    card.forgetTarget()
    card.moveToFront()
    card.title.textContent = texts.review
    card.progress.textContent = `${tour?.title} · instructions finished`
    card.text.textContent = tour?.checks?.join(' · ') || texts.checks
    this.#say(size > 0 ? `${size} step(s) were skipped. These instructions do not confirm readiness.` : texts.followed)
    card.next.disabled = false
    card.next.textContent = 'Close guide'
    card.back.disabled = true
    card.skip.hidden = true
    card.retry.hidden = true
    card.title.focus({ preventScroll: true })
  }

  #finish(): void {
    // Taken before the exit, whose hook could start another tour and so clear the set.
    const { size } = this.#skipped
    this.exit()
    this.#hooks.onFinish?.(size)
  }

  #follow(): void {
    const card = this.#card
    if (card.isBuried) {
      card.moveToFront()
      card.forgetTarget()
      // The watch may have unlocked Next already. Retry goes through `prepare` again, which can
      // reopen what was closed.
      card.next.disabled = true
      this.#offerRetry(texts.closed)
    }
    if (!this.#reviewing) card.place()
  }

  /**
   * Leaves Next alone; it has to be locked before this is called.
   */
  #offerRetry(sentence: string): void {
    this.#card.forgetTarget()
    this.#card.retry.hidden = false
    this.#say(sentence)
  }

  #say(sentence: string): void {
    this.#card.status.textContent = sentence
  }

  #read(): void {
    this.#voice.read(this.#card.text.textContent, (how) => {
      if (how !== 'over') this.#say(how === 'failed' ? texts.voiceFailed : texts.noVoice)
    })
  }
}

export function createGuidedTour(hooks: TourHooks = {}): TourGuide {
  return new TourGuide(hooks)
}
