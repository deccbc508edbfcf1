/*
 * Builds the shops page: the connected shops, a form that adds one, and the alert that a purchase
 * plays. The functions inside share one creator, one shop state and a counter of requests. Answers
 * from the service replace the state as a whole, and draw() then derives the lists, the form and
 * the visibility from it. Loads are outdated by the counter, connects and pauses by a change of
 * creator. The caller names a creator first, calls opened() to load and left() when the page is
 * left.
 */
import type { accountBridge } from '../../../base/account/bridge.ts'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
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
import { quickTargetFor } from '../../alerts/alert-draft.ts'
import type { AlertDesk } from '../../alerts/window/index.ts'
import { FOURTHWALL, type ShopConnection, type ShopState, shopStateWords, webhookHelp } from '../shop-records.ts'
import type { RewardsBridge } from './reward-book.ts'

const texts = {
  unpaired: 'Connect this computer on Home to connect your shops.',
  loading: 'Loading shops…',
  loaded:
    'Shop settings loaded. Verify a real paid order before relying on alerts. Resume a paused shop by saving its webhook setup again.',
  notLoaded:
    'Could not load shops. Your saved settings are retained. Close and reopen to retry; an unreleased server may not support this feature yet.',
  connecting: 'Saving connection…',
  connected: 'Saved. The address for your shop’s webhook is above.',
  unconfirmed:
    'Could not confirm the connection. Check your shop details, then reopen Shops to check whether it saved before submitting again.',
  notPaused: 'Could not confirm the pause. Refresh and check this shop before trying again.',
  choose: 'Select a shop platform.',
} as const

export type ShopsBridge = Pick<RewardsBridge, 'shops' | 'connectShop' | 'pauseShop'> &
  Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>

export interface ShopWorkspaceOptions {
  bridge: ShopsBridge
  /** The purchase alert is changed with what changes every alert. */
  desk(): AlertDesk
}

export interface ShopWorkspace {
  /**
   * In page order: the shops, the form, the purchase alert. The form's success message refers to
   * the address above it.
   */
  readonly cards: readonly HTMLElement[]
  /**
   * Undefined until the shops were read, and again after another creator is shown.
   */
  readonly state: ShopState | undefined
  readonly changed: Listeners<void>
  /** An empty text while the computer isn't connected. */
  showCreator(creator: string): void
  /**
   * Asks for the shops and for the alerts. showCreator() doesn't load anything, so this has to
   * follow it.
   */
  opened(): void
  /** Whatever is still on its way comes too late. */
  left(): void
}

