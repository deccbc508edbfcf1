export type ConfirmInApp = (message: string, title?: string) => Promise<boolean>

/** The page's one yes-or-no question. A newer question answers a waiting one with no. */
export function createConfirmInApp(host: Document): ConfirmInApp {
  const dialog = host.createElement('dialog')
  dialog.id = 'desktopConfirmation'
  dialog.setAttribute('aria-labelledby', 'desktopConfirmationTitle')
  dialog.setAttribute('aria-describedby', 'desktopConfirmationMessage')
  const title = host.createElement('h2')
  title.id = 'desktopConfirmationTitle'
  const message = host.createElement('p')
  message.id = 'desktopConfirmationMessage'

  function answer(label: string, result: string): HTMLButtonElement {
    const button = host.createElement('button')
    button.type = 'button'
    button.textContent = label
    button.addEventListener('click', () => dialog.close(result))
    return button
  }
  const cancel = answer('Cancel', 'cancel')
  cancel.className = 'secondary'
  cancel.autofocus = true
  const actions = host.createElement('div')
  actions.className = 'dialogActions'
  actions.append(cancel, answer('Continue', 'confirm'))
  dialog.append(title, message, actions)
  host.body.append(dialog)

  let settle = (_confirmed: boolean) => {}
  const finish = () => settle(dialog.returnValue === 'confirm')
  // The event comes late: a newer question may be on screen by then, and this close isn't its answer.
  dialog.addEventListener('close', () => {
    if (!dialog.open) finish()
  })

  return (question, heading = 'Please confirm') => {
    if (dialog.open) dialog.close('cancel')
    finish()
    title.textContent = heading
    message.textContent = question
    // Escape closes without a result of its own and would leave the last one standing.
    dialog.returnValue = ''
    dialog.showModal()
    return new Promise((resolve) => {
      settle = resolve
    })
  }
}
