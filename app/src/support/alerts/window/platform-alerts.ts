/*
 * Draws a card with one row for each platform override of an alert, and leaves editing and closing
 * to its owner. The owner calls `show` with a card to fill and reveal the section, or with
 * undefined to hide it. Each row reads the assets and the connection through the options while it
 * is drawn, so a later change appears only after another `show`. Presses go back out through
 * `edit` and `close`.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import { type AlertCard, mediaSummary, type PlatformOverride } from '../alert-cards.ts'
import type { LocalAlertConfig } from '../local-alert-config.ts'

/**
 * Functions rather than values, so that each drawing reads the present state.
 */
export interface PlatformAlertsOptions {
  connected(): boolean
  assets(): LocalAlertConfig['assets']
  edit(card: AlertCard, override: PlatformOverride): void
  close(): void
}

/** Which platforms have an alert of their own for one event. */
export class PlatformAlerts {
  readonly root: HTMLElement
  readonly #options: PlatformAlertsOptions
  /**
   * A tabIndex of -1 lets `focus()` move here from code without making the heading a stop for the
   * Tab key.
   */
  readonly #heading = element('h4', { tabIndex: -1 })
  readonly #note = element('p', { class: 'help' })
  readonly #list = element('ul', { class: 'rows' })

  constructor(options: PlatformAlertsOptions) {
    this.#options = options
    // Close only tells the owner; the section stays visible until `show(undefined)`.
    const head = element(
      'header',
      { class: 'cardHead' },
      this.#heading,
      createButton('Close', 'quiet', () => options.close()),
    )
    this.root = element('section', { class: 'card alertPlatforms', hidden: true }, head, this.#note, this.#list)
  }

  focus(): void {
    this.#heading.focus()
  }

  show(card: AlertCard | undefined): void {
    show(this.root, card !== undefined)
    // What was drawn last stays in the hidden section and is replaced by the next card.
    if (!card) return
    const event = card.title.toLowerCase()
    setText(this.#heading, `${card.title} on each platform`)
    setText(
      this.#note,
      `A platform with its own alert uses it instead of the every-platform ${event} alert. Everything else uses the every-platform alert.`,
    )
    this.#list.replaceChildren(...(card.overrides ?? []).map((override) => this.#createRow(card, override)))
  }

  /**
   * An override without a rule still gets a row, with a button that adds one instead of editing.
   */
  #createRow(card: AlertCard, override: PlatformOverride): HTMLElement {
    const { platform, rule } = override
    const named = platformNames[platform]
    const words = rule
      ? `Own alert. ${mediaSummary(rule, this.#options.assets(), 'No sound or picture yet')}`
      : 'Uses the every-platform alert'
    // Several rows can read just “Edit”, so that button gets a label naming platform and event.
    // “Add” already names its platform.
    const edit = createButton(
      rule ? 'Edit' : `Add ${named} alert`,
      'secondary',
      () => this.#options.edit(card, override),
      {
        disabled: !this.#options.connected(),
        ...(rule && { 'aria-label': `Edit the ${named} ${card.title.toLowerCase()} alert` }),
      },
    )
    const told = element('div', { class: 'caption', text: words })
    return element('li', { class: 'row' }, element('div', {}, element('strong', { text: named }), told), edit)
  }
}
