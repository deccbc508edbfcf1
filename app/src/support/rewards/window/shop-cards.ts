/*
 * Builds the cards for a creator's shops: the list of connected shops, the form that adds one, and
 * the purchase alert with its editor. The shop state comes from a load or from the answer to a
 * connect or pause, and is then drawn as a whole. A counter of requests marks late answers to a
 * load, while a pause checks that the creator is still the same. showCreator() just clears the
 * page; opened() is what asks for the shops.
 */
import type { accountBridge } from '../../../base/account/bridge.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import {
  createButton,
  createCard,
  createCopyButton,
  createEmptyState,
  createField,
  createLoadingState,
  createStateWord,
  createStatusLine,
  createTroubleState,
  element,
  replaceKeyedChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { AlertCard } from '../../alerts/alert-cards.ts'
import { quickTargetFor } from '../../alerts/alert-draft.ts'
import type { AlertDesk } from '../../alerts/window/index.ts'
import { FOURTHWALL, type ShopConnection, type ShopState, shopStateWords, webhookHelp } from '../shop-records.ts'
import type { RewardsBridge } from './reward-book.ts'
import { ShopConnectForm } from './shop-connect-form.ts'

const texts = {
  unpaired: 'Connect this computer on Home to connect your shops.',
  loading: 'Loading shops…',
  loaded:
    'Shop settings loaded. Verify a real paid order before relying on alerts. Resume a paused shop by saving its webhook setup again.',
  notLoaded:
    'Could not load shops. Your saved settings are retained. Close and reopen to retry; an unreleased server may not support this feature yet.',
  notPaused: 'Could not confirm the pause. Refresh and check this shop before trying again.',
} as const

export type ShopsBridge = Pick<RewardsBridge, 'shops' | 'connectShop' | 'pauseShop'> &
  Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>

export interface ShopCardsOptions {
  bridge: ShopsBridge
  /** The purchase alert is changed with what changes every alert. */
  desk(): AlertDesk
}

