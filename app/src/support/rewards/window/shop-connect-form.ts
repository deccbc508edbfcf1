/*
 * Shows the form for connecting a shop and sends it to the service. The owner supplies the
 * platforms through offer(); the chosen one decides which fields are shown and required, and
 * whether the form appears at all. A submit hands the service's answer to the owner through
 * connected(), provided the creator hasn't changed meanwhile. askForSecret() fills the same form
 * for a Fourthwall shop that exists already, so both steps are sent the same way.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createCard,
  createField,
  createStatusLine,
  element,
  optionsOf,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { FOURTHWALL, type ShopConnection, type ShopState } from '../shop-records.ts'
import type { RewardsBridge } from './reward-book.ts'

const texts = {
  connecting: 'Saving connection…',
  connected: 'Saved. The address for your shop’s webhook is above.',
  unconfirmed:
    'Could not confirm the connection. Check your shop details, then reopen Shops to check whether it saved before submitting again.',
  choose: 'Select a shop platform.',
} as const

export interface ShopConnectOptions {
  bridge: Pick<RewardsBridge, 'connectShop'>
  creator(): string
  /** What the service answers is how the shops stand now. */
  connected(state: ShopState): void
}

/** Connects a shop, in the steps that its platform asks for. */
export class ShopConnectForm {
  readonly card: HTMLElement
  readonly #options: ShopConnectOptions
  readonly #provider = element('select', { id: 'shopProvider', onchange: () => this.#turnTo() })
  readonly #help = element('p', { class: 'help', id: 'shopProviderHelp' })
  readonly #name = element('input', { type: 'text', id: 'shopName', maxLength: 80, required: true })
  readonly #shopId = element('input', { type: 'text', id: 'fourthwallShopId', spellcheck: false, maxLength: 200 })
  readonly #url = element('input', { type: 'url', id: 'shopUrl', spellcheck: false, maxLength: 500 })
  readonly #secret = element('input', { type: 'password', id: 'shopSecret', autocomplete: 'off', maxLength: 500 })
  readonly #shopIdField = createField('Fourthwall shop ID', this.#shopId)
  readonly #urlField = createField('Store address', this.#url)
  readonly #status = createStatusLine()
  readonly #submit = element('button', { class: 'primary', id: 'connectShop', type: 'submit' })
  readonly #form = element(
    'form',
    { class: 'alertFields', id: 'shopConnectForm', onsubmit: (event: SubmitEvent) => void this.#connect(event) },
    element('div', { class: 'fieldRow' }, createField('Shop name', this.#name), this.#shopIdField, this.#urlField),
    createField('Webhook signing secret', this.#secret, 'Sent once, to your account. It is never shown again.'),
    element('div', { class: 'formFoot' }, this.#submit, this.#status.root),
  )
  /**
   * Kept from the last offer, so that #draw() can look up the chosen platform's mode and detail.
   */
  #providers: ShopState['providers'] = []

  constructor(options: ShopConnectOptions) {
    this.#options = options
    this.card = createCard(
      { title: 'Add a shop' },
      createField('Shop platform', this.#provider),
      this.#help,
      this.#form,
    )
  }

  offer(providers: ShopState['providers']): void {
    // Replacing the options loses the selection. The choice is noted first and restored if the new
    // list still has it, so a redraw after a load doesn't move the creator to another platform.
    const chosen = this.#provider.value
    this.#providers = providers
    this.#provider.replaceChildren(...optionsOf(providers))
    if (providers.some(({ id }) => id === chosen)) this.#provider.value = chosen
    this.#draw()
  }

  clear(): void {
    // The platform select stands outside the form, so a reset empties the text fields and leaves
    // the platform chosen.
    this.#form.reset()
    this.#status.say('')
  }

  /** The second step of a shop whose webhook already has an address. */
  askForSecret({ name, storeHost }: ShopConnection): void {
    this.#status.say('')
    this.#provider.value = FOURTHWALL
    // Setting a select's value from code fires no change event, so the form is drawn by hand. It
    // must be visible before focus() below can work.
    this.#draw()
    this.#name.value = name
    this.#shopId.value = storeHost
    // A secret typed for another shop must not be sent with this one.
    this.#secret.value = ''
    this.#secret.scrollIntoView({ block: 'nearest' })
    this.#secret.focus()
  }

  /** What was said of one platform's shop is not about the next one's. */
  #turnTo(): void {
    this.#status.say('')
    this.#draw()
  }

  #draw(): void {
    // Undefined when no offered platform is chosen; then the help asks for one and the form stays
    // hidden.
    const chosen = this.#providers.find(({ id }) => id === this.#provider.value)
    // A Fourthwall shop asks for its ID and may leave the secret empty, since the webhook can be
    // prepared first and activated later. Other platforms ask for the store address and the secret
    // at once.
    const inSteps = chosen?.id === FOURTHWALL
    setText(this.#help, chosen?.detail ?? texts.choose)
    show(this.#form, chosen?.mode === 'signed-webhook')
    show(this.#shopIdField, inSteps)
    show(this.#urlField, !inSteps)
    this.#shopId.required = inSteps
    this.#url.required = !inSteps
    // What is left in a field that nobody sees must not keep the form from being sent.
    this.#url.disabled = inSteps
    this.#secret.required = !inSteps
    this.#url.placeholder = chosen?.id === 'shopify' ? 'https://your-store.myshopify.com' : 'https://shop.example.com'
    setText(this.#submit, inSteps ? 'Prepare or activate webhook' : 'Save webhook connection')
  }

  async #connect(event: SubmitEvent): Promise<void> {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault()
    const { bridge, creator, connected } = this.#options
    // Noted before the wait and compared after it, so that an answer for one creator isn't shown
    // to another.
    const mine = creator()
    setFlag(this.#submit, 'disabled', true)
    this.#status.say(texts.connecting)
    try {
      const answer = await bridge.connectShop({
        provider: this.#provider.value as Parameters<typeof bridge.connectShop>[0]['provider'],
        name: this.#name.value,
        url: this.#url.value,
        shopId: this.#shopId.value,
        secret: this.#secret.value,
      })
      if (mine !== creator()) return
      // Emptied once it was accepted. After a failure it stays, so that it needn't be typed again.
      this.#secret.value = ''
      connected(answer)
      this.#status.say(texts.connected, 'good')
    } catch (error) {
      // With an empty fallback, an error that has no sentence of its own drops out in the filter
      // and the general advice stands alone.
      const why = friendlyBridgeError(error, '')
      if (mine === creator()) this.#status.say([why, texts.unconfirmed].filter(Boolean).join(' '), 'bad')
    } finally {
      // Also runs on the early return above, so the next creator finds a button that works.
      setFlag(this.#submit, 'disabled', false)
    }
  }
}
