/*
 * Keeps at most one rule for the start of a request and one for its headers, and asks them in that
 * order whether a request may go out. Setting a rule replaces the earlier one of its kind and then
 * tells the owner through the changed callback. A rule is asked only if its filter fits the
 * address.
 */
import type Electron from 'electron'

type Details = Pick<Electron.OnBeforeSendHeadersListenerDetails, 'url' | 'method' | 'requestHeaders'> & {
  webContentsId: number
}
type Reply = { cancel?: boolean; requestHeaders?: Record<string, string | string[]> }
type Listener = (details: Details, callback: (reply: Reply) => void) => void
type Filter = Pick<Electron.WebRequestFilter, 'urls'>
type Rule = { filter: Filter; listener: Listener }
type Call = [listener: Listener | null] | [filter: Filter, listener: Listener | null]

function matches(pattern: string, url: string): boolean {
  if (pattern === '<all_urls>') return true
  const source = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')
  return new RegExp(`^${source}$`).test(url)
}

/**
 * An empty list of patterns fits every address.
 */
const concerns = ({ urls }: Filter, { url }: Details) =>
  urls.length === 0 || urls.some((pattern) => matches(pattern, url))

/** The rules that an app sets for the requests of a session's pages. */
export class WebRequest {
  readonly #changed: () => void
  #request: Rule | undefined
  #headers: Rule | undefined

  constructor(changed: () => void) {
    this.#changed = changed
  }

  get active(): boolean {
    return Boolean(this.#request ?? this.#headers)
  }

  onBeforeRequest(...call: Call): void {
    this.#request = this.#rule(call)
    this.#changed()
  }

  onBeforeSendHeaders(...call: Call): void {
    this.#headers = this.#rule(call)
    this.#changed()
  }

  /** The headers with which the request may go out; nothing when it may not. */
  async judge(details: Details): Promise<Reply['requestHeaders']> {
    if ((await this.#ask(this.#request, details)).cancel) return undefined
    // A listener that replies without headers leaves those of the request as they are.
    const { cancel, requestHeaders = details.requestHeaders } = await this.#ask(this.#headers, details)
    return cancel ? undefined : requestHeaders
  }

  #rule(call: Call): Rule | undefined {
    // The listener is last in both forms of the call; null there removes the rule.
    const listener = call.at(-1) as Listener | null
    const filter = call.length === 2 ? call[0] : { urls: [] }
    return listener ? { filter, listener } : undefined
  }

  #ask(rule: Rule | undefined, details: Details): Promise<Reply> | Reply {
    if (!rule || !concerns(rule.filter, details)) return {}
    // The request waits until the listener calls back, and only its first reply counts.
    return new Promise((reply) => rule.listener(details, reply))
  }
}