/** The creator's shops, whose paid orders raise an alert, and what that alert plays. */
export class ShopCards {
  /**
   * The list comes before the form, whose success message says that the webhook address is above.
   */
  readonly cards: readonly HTMLElement[]
  readonly changed = new Listeners<void>()
  readonly #options: ShopCardsOptions
  readonly #status = createStatusLine()
  readonly #unpaired = element('p', { class: 'help', text: texts.unpaired })
  readonly #refresh = createButton('Refresh', 'quiet', () => void this.#load())
  readonly #loading = createLoadingState(texts.loading, 3)
  readonly #trouble = createTroubleState(
    texts.notLoaded,
    createButton('Try again', 'secondary', () => void this.#load()),
  )
  readonly #list = element('ul', {
    class: 'rows shopConnections',
    id: 'shopConnections',
    'aria-label': 'Connected shops',
  })
  readonly #empty = createEmptyState('No shops connected yet', 'Add a supported storefront below.')
  readonly #connect: ShopConnectForm
  readonly #played = element('p', { class: 'caption', dir: 'auto' })
  readonly #slot = element('div', { class: 'alertEditorSlot' })
  readonly #change = createButton('Change the purchase alert', 'secondary', () => this.#editAlert())
  #creator = ''
  /**
   * Undefined means not read yet, which is different from a state without connections: the hint
   * that no shops are connected shows for the latter alone.
   */
  #state: ShopState | undefined
  /** Rises with every question, and when the page is left. */
  #asked = 0

  constructor(options: ShopCardsOptions) {
    const { bridge, desk } = options
    this.#options = options
    // The form gets the creator as a function, since it compares the creator before and after its
    // request.
    this.#connect = new ShopConnectForm({
      bridge,
      creator: () => this.#creator,
      connected: (state) => this.#take(state),
    })
    this.cards = [this.#createShops(), this.#connect.card, this.#createAlert()]
    this.#settle()
    this.#draw()
    // The listener hears of later changes, so the alert is also drawn once by hand below. desk()
    // has to be ready when this constructor runs.
    desk().book.changed.add(() => this.#drawAlert())
    this.#drawAlert()
  }

  get state(): ShopState | undefined {
    return this.#state
  }

  /** An empty text while the computer isn't connected. */
  showCreator(next: string): void {
    // Being told the same creator again must not throw away the shops already loaded.
    if (next === this.#creator) return
    this.#creator = next
    // An answer still on its way belongs to the former creator and now fails the comparison in
    // #load().
    this.#asked += 1
    this.#state = undefined
    this.#connect.clear()
    this.#status.say('')
    this.#settle()
    this.#draw()
  }

  opened(): void {
    void this.#load()
    // The alert card isn't drawn from here: it follows through the book's changed listener.
    void this.#options.desk().book.load()
  }

  /** Whatever is still on its way comes too late. */
  left(): void {
    this.#asked += 1
  }

  #createShops(): HTMLElement {
    return createCard(
      {
        title: 'Your shops',
        help: 'A paid order in a connected shop raises an alert on your stream, once.',
        findBy: 'Shopify, WooCommerce, Fourthwall, Spring, Printful, merch, store, orders, purchases',
        aside: this.#refresh,
      },
      this.#unpaired,
      this.#loading,
      this.#trouble.root,
      this.#empty,
      this.#list,
      this.#status.root,
    )
  }

  #createAlert(): HTMLElement {
    return createCard(
      { title: 'What a purchase plays', help: 'One alert for every shop.', findBy: 'purchase sound, purchase picture' },
      element('div', { class: 'formFoot' }, this.#change, this.#played),
      this.#slot,
    )
  }

  /** Nothing is being asked. */
  #settle(): void {
    show(this.#loading, false)
    show(this.#trouble.root, false)
  }

  #draw(): void {
    // Without a state both lists are empty, so the same lines also clear the page for a new
    // creator.
    const { providers = [], connections = [] } = this.#state ?? {}
    this.#connect.offer(providers)
    show(this.#unpaired, !this.#creator)
    show(this.#refresh, connections.length > 0)
    // The form needs a state because the platforms it offers come with it.
    show(this.#connect.card, this.#creator !== '' && this.#state !== undefined)
    show(this.#empty, this.#state !== undefined && connections.length === 0)
    show(this.#list, connections.length > 0)
    replaceKeyedChildren(
      this.#list,
      connections,
      (shop) => JSON.stringify(shop),
      (shop) => this.#createRow(shop),
    )
    void this.changed.tell()
  }

  #createRow(shop: ShopConnection): HTMLElement {
    const { name, provider: platform, enabled, awaitingSecret, webhookUrl } = shop
    // The handler names the very button being made. That works because it runs on a click, when
    // pause has long been assigned.
    const pause = createButton('Pause alerts', 'quiet', () => void this.#pause(shop, pause), {
      disabled: !enabled,
      'aria-label': `Pause alerts of ${name}`,
    })
    const activate = createButton(awaitingSecret ? 'Activate webhook' : 'Update signing secret', 'secondary', () =>
      this.#connect.askForSecret(shop),
    )
    const address = element('textarea', { readOnly: true, rows: 2, value: webhookUrl, spellcheck: false })
    const copy = createCopyButton(
      'Copy address',
      () => this.#options.bridge.copyDiagnostics(webhookUrl),
      () => address.select(),
    )
    // In the state word, enabled outranks awaitingSecret. The button for the secret is left out on
    // platforms other than Fourthwall, as no other is set up in two steps here.
    return element(
      'li',
      { class: 'shop' },
      element(
        'header',
        { class: 'cardHead' },
        element('h4', { text: name, dir: 'auto' }),
        createStateWord(enabled ? 'good' : awaitingSecret ? 'waiting' : 'quiet', shopStateWords(shop)),
      ),
      createField('Webhook address and setup', address, webhookHelp(platform)),
      element('div', { class: 'actions' }, copy, platform === FOURTHWALL ? activate : undefined, pause),
    )
  }

  async #load(): Promise<void> {
    // If this load gets number 5 and Refresh starts number 6 before the answer, the answer to 5 is
    // dropped, whichever comes first. It rises before the creator check, so even a load without a
    // creator outdates earlier ones.
    this.#asked += 1
    const mine = this.#asked
    if (!this.#creator) return
    // The placeholder is for the first load. Later the known shops stay in view and the status
    // line says that they are being loaded.
    show(this.#loading, !this.#state)
    show(this.#trouble.root, false)
    if (this.#state) this.#status.say(texts.loading)
    try {
      const answer = await this.#options.bridge.shops()
      if (mine !== this.#asked) return
      this.#state = answer
      // Without connections the empty hint speaks, so the status line stays silent.
      this.#status.say(answer.connections.length > 0 ? texts.loaded : '')
      this.#draw()
    } catch {
      if (mine !== this.#asked) return
      this.#status.say('')
      // The state isn't touched, so shops from an earlier load stay listed beside the trouble.
      show(this.#trouble.root, true)
    }
    if (mine === this.#asked) show(this.#loading, false)
  }

  /** What a change answers is how the shops stand now. */
  #take(answer: ShopState): void {
    // A load that was asked before the change could bring back the older shops, so its answer is
    // made late.
    this.#asked += 1
    this.#state = answer
    this.#status.say(texts.loaded)
    this.#draw()
  }

  async #pause({ id }: ShopConnection, button: HTMLButtonElement): Promise<void> {
    // Compares the creator and not the counter: a refresh in the meantime must not discard the
    // answer to a pause.
    const mine = this.#creator
    setFlag(button, 'disabled', true)
    try {
      const answer = await this.#options.bridge.pauseShop(id)
      if (mine === this.#creator) this.#take(answer)
    } catch {
      if (mine === this.#creator) this.#status.say(texts.notPaused, 'bad')
      // Just a failure needs this, so that the creator can try again. After a success the list is
      // redrawn from the answer.
      setFlag(button, 'disabled', false)
    }
  }

  get #purchase(): AlertCard | undefined {
    // Looked up on each use, because the overview can gain or change its cards after this object
    // was made.
    return this.#options.desk().overview.cards.find(({ eventType }) => eventType === 'purchase')
  }

  #editAlert(): void {
    if (this.#purchase) this.#options.desk().editor.open(quickTargetFor(this.#purchase), this.#slot)
  }

  #drawAlert(): void {
    setText(this.#played, this.#purchase?.summary ?? '')
    // Goes with the check in #editAlert(): without a purchase card there is nothing to open.
    setFlag(this.#change, 'disabled', !this.#purchase)
  }
}
