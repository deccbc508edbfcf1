/*
 * Checks the shop providers and connections that the service reports, and supplies the words shown
 * for a connection's state and for setting up its webhook. normalizeShops is the way in; it runs
 * each entry through its own normalizer, which answers undefined for one without an id.
 */
import { flag, list, personName, record, text } from '../../base/core/normalize.ts'
import type { ShopConnectRequest } from '../../base/core/service-contract.ts'

export type { ShopConnectRequest }

/** The service may offer shops that this version doesn't know yet. */
export interface ShopProvider {
  id: string
  name: string
  detail: string
  mode: string
}

export interface ShopConnection {
  id: string
  name: string
  provider: string
  enabled: boolean
  awaitingSecret: boolean
  webhookUrl: string
  storeHost: string
}

export interface ShopState {
  providers: ShopProvider[]
  connections: ShopConnection[]
}

const MOST = 100

function normalizeProvider(value: unknown): ShopProvider | undefined {
  const { id, name, detail, mode } = record(value)
  const known = text(id, 50)
  if (!known) return undefined
  // A provider without a name is shown by its id. normalizeConnection has no such fallback.
  return { id: known, name: text(name, 80) || known, detail: text(detail, 300), mode: text(mode, 50) }
}

function normalizeConnection(value: unknown): ShopConnection | undefined {
  const { id, name, provider, enabled, awaitingSecret, webhookUrl, storeHost } = record(value)
  const known = text(id, 100)
  if (!known) return undefined
  return {
    id: known,
    name: personName(name, 80),
    provider: text(provider, 50),
    enabled: flag(enabled),
    awaitingSecret: flag(awaitingSecret),
    webhookUrl: text(webhookUrl, 1000),
    storeHost: text(storeHost, 200),
  }
}

export function normalizeShops(value: unknown): ShopState {
  const { providers, connections } = record(value)
  // Each of the two lists has its own cap of 100.
  return {
    providers: list(providers, MOST, normalizeProvider),
    connections: list(connections, MOST, normalizeConnection),
  }
}

/** The one shop that is connected in two steps: its webhook has an address before it has a secret. */
export const FOURTHWALL = 'fourthwall'

/**
 * enabled is looked at first, so awaitingSecret only changes the words while the connection is
 * off: off with a secret still due reads "Address prepared", off without that reads "Paused".
 */
export function shopStateWords({ enabled, awaitingSecret }: ShopConnection): string {
  if (enabled) return 'Webhook configured · awaiting purchase verification'
  return awaitingSecret ? 'Address prepared · signing secret needed' : 'Paused'
}

/** What the creator does in the shop's own settings. */
export function webhookHelp(provider: string): string {
  if (provider === FOURTHWALL) {
    return 'Fourthwall Platform app setup: register ORDER_PLACED with this address (webhook_write scope). Copy the secret returned by Fourthwall into Add a shop below with the same shop ID. Use the subscription signing secret, not your app OAuth secret. Alerts stay off until activation.'
  }
  // Every provider other than Fourthwall and Shopify gets the last text, including one that this
  // version doesn't know, so a new shop with other event names needs its own case.
  return provider === 'shopify'
    ? 'Use the Order payment / orders/paid topic and this shop’s signing secret.'
    : 'Use order.updated (and optionally order.created). Only paid processing/completed orders alert.'
}
