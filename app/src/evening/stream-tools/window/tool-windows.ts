import { createButton, element, Loan, openSmallWindow } from '../../../base/page-tools/window/index.ts'
import type { StreamToolId, ToolPanel } from './stream-tool.ts'

/** A window that the system ends says nothing, so somebody has to look. */
const BETWEEN_LOOKS = 1000

interface OpenTool {
  own: Window
  loan: Loan
}

/** Tools in small windows of their own. Each shows the very panel of the app, which has it back when the window closes. */
export class ToolWindows {
  readonly #open = new Map<StreamToolId, OpenTool>()
  #looking: ReturnType<typeof setInterval> | undefined

  /** Answers whether the window is open. */
  show(id: StreamToolId, panel: ToolPanel): boolean {
    const before = this.#open.get(id)
    if (before && !before.own.closed) {
      before.own.focus()
      return true
    }
    this.#putBack(id)
    const opened = openSmallWindow(`qiv-tool-${id}`, panel.title)
    if (!opened) return false
    const loan = new Loan()
    const { page, own } = opened
    page.body.className = 'toolWindow'
    loan.take(panel.root(), page.body, this.#elsewhere(id, panel.title))
    this.#open.set(id, { own, loan })
    own.addEventListener('pagehide', () => this.#putBack(id))
    this.#looking ??= setInterval(() => this.#look(), BETWEEN_LOOKS)
    return true
  }

  closeAll(): void {
    for (const [id, { own }] of [...this.#open]) {
      this.#putBack(id)
      own.close()
    }
  }

  /** What the tool's own page says meanwhile. */
  #elsewhere(id: StreamToolId, title: string): HTMLElement {
    const showHere = () => {
      this.#open.get(id)?.own.close()
      this.#putBack(id)
    }
    return element(
      'section',
      { class: 'card' },
      element('p', { text: `“${title}” is open in a window of its own.` }),
      element('div', { class: 'actions' }, createButton('Show it here', 'secondary', showHere)),
    )
  }

  #look(): void {
    for (const [id, { own }] of [...this.#open]) if (own.closed) this.#putBack(id)
  }

  #putBack(id: StreamToolId): void {
    this.#open.get(id)?.loan.giveBack()
    this.#open.delete(id)
    if (this.#open.size > 0) return
    clearInterval(this.#looking)
    this.#looking = undefined
  }
}
