import { createButton, createCard, element, setText, show } from '../../../page-tools/window/index.ts'

/** What brings the page back: loading it again, signing in again, or only the creator's word that they have read it. */
export type ProblemRemedy = 'reload' | 'sign-in' | 'return'

const labels: Readonly<Record<ProblemRemedy, string>> = {
  reload: 'Try again',
  'sign-in': 'Sign in again in your browser',
  return: 'Back to the page',
}

export interface ProblemPanel {
  /** Stands in place of the web view while a page failed. */
  readonly root: HTMLElement
  showProblem(message: string, remedy: ProblemRemedy): void
  hideProblem(): void
  /** Brings it into view, with the focus on what mends it. */
  focusProblem(): void
}

export interface ProblemActions {
  mend(remedy: ProblemRemedy): void
  home(): void
}

export function createProblemPanel(view: HTMLElement, actions: ProblemActions): ProblemPanel {
  const message = element('p', { class: 'help' })
  let remedy: ProblemRemedy = 'reload'
  const mend = createButton(labels[remedy], 'primary', () => actions.mend(remedy), { 'data-recovery': 'retry' })
  const root = createCard(
    { id: 'controlCenterProblem', title: 'That page needs attention.' },
    message,
    element(
      'div',
      { class: 'actions' },
      mend,
      createButton('Return to Home', 'secondary', actions.home, { 'data-recovery': 'home' }),
    ),
  )

  root.setAttribute('role', 'alert')
  show(root, false)

  return {
    root,
    showProblem(sentence, next) {
      remedy = next
      setText(mend, labels[remedy])
      setText(message, sentence)
      show(root, true)
      // A failed guest can lie above the page and catch its clicks, so it leaves the layout.
      show(view, false)
    },
    hideProblem() {
      show(root, false)
      show(view, true)
    },
    focusProblem() {
      root.scrollIntoView({ block: 'center' })
      mend.focus({ preventScroll: true })
    },
  }
}
