import { createButton, element, Loan } from '../../../base/page-tools/window/index.ts'

/** Shows a widget's settings over the Live screen, and puts them back where they belong. */
export class LiveWidgetDrawer {
  readonly #loan = new Loan()
  readonly #body = element('div', { class: 'widgetInspector' })
  readonly #dialog = element(
    'dialog',
    { id: 'liveWidgetDrawer', 'aria-label': 'Live widget controls' },
    createButton('Return to Live Now', 'secondary', () => this.close()),
    this.#body,
  )

  constructor() {
    // However it closes, also by Escape.
    this.#dialog.addEventListener('close', () => this.#loan.giveBack())
    document.body.append(this.#dialog)
  }

  show(title: string, node: HTMLElement, ...beneath: HTMLElement[]): void {
    this.close()
    this.#body.replaceChildren(element('h2', { text: title }))
    this.#loan.take(node, this.#body)
    this.#body.append(...beneath)
    this.#dialog.showModal()
  }

  close(): void {
    this.#dialog.close()
    // The event comes late, and another card may be here by then.
    this.#loan.giveBack()
  }
}
