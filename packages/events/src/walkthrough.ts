/*
 * Builds a hidden section that shows written instructions singly, with buttons to go back and
 * forward. The show method replaces the list, starts again at its first entry and reveals or hides
 * the section.
 */
import { button, element } from './element.ts'

export interface WrittenSteps {
  title: string
  steps: readonly string[]
}

export interface Walkthrough {
  readonly root: HTMLElement
  readonly words: readonly string[]
  show(walkthrough: WrittenSteps | undefined): void
}

/** Written instructions, one at a time. */
export function createWalkthrough(): Walkthrough {
  let title = ''
  let steps: readonly string[] = []
  let index = 0
  const heading = element('h3', { tabIndex: -1 })
  const text = element('p')
  const back = button('Back', 'secondary', () => move(-1))
  const forward = button('Forward', 'secondary', () => move(1))
  const root = element(
    'section',
    { class: 'missionSteps', hidden: true },
    heading,
    text,
    element('div', { class: 'actions' }, back, forward),
  )

  function draw(): void {
    heading.textContent = `${title} · instruction ${index + 1} of ${steps.length}`
    text.textContent = steps[index] ?? ''
    // These two lines keep index inside the list, as move checks no bounds itself.
    back.disabled = index === 0
    forward.disabled = index === steps.length - 1
  }

  function move(by: number): void {
    index += by
    draw()
    heading.focus()
  }

  return {
    root,
    get words() {
      return steps
    },
    show(walkthrough) {
      const given = walkthrough?.steps
      // Anything but an array counts as no steps; the section is then hidden without a redraw, its
      // old text left in place.
      steps = Array.isArray(given) ? given.map(String) : []
      title = walkthrough?.title ?? ''
      index = 0
      root.hidden = steps.length === 0
      if (steps.length > 0) draw()
    },
  }
}
