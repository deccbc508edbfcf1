/*
 * Keeps a notice in step with the shell's status. Each snapshot replaces `trouble`, from which the
 * sentence, the button and their visibility follow; the button reads the same variable when
 * pressed, so it acts on the latest trouble.
 */
import { createButton, createTroubleState, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { type AlertTrouble, alertTrouble } from '../alert-trouble.ts'

/** Says on a page what keeps alerts from the stream, for as long as it lasts and the page doesn't say it elsewhere. */
export function createAlertTroubleNotice(
  { navigation, status }: Pick<Shell, 'navigation' | 'status'>,
  isSaid = (_sentence: string) => false,
): HTMLElement {
  let trouble: AlertTrouble | undefined
  const mend = createButton('', 'secondary', () => {
    if (!trouble?.mend) return
    const { route, control } = trouble.mend
    // The route is changed only when needed, and before the focus, since the control to be found
    // is on that page.
    if (navigation.route !== route) navigation.openSidebarRoute(route)
    navigation.focusFoundControl(control)
  })
  const state = createTroubleState('', mend)
  const root = element('section', { class: 'alertTrouble', 'aria-label': 'Alerts on stream', hidden: true }, state.root)
  status.draw((snapshot) => {
    trouble = alertTrouble(snapshot)
    show(root, trouble !== undefined && !isSaid(trouble.sentence))
    state.say(trouble?.sentence ?? '')
    setText(mend, trouble?.mend?.action ?? '')
    // A remedy on a route that the navigation doesn't offer gets no button; the sentence still
    // shows.
    show(mend, trouble?.mend !== undefined && navigation.offers(trouble.mend.route))
  })
  return root
}
