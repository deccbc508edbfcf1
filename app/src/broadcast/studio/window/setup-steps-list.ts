/*
 * Draws the setup steps as an ordered list, one row for each step. A draw takes the studio's
 * readiness, has it turned into steps and rebuilds the rows only when those steps differ from the
 * ones drawn last. A row's button hands the step's id to the callback from the constructor, so
 * where a step is done is decided there. Keyboard focus is carried over a rebuild.
 */
import { createButton, createStateWord, element, type StateName } from '../../../base/page-tools/window/index.ts'
import {
  type BroadcastSetupStep,
  type BroadcastSetupStepId,
  broadcastSetupStateLabels,
  broadcastSetupSteps,
} from '../../readiness/setup-steps.ts'
import type { StudioState } from './studio-state.ts'

const looks: Readonly<Record<BroadcastSetupStep['state'], StateName>> = {
  done: 'good',
  next: 'info',
  todo: 'quiet',
  optional: 'quiet',
  live: 'waiting',
}
const inSettings: readonly BroadcastSetupStepId[] = ['encoder', 'destination']

/** The way to a first stream. Each step leads to where it is done. */
export class SetupStepsList {
  readonly root = element('ol', {
    class: 'rows broadcastSteps',
    tabIndex: -1,
    'aria-label': 'Steps to your first stream',
  })
  readonly #studio: StudioState
  readonly #goTo: (step: BroadcastSetupStepId) => void
  #drawn = ''

  constructor(studio: StudioState, goTo: (step: BroadcastSetupStepId) => void) {
    this.#studio = studio
    this.#goTo = goTo
  }

  draw(): void {
    const steps = broadcastSetupSteps(this.#studio.readinessOf())
    const text = JSON.stringify(steps)
    // Equal steps leave the rows untouched, so frequent draws neither rebuild buttons nor move the
    // focus.
    if (text === this.#drawn) return
    this.#drawn = text
    const focused = document.activeElement
    const inside = this.root.contains(focused)
    // Read before the rows are replaced, because replacing them removes the focused button and its
    // step could no longer be found.
    const step = focused?.closest<HTMLElement>('[data-step]')?.dataset.step
    this.root.replaceChildren(...steps.map((each) => this.#row(each)))
    // A step that has just become done has no button, so the focus goes to the next step, or else
    // to the list, which tabIndex -1 makes focusable.
    if (inside) (this.#buttonOf(`[data-step="${step}"]`) ?? this.#next ?? this.root).focus({ preventScroll: true })
  }

  focusNext(): void {
    this.#next?.focus()
  }

  get #next(): HTMLElement | undefined {
    return this.#buttonOf('[data-state="next"]')
  }

  #buttonOf(row: string): HTMLElement | undefined {
    return this.root.querySelector<HTMLElement>(`${row} button`) ?? undefined
  }

  #row({ id, label, detail, state }: BroadcastSetupStep): HTMLElement {
    const verb = inSettings.includes(id) ? 'Show' : 'Go to'
    const button = createButton(`${verb} step`, 'secondary', () => this.#goTo(id), { 'aria-label': `${verb} ${label}` })
    return element(
      'li',
      { class: 'row', 'data-step': id, 'data-state': state },
      element('div', {}, element('b', { text: label }), element('p', { class: 'help', text: detail })),
      createStateWord(looks[state], broadcastSetupStateLabels[state]),
      state !== 'done' && button,
    )
  }
}
