import type { BundleDriver } from './page-bridge.ts'
import { reviewedBundleHost } from './page-map.ts'

export interface ReviewedTikTokBundle extends BundleDriver {
  reviewedAt: string
  host: string
}

export interface ReviewedBundleList {
  version: number
  entries: ReviewedTikTokBundle[]
}

const MOST_BUNDLES = 20
const PATH = /^\/obj\/tiktok-web-tx\/tiktok\/webapp\/[a-z_]+\/static\/js\/main\.[0-9a-f]{10}\.js$/
const ACTOR = /^[A-Za-z_$][\w$]{0,3}$/

/** The field of a plain record, and nothing that would have to be run or is inherited. */
function own(value: unknown, name: string): unknown {
  return Object.getOwnPropertyDescriptor(value, name)?.value
}

const isPlain = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

function isDay(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false
  const time = Date.parse(`${value}T00:00:00Z`)
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(value)
}

function parseBundle(value: unknown): ReviewedTikTokBundle | undefined {
  if (!isPlain(value)) return undefined
  const [path, actor, reviewedAt, host] = ['path', 'actor', 'reviewedAt', 'host'].map((name) => own(value, name))
  if (typeof path !== 'string' || !PATH.test(path) || typeof actor !== 'string' || !ACTOR.test(actor)) return undefined
  return isDay(reviewedAt) && host === reviewedBundleHost ? { path, actor, reviewedAt, host } : undefined
}

/**
 * The service's list as a whole or not at all: what it names is used inside a page where the creator is signed in. It
 * can add to the bundles that are known already, never change one.
 */
export function parseReviewedBundleList(
  input: unknown,
  builtIn: readonly BundleDriver[] = [],
): ReviewedBundleList | undefined {
  if (!isPlain(input)) return undefined
  const version = own(input, 'version')
  const given = own(input, 'entries')
  if (!Number.isSafeInteger(version) || (version as number) < 1) return undefined
  if (!Array.isArray(given) || given.length > MOST_BUNDLES) return undefined
  const entries = Array.from(given, parseBundle).filter((entry) => entry !== undefined)
  const changed = ({ path, actor }: BundleDriver) =>
    builtIn.some((known) => known.path === path && known.actor !== actor)
  const paths = new Set(entries.map(({ path }) => path))
  if (paths.size !== given.length || entries.some(changed)) return undefined
  return { version: version as number, entries }
}
