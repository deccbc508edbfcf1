/*
 * Runs the way from a tool's id to its panel in a separate window. `open` looks the panel up anew
 * through the options, so panels brought later are found too. When `ToolWindows` can't show it,
 * the dialog is filled with a button for each panel, and these lead back into `open`, so a retry
 * passes the same checks as the first try.
 */
import { createButton, createStatusLine, element } from '../../../base/page-tools/window/index.ts'
import type { StreamToolId, ToolPanel } from './stream-tool.ts'
import { ToolWindows } from './tool-windows.ts'

export interface QuickToolsOptions {
  creator(): string
  /** The panels that can have a window of their own. */
  panels(): readonly (readonly [StreamToolId, ToolPanel])[]
  announce(sentence: string): void
}

const notPaired = 'Connect a creator profile before you use these live tools.'
const notOpened = 'The tool window could not open. Try again.'

/** Opens tools in windows of their own; where one doesn't open, a dialog offers them again. */
export class QuickTools {
  readonly #options: QuickToolsOptions
  readonly #windows = new ToolWindows()
  readonly #line = createStatusLine()
  readonly #list = element('div', { class: 'actions' })
  readonly #dialog = element(
    'dialog',
    { id: 'quickTools', 'aria-labelledby': 'quickToolsTitle' },
    element('h2', { id: 'quickToolsTitle', text: 'Live tools in their own windows' }),
    this.#list,
    this.#line.root,
    element(
      'div',
      { class: 'dialogActions' },
      createButton('Close', 'secondary', () => this.#dialog.close()),
    ),
  )

  constructor(options: QuickToolsOptions) {
    this.#options = options
    document.body.append(this.#dialog)
  }

  open(id: StreamToolId): void {
    const { creator, panels, announce } = this.#options
    // An empty creator ends it here with a sentence; neither a window nor the dialog opens.
    if (!creator()) {
      announce(notPaired)
      return
    }
    const panel = panels().find(([known]) => known === id)?.[1]
    if (!panel) return
    if (this.#windows.show(id, panel)) {
      this.#dialog.close()
      panel.opened()
    } else this.#offerAgain()
  }

  closeAll(): void {
    this.#windows.closeAll()
    this.#dialog.close()
  }

  #offerAgain(): void {
    const buttons = this.#options
      .panels()
      .map(([id, { title }]) => createButton(title, 'secondary', () => this.open(id)))
    this.#list.replaceChildren(...buttons)
    this.#line.say(notOpened, 'bad')
    // A retry that fails gets here with the dialog still open, which then only receives new
    // buttons and the sentence.
    if (!this.#dialog.open) this.#dialog.showModal()
  }
}