/** The creator's shops, whose paid orders raise an alert, and what that alert plays. */
export function createShopWorkspace({ bridge, desk }: ShopWorkspaceOptions): ShopWorkspace {
  const changed = new Listeners<void>()
  // Empty while the computer isn't connected; load() then asks nothing.
  let creator = ''
  let state: ShopState | undefined
  /** Rises with every question, and when the page is left. */
  let asked = 0

  const status = createStatusLine()
  const unpaired = element('p', { class: 'help', text: texts.unpaired })
  const loading = createLoadingState(texts.loading, 3)
  const trouble = createTroubleState(
    texts.notLoaded,
    createButton('Try again', 'secondary', () => void load()),
  )
  const list = element('ul', { class: 'rows shopConnections', id: 'shopConnections', 'aria-label': 'Connected shops' })
  const empty = createEmptyState('No shops connected yet', 'Add a supported storefront below.')

  // drawForm is a function declaration further down and can be named here already. It reads the
  // elements declared below, which exist by the time a change event comes.
  const provider = element('select', { id: 'shopProvider', onchange: drawForm })
  const providerHelp = element('p', { class: 'help', id: 'shopProviderHelp' })
  const name = element('input', { type: 'text', id: 'shopName', maxLength: 80, required: true })
  const shopId = element('input', { type: 'text', id: 'fourthwallShopId', spellcheck: false, maxLength: 200 })
  const url = element('input', { type: 'url', id: 'shopUrl', spellcheck: false, maxLength: 500 })
  const secret = element('input', { type: 'password', id: 'shopSecret', autocomplete: 'off', maxLength: 500 })
  const shopIdField = createField('Fourthwall shop ID', shopId)
  const urlField = createField('Store address', url)
  const connecting = createStatusLine()
  const submit = element('button', { class: 'primary', id: 'connectShop', type: 'submit' })
  // The browser holds back the submit event while a required field is empty, so connect() doesn't
  // check for that itself.
  const form = element(
    'form',
    { class: 'alertFields', id: 'shopConnectForm', onsubmit: connect },
    element('div', { class: 'fieldRow' }, createField('Shop name', name), shopIdField, urlField),
    createField('Webhook signing secret', secret, 'Sent once, to your account. It is never shown again.'),
    element('div', { class: 'formFoot' }, submit, connecting.root),
  )

  const played = element('p', { class: 'caption', dir: 'auto' })
  const slot = element('div', { class: 'alertEditorSlot' })
  const change = createButton('Change the purchase alert', 'secondary', editAlert)

  const shops = createCard(
    {
      title: 'Your shops',
      help: 'A paid order in a connected shop raises an alert on your stream, once.',
      findBy: 'Shopify, WooCommerce, Fourthwall, Spring, Printful, merch, store, orders, purchases',
    },
    unpaired,
    loading,
    trouble.root,
    empty,
    list,
    status.root,
  )
  // The platform select is a sibling of the form, not part of it, so form.reset() leaves the
  // chosen platform alone.
  const add = createCard({ title: 'Add a shop' }, createField('Shop platform', provider), providerHelp, form)
  const alert = createCard(
    { title: 'What a purchase plays', help: 'One alert for every shop.', findBy: 'purchase sound, purchase picture' },
    element('div', { class: 'formFoot' }, change, played),
    slot,
  )

  function drawForm(): void {
    // Undefined before the first load or when nothing is chosen: the help then asks for a platform
    // and the form is hidden, as there is no mode to match.
    const chosen = state?.providers.find(({ id }) => id === provider.value)
    const inSteps = chosen?.id === FOURTHWALL
    setText(providerHelp, chosen?.detail ?? texts.choose)
    show(form, chosen?.mode === 'signed-webhook')
    show(shopIdField, inSteps)
    show(urlField, !inSteps)
    // Fourthwall needs the shop ID, and its secret can follow in a second step. The other
    // platforms need the address and the secret together.
    shopId.required = inSteps
    url.required = !inSteps
    secret.required = !inSteps
    url.placeholder = chosen?.id === 'shopify' ? 'https://your-store.myshopify.com' : 'https://shop.example.com'
    setText(submit, inSteps ? 'Prepare or activate webhook' : 'Save webhook connection')
  }

  function draw(): void {
    const { providers = [], connections = [] } = state ?? {}
    // Read before the options are replaced, since that loses the selection. If shopify was chosen
    // and is still offered it stays chosen; otherwise the browser's own choice stands.
    const chosen = provider.value
    provider.replaceChildren(...providers.map(({ id, name }) => element('option', { value: id, text: name })))
    if (providers.some(({ id }) => id === chosen)) provider.value = chosen
    // Comes after the options, because it looks up the platform by the select's current value.
    drawForm()
    show(unpaired, !creator)
    // The platforms come with the state, so there is nothing to add a shop with until it was read.
    show(add, creator !== '' && state !== undefined)
    show(empty, state !== undefined && connections.length === 0)
    show(list, connections.length > 0)
    // The key is the whole shop as text. A row can't update itself, so a change in any field, such
    // as a pause turning enabled to false, has to give a new key and thereby a new row.
    replaceKeyedChildren(list, connections, (shop) => JSON.stringify(shop), createRow)
    // Told last, so that a listener that reads state finds the page drawn from the same one.
    void changed.tell()
  }

  function createRow(shop: ShopConnection): HTMLElement {
    // In here name is the shop's text and hides the form's input of that name. provider is renamed
    // so that it isn't mistaken for the select.
    const { name, provider: platform, enabled, awaitingSecret, webhookUrl } = shop
    // The handler refers to the button it belongs to; by the time of a click pause is assigned.
    const pause = createButton('Pause alerts', 'quiet', () => void pauseShop(shop, pause), {
      disabled: !enabled,
      'aria-label': `Pause alerts of ${name}`,
    })
    const activate = createButton(awaitingSecret ? 'Activate webhook' : 'Update signing secret', 'secondary', () =>
      prepareSecret(shop),
    )
    const address = element('textarea', { readOnly: true, rows: 2, value: webhookUrl, spellcheck: false })
    // The state word goes by enabled first and by awaitingSecret second. An undefined child takes
    // the place of the secret button on platforms other than Fourthwall.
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
      element(
        'div',
        { class: 'actions' },
        createCopyButton(
          'Copy address',
          () => bridge.copyDiagnostics(webhookUrl),
          () => address.select(),
        ),
        platform === FOURTHWALL ? activate : undefined,
        pause,
      ),
    )
  }

  async function load(): Promise<void> {
    // With two loads numbered 5 and 6, the answer to 5 no longer equals asked and is dropped even
    // if it arrives last. Counting before the creator check outdates earlier loads as well.
    asked += 1
    const mine = asked
    if (!creator) return
    // Shown just while nothing was read. On a reload the shops stay visible and the status line
    // reports the progress.
    show(loading, !state)
    show(trouble.root, false)
    if (state) status.say(texts.loading)
    try {
      const answer = await bridge.shops()
      if (mine !== asked) return
      state = answer
      // With no connections draw() shows the empty hint, which says enough.
      status.say(answer.connections.length > 0 ? texts.loaded : '')
      draw()
    } catch {
      // The failure of an outdated load is dropped silently, just like its answer.
      if (mine !== asked) return
      status.say('')
      // state keeps its last value, so a failed reload doesn't take the known shops off the page.
      show(trouble.root, true)
    }
    if (mine === asked) show(loading, false)
  }

  /** What a change answers is how the shops stand now. */
  function take(answer: ShopState): void {
    // Outdates a load that is still under way, whose answer may have been made before this change
    // and would undo it on the page.
    asked += 1
    state = answer
    status.say(texts.loaded)
    draw()
  }

  async function connect(event: SubmitEvent): Promise<void> {
    event.preventDefault()
    // The creator is compared and not asked: a reload during the request must not make the answer
    // to a connect count as late.
    const mine = creator
    setFlag(submit, 'disabled', true)
    connecting.say(texts.connecting)
    try {
      // All five values are sent whatever the platform, including those of hidden fields.
      const answer = await bridge.connectShop({
        provider: provider.value as Parameters<typeof bridge.connectShop>[0]['provider'],
        name: name.value,
        url: url.value,
        shopId: shopId.value,
        secret: secret.value,
      })
      if (mine !== creator) return
      // Cleared once the service accepted it; a failed attempt keeps it for another try.
      secret.value = ''
      take(answer)
      // The form has a status line of its own, so this doesn't overwrite what take() said above
      // the form.
      connecting.say(texts.connected, 'good')
    } catch (error) {
      // The fallback is empty so that the filter can drop it, which leaves the general advice
      // without a leading space.
      const why = friendlyBridgeError(error, '')
      if (mine === creator) connecting.say([why, texts.unconfirmed].filter(Boolean).join(' '), 'bad')
    } finally {
      // Runs after the early return too; otherwise a change of creator would leave the button
      // disabled.
      setFlag(submit, 'disabled', false)
    }
  }

  async function pauseShop({ id }: ShopConnection, button: HTMLButtonElement): Promise<void> {
    const mine = creator
    // Disabled during the request, so a second click can't send the same pause twice.
    setFlag(button, 'disabled', true)
    try {
      const answer = await bridge.pauseShop(id)
      if (mine === creator) take(answer)
    } catch {
      if (mine === creator) status.say(texts.notPaused, 'bad')
      // After a success the row is redrawn from the answer, so the button is given back just after
      // a failure.
      setFlag(button, 'disabled', false)
    }
  }

  /** The second step of a shop whose webhook already has an address. */
  function prepareSecret(shop: ShopConnection): void {
    connecting.say('')
    provider.value = FOURTHWALL
    // A value set from code fires no change event. Drawing now also makes the form visible, which
    // focus() at the end depends on.
    drawForm()
    name.value = shop.name
    shopId.value = shop.storeHost
    // Whatever was typed for another shop must not go out with this one.
    secret.value = ''
    secret.scrollIntoView({ block: 'nearest' })
    secret.focus()
  }

  // Searched anew on each call, because the alert desk can change its cards while this page
  // exists.
  const purchase = () => desk().overview.cards.find(({ eventType }) => eventType === 'purchase')

  function editAlert(): void {
    const card = purchase()
    if (card) desk().editor.open(quickTargetFor(card), slot)
  }

  function drawAlert(): void {
    const card = purchase()
    setText(played, card?.summary ?? '')
    // Without a purchase card the button is disabled and the caption empty; editAlert() checks
    // again on its own.
    setFlag(change, 'disabled', !card)
  }

  show(loading, false)
  show(trouble.root, false)
  // Draws once without a state, which fills the select with nothing and hides the form, the list
  // and the empty hint.
  draw()
  // Alerts load on their own schedule, so the card follows the book's changes. The call below
  // covers what is there already.
  desk().book.changed.add(drawAlert)
  drawAlert()
  return {
    cards: [shops, add, alert],
    changed,
    // A getter, because state is replaced as a whole; a plain property would stay at its first
    // value, undefined.
    get state() {
      return state
    },
    showCreator(next) {
      // A repeated creator keeps the loaded shops and whatever was typed into the form.
      if (next === creator) return
      creator = next
      // Makes a running load late, so that the former creator's shops can't appear under the new
      // one.
      asked += 1
      state = undefined
      // Empties names, addresses and the secret, which belonged to the former creator.
      form.reset()
      status.say('')
      connecting.say('')
      show(loading, false)
      show(trouble.root, false)
      draw()
    },
    opened() {
      void load()
      void desk().book.load()
    },
    left() {
      // A load that is still running then changes neither the state nor the page; opened() starts
      // a new one.
      asked += 1
    },
  }
}
