import type { BridgeOf } from '../../../../base/core/bridge-table.ts'
import type { PageQuestion, PageReport, PageRow, PageView, tiktokPageBridge } from '../../page-bridge.ts'
import { type RowKind, rowKinds, type TikTokPageMap } from '../../page-map.ts'
import { fieldsAt, valueAt } from './page-record.ts'

/** Milliseconds between two reports, and after an opening until what appears counts as live. */
const REPORT_PAUSE = 150
const SETTLING = 1500
/** Milliseconds for which a row may still get the record behind it. */
const PATIENCE = 1000
/** Milliseconds after which a count that stays the same is told again, as a sign that it is still true. */
const COUNT_PAUSE = 20_000
const MOST_AT_ONCE = 400

export type PageApp = BridgeOf<typeof tiktokPageBridge>

/** What is known of a row's element. The page may take the same one for another row. */
interface KnownElement {
  element: number
  seenAt: number
  told: string
}

/**
 * Reads the LIVE page and tells the app what it shows. It looks, and touches nothing: the app decides what is new and
 * what it means.
 */
export class PageReader {
  readonly #app: PageApp
  readonly #map: TikTokPageMap
  readonly #known = new WeakMap<Element, KnownElement>()
  readonly #waiting = new Set<Element>()
  readonly #anyRow: string
  #view: PageView | undefined
  #liveFrom = Number.POSITIVE_INFINITY
  #elements = 0
  #viewers = { text: '', at: 0 }

  constructor(app: PageApp, map: TikTokPageMap) {
    this.#app = app
    this.#map = map
    this.#anyRow = Object.values(map.rows).join(',')
  }

  start(): void {
    this.#collect(document.documentElement)
    new MutationObserver((changes) => {
      for (const { target, addedNodes } of changes) {
        const place = target instanceof Element ? target : target.parentElement
        const row = place?.closest(this.#anyRow)
        if (row) this.#await(row)
        else for (const node of addedNodes) if (node instanceof Element) this.#collect(node)
      }
    }).observe(document.documentElement, { childList: true, characterData: true, subtree: true })
    setInterval(() => this.look(), REPORT_PAUSE)
    this.look()
  }

  look(): void {
    const report: PageReport = { rows: [] }
    const view = this.#viewNow()
    if (view !== this.#view) {
      if (view === 'chat') this.#liveFrom = performance.now() + SETTLING
      this.#view = view
      report.view = view
      if (view === 'ended') report.summary = this.#summary()
    }
    report.rows = this.#rows()
    const viewers = this.#newCount()
    if (viewers !== undefined) report.viewers = viewers
    if (report.view || report.rows.length > 0 || viewers !== undefined) this.#app.report(report)
  }

  #collect(place: Element): void {
    if (place.matches(this.#anyRow)) this.#await(place)
    for (const row of place.querySelectorAll(this.#anyRow)) this.#await(row)
  }

  #await(row: Element): void {
    this.#waiting.add(row)
    const known = this.#known.get(row)
    const seenAt = performance.now()
    if (!known) this.#known.set(row, { element: ++this.#elements, seenAt, told: '' })
    else if (known.told) known.seenAt = seenAt
  }

  /** Chat comes first: a page may invite to sign in while it goes on showing everything. */
  #viewNow(): PageView {
    const { ended, chat, signIn, offline } = this.#map.views
    const shows = (selector: string) => document.querySelector(selector) !== null
    if (shows(ended)) return 'ended'
    if (shows(chat)) return 'chat'
    if (shows(signIn)) return 'sign-in'
    return shows(offline) ? 'offline' : 'blank'
  }

  #rows(): PageRow[] {
    const rows: PageRow[] = []
    for (const place of this.#waiting) {
      if (rows.length >= MOST_AT_ONCE) break
      const row = this.#read(place)
      // Those after it wait too, so that chat keeps its order.
      if (row === 'incomplete') break
      this.#waiting.delete(place)
      if (row) rows.push(row)
    }
    return rows
  }

  /** Nothing for a row that is as it was told already. */
  #read(place: Element): PageRow | 'incomplete' | undefined {
    const { rows, shown, record } = this.#map
    const known = this.#known.get(place)!
    const kind = rowKinds.find((name: RowKind) => place.matches(rows[name]))
    if (!kind) return undefined

    const words: PageRow['shown'] = {}
    for (const [name, selector] of Object.entries(shown)) {
      const part = place.querySelector(selector)
      const text = part instanceof HTMLImageElement ? part.src : part?.textContent?.trim()
      if (text) words[name as keyof typeof shown] = text
    }
    const holder = Object.keys(place).find((name) => name.startsWith(record.holder))
    const message = holder && valueAt(place, [holder, ...record.root])
    const complete = message !== undefined && message !== '' && words.name !== undefined
    if (!complete && performance.now() - known.seenAt < PATIENCE) return 'incomplete'

    const row = { kind, shown: words, ...(message ? { record: fieldsAt(message, record.fields) } : {}) }
    const told = JSON.stringify(row)
    if (told === known.told) return undefined
    known.told = told
    return { ...row, element: known.element, late: known.seenAt < this.#liveFrom }
  }

  #newCount(): string | undefined {
    const text = this.#view === 'chat' ? document.querySelector(this.#map.viewers)?.textContent?.trim() : ''
    const now = performance.now()
    if (!text || (text === this.#viewers.text && now - this.#viewers.at < COUNT_PAUSE)) return undefined
    this.#viewers = { text, at: now }
    return text
  }

  #summary(): PageReport['summary'] {
    const figures = Object.entries(this.#map.summary).map(([name, selector]) => {
      return [name, document.querySelector(selector)?.textContent?.trim() ?? '']
    })
    return Object.fromEntries(figures)
  }
}

/** Answers one of the app's questions. */
export async function answerQuestion(map: TikTokPageMap, question: PageQuestion): Promise<unknown> {
  if (question.ask === 'control') return control(map, question)
  if (question.ask === 'pulse') return true
  const gifts = valueAt(window, map.gifts.list)
  return Array.isArray(gifts) ? gifts.map((gift) => fieldsAt(gift, map.gifts.fields)) : undefined
}

/** Uses what a reviewed bundle of the page offers. In any other one, nothing is known well enough to be touched. */
async function control(
  map: TikTokPageMap,
  { control, host, bundles }: Extract<PageQuestion, { ask: 'control' }>,
): Promise<unknown> {
  const loaded = [...document.scripts].map(({ src }) => URL.parse(src))
  const reviewed = bundles.find(({ path }) => loaded.some((url) => url?.host === host && url.pathname === path))
  const driver = reviewed && valueAt(window, [map.bundles, reviewed.path, reviewed.actor])
  if (typeof driver !== 'function') return { ok: false, code: 'permission' }
  return driver(control)
}
