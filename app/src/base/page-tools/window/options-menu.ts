/** Sent to a menu's panel each time it opens, for work that matters only while somebody looks at the choices. */
export const optionsOpenedEvent = 'qiv-options-open'
/** Sent to the panel when it is hidden again. */
export const optionsClosedEvent = 'qiv-options-closed'

export interface OptionsMenu {
  readonly root: HTMLElement
  readonly button: HTMLButtonElement
  /** The caller puts its choices here. */
  readonly panel: HTMLElement
  readonly isOpen: boolean
  open(): void
  close(): void
}

/** A button that shows or hides a panel of actions. The caller closes it when one of its actions starts. */
export function createOptionsMenu(host: Document, label: string, className: string): OptionsMenu {
  const root = host.createElement('div')
  const button = host.createElement('button')
  const panel = host.createElement('div')
  root.className = className
  button.type = 'button'
  button.className = 'secondary optionsToggle'
  button.textContent = label
  panel.className = 'optionsPanel'
  panel.id = `${className}Choices${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`
  button.setAttribute('aria-controls', panel.id)
  root.append(button, panel)

  function show(open: boolean): void {
    const changes = open === Boolean(panel.hidden)
    panel.hidden = !open
    button.setAttribute('aria-expanded', String(open))
    root.toggleAttribute('data-open', open)
    if (changes) panel.dispatchEvent(new Event(open ? optionsOpenedEvent : optionsClosedEvent))
  }

  show(false)
  button.addEventListener('click', () => show(Boolean(panel.hidden)))
  root.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || panel.hidden) return
    event.preventDefault()
    event.stopPropagation()
    show(false)
    button.focus({ preventScroll: true })
  })

  return {
    root,
    button,
    panel,
    get isOpen() {
      return !panel.hidden
    },
    open: () => show(true),
    close: () => show(false),
  }
}
