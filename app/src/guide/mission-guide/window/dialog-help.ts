import { createButton } from '../../../base/page-tools/window/index.ts'

/** They answer questions themselves. */
const WITHOUT = '.qivMissionGuide, #navigationSearch'

/** The row of a dialog's own buttons, where it has one. */
const FOOT = ':scope > :is(footer, .dialogActions)'

/** Puts a way to help into every dialog as it opens. One that is a part of its page hides it: there, the header has it. */
export function offerHelpInDialogs(open: () => void): void {
  document.addEventListener(
    'beforetoggle',
    (event) => {
      const dialog = event.target
      if (!(dialog instanceof HTMLDialogElement) || (event as ToggleEvent).newState !== 'open') return
      if (dialog.closest(WITHOUT) || dialog.querySelector('[data-dialog-tavrin]')) return
      const help = createButton('Ask Tavrin', 'secondary', open, { 'data-dialog-tavrin': '' })
      const foot = dialog.querySelector(FOOT)
      if (foot) foot.prepend(help)
      else dialog.append(help)
    },
    true,
  )
}
