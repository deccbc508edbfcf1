import { createButton, element, setText, show } from '../../window-shell/window/index.ts'

export interface ProblemPanel {
  /** Stands in place of the web view while a page failed. */
  readonly root: HTMLElement
  /** Whether only a new sign-in mends the failure that is shown. */
  readonly needsSignIn: boolean
  showProblem(message: string, needsSignIn: boolean): void
  hideProblem(): void
}

export interface ProblemActions {
  retry(): void
  home(): void
}

export function createProblemPanel(view: HTMLElement, actions: ProblemActions): ProblemPanel {
  const message = element('p')
  const retry = createButton('Try again', 'primary', actions.retry, { 'data-recovery': 'retry' })
  const root = element(
    'section',
    { id: 'controlCenterProblem', class: 'controlCenterProblem', role: 'alert', hidden: true },
    element('strong', { text: 'That page needs attention.' }),
    message,
    element(
      'div',
      { class: 'actions' },
      retry,
      createButton('Return to Home', 'secondary', actions.home, { 'data-recovery': 'home' }),
    ),
  )
  let needsSignIn = false

  return {
    root,
    get needsSignIn() {
      return needsSignIn
    },
    showProblem(sentence, signIn) {
      needsSignIn = signIn
      setText(retry, signIn ? 'Sign in again in your browser' : 'Try again')
      setText(message, sentence)
      show(root, true)
      // A failed guest can lie above the page and catch its clicks, so it leaves the layout.
      show(view, false)
    },
    hideProblem() {
      show(root, false)
      show(view, true)
    },
  }
}
