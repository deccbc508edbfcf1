import { element } from './dom.ts'
import { createButton } from './pieces.ts'
import { onEveryPage, pageInFront } from './small-windows.ts'

export type ConfirmInApp = (message: string, title?: string) => Promise<boolean>

/** The page's one yes-or-no question. A newer question answers a waiting one with no. */
export function createConfirmInApp(): ConfirmInApp {
  const title = element('h2', { id: 'desktopConfirmationTitle' })
  const message = element('p', { id: 'desktopConfirmationMessage' })
  const dialog = element(
    'dialog',
    { id: 'desktopConfirmation', 'aria-labelledby': title.id, 'aria-describedby': message.id },
    title,
    message,
    element(
      'div',
      { class: 'dialogActions' },
      createButton('Cancel', 'secondary', () => dialog.close('cancel'), { autofocus: true }),
      createButton('Continue', 'primary', () => dialog.close('confirm')),
    ),
  )
  document.body.append(dialog)

  let settle = (_confirmed: boolean) => {}
  const finish = () => settle(dialog.returnValue === 'confirm')
  // The event comes late: a newer question may be on screen by then, and this close isn't its answer.
  dialog.addEventListener('close', () => {
    if (!dialog.open) finish()
  })
  // What stays in a small window when that closes answers no press anymore, wherever it is shown later.
  onEveryPage((page) =>
    page.defaultView?.addEventListener('pagehide', () => {
      if (page === document || dialog.ownerDocument !== page) return
      if (dialog.open) dialog.close('cancel')
      finish()
      document.body.append(dialog)
    }),
  )

  return (question, heading = 'Please confirm') => {
    if (dialog.open) dialog.close('cancel')
    finish()
    title.textContent = heading
    message.textContent = question
    // Escape closes without a result of its own and would leave the last one standing.
    dialog.returnValue = ''
    const { body } = pageInFront()
    if (dialog.parentElement !== body) body.append(dialog)
    dialog.showModal()
    return new Promise((resolve) => {
      settle = resolve
    })
  }
}
