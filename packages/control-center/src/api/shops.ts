/*
 * Lists, connects and pauses the shops of a creator. `creator.shops` is the state they share:
 * connecting and pausing put a new array in its place, call `service.keep()` and then answer with
 * the same list that a plain `shops` call gives.
 */
import { randomUUID } from 'node:crypto'
import { askedChoice, askedText, askedWords } from '../asked.ts'
import { SHOP_IDS, type ShopId, type Shops } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'

const MOST_SHOPS = 20

const SHOPS: Record<ShopId, { name: string; detail: string }> = {
  shopify: { name: 'Shopify', detail: 'Create a webhook for paid orders and copy its signing secret.' },
  woocommerce: { name: 'WooCommerce', detail: 'Add a webhook for new orders with a secret of your own.' },
  fourthwall: { name: 'Fourthwall', detail: 'Connect the shop first, then return with the secret that it shows.' },
  spring: { name: 'Spring', detail: 'Copy the signing secret from the developer settings of your store.' },
  printful: { name: 'Printful', detail: 'Create a webhook for paid orders and copy its signing secret.' },
}

function shopsOf(creator: Creator): Shops {
  return {
    providers: SHOP_IDS.map((id) => ({ id, ...SHOPS[id], mode: 'signed-webhook' })),
    connections: creator.shops,
  }
}

function hostOf(address: string): string {
  // Text that can't be parsed becomes undefined and so meets the same refusal as an address
  // without https, instead of throwing from `new URL`.
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (url?.protocol !== 'https:' || url.username || url.password)
    throw new Refusal(400, 'Enter a secure store address.')
  return url.host
}

export function shopAnswers(service: Service): Answers<'shops' | 'shops/connect' | 'shops/pause'> {
  return {
    shops: (_asked, { creator }) => shopsOf(creator),

    'shops/connect'(asked, { creator }) {
      const provider = askedChoice(asked, 'provider', SHOP_IDS)
      const name = askedText(asked, 'name', 80).trim() || SHOPS[provider].name
      const address = askedText(asked, 'url', 500)
      const inSteps = provider === 'fourthwall'
      // A Fourthwall shop is known by its ID and may come without a secret at first; it then stays
      // disabled and awaits one.
      const storeHost = inSteps ? askedWords(asked, 'shopId', 200, 'Enter the shop ID.') : hostOf(address)
      // The secret only proves that one was entered: no shop calls a service that runs on this computer alone.
      const proven = askedText(asked, 'secret', 500) !== ''
      if (!proven && !inSteps) throw new Refusal(400, 'Enter the webhook signing secret.')
      // Provider and `storeHost` together identify a shop, so connecting it again replaces it.
      // With 20 shops held, a repeat leaves 19 others and passes, while a new one counts 20 and is
      // refused.
      const others = creator.shops.filter((shop) => shop.provider !== provider || shop.storeHost !== storeHost)
      if (others.length >= MOST_SHOPS) throw new Refusal(409, 'You already have 20 shops.')
      // The one shop missing from `others` is the earlier entry. Reusing its ID keeps `webhookUrl`
      // as it was.
      const id = creator.shops.find((shop) => !others.includes(shop))?.id ?? randomUUID()
      const webhookUrl = `${service.origin}/webhooks/${provider}/${id}`
      const shop = { id, name, provider, enabled: proven, awaitingSecret: !proven, webhookUrl, storeHost }
      creator.shops = [...others, shop]
      service.keep()
      return shopsOf(creator)
    },

    'shops/pause'(asked, { creator }) {
      const id = askedWords(asked, 'id', 100)
      // An unknown ID changes nothing and still gets the list.
      creator.shops = creator.shops.map((shop) => (shop.id === id ? { ...shop, enabled: false } : shop))
      service.keep()
      return shopsOf(creator)
    },
  }
}
